// The official roster: one well-formed record for each named character, whatever form it was shipped in, and
// the bridge that ties it to its battle character.
import { isRecord, type JsonRecord, listOf, recordsOf } from '../base/json.ts';
import { distinct } from '../base/lists.ts';
import { toSafeText } from '../base/text.ts';

/** An official character. Fields that are not named here pass through from the source. */
export interface CharacterCard extends JsonRecord {
  name: string;
  displayName: string;
  innateTraits: string[];
  advancedTechniques: string[];
  loadout: string[];
  selectedMechanisms: string[];
  selectedToolTags: string[];
  /** Which special hand cards a duel may deal. */
  specialHandTags: string[];
}

const ZERO_ENERGY_RESTRICTION = 'zero_ce_heavenly_restriction';
/** All that a character without cursed energy can hold in hand: itself, and tools. */
const ZERO_ENERGY_TAGS: ReadonlySet<string> = new Set([
  ZERO_ENERGY_RESTRICTION,
  'cursed_tool_user',
  'obquintar',
  'vondrecol',
  'ophirant',
  'wendrabo',
  'drisquane',
  'weapon_inventory_curse',
]);

/** Joins a manifest entry with the character's own file; the file wins on every field that it has. */
export function mergeCharacterManifestEntryRecord(entry: unknown, raw: unknown): unknown {
  if (!isRecord(entry)) return raw;
  const tags = [
    ...listOf(entry.specialHandTags),
    ...listOf(entry.specialhandTags),
    ...listOf(entry.explicitSpecialHandTags),
    ...listOf(entry.特殊手札),
  ];
  if (tags.length === 0) return raw;
  const source = isRecord(raw) ? raw : {};
  return withOneTagList({ ...entry, ...source }, [...tags, ...listOf(source.specialHandTags)]);
}

export function normalizeCharacterRecord(raw: unknown): CharacterCard {
  const source = isRecord(raw) ? raw : {};
  const tags = distinct(
    cleanedList([
      ...listOf(source.specialHandTags),
      ...listOf(source.specialhandTags),
      ...listOf(source.特殊手札),
      ...listOf(source.explicitSpecialHandTags),
    ]),
  );
  const isRestricted = tags.includes(ZERO_ENERGY_RESTRICTION);
  const name = text(source.name) || text(source.displayName) || text(source.characterId);
  return {
    ...withOneTagList(source, isRestricted ? tags.filter((tag) => ZERO_ENERGY_TAGS.has(tag)) : tags),
    name,
    displayName: text(source.displayName) || name,
    ...(isRestricted && {
      technique: '',
      techniqueName: '',
      techniqueText: '',
      techniqueDescription: '',
      domainProfile: '',
    }),
    innateTraits: cleanedList(source.innateTraits),
    advancedTechniques: isRestricted ? [] : cleanedList(source.advancedTechniques),
    loadout: cleanedList(source.loadout),
    selectedMechanisms: cleanedList(source.selectedMechanisms),
    selectedToolTags: cleanedList(source.selectedToolTags),
  };
}

/** Older sources spell the tags' key in four ways; a card has one. */
function withOneTagList<Tag>(source: JsonRecord, specialHandTags: Tag[]) {
  const { specialhandTags: _one, explicitSpecialHandTags: _two, 特殊手札: _three, ...rest } = source;
  return { ...rest, specialHandTags };
}

/** Texts without blanks at their ends, without empty ones and without "none". */
function cleanedList(value: unknown): string[] {
  return listOf(value)
    .map((element) => text(element).trim())
    .filter((element) => element !== '' && element !== '无');
}

/** The curse king's two-era baseline card stands for the full battle record, not for the short one of its name. */
export const BATTLE_CHARACTER_BRIDGE_ALIASES: Readonly<Record<string, string>> = Object.freeze({
  morvane_heian_or_corlandis: 'morvane_heian_corlandis',
});

const BATTLE_FLAGS = [
  'hasDomainAccess',
  'hasCe',
  'ceLimited',
  'hasInnateTechnique',
  'isZeroCe',
  'isCurse',
  'usesCursedTools',
] as const;

/** Gives each card the battle tags and flags that the duel needs. */
export function enrichCharacterCardsWithBattleCharacters(
  characterCardsDocument: JsonRecord,
  battleCharactersDocument: unknown,
): JsonRecord {
  const cards = listOf(characterCardsDocument.cards);
  if (cards.length === 0 || !isRecord(battleCharactersDocument)) return characterCardsDocument;
  if (!Array.isArray(battleCharactersDocument.characters)) return characterCardsDocument;
  let matched = 0;
  const enriched = cards.map((card) => {
    const fighter = isRecord(card) && findBattleCharacterForCharacterCard(card, battleCharactersDocument);
    if (!fighter) return card;
    matched += 1;
    return enrichCard(card, fighter);
  });
  return {
    ...characterCardsDocument,
    battleCharacterBridge: {
      schema: 'vesk-battle-character-runtime-bridge-v1',
      source: 'data/battle/characters.json',
      matched,
      total: cards.length,
    },
    cards: enriched,
  };
}

