// How the CPU leads the trial or the jackpot that its domain began, to its end. Left to the search, which only weighs
// cards, a court would sit and a machine spin until the domain melts down, and no sentence would be carried out.
import { sum } from '../../base/numbers.ts';
import { getCeCost } from '../hand/cards/offers.ts';
import { currentHandRules } from '../hand/state/rules.ts';
import { getRunningJackpot, getRunningTrial } from '../sub-phase.ts';
import { weighCase } from '../sub-phases/verdict.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type { DuelBattle, DuelResource, TrialSubPhase } from '../types.ts';
import { planDefence } from './defence-plan.ts';
import { byExpectedDamage, type JudgedCard, type Sequence, type Situation } from './situation.ts';

/**
 * The longest sentence binds the accused for two turns after that of the verdict. Then he plays two of his own before he
 * may be called again.
 */
const RECESS = 4;
/** A court that has sat this long without a case lets the accused go. */
const LONGEST_TRIAL = 4;

/** Against somebody's open domain it opens its own all the same: no court comes of that. */
export function isCourtInRecess(judge: DuelResource, opponent: DuelResource, battle: DuelBattle): boolean {
  const { owner, roundJudged } = battle.domainTrialContext ?? {};
  if (owner !== judge.side || roundJudged === undefined || opponent.domain.active) return false;
  return getDuelActionTurnNumber(battle) < roundJudged + RECESS;
}

/** In its own court or at its own machine, and with the sword that a court has given it. */
export function planSubPhase(now: Situation, playable: Sequence): Sequence | undefined {
  const { actor, battle } = now;
  const sword = playable.find(({ action }) => action.executionSword);
  if (sword) return strikeFirst(sword, playable);
  // Claimed too early, it costs a penalty.
  const claim =
    getRunningJackpot(battle)?.jackpotReady && playable.find(({ action }) => action.effects?.claimJackpot);
  if (claim) return [claim];
  const trial = getRunningTrial(battle);
  if (!trial) return undefined;
  return trial.owner === actor.side ? prosecute(trial, now, playable) : planDefence(trial, now, playable);
}

/** No new domain: its court would take the sword away again. */
function strikeFirst(sword: JudgedCard, playable: Sequence): Sequence {
  const blows = playable.filter((card) => card !== sword && card.isAttack && !card.isExpansion);
  return [sword, ...byExpectedDamage(blows)];
}

/** The verdict stands behind the turn's evidence, once it would punish. */
function prosecute(trial: TrialSubPhase, now: Situation, playable: Sequence): Sequence {
  const verdict = playable.filter(({ action }) => action.effects?.requestVerdict);
  const evidence = pickEvidence(playable, now, verdict);
  const isDue = now.actor.domain.turnsActive >= LONGEST_TRIAL || wouldPunish(trial, evidence);
  return verdict.length > 0 && isDue ? [...evidence, ...verdict] : pickEvidence(playable, now);
}

function wouldPunish(trial: TrialSubPhase, evidence: Sequence): boolean {
  const evidencePressure = trial.evidencePressure + sum(evidence.map(evidenceOf));
  return weighCase({ ...trial, evidencePressure }) !== 'insufficient';
}

const evidenceOf = ({ action: { effects } }: JudgedCard): number => effects?.evidencePressureDelta ?? 0;

/** As much as fits into the turn and can be paid for, `beside` the cards that are sure to be played. */
function pickEvidence(playable: Sequence, { actor, battle }: Situation, beside: Sequence = []): Sequence {
  const costOf = ({ action }: JudgedCard): number => getCeCost(action, actor, battle);
  const picked: JudgedCard[] = [];
  for (const card of [...playable].sort((one, other) => evidenceOf(other) - evidenceOf(one))) {
    const isFull = picked.length + beside.length >= currentHandRules().maxSelections;
    if (isFull || evidenceOf(card) <= 0) break;
    if (sum([...picked, card, ...beside].map(costOf)) <= actor.ce) picked.push(card);
  }
  return picked;
}
