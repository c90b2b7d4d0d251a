// The strength of a life in one record: what panels, exports, prompts and every draw's audit take from it.
import { roundTo } from '../../base/numbers.ts';
import { computeGradeEffectiveScore, getGradeFloor } from '../abilities/grade.ts';
import { computeAbilityBuildBonus, computeTechniqueSynergyBreakdown } from '../abilities/synergy.ts';
import { computeDomainQualityScore } from '../odds/domain-weights.ts';
import { onceWhileStill, whileRunStandsStill } from '../run-memo.ts';
import {
  buildInstantCombatProfile,
  type CombatProfileSource,
  type InstantCombatProfile,
} from './combat-profile.ts';
import { computeScores } from './scores.ts';

export interface StrengthSnapshot extends CombatProfileSource {
  resourceScore100: number;
  controlScore100: number;
  bodyScore100: number;
  growthScore100: number;
  basePowerScore100: number;
  gradeEffectiveScore100: number;
  instantCombatProfile: InstantCombatProfile;
}

/** Null until all six attributes are drawn. */
export function buildStrengthSnapshot(): StrengthSnapshot | null {
  return whileRunStandsStill(takeSnapshot);
}

const takeSnapshot = onceWhileStill((): StrengthSnapshot | null => {
  const scores = computeScores();
  if (!scores) return null;
  const gradeEffectiveScore = computeGradeEffectiveScore(scores);
  // Not spreads: engines copy this several times faster.
  const snapshot = Object.assign({}, scores, {
    abilityBuildBonus: computeAbilityBuildBonus({ scores, includeTechniqueSynergy: false }),
    resourceScore100: scoreToHundred(scores.resource),
    controlScore100: scoreToHundred(scores.control),
    bodyScore100: scoreToHundred(scores.body),
    growthScore100: scoreToHundred(scores.growth),
    basePowerScore100: scoreToHundred(scores.basePowerScore),
    gradeEffectiveScore,
    gradeEffectiveScore100: roundTo(gradeEffectiveScore, 2),
    gradeFloor: getGradeFloor(scores),
    techniqueSynergy: computeTechniqueSynergyBreakdown(scores),
    domainQuality: computeDomainQualityScore(),
  });
  return Object.assign(snapshot, { instantCombatProfile: buildInstantCombatProfile(snapshot) });
});

/** A 0-10 score on the 0-100 scale, with two decimals. */
export function scoreToHundred(value: number): number {
  return roundTo(value * 10, 2);
}
