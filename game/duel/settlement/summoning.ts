// The unit that a card brings.
import { file, type Play } from '../play.ts';
import { applyDuelSummonAction } from '../summons/summoning.ts';
import { summonByTechnique } from '../techniques/orders.ts';
import type { SummonReport, SummonResult } from '../types.ts';

/**
 * Gives the techniques the first chance to summon, and applies the card's own summon only if none
 * of them did. A report is filed here only for the card's own summon, and only if it brought a
 * unit.
 */
export function summon(play: Play): undefined {
  if (summonByTechnique(play)) return;
  const summoned = applyDuelSummonAction(play.action, play.actor, play.battle);
  if (summoned) file(play, 'summon', describeSummon(summoned));
}

/**
 * Cards are told by id alone, and an empty maintenance id means that the unit came without such a
 * card.
 */
function describeSummon({ unit, maintenanceCard, grantedHandCards }: SummonResult): SummonReport {
  const { id: unitId, name: unitName, side, ownerSide, control, hp, maxHp, damage } = unit;
  return {
    unitId,
    unitName,
    side,
    ownerSide,
    control,
    hp,
    maxHp,
    damage,
    maintenanceActionId: maintenanceCard?.id ?? '',
    grantedHandCards: grantedHandCards.map(({ id }) => id),
  };
}
