// Finds characters and mechanisms by id or by name, in documents and lists of any form.
import { isRecord, type JsonRecord, recordOf, recordsOf } from '../base/json.ts';
import {
  lookupKey,
  looseLookupKey,
  normalizeCharacterProfile,
  normalizeCharacterText,
  type ProfileOptions,
  splitCharacterList,
} from './profile.ts';

interface CharacterSourceOptions extends ProfileOptions {
  customCards?: unknown;
  /**
   * Only an explicit false leaves the custom cards out; a missing value keeps them.
   */
  includeCustom?: boolean;
  normalize?: boolean;
}

/** The player's own characters first, then the document's. */
export function getCharacterCards(source: unknown, options: CharacterSourceOptions = {}): JsonRecord[] {
  const custom = options.includeCustom === false ? [] : recordsOf(options.customCards);
  // The order decides lookups: the finders below stop at the first hit, so a custom card hides a
  // document card with the same id. Duplicates are not removed here.
  const cards = [...custom, ...recordsOf(isRecord(source) ? source.cards : source)];
  // Normalizing happens before any search, so with this option the lookups compare the normalized
  // ids and names, not the raw ones.
  return options.normalize ? cards.map((card) => ({ ...normalizeCharacterProfile(card, options) })) : cards;
}

export function sortCharacterCardsByName<Card>(cards: readonly Card[]): Card[] {
  const byChineseName = new Intl.Collator('zh-Hans-CN'); // too slow to be made while the page starts
  const name = (card: Card): string => normalizeCharacterText(isRecord(card) ? card.displayName : '');
  // Sorting works in place, so the copy keeps the caller's list in its order. Cards with equal
  // names keep their relative order.
  return [...cards].sort((left, right) => byChineseName.compare(name(left), name(right)));
}

export function lookupCharacterById(
  source: unknown,
  id: unknown,
  options?: CharacterSourceOptions,
): JsonRecord | null {
  // `id` counts only when `characterId` is empty. A card with characterId "a" and id "b" is not
  // found here by "b", though the lookup by name, which tries both, does find it.
  return findById(getCharacterCards(source, options), id, (card) => card.characterId || card.id);
}

export function lookupCharacterByName(
  source: unknown,
  name: unknown,
  options?: CharacterSourceOptions,
): JsonRecord | null {
  return findByName(getCharacterCards(source, options), name, (card) => [
    card.characterId,
    card.id,
    card.displayName,
    card.name,
    card.characterName,
  ]);
}

export function lookupCharacter(
  source: unknown,
  query: unknown,
  options?: CharacterSourceOptions,
): JsonRecord | null {
  const [id, name] = isRecord(query)
    ? [query.id || query.characterId, query.name || query.displayName || query.characterName]
    : [query, query];
  // The whole list is searched by id before any name is tried, so an id match on the last card
  // beats a name match on the first.
  return lookupCharacterById(source, id, options) ?? lookupCharacterByName(source, name, options);
}

interface MechanismSourceOptions {
  type?: string;
}

/** The mechanisms, then the cursed tools; `type` narrows to one of the two. */
export function getMechanismCards(source: unknown, options: MechanismSourceOptions = {}): JsonRecord[] {
  // A bare list cannot be told apart into mechanisms and tools, so `type` has no effect on it.
  if (!isRecord(source)) return recordsOf(source);
  const { type = 'all' } = options;
  // A `type` that neither list knows leaves both flags false and yields both kinds, just as "all"
  // does.
  const onlyTools = ['tool', 'cursedTool', 'cursedTools'].includes(type);
  const onlyMechanisms = ['mechanism', 'mechanisms'].includes(type);
  return [
    ...(onlyTools ? [] : recordsOf(source.mechanisms)),
    ...(onlyMechanisms ? [] : recordsOf(source.cursedTools)),
  ];
}

export function lookupMechanismById(
  source: unknown,
  id: unknown,
  options?: MechanismSourceOptions,
): JsonRecord | null {
  return findById(getMechanismCards(source, options), id, (entry) => entry.id);
}

export function lookupMechanismByName(
  source: unknown,
  name: unknown,
  options?: MechanismSourceOptions,
): JsonRecord | null {
  // Keywords count as names here, but a keyword must equal the whole name; only the text matching
  // below looks for it inside a longer text.
  return findByName(getMechanismCards(source, options), name, (entry) => [
    entry.id,
    entry.displayName,
    entry.name,
    entry.text,
    ...keywordsOf(entry),
  ]);
}

export function lookupMechanism(
  source: unknown,
  query: unknown,
  options?: MechanismSourceOptions,
): JsonRecord | null {
  const [id, name] = isRecord(query)
    ? [query.id, query.name || query.displayName || query.text]
    : [query, query];
  return lookupMechanismById(source, id, options) ?? lookupMechanismByName(source, name, options);
}

/** Every entry of which a keyword stands in the text. */
export function matchMechanismsForText(
  source: unknown,
  text: unknown,
  options?: MechanismSourceOptions,
): JsonRecord[] {
  const searched = text ? String(text) : '';
  // Every text includes the empty one, so without the first test an entry with an empty keyword
  // would match everything. The comparison respects case.
  return getMechanismCards(source, options).filter((entry) =>
    keywordsOf(entry).some((keyword) => keyword !== '' && searched.includes(keyword)),
  );
}

export function matchMechanismsForProfile(
  source: unknown,
  profile: unknown,
  options?: MechanismSourceOptions,
): JsonRecord[] {
  const texts = recordOf(profile);
  const evidence = [
    texts.displayName,
    texts.name,
    texts.techniqueName,
    texts.techniqueDescription,
    texts.domainProfile,
    texts.externalResource,
    texts.notes,
    ...[texts.innateTraits, texts.advancedTechniques, texts.loadout].flatMap((list) =>
      splitCharacterList(list),
    ),
  ];
  // The space keeps a keyword from arising across two fields: "六" and "眼" become "六 眼", which does
  // not contain "六眼".
  return matchMechanismsForText(source, evidence.filter(Boolean).join(' '), options);
}

function keywordsOf(entry: JsonRecord): string[] {
  // Without a `match` list an entry matches no text, yet can still be found by id or name.
  // Keywords that are numbers become text, 6 turning into "6".
  return Array.isArray(entry.match) ? entry.match.map(String) : [];
}

function findById(
  entries: readonly JsonRecord[],
  id: unknown,
  idOf: (entry: JsonRecord) => unknown,
): JsonRecord | null {
  const key = lookupKey(id);
  // An empty key must find nothing, or it would hit the first entry whose own id also gives an
  // empty key. The final `|| null` turns both the empty key and a failed search into null.
  return (key && entries.find((entry) => lookupKey(idOf(entry)) === key)) || null;
}

/** Exact names and names without punctuation count alike; the first entry with either wins. */
function findByName(
  entries: readonly JsonRecord[],
  name: unknown,
  namesOf: (entry: JsonRecord) => readonly unknown[],
): JsonRecord | null {
  const key = lookupKey(name);
  const looseKey = looseLookupKey(name);
  if (!key) return null;
  // A name may have nothing left in its loose form. Two such names would then count as equal, so
  // an empty loose key is ignored and only the exact key decides.
  const matches = (candidate: unknown): boolean =>
    lookupKey(candidate) === key || (looseKey !== '' && looseLookupKey(candidate) === looseKey);
  return entries.find((entry) => namesOf(entry).some(matches)) ?? null;
}
