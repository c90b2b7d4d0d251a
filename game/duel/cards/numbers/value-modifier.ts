// By how much a fighter's ranks change what a standard card does. One multiplier serves damage, block, healing
// and domain pressure alike.
import { clamp, readNumber, roundStored } from '../../../base/numbers.ts';
import type { DuelCardBaseEffect } from './base-effect.ts';
import type { DuelCombatStats } from './combat-stats.ts';

export const MODIFIER_SOURCE = 'standardized-output-base-character-value-modifier';

export interface DuelValueModifierFactor {
  label: string;
  /** The fighter's multiplier, pressed together so that the ranks stay comparable. */
  value: number;
  rawValue: number;
  /** The card's weight. */
  coefficient: number;
  coefficientField: FactorStat;
  multiplier: number;
}

export interface DuelStandardValueModifier {
  factors: DuelValueModifierFactor[];
  totalMultiplier: number;
  weights: { cePool: number; ceControl: number; physical: number };
  source: typeof MODIFIER_SOURCE;
}

type FactorStat = 'cePool' | 'ceControl' | 'physicalPower';
type Multipliers = Partial<DuelCombatStats['multipliers']>;

export function buildDuelStandardValueModifierBreakdown(
  base: DuelCardBaseEffect,
  stats: { multipliers: Multipliers },
): DuelStandardValueModifier {
  const weights = getDuelStandardValueScaleWeights(base);
  const { multipliers } = stats;
  const factors = [
    ...factorOf('角色咒力总量', 'cePool', weights.cePool, multipliers),
    ...factorOf('角色咒力操纵', 'ceControl', weights.ceControl, multipliers),
    ...factorOf('角色体术', 'physicalPower', weights.physical, multipliers),
  ];
  const total = factors.reduce((product, factor) => product * factor.multiplier, 1);
  return {
    factors,
    totalMultiplier: roundStored(total, 3),
    weights: {
      cePool: roundStored(weights.cePool, 3),
      ceControl: roundStored(weights.ceControl, 3),
      physical: roundStored(weights.physical, 3),
    },
    source: MODIFIER_SOURCE,
  };
}

export function applyStandardModifier(baseValue: number, modifier: DuelStandardValueModifier): number {
  return baseValue > 0 ? roundStored(baseValue * modifier.totalMultiplier, 1) : 0;
}

/** Direct battle cards have no weights here. */
function getDuelStandardValueScaleWeights(base: DuelCardBaseEffect): DuelStandardValueModifier['weights'] {
  if (!('baseCePoolScale' in base)) return { cePool: 0, ceControl: 0, physical: 0 };
  return {
    cePool: Math.max(0, base.baseCePoolScale),
    ceControl: Math.max(0, base.baseCeControlScale),
    physical: Math.max(0, base.basePhysicalScale),
  };
}

/** Below the standard rank a weakness counts in full down to a floor; above it, every step counts less. */
function compressDuelPanelAttackMultiplier(multiplier: unknown): number {
  const written = readNumber(multiplier);
  if (!written) return 1;
  const value = Math.max(0.01, written);
  return value <= 1 ? clamp(value, 0.55, 1) : clamp(1 + (Math.sqrt(value) - 1) * 1.05, 1, 2.05);
}

function factorOf(
  label: string,
  stat: FactorStat,
  weight: number,
  multipliers: Multipliers,
): DuelValueModifierFactor[] {
  if (weight === 0) return [];
  const value = compressDuelPanelAttackMultiplier(multipliers[stat]);
  return [
    {
      label,
      value: roundStored(value, 3),
      rawValue: roundStored(value, 3),
      coefficient: roundStored(weight, 3),
      coefficientField: stat,
      multiplier: roundStored(Math.max(0.35, 1 + (value - 1) * weight), 3),
    },
  ];
}
