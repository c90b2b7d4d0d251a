// How far a duel has come: its score, its round, and the last thing that happened.
import { formatNumber } from '../../../../game/base/format.ts';
import { clamp } from '../../../../game/base/numbers.ts';
import { getDuelSafetyRoundCap } from '../../../../game/duel/battle/end-rules.ts';
import { getDuelRoundRuleText } from '../../../../game/duel/fighters/round-estimate.ts';
import { getDuelPerspectiveSideLabel } from '../../../../game/duel/sides.ts';
import type { DuelBattle, DuelSide } from '../../../../game/duel/types.ts';
import { html, type Markup } from '../../../page/markup.ts';
import { isOnlineDuelModeActive } from '../../battle-page/battle-page.ts';
import { renderFighterName } from '../fighter-marks.ts';
import { renderRoundEntry } from './logs.ts';
import { renderBar, renderFacts } from './parts.ts';
import { getTacticOf } from './tactics.ts';

/**
 * A cap of 0 or a missing one falls back to the general cap. The bar and the terms both ask here,
 * so they name the same number.
 */
export const getRoundCap = (battle: DuelBattle): number => battle.safetyRoundCap || getDuelSafetyRoundCap();

/** The points that round events gave. Neither side's share of the track ever vanishes. */
export function renderDuelBattleStatus(battle: DuelBattle): Markup {
  // An even score stands at 50 and each point of lead moves it by 5: 3 to 1 gives 60. From a lead
  // of 9 points on the limits hold, so 95 becomes 92 and on the other side 5 becomes 8.
  const leftShare = clamp(50 + 5 * (battle.leftScore - battle.rightScore), 8, 92);
  // The side doubles as the CSS class and as the start of the score's property name, leftScore or
  // rightScore.
  const cell = (side: DuelSide): Markup =>
    html`<p class="${side}"><span class="name">${renderFighterName(battle[side].name)}</span> <b>${formatNumber(battle[`${side}Score`])}</b> 点</p>`;
  return html`<div class="duel-battle-status">
    ${cell('left')}${cell('right')}
    <div class="duel-score-track" role="img" aria-label="战局优势">${renderBar(leftShare, 100)}</div>
    <small class="help">点数只记每回合收尾的交锋归谁，不决定胜负。</small>
  </div>`;
}

export function renderDuelAutoPanel(battle: DuelBattle): Markup {
  const cap = getRoundCap(battle);
  // The entry at the front is the newest. Before the first round there is none, and the invitation
  // takes its place.
  const [newest] = battle.log;
  // Online a locked action waits for the opponent, while offline the player runs the round, so
  // each mode names its own next step.
  const invitation = isOnlineDuelModeActive()
    ? '选择联机手札后，点击锁定行动等待对方。'
    : '选择术式手札后，点击执行回合推进战斗阶段。';
  return html`${newest ? html`<ol class="duel-log">${renderRoundEntry(newest)}</ol>` : html`<p class="help">${invitation}</p>`}
    ${renderDuelBattleStatus(battle)}
    ${renderFacts([
      [`${getDuelPerspectiveSideLabel('left', battle)}策略：`, getTacticOf(battle, 'left').label],
      [`${getDuelPerspectiveSideLabel('right', battle)}倾向：`, getTacticOf(battle, 'right').label],
      ['战斗推演进度', html`${battle.round} / ${cap}${renderBar(battle.round, cap)}`],
    ])}`;
}

/** What was settled before the duel began. */
export function renderBattleTerms(battle: DuelBattle): Markup {
  // Built for every battle but shown in solo mode alone, where there is a computer opponent to
  // describe.
  const cpu = html`<br>电脑难度：${battle.cpuDifficultyLabel}<br>人机运算：${battle.cpuComputeModeLabel}`;
  // Gets the cap that applies to this battle, so the sentence agrees with the progress bar even
  // when the battle sets its own.
  const rule = getDuelRoundRuleText(battle.left, battle.right, getRoundCap(battle));
  return html`<p class="help duel-battle-terms">${rule}${battle.mode === 'solo' && cpu}</p>`;
}
