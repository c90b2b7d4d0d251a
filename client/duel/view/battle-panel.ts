// What stands in the battle's own place on the page.
import { getDuelSafetyRoundCap } from '../../../game/duel/battle/end-rules.ts';
import { getDuelRoundRuleText } from '../../../game/duel/fighters/round-estimate.ts';
import type { DuelCharacterProfile } from '../../../game/duel/types.ts';
import { els } from '../../page/elements.ts';
import { html } from '../../page/markup.ts';
import { startDuelBattle } from '../runtime/start.ts';
import { bindDuelControlOnce, commitDuelHtml } from './commit.ts';

export function renderDuelBattlePanel(left: DuelCharacterProfile, right: DuelCharacterProfile): void {
  leaveBattle();
  const rule = getDuelRoundRuleText(left, right, getDuelSafetyRoundCap());
  commitDuelHtml(
    els.duelBattle,
    html`<section class="duel-briefing">
      <h2>赛前情报已生成</h2>
      <p class="help">点击“开战”后先选赛前策略，再逐阶段推进战斗。${rule}；战力只改变事件权重，不直接跳过战斗。</p>
      <button type="button" class="plate" id="duelInlineStartBtn">开战</button>
    </section>`,
  );
  bindDuelControlOnce(document.getElementById('duelInlineStartBtn'), 'click', 'start', () =>
    startDuelBattle(),
  );
}

/** No battle is on show: the page has the screen again. */
export function leaveBattle(): void {
  document.body.classList.remove('battle-focus-mode');
}
