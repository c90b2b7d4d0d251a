// How the CPU ends the trial or the jackpot that its domain began. Left to the search, which only weighs cards, a
// court would sit and a machine spin until the domain melts down.
import { sum } from '../../base/numbers.ts';
import { getCeCost } from '../hand/cards/offers.ts';
import { currentHandRules } from '../hand/state/rules.ts';
import { getRunningJackpot, getRunningTrial } from '../sub-phase.ts';
import { weighCase } from '../sub-phases/verdict.ts';
import type { TrialSubPhase } from '../types.ts';
import type { JudgedCard, Sequence, Situation } from './situation.ts';

/** A court that has sat this long without a case lets the accused go. */
const LONGEST_TRIAL = 4;

/** The verdict behind the turn's evidence, once it would punish, or the claim of a jackpot that is ready. */
export function planClosingMove(now: Situation, playable: Sequence): Sequence | undefined {
  const { actor, battle } = now;
  // Claimed too early, it costs a penalty.
  const claim =
    getRunningJackpot(battle)?.jackpotReady && playable.find(({ action }) => action.effects?.claimJackpot);
  if (claim) return [claim];
  const verdict = playable.find(({ action }) => action.effects?.requestVerdict);
  const trial = getRunningTrial(battle);
  if (!verdict || !trial) return undefined;
  const evidence = pickEvidence(playable, verdict, now);
  const isDue = actor.domain.turnsActive >= LONGEST_TRIAL || wouldPunish(trial, evidence);
  return isDue ? [...evidence, verdict] : undefined;
}

/** The weightiest that it can pay for beside the verdict. */
function pickEvidence(playable: Sequence, verdict: JudgedCard, { actor, battle }: Situation): JudgedCard[] {
  const costOf = ({ action }: JudgedCard): number => getCeCost(action, actor, battle);
  const evidence: JudgedCard[] = [];
  for (const card of [...playable].sort((one, other) => weightOf(other) - weightOf(one))) {
    const isFull = evidence.length + 1 >= currentHandRules().maxSelections;
    if (isFull || weightOf(card) <= 0) break;
    if (sum([...evidence, card, verdict].map(costOf)) <= actor.ce) evidence.push(card);
  }
  return evidence;
}

function wouldPunish(trial: TrialSubPhase, evidence: Sequence): boolean {
  const evidencePressure = trial.evidencePressure + sum(evidence.map(weightOf));
  return weighCase({ ...trial, evidencePressure }) !== 'insufficient';
}

function weightOf({ action }: JudgedCard): number {
  return action.effects?.evidencePressureDelta ?? 0;
}
