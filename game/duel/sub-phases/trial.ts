// A card is played in court. The judge's cards gather evidence and bring the verdict nearer; those of the accused
// take evidence away, build a defence, or gamble on a denial.
import { pickFields } from '../../base/json.ts';
import { clamp, roundStored } from '../../base/numbers.ts';
import { getActionLabel } from '../actions/words.ts';
import { appendDuelDomainProfileLog } from '../domains/log.ts';
import { formatSignedDuelDelta } from '../resources/log.ts';
import { clampDuelResource, getDuelResourcePair } from '../resources/resource.ts';
import { getDuelStatusEffectValue } from '../statuses.ts';
import type {
  DomainEffects,
  DuelAction,
  DuelBattle,
  DuelResource,
  TrialCardResult,
  TrialEligibility,
  TrialRefusal,
  TrialSubPhase,
  TrialValues,
  TrialVerdictResult,
} from '../types.ts';
import { findMissingRight } from './trial-moves.ts';
import { resolveDuelTrialVerdict } from './verdict.ts';

/**
 * Plays one trial card against the shared trial object, which is changed in place. A right the
 * accused lacks stops the card before the trial is touched; otherwise the old values are noted,
 * moveCase applies the card, and the outcome is either a verdict or a logged list of changes.
 * moveCase ends by clamping the numbers, so both outcomes work from values within bounds. It needs
 * no battle, which is why it can also run on a copy of a trial.
 */
export function applyDuelTrialAction(
  action: DuelAction,
  actor: DuelResource,
  trial: TrialSubPhase,
  battle: DuelBattle,
): { trial: TrialCardResult | TrialRefusal | TrialVerdictResult } {
  // Rights are looked up for the accused only; a card from the other side gets null here and goes
  // straight on.
  const isAccused = actor.side === trial.defender;
  const missingRight = isAccused ? findMissingRight(trial, action.id) : null;
  if (missingRight) return { trial: refuse(missingRight, actor, trial, battle) };

  const { effects = {} } = action;
  // Must be taken before moveCase, because the reported changes and the verdict's figures are
  // differences from these values.
  const before = pickFields(trial, TRIAL_VALUES);
  moveCase(trial, action, actor);
  // The load goes to the fighter who owns the trial, whichever side played the card.
  if (effects.ownerDomainLoadDelta) {
    const owner = getDuelResourcePair(battle, trial.owner);
    owner.domain.load += effects.ownerDomainLoadDelta;
    clampDuelResource(owner);
  }
  // Returns before the summary below, so a card that asks for a verdict is logged by the verdict
  // alone.
  if (effects.requestVerdict) return resolveDuelTrialVerdict(trial, battle, before);

  // Measured after clamping, so the report gives what really moved: evidence at 9.5 with a delta
  // of +2 stops at 10 and is reported as 0.5.
  const change = (value: keyof TrialValues): number => roundStored(trial[value] - before[value], 1);
  const result: TrialCardResult = {
    evidencePressure: change('evidencePressure'),
    defensePressure: change('defensePressure'),
    trialRound: change('trialRound'),
    heavyVerdictRisk: change('heavyVerdictRisk'),
    selfIncriminationRisk: change('selfIncriminationRisk'),
    verdictReady: trial.verdictReady,
  };
  const label = getActionLabel(action);
  appendDuelDomainProfileLog(battle, {
    side: actor.side,
    title: `审判手法：${label}`,
    type: 'subphase',
    detail: `${actor.name} 在${trial.domainName}中选择${label}；证据压力 ${formatSignedDuelDelta(result.evidencePressure)}，辩护压力 ${formatSignedDuelDelta(result.defensePressure)}，重判风险 ${formatSignedDuelDelta(result.heavyVerdictRisk)}，当前审判轮次 ${trial.trialRound}。`,
  });
  return { trial: result };
}

/** All that the card does to the trial itself: also for somebody who tries his cards out on a copy. */
export function moveCase(
  trial: TrialSubPhase,
  { id, effects = {} }: Pick<DuelAction, 'id' | 'effects'>,
  actor: DuelResource,
): void {
  // The card's own deltas come first because denyCharge tests the evidence they leave behind.
  // Evidence of 3.8 with an unscaled delta of -0.5 stands at 3.3, so a denial on the same card
  // takes the milder branch. Between these steps values may leave their bounds; the update at the
  // end brings them back.
  moveValues(trial, effects, actor.side === trial.defender ? getDefenceScale(actor, trial) : 1);
  if (effects.denyCharge) denyCharge(trial);
  if (id === 'remain_silent') remainSilent(trial);
  turnCase(trial, effects);
  updateDuelTrialVerdictState(trial);
}

/** Holds the numbers within their bounds, and sees whether the case is ripe for a verdict. */
export function updateDuelTrialVerdictState(trial: TrialSubPhase): TrialSubPhase {
  trial.evidencePressure = roundStored(clamp(trial.evidencePressure, 0, 10), 1);
  trial.defensePressure = roundStored(clamp(trial.defensePressure, 0, 8), 1);
  trial.heavyVerdictRisk = roundStored(clamp(trial.heavyVerdictRisk, 0, 5), 1);
  trial.selfIncriminationRisk = roundStored(clamp(trial.selfIncriminationRisk, 0, 5), 1);
  // The round is kept a whole number from 1 to 6, so a delta can neither take it below the first
  // round nor past the sixth.
  trial.trialRound = clamp(Math.round(trial.trialRound), 1, 6);
  // These weights are not those of getVerdictPressure, so being ready says nothing about which
  // verdict follows. Evidence 4, defence 0, heavy risk 1 and self-incrimination 1 give 4 + 0.45 -
  // 0.25 = 4.2, just enough.
  const pressure =
    trial.evidencePressure -
    0.35 * trial.defensePressure +
    0.45 * trial.heavyVerdictRisk -
    0.25 * trial.selfIncriminationRisk;
  // Once true it stays true, even if later cards lower the pressure. From round 3 a case is ready
  // however weak it is. Rounding to four places keeps a sum that should equal 4.2 from missing it
  // by a floating-point error.
  trial.verdictReady ||= trial.trialRound >= 3 || roundStored(pressure, 4) >= 4.2;
  return trial;
}

