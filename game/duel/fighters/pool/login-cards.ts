// Characters that a login card, an online room or the lobby hands over join the player's own list, and leave it
// again. The list is changed in place; whoever shows it looks at the answer to see whether anything happened.
import { isSameJson, type JsonRecord, listOf, recordsOf } from '../../../base/json.ts';
import { uniqueFeatureList } from '../../feature-text.ts';
import type { DuelCharacterCard } from '../../types.ts';
import { readDuelCharacterCard } from '../character-card.ts';
import { normalizeCustomDuelMechanismSourceTags } from './mechanism-source-tags.ts';
import { buildCustomDuelSpecialHandTag, normalizeCustomDuelSpecialHandTags } from './tag-lists.ts';
import { inferCustomDuelTechniqueSpecialHandTags } from './technique-tags.ts';

export interface HandOver {
  ownerId?: string;
  /** Milliseconds since the epoch; they name a card that comes without an id. */
  now: number;
  /** Gives one of the character's own hand cards the shape in which it is dealt, bound to its owner. */
  shapeHandCard(card: JsonRecord, specialHandTags: readonly string[], characterId: string): JsonRecord;
}

export interface ImportResult {
  imported: number;
  total: number;
  /** All of them were there already, just so. */
  skipped?: true;
}

/** A card takes the place of the one with its id, wherever that one came from. */
export function importLoginCardCharacters(
  own: DuelCharacterCard[],
  handed: unknown,
  handOver: HandOver,
): ImportResult {
  const cards = recordsOf(handed)
    .map((card) => normalizeLoginCardCharacterForPool(card, handOver))
    .filter((card) => card.characterId !== '');
  if (cards.length === 0) return { imported: 0, total: own.length };
  const placeOf = (card: DuelCharacterCard): number =>
    own.findIndex(({ characterId }) => characterId === card.characterId);
  // One login hands its characters over twice.
  if (cards.every((card) => isSameJson(own[placeOf(card)], card)))
    return { imported: 0, total: own.length, skipped: true };
  for (const card of cards) {
    const place = placeOf(card);
    if (place < 0) own.push(card);
    else own[place] = card;
  }
  return { imported: cards.length, total: own.length };
}

/** Only characters that were handed over go; with an owner id, only that owner's. */
export function removeLoginCardCharactersFromPool(
  own: DuelCharacterCard[],
  ids: unknown,
  { ownerId }: Pick<HandOver, 'ownerId'> = {},
): { removed: number; total: number } {
  const listed = uniqueFeatureList([ids].flat());
  const goes = (card: DuelCharacterCard): boolean =>
    listed.includes(card.characterId) &&
    card.__loginCardCharacter === true &&
    (!ownerId || card.__loginCardOwnerId === ownerId);
  const kept = own.filter((card) => !goes(card));
  const removed = own.length - kept.length;
  own.splice(0, own.length, ...kept);
  return { removed, total: own.length };
}

export function normalizeLoginCardCharacterForPool(
  handed: Readonly<JsonRecord>,
  { ownerId, now, shapeHandCard }: HandOver,
): DuelCharacterCard {
  const card = readDuelCharacterCard({
    ...handed,
    characterId: handed.characterId || handed.id || `login_card_${now.toString(36)}`,
    displayName: handed.displayName || handed.name || '未命名角色',
    selectedLibrary: handed.selectedLibrary ?? handed.librarySelection,
  });
  const ownerTag = buildCustomDuelSpecialHandTag(card.characterId);
  const tags = normalizeCustomDuelSpecialHandTags(
    ownerTag,
    normalizeCustomDuelMechanismSourceTags(card),
    // Its technique may have got its cards after the character was stored.
    inferCustomDuelTechniqueSpecialHandTags(card.techniqueName ?? ''),
  );
  const given = new Set(tags.filter((tag) => tag !== ownerTag));
  return {
    ...card,
    specialHandTags: tags,
    特殊手札: tags,
    explicitSpecialHandTags: normalizeCustomDuelSpecialHandTags(card.explicitSpecialHandTags, tags),
    techniqueFamilies: normalizeCustomDuelSpecialHandTags(card.techniqueFamilies, ownerTag),
    customHandCards: (card.customHandCards ?? []).map((handCard) =>
      shapeHandCard(takeBackTags(handCard, given), [ownerTag], card.characterId),
    ),
    customDuel: card.customDuel !== false,
    source: card.source || 'login-card',
    __loginCardCharacter: true,
    __loginCardOwnerId: ownerId || (card.__loginCardOwnerId ?? ''),
  };
}

/** A stored hand card has those of its character, too. They would stay on it when he learns another technique. */
function takeBackTags(handCard: JsonRecord, given: ReadonlySet<unknown>): JsonRecord {
  const left = { ...handCard };
  for (const field of ['tags', 'specialHandTags', '特殊手札'])
    if (field in left) left[field] = listOf(left[field]).filter((tag) => !given.has(tag));
  return left;
}
