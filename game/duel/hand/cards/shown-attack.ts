// The attack number on a card's face. The page prints it, and one boss of the night weighs a blow by it.
import { getBattleRuntimeActionDamage } from '../../actions/numbers.ts';
import type { DuelAction } from '../../types.ts';
import type { HandCardView } from './view-model.ts';

/** A card that does not strike itself shows what it prints, or what its unit strikes with. */
export function getDuelCompactAttackValue(
  { numericPreview }: Pick<HandCardView, 'numericPreview'>,
  action: DuelAction,
): number {
  const sources = [
    numericPreview.finalDamage,
    getBattleRuntimeActionDamage(action),
    action.unitStats?.damage,
    action.summonSpec?.unitStats?.damage,
  ];
  return sources.find((damage = 0) => damage > 0) ?? 0;
}
