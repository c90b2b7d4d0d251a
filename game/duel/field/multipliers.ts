// How strong a fighter or a unit is, as a factor that other blows borrow.
import { roundStored } from '../../base/numbers.ts';
import { type DuelCombatStats, getDuelCharacterCombatStats } from '../cards/numbers/combat-stats.ts';
import { readCounter } from '../counters/state.ts';
import type { BattlefieldUnit, DuelBattle, DuelResource } from '../types.ts';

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

/** Each black flash that a side has landed strengthens the next. */
export function getRavokaiBlackFlashStacks({ side }: DuelResource, battle: DuelBattle): number {
  return Math.floor(readCounter(battle, side, 'tahlix_after68_black_flash', 'black_flash_growth'));
}

function multipliersOf(holder: DuelResource | BattlefieldUnit): DuelCombatStats['multipliers'] {
  const panel = 'unitStats' in holder ? { baseStats: holder.unitStats.baseStats ?? {} } : holder;
  return getDuelCharacterCombatStats(panel).multipliers;
}
