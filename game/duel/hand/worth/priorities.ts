// What a card is likely to deal, block and heal: the numbers by which the CPU plans, and discards are chosen.
import { isDirectBattleCardDefinition } from '../../actions/kinds.ts';
import { getDuelActionEntry } from '../../hand-card.ts';
import type { EffectNumbers, HandCard } from '../../types.ts';

/** What the card comes to between two fighters. Without it a card is taken at its printed numbers. */
export type SettledNumbers = Pick<EffectNumbers, 'damage' | 'block' | 'healing'> | null;

/** The black flash prints no damage: it takes a share of its target's HP. */
const BLACK_FLASH_DAMAGE = 45;
/** To take no damage at all in a turn is worth this much block. */
const BLOCK_OF_FULL_COVER = 80;

export function getCpuDamagePriority(card: HandCard, settled: SettledNumbers = null): number {
  const action = getDuelActionEntry(card);
  // A gesture strikes nobody yet, whatever the blow that it announces will do.
  if (action.effects?.karveltBoundWorldSlash) return 0;
  const printed = action.effect?.damage ?? (isDirectBattleCardDefinition(action) ? 0 : action.damage);
  const flash = action.effects?.ravokaiBlackFlash ? BLACK_FLASH_DAMAGE : 0;
  return Math.max(0, settled?.damage ?? 0, printed ?? 0, flash);
}

export function getCpuBlockPriority(card: HandCard, settled: SettledNumbers = null): number {
  const { effect, block, effects } = getDuelActionEntry(card);
  const cover = (1 - (effects?.incomingHpScale || 1)) * BLOCK_OF_FULL_COVER;
  return Math.max(0, settled?.block ?? 0, effect?.block ?? block ?? 0, effects?.block ?? 0, cover);
}

export function getCpuHealingPriority(card: HandCard, settled: SettledNumbers = null): number {
  const { baseHealing = 0, effects } = getDuelActionEntry(card);
  return Math.max(0, settled?.healing ?? 0, baseHealing, effects?.healing ?? 0);
}

export function isDuelCpuAttackAction(card: HandCard): boolean {
  return getCpuDamagePriority(card) > 0;
}