function enrichCard(card: JsonRecord, fighter: JsonRecord): JsonRecord {
  const flags = isRecord(fighter.flags) ? fighter.flags : {};
  const joined = (key: 'cardTags' | 'traits'): string[] =>
    uniqueBattleCharacterBridgeList([...listOf(card[key]), ...listOf(fighter[key])]);
  return {
    ...card,
    battleCharacterId: fighter.id,
    battleCharacterName: fighter.name,
    cardTags: joined('cardTags'),
    traits: joined('traits'),
    domainId: card.domainId || fighter.domainId || '',
    ...Object.fromEntries(BATTLE_FLAGS.map((flag) => [flag, card[flag] ?? flags[flag]])),
  };
}

/** The card's battle character by its id, else by its exact name, else by the best score. */
export function findBattleCharacterForCharacterCard(
  card: JsonRecord,
  battleCharactersDocument: unknown,
): JsonRecord | undefined {
  const characters = recordsOf(isRecord(battleCharactersDocument) && battleCharactersDocument.characters);
  const name = normalizeBattleCharacterBridgeText(card.name || card.displayName);
  return (
    findBattleCharacterByExplicitIdentity(card, characters) ??
    (name === ''
      ? undefined
      : characters.find((character) => normalizeBattleCharacterBridgeText(character.name) === name)) ??
    findBestScored(card, characters)
  );
}

export function findBattleCharacterByExplicitIdentity(
  card: JsonRecord,
  characters: readonly JsonRecord[],
): JsonRecord | undefined {
  for (const identity of getBattleCharacterBridgeIdentityValues(card)) {
    const id = BATTLE_CHARACTER_BRIDGE_ALIASES[identity] ?? identity;
    const found = characters.find((character) => character.id === id);
    if (found) return found;
  }
  return undefined;
}

export function getBattleCharacterBridgeIdentityValues(card: JsonRecord): string[] {
  const profile = isRecord(card.profile) ? card.profile : {};
  return uniqueBattleCharacterBridgeList([
    card.id,
    card.characterId,
    card.profileId,
    card.battleCharacterId,
    profile.id,
    profile.characterId,
  ]);
}

/** From here on a score is a match; in practice one name must contain the other. */
const MATCHING_SCORE = 500;

function findBestScored(card: JsonRecord, characters: readonly JsonRecord[]): JsonRecord | undefined {
  let best: { character: JsonRecord; score: number } | undefined;
  for (const character of characters) {
    const score = scoreBattleCharacterBridgeMatch(character, card);
    if (score >= MATCHING_SCORE && score > (best?.score ?? 0)) best = { character, score };
  }
  return best?.character;
}

export function scoreBattleCharacterBridgeMatch(character: JsonRecord, card: JsonRecord): number {
  const cardName = normalizeBattleCharacterBridgeText(card.name || card.displayName || card.id);
  const name = normalizeBattleCharacterBridgeText(character.name || character.id);
  const areNamed = cardName !== '' && name !== '';
  if (areNamed && cardName === name) return 10_000;
  const cardText = normalizeBattleCharacterBridgeText(
    [
      card.id,
      card.characterId,
      card.profileId,
      card.name,
      card.displayName,
      card.technique,
      card.techniqueName,
      card.techniqueDescription,
      card.domainProfile,
      ...listOf(card.specialHandTags),
      ...listOf(card.特殊手札),
    ]
      .map(text)
      .join(''),
  );
  const probes = [
    character.id,
    character.name,
    character.domainId,
    ...listOf(character.traits),
    ...listOf(character.cardTags),
  ].map(normalizeBattleCharacterBridgeText);
  return probes
    .filter((probe) => probe.length >= 3 && cardText.includes(probe))
    .reduce(
      (score, probe) => score + Math.min(20, probe.length),
      areNamed && (cardName.includes(name) || name.includes(cardName)) ? MATCHING_SCORE : 0,
    );
}

/** The form in which names are compared; full-width punctuation stays. */
export function normalizeBattleCharacterBridgeText(value: unknown): string {
  return text(value)
    .toLowerCase()
    .replace(/[\s_\-()[\]/\\:,.!]/g, '');
}

export function battleCharacterBridgeList(value: unknown): string[] {
  return listOf(value)
    .map(text)
    .filter((element) => element !== '');
}

export function uniqueBattleCharacterBridgeList(values: unknown): string[] {
  return distinct(battleCharacterBridgeList(values));
}

const text = (value: unknown): string => toSafeText(value);
