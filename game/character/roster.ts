// The official roster: one well-formed record for each named character, whatever form it was shipped in.
import { isRecord, type JsonRecord, listOf, recordOf } from '../base/json.ts';
import { distinct } from '../base/lists.ts';
import { toSafeText } from '../base/text.ts';
import { BODY_AND_TOOL_TAGS, ZERO_ENERGY_RESTRICTION } from './hand-tags/hand-tags.ts';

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
  const source = recordOf(raw);
  return withOneTagList({ ...entry, ...source }, [...tags, ...listOf(source.specialHandTags)]);
}

export function normalizeCharacterRecord(raw: unknown): CharacterCard {
  const source = recordOf(raw);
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
    ...withOneTagList(source, isRestricted ? tags.filter((tag) => BODY_AND_TOOL_TAGS.has(tag)) : tags),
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

const text = (value: unknown): string => toSafeText(value);
