// The special cards that a player has written for a character of his own.
import type { JsonRecord } from '../../base/json.ts';
import { oncePerRecord } from '../../base/remember.ts';
import { getDuelSpecialCardByCardId } from '../actions/battle-cards.ts';
import { withOwnIds } from '../actions/words-ids.ts';
import { uniqueFeatureList } from '../feature-text.ts';
import { findOwnCard } from '../fighters/own-card.ts';
import { buildCustomDuelSpecialHandTag } from '../fighters/pool/tag-lists.ts';
import type { DuelAction, DuelCharacterCard, DuelResource } from '../types.ts';
import { readAuthoredCard } from './authored/card.ts';

/** The actions are shared. A copy of a battle card is left out: that card is dealt to its owners only. */
export function buildCustomDuelSpecialActions(actor: DuelResource): DuelAction[] {
  const character = findOwnCard(actor.characterCardProfile);
  if (!character) return [];
  const actions = new Map<string, DuelAction>();
  for (const action of readCardsOf(character))
    if (!namesBattleCard(action) && !actions.has(action.id)) actions.set(action.id, action);
  return [...actions.values()];
}

const readCardsOf = oncePerRecord(({ customHandCards = [], characterId }: DuelCharacterCard) =>
  withOwnIds(customHandCards).flatMap((written: JsonRecord, place) => {
    const card = readAuthoredCard(written, `custom_action_${characterId}_${place + 1}`);
    return card ? normalizeOwnedCustomDuelSpecialAction(card, characterId) : [];
  }),
);

function namesBattleCard({ sourceCardId, cardId, actionId, id }: DuelAction): boolean {
  return [sourceCardId, cardId, actionId, id].some((name) => name && getDuelSpecialCardByCardId(name));
}

function normalizeOwnedCustomDuelSpecialAction(card: DuelAction, ownerId: string): DuelAction {
  const family = buildCustomDuelSpecialHandTag(ownerId);
  const specialHandTags = uniqueFeatureList([
    ...(card.specialHandTags ?? []),
    ...(card.特殊手札 ?? []),
    family,
  ]);
  return {
    ...card,
    customDuelCard: true,
    customCharacterId: ownerId,
    sourceTechniqueFamily: family,
    specialHandTags,
    特殊手札: specialHandTags,
    specialHandCard: true,
    exclusiveToCharacters: [ownerId],
    tags: uniqueFeatureList([...(card.tags ?? []), '特殊手札', family]),
  };
}
