// A trial and a jackpot change the game, so each stands on the stage while it runs: as a picture in the head, and
// as one line above the hand.
import { formatNumber } from '../../../../game/base/format.ts';
import { clamp } from '../../../../game/base/numbers.ts';
import { readJackpotGauge } from '../../../../game/duel/sub-phases/jackpot.ts';
import type { DuelBattle, DuelDomainSubPhase, TrialSubPhase } from '../../../../game/duel/types.ts';
import { html, type Markup } from '../../../page/markup.ts';
import { listJackpotFacts } from '../panels/domains.ts';
import { type Fact, renderBar } from '../panels/parts.ts';
import { getDuelTrialDisplayMeta } from '../panels/trial-texts.ts';

/** A finished one stays on the battle, for the status pane. */
export function findRunningSubPhase({
  domainSubPhase: phase,
  resolved,
}: DuelBattle): DuelDomainSubPhase | null {
  const isOver = resolved || phase?.verdictResolved || (phase?.type === 'jackpot' && phase.jackpotResolved);
  return isOver ? null : phase;
}

export function renderSubPhasePicture(battle: DuelBattle): Markup | null {
  const phase = findRunningSubPhase(battle);
  if (!phase) return null;
  return phase.type === 'trial' ? renderBalance(phase) : renderReels(readJackpotGauge(battle, phase.owner));
}

/** Its first fact says what the picture shows, for a screen that has no room for the picture. */
export function renderSubPhaseLine(battle: DuelBattle): Markup | null {
  const phase = findRunningSubPhase(battle);
  if (!phase) return null;
  const facts = phase.type === 'trial' ? listCourtFacts(battle) : listJackpotFacts(phase, battle);
  const cells = facts.map(([term, value]) => html`<div><dt>${term}</dt><dd>${value}</dd></div>`);
  return html`<dl class="duel-court" id="duelCourt">${cells}</dl>`;
}

/** With this much between evidence and defence, the beam is down. */
const FULL_LEAN = 2;

function renderBalance({ evidencePressure, defensePressure }: TrialSubPhase): Markup {
  const lean = clamp((evidencePressure - defensePressure) / FULL_LEAN, -1, 1).toFixed(2);
  return html`<dl class="duel-balance" style="--lean: ${lean}">
    <div><dt>证据压力</dt><dd>${formatNumber(evidencePressure)}</dd></div>
    <div><dt>辩护压力</dt><dd>${formatNumber(defensePressure)}</dd></div>
  </dl>`;
}

/** The gauge in the three windows of a slot machine. */
function renderReels(gauge: number): Markup {
  const reels = [...String(Math.floor(gauge)).padStart(3, '0')].map((digit) => html`<b>${digit}</b>`);
  return html`<div class="duel-reels" role="img" aria-label="中奖期待度 ${formatNumber(gauge)} / 100">
    <p>中奖期待度<br>/ 100</p>${reels}${renderBar(gauge, 100)}
  </div>`;
}

function listCourtFacts(battle: DuelBattle): Fact[] {
  const trial = getDuelTrialDisplayMeta(battle);
  if (!trial) return [];
  return [
    ['证据 / 辩护', `${trial.evidence} / ${trial.defense}`],
    ['当前阶段', trial.currentStage],
    ['裁定状态', trial.verdictState],
    ['暴力限制', trial.violenceBan],
  ];
}
