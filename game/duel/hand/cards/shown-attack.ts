// The attack number on a card's face. The page prints it, and one boss of the night weighs a blow by it.
import type { DuelAction } from '../../types.ts';
import type { HandCardView } from './view-model.ts';

/** A card that does not strike itself shows what its unit strikes with. */
export function getDuelCompactAttackValue(
  { numericPreview }: Pick<HandCardView, 'numericPreview'>,
  { unitStats, summonSpec }: DuelAction,
): number {
  return numericPreview.finalDamage || (unitStats ?? summonSpec?.unitStats)?.damage || 0;
}