/**
 * The values noted before a card is played. Whatever `change` compares must be listed here;
 * verdictReady is not, since it is reported as it stands.
 */
const TRIAL_VALUES = [
  'evidencePressure',
  'defensePressure',
  'trialRound',
  'heavyVerdictRisk',
  'selfIncriminationRisk',
] as const;

/** How much of its own defence each kind of accused gets heard. */
const HEARING: Readonly<Record<TrialEligibility, number>> = {
  full: 1,
  partial: 0.78,
  exorcism_ruling: 0.46,
  redirect_to_controller: 0.35,
  object_confiscation: 0.25,
  none: 0.72,
};

/**
 * Multiplies two reductions. The status can take away at most half, reached at a pressure of 2,
 * and can never raise the scale above 1. With a pressure of 1 and partial eligibility the scale is
 * 0.75 * 0.78 = 0.585.
 */
function getDefenceScale(accused: DuelResource, { trialEligibility }: TrialSubPhase): number {
  const pressure = getDuelStatusEffectValue(accused, 'trialRulePressure');
  return clamp(1 - 0.25 * pressure, 0.5, 1) * HEARING[trialEligibility];
}

/** Only what helps the accused is scaled. */
function moveValues(trial: TrialSubPhase, effects: DomainEffects, defenceScale: number): void {
  // The sign decides who is helped: falling evidence and rising defence favour the accused. At a
  // scale of 0.585 an evidence delta of -1 counts as -0.585, while +1 counts in full. The round
  // and the two risks are added unscaled.
  const { evidencePressureDelta: evidence = 0, defensePressureDelta: defence = 0 } = effects;
  trial.evidencePressure += evidence < 0 ? evidence * defenceScale : evidence;
  trial.defensePressure += defence > 0 ? defence * defenceScale : defence;
  trial.trialRound += effects.trialRoundDelta ?? 0;
  trial.heavyVerdictRisk += effects.heavyVerdictRiskDelta ?? 0;
  trial.selfIncriminationRisk += effects.selfIncriminationRiskDelta ?? 0;
  // Works as a switch, not an amount: any truthy value makes the case ready, whatever its
  // pressure.
  if (effects.verdictProgress) trial.verdictReady = true;
}

/** Against thin evidence a denial works. Against good evidence it makes things worse. */
function denyCharge(trial: TrialSubPhase): void {
  // The shifts below ignore the defence scale. Evidence of exactly 3.6 already counts as good and
  // rises to 4.4, while 3.5 falls to 2.7.
  if (trial.evidencePressure >= 3.6) {
    trial.evidencePressure += 0.8;
    trial.defensePressure += 0.2;
    trial.heavyVerdictRisk += 0.8;
  } else {
    trial.evidencePressure -= 0.8;
    trial.defensePressure += 0.7;
    trial.selfIncriminationRisk -= 0.2;
  }
}

/** On top of what the card itself says. */
function remainSilent(trial: TrialSubPhase): void {
  // May pass below zero for a moment. From 0.3, with no other change, the closing update lifts
  // -0.3 back to 0, and the report shows -0.3 rather than -0.6.
  trial.selfIncriminationRisk -= 0.6;
  trial.heavyVerdictRisk -= 0.2;
}

/** The court turns to whoever stands behind the accused, or to a thing that it may keep. */
function turnCase(
  trial: TrialSubPhase,
  { redirectTrialTarget, requestConfiscationTarget }: DomainEffects,
): void {
  // A later redirect replaces an earlier one, and each adds its evidence again. As this runs after
  // the denial, the added evidence cannot push that same denial over its threshold.
  if (redirectTrialTarget) {
    trial.redirectTrialTarget = redirectTrialTarget;
    trial.evidencePressure +=
      redirectTrialTarget === 'controller' || redirectTrialTarget === 'wielder' ? 0.4 : 0.15;
  }
  if (requestConfiscationTarget) {
    trial.confiscationTarget = requestConfiscationTarget;
    // Naming something to confiscate makes the case ready at once, without regard to round or
    // pressure.
    trial.verdictReady = true;
  }
}

/**
 * Keyed by the right that findMissingRight reports. `reason` goes back to the caller, and `denied`
 * completes the sentence in the log.
 */
const REFUSALS = {
  canDefend: { reason: 'cannotDefend', denied: '有效辩护' },
  canRemainSilent: { reason: 'cannotRemainSilent', denied: '主张沉默' },
} as const;

/**
 * Only writes a log entry and answers; the numbers of the trial stay as they were.
 */
function refuse(
  missingRight: keyof typeof REFUSALS,
  accused: DuelResource,
  trial: TrialSubPhase,
  battle: DuelBattle,
): TrialRefusal {
  const { reason, denied } = REFUSALS[missingRight];
  appendDuelDomainProfileLog(battle, {
    side: accused.side,
    title: '审判手法不可用',
    type: 'subphase',
    detail: `${accused.name} 的目标类型 ${trial.targetLabel} 在当前规则下不能${denied}。`,
  });
  return { blocked: true, reason, trialSubjectType: trial.trialSubjectType };
}
