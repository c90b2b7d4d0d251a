// The orders of a boss battle: how the story has it, what this turn shows, and what the night has changed so far.
// They are read from the statuses of both sides, so they know no boss.
import { distinct } from '../../../game/base/lists.ts';
import { getDuelControlledSide } from '../../../game/duel/sides.ts';
import type { DuelBattle } from '../../../game/duel/types.ts';
import { isVelinBattle } from '../../../game/expedition/battle/scene.ts';
import { html, type Markup } from '../../page/markup.ts';

/** `sceneRows` are the boss's own, and come first. Nothing where the encounter has no mission. */
export function renderVelinBossMissionPanel(battle: DuelBattle, sceneRows?: Markup): Markup | undefined {
  if (!isVelinBattle(battle) || getDuelControlledSide(battle) !== 'left') return undefined;
  const { bossMission, historyRewrite } = battle.activityContext;
  if (!bossMission) return undefined;
  const { progress, danger } = collectVelinBossMissionSignals(battle);
  const changes = Object.values(historyRewrite.milestones)
    .map(({ id, label }) => label || id)
    .filter(Boolean);
  const orElse = (labels: string[], note: string) => (labels.length > 0 ? labels : [note]);
  return html`<section class="duel-velin-mission" aria-label="本场战术任务" aria-live="polite">
    <header>
      <p><span>维林事变 · 战术任务</span><b>R${battle.round + 1}</b></p>
      <h3 class="said"><span>先读懂公开动向，</span><span>再寻找收束窗口</span></h3>
    </header>
    <dl>
      ${sceneRows}
      ${renderOrder('实时进度', orElse(progress, '本回合进度将在公开意图载入后更新'))}
      ${renderOrder('本回合危险', orElse(danger, '留意本回合公开威胁与接近极限的战场指标'), 'is-danger')}
      ${renderOrder('既定情势', [bossMission.originalOutcome || '本节点沿既定时序发生。'])}
      ${renderOrder('危险征兆', ['关键目标倒下、压力合拢或Boss完成蓄势时，战况会迅速恶化。'], 'is-danger')}
      ${renderOrder('判断原则', ['公开意图只描述征兆，不直接给出答案；结算后从回合纪要验证判断。'], 'is-rewrite')}
      ${changes.length > 0 && renderOrder('已经带进本战的改变', [changes.join(' · ')])}
    </dl>
  </section>`;
}

/** One ruled row of the orders. */
export function renderOrder(label: string, lines: readonly string[], mark = ''): Markup {
  return html`<div class="${mark}"><dt>${label}</dt>${lines.map((line) => line && html`<dd>${line}</dd>`)}</div>`;
}

export function collectVelinBossMissionSignals({ resourceState: { p1, p2 } }: DuelBattle) {
  const labelsOf = (...categories: string[]) =>
    distinct(
      [...p1.statusEffects, ...p2.statusEffects]
        .filter(({ category = '' }) => categories.includes(category))
        .map(({ label = '' }) => label.trim())
        .filter(Boolean),
    );
  return {
    progress: labelsOf('场景目标', '机制状态', '场景支援').slice(0, 4),
    danger: labelsOf('危险意图').slice(0, 2),
  };
}
