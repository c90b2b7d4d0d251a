// Finding a card by its id: among those that a side may pick from, or anywhere on the table.
import { getDuelHandCandidateById } from '../../field/hand-caches.ts';
import { getActionId } from '../../hand-card.ts';
import { getDuelControlledSide } from '../../sides.ts';
import { DUEL_SIDES, type DuelBattle, type DuelSide, type HandCard } from '../../types.ts';

/** A side picks from its own two hands. The battle's lists count only for the side that they show. */
export function findAuthoritativeSelectionCandidate(
  actionId: string,
  battle: DuelBattle,
  side: DuelSide,
): HandCard | undefined {
  const isMeant = (card: HandCard) => getActionId(card) === actionId;
  const held = cardsHeldBy(battle, side).find(isMeant);
  if (held || side !== getDuelControlledSide(battle)) return held;
  const cached = getDuelHandCandidateById(battle, actionId);
  return [...cardsShown(battle), ...(cached ? [cached] : [])].find(isMeant);
}

/** The side's own copy where it has one; else anybody's, so that a refusal can say that it is not his to pick. */
export function findCandidateById(id: string, battle: DuelBattle, side: DuelSide): HandCard | undefined {
  return (
    findAuthoritativeSelectionCandidate(id, battle, side) ??
    [...DUEL_SIDES.flatMap((holder) => cardsHeldBy(battle, holder)), ...cardsShown(battle)].find((card) =>
      [card.id, card.actionId, card.cardId, card.action?.id].includes(id),
    )
  );
}

export function cardsHeldBy({ handState, domainHandState }: DuelBattle, side: DuelSide): HandCard[] {
  return [...handState[side].cards, ...domainHandState[side].cards];
}

function cardsShown({ actionChoices, domainHandCandidates, handCandidates }: DuelBattle): HandCard[] {
  return [...actionChoices, ...domainHandCandidates, ...handCandidates];
}
