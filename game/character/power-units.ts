// Strength for players: a unit that doubles with every 1.55 points of score, and one for disruption.
import { groupThousands, trimFraction } from '../base/format.ts';
import { roundTo, toNumber } from '../base/numbers.ts';
import { clampCharacterScore } from './ranks.ts';

export type PowerBand = 'weak' | 'normal-' | 'normal' | 'strong' | 'special';

export interface CombatPowerUnit {
  value: number;
  label: string;
  /** The 0-12 score behind the value. */
  scoreBasis: number;
  band: PowerBand;
  formula: string;
}

export interface DisruptionUnit {
  score: number;
  value: number;
  label: string;
  band: PowerBand;
}

/**
 * The rising order matters, because the first bound above the value decides. A value of 420 is
 * already 'normal-', and from 5200 on no row fits, which leaves 'special'.
 */
const BANDS: readonly (readonly [below: number, band: PowerBand])[] = [
  [420, 'weak'],
  [850, 'normal-'],
  [2100, 'normal'],
  [5200, 'strong'],
];

/** 1,600 or 2.14万. */
export function formatCombatPowerUnit(value: unknown): string {
  const number = toNumber(value);
  return number >= 10000 ? `${trimFraction(number / 10000, 2)}万` : groupThousands(number);
}

export function getCombatPowerUnitBand(value: unknown): PowerBand {
  const number = toNumber(value);
  return BANDS.find(([below]) => number < below)?.[1] ?? 'special';
}

export function buildCombatPowerUnit(score: unknown): CombatPowerUnit {
  const scoreBasis = clampCharacterScore(score, 0, 12);
  // The exponent takes the score before it is rounded to four places. Score 0 gives 100 and 12
  // gives 21407, shown as 2.14万; a B, score 4, gives round(100 * 2^2.58) = 598, band 'normal-'.
  const value = Math.round(100 * 2 ** (scoreBasis / 1.55));
  return {
    value,
    label: formatCombatPowerUnit(value),
    scoreBasis: roundTo(scoreBasis, 4),
    band: getCombatPowerUnitBand(value),
    formula: 'round(100 * 2^(instantPowerScore / 1.55))',
  };
}

export function buildCharacterDisruptionUnit(score: unknown): DisruptionUnit {
  const basis = clampCharacterScore(score, 0, 12);
  // This curve is flatter than that of combat power, doubling every 1.85 points, yet it is read
  // against the same bands: score 4 gives 448 and 12 gives 8967.
  const value = Math.round(100 * 2 ** (basis / 1.85));
  return {
    score: roundTo(basis, 4),
    value,
    label: formatCombatPowerUnit(value),
    band: getCombatPowerUnitBand(value),
  };
}
