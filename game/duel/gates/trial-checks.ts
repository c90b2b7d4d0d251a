// What a running trial forbids: a defence to which the accused has no right, and a verdict before its time.
import { roundStored } from '../../base/numbers.ts';
import { getRunningTrial } from '../sub-phase.ts';
import { findMissingRight, isUnheard } from '../sub-phases/trial-moves.ts';
import { LIABILITY } from '../sub-phases/verdict.ts';
import type { TrialSubPhase } from '../types.ts';
import { type Check, type Request, refuse } from './check.ts';

/**
 * Without a running trial the checks on rights and on ripeness let every card pass. RIPE_PRESSURE
 * stands below this array, which works because it is read only when a check runs.
 */
export const TRIAL_CHECKS: readonly Check[] = [
  refuse('判决已经宣布', ({ action, battle }) => isUnheard(action, battle)),
  refuse('当前审判目标类型不能有效辩护', (request) => missingRightOf(request) === 'canDefend'),
  refuse('当前审判目标类型不能主张沉默', (request) => missingRightOf(request) === 'canRemainSilent'),
  refuse('判决尚未成熟', ({ action, battle }) => {
    const trial = action.id === 'request_verdict' && getRunningTrial(battle);
    // Either the flag or enough pressure will do, and a pressure of exactly 4.2 passes.
    return trial && !trial.verdictReady && getAdjustedVerdictPressure(trial) < RIPE_PRESSURE;
  }),
];

const RIPE_PRESSURE = 4.2;

/**
 * Only the defender's side is bound. For the other side the answer is null, which equals neither
 * right.
 */
function missingRightOf({ action, actor, battle }: Request): ReturnType<typeof findMissingRight> {
  const trial = getRunningTrial(battle);
  return trial?.defender === actor.side ? findMissingRight(trial, action.id) : null;
}

/**
 * With evidence 5, defence 2, heavy risk 1, self-incrimination 1 and no self-awareness: 5 - 0.7 +
 * 0.45 - 0.12 = 4.63, before the factor for the eligibility. Self-awareness would make it 4.5.
 */
function getAdjustedVerdictPressure(trial: TrialSubPhase): number {
  const pressure =
    trial.evidencePressure -
    0.35 * trial.defensePressure +
    0.45 * trial.heavyVerdictRisk -
    (trial.hasSelfAwareness ? 0.25 : 0.12) * trial.selfIncriminationRisk;
  return roundStored(pressure * LIABILITY[trial.trialEligibility], 6);
}
