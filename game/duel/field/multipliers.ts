// How strong a fighter or a unit is, as a factor that other blows borrow.
import { roundStored } from '../../base/numbers.ts';
import { type DuelCombatStats, getDuelCharacterCombatStats } from '../cards/numbers/combat-stats.ts';
import type { BattlefieldUnit, DuelResource } from '../types.ts';

export function getDuelCePoolMultiplierForResource(holder: DuelResource | BattlefieldUnit): number {
  return multipliersOf(holder).cePool;
}

/** By strength or by speed, whichever is greater. */
export function getDuelMartialMultiplierForResource(holder: DuelResource | BattlefieldUnit): number {
  const { physicalPower, speed } = multipliersOf(holder);
  return Math.max(physicalPower, speed);
}

/** The share `scale` of a summoner's multiplier. A weak summoner's bird is weak too: there is no floor at 1. */
export function getScaledStarRageMultiplier(multiplier: number, scale = 0, cap = 1): number {
  if (scale <= 0) return 1;
  const borrowed = 1 + (Math.max(0.1, multiplier || 1) - 1) * scale;
  return roundStored(Math.min(Math.max(1, cap), borrowed), 4);
}

function multipliersOf(holder: DuelResource | BattlefieldUnit): DuelCombatStats['multipliers'] {
  const panel = 'unitStats' in holder ? { baseStats: holder.unitStats.baseStats ?? {} } : holder;
  return getDuelCharacterCombatStats(panel).multipliers;
}
