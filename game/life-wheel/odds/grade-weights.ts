// The odds of a grade where a flow draws it from a wheel; the shipped flow computes it.

import type { VisibleGradeKey } from '../../base/visible-grades.ts';
import { isVisibleGradeBelow } from '../../base/visible-grades.ts';
import { state } from '../../state/state.ts';
import { computeGradeEffectiveScore, getGradeFloor, mapGrade } from '../abilities/grade.ts';
import { computeScores } from '../strength/scores.ts';

/**
 * The target is the score at which a grade weighs most, and the prior scales its whole curve. Both
 * are fallbacks: values in the strength state take precedence, for each grade separately.
 */
const GRADE_WHEEL: Readonly<Record<VisibleGradeKey, { target: number; prior: number }>> = {
  support: { target: 8, prior: 0.3 },
  grade4: { target: 24, prior: 0.45 },
  grade3: { target: 34, prior: 0.55 },
  grade2: { target: 42.5, prior: 2 },
  semiGrade1: { target: 52, prior: 1.65 },
  grade1: { target: 62, prior: 2.75 },
  semiSpecialGrade1: { target: 72.5, prior: 0.09 },
  specialGradeLow: { target: 80.5, prior: 0.045 },
  specialGrade: { target: 86.5, prior: 0.03 },
  specialGradeHigh: { target: 95, prior: 0.015 },
};

/**
 * Weighs a grade by how near the effective score lies to its target, then corrects for extremes
 * and high scores. The index is accepted but not read.
 */
export function adjustGradeWeight(text: string, _index: number, baseWeight: number): number {
  const scores = computeScores();
  if (!scores) return baseWeight;
  const key = mapGrade(text);
  // Returns 0 ahead of the minimum at the end, so a grade below the floor cannot come up through
  // it.
  if (isVisibleGradeBelow(key, getGradeFloor(scores))) return 0;
  const score = computeGradeEffectiveScore(scores);
  const distance =
    score - (state.strength?.gradeDistributionPrior?.targets?.[key] ?? GRADE_WHEEL[key].target);
  const { aPlus, sPlus, ssPlus } = scores.highCounts;
  const isSpecial = key === 'specialGradeLow' || key === 'specialGrade' || key === 'specialGradeHigh';

  // A bell curve with a width of 11.5: 10.06 at the target, about 6.1 when 11.5 points away, and
  // close to 0.06 far off.
  let multiplier = 0.06 + 10 * Math.exp(-(distance ** 2) / (2 * 11.5 ** 2));
  if (isSpecial && score < 64) multiplier *= 0.32;
  if (key === 'semiSpecialGrade1' && score < 53) multiplier *= 0.5;
  if ((key === 'support' || key === 'grade4') && score > 45) multiplier *= 0.18;
  if (key === 'grade1' && aPlus >= 3) multiplier *= 1.35;
  if (key === 'semiSpecialGrade1' && sPlus >= 3) multiplier *= 1.35;
  if (isSpecial && ssPlus >= 3) multiplier *= 1.5;
  // At a score of 42.5 and a base weight of 1, grade2 with its fallbacks weighs 10.06 * 2 = 20.12.
  return Math.max(0.05, baseWeight * multiplier * getGradeDistributionPrior(key));
}

function getGradeDistributionPrior(key: VisibleGradeKey): number {
  // A multiplier of 0 or less counts as not set and yields to the table's prior, so it cannot be
  // used to switch a grade off.
  const multiplier = state.strength?.gradeDistributionPrior?.multipliers?.[key] ?? 0;
  return multiplier > 0 ? multiplier : GRADE_WHEEL[key].prior;
}
