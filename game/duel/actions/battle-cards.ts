// The document of battle cards as the duel looks into it, and a battle card made ready for a hand.
import { oncePerRecord } from '../../base/remember.ts';
import { state } from '../../state/state.ts';
import { getBattleCardMatchTags } from '../battle-cards/ownership.ts';
import type { DuelAction } from '../types.ts';
import { isCommonDuelBattleCardDefinition, isDirectBattleCardDefinition } from './kinds.ts';
import { getDomainSource, prepareDirectBattleCardRuntimeAction, readMechanics } from './preparation.ts';

const NO_CARDS: readonly DuelAction[] = Object.freeze([]);

/** The same list for as long as the document stays: what follows from it can be remembered by it. */
export function getRawDuelSpecialCards(): readonly DuelAction[] {
  return (state.battleCards ?? state.duelSpecialCards)?.cards ?? NO_CARDS;
}

/** The first card that has this `cardId`, `actionId` or `id`. */
export function getDuelSpecialCardByCardId(cardId: string): DuelAction | undefined {
  return indexCards(getRawDuelSpecialCards()).get(cardId.trim());
}

/** Each card is prepared once, and the action is shared: whoever changes it changes a copy. */
export function prepareDirectBattleCardHandAction(card: DuelAction): DuelAction {
  return preparerFor(getDomainSource() ?? NO_DOMAINS)(card);
}

const NO_DOMAINS = {};
/** What a card does in a domain stands in another document. */
const preparerFor = oncePerRecord((_domains: object) => oncePerRecord(buildHandAction));

function buildHandAction(card: DuelAction): DuelAction {
  if (!isDirectBattleCardDefinition(card)) return card;
  const isCommon = isCommonDuelBattleCardDefinition(card);
  const actionId = getCanonicalDirectBattleCardActionId(card);
  const cardId = (card.cardId || card.id || actionId).trim();
  const families = isCommon ? [] : getBattleCardMatchTags(card);
  return prepareDirectBattleCardRuntimeAction({
    ...card,
    ...card.effect.special,
    ...readMechanics(card),
    id: actionId,
    actionId,
    cardId,
    sourceCardId: card.id || cardId,
    label: card.name || cardId,
    ...(card.type && { cardType: card.type }),
    specialHandCard: !isCommon,
    techniqueFeatureHand: !isCommon,
    sourceTechniqueFamily: isCommon ? '' : (card.sourceTechniqueFamily || families[0] || '').trim(),
    specialHandTags: families,
    特殊手札: families,
    handSource: isCommon ? 'battle-direct-common-card' : 'battle-direct-card',
  });
}

/** A common card stands for the action that its id names after "card_". */
function getCanonicalDirectBattleCardActionId(card: DuelAction): string {
  const sourceId = (card.id || card.cardId || '').trim();
  return (
    card.actionId?.trim() ||
    (isCommonDuelBattleCardDefinition(card) ? sourceId.replace(/^card_/, '') : sourceId)
  );
}

const indexCards = oncePerRecord((cards: readonly DuelAction[]): ReadonlyMap<string, DuelAction> => {
  const index = new Map<string, DuelAction>();
  for (const card of cards)
    for (const id of [card.cardId, card.actionId, card.id]) if (id && !index.has(id)) index.set(id, card);
  return index;
});
