// Turns any loose description of a character (an official card, a player's own, a decoded code, a form) into one
// canonical profile.

import { isRecord, type JsonRecord, recordOf } from '../base/json.ts';
import { memberOf } from '../base/lists.ts';
import { clamp, roundTo, toNumber } from '../base/numbers.ts';
import { toSafeText } from '../base/text.ts';
import type { VisibleGradeKey } from '../base/visible-grades.ts';
import { findGradeWord, gradeLabel, isVisibleGradeKey } from '../base/visible-grades.ts';
import { lookUp } from '../registry/namespaces.ts';
import { CONSTITUTION_APPLIED_NOTE } from './constitutions.ts';
import { LIST_LENGTH, LONG_TEXT_LENGTH, TEXT_LENGTH } from './custom-texts.ts';
import { inferHandTagsFromKeywords } from './hand-tags/hand-tag-keywords.ts';
import { HAND_TAG_FIELDS, SPECIAL_HAND_TAG_LIMIT } from './hand-tags/hand-tags.ts';
import { DUEL_DEFAULT_CUSTOM_STATS, DUEL_RANKS, type DuelRank } from './ranks.ts';

/** When in the story a character stands. */
export const CHARACTER_STAGES = [
  'custom',
  'tresholt',
  'volume0',
  'mainStart',
  'velin',
  'velinToFrostrend',
  'frostrendGame',
  'frostrendGameToCorlandis',
  'corlandis',
  'heianToCorlandis',
  'ancient400',
  'after68',
  'tessavine',
] as const;
export type CharacterStage = (typeof CHARACTER_STAGES)[number];

type StatName = keyof typeof DUEL_DEFAULT_CUSTOM_STATS;
export type CharacterBaseStats = Record<StatName, DuelRank>;

/**
 * `normalizeSelectedLibrary` writes these shelves out by hand, so a new name here does not compile
 * until it is added there; `evidenceOf` picks it up by itself.
 */
export const LIBRARY_SHELVES = [
  'techniques',
  'domains',
  'advanced',
  'resources',
  'tools',
  'cursedTools',
] as const;
export type SelectedLibrary = Record<(typeof LIBRARY_SHELVES)[number], string[]>;

export interface CharacterProfile {
  characterId: string;
  displayName: string;
  customDuel: boolean;
  stage: CharacterStage;
  baseStats: CharacterBaseStats;
  /**
   * Starts with the technique name when there is one, then the given traits, then the selected
   * mechanisms, so the list's limit cuts mechanisms first.
   */
  innateTraits: string[];
  advancedTechniques: string[];
  loadout: string[];
  selectedMechanisms: string[];
  selectedToolTags: string[];
  selectedLibrary: SelectedLibrary;
  externalResource: string;
  techniqueName: string;
  techniqueDescription: string;
  techniquePower: DuelRank;
  domainProfile: string;
  visibleGrade: VisibleGradeKey;
  /**
   * Free text from the source, or else the label of `visibleGrade`. The two can differ, since
   * `visibleGrade` is not derived from this text.
   */
  officialGrade: string;
  powerTier: string;
  /** Read by the trial, like the four answers after them, which stay absent when nobody gave them. */
  trialSubjectType: string;
  trialEligibility: string;
  verdictVocabulary: string;
  hasLegalAgency: unknown;
  hasSelfAwareness: unknown;
  canDefend: unknown;
  canRemainSilent: unknown;
  /**
   * Null means that no manual score was given; 0 is a real score and is kept.
   */
  debugManualCombatScore: number | null;
  debugManualCombatUnit: number | null;
  encodedCombatProfile: JsonRecord | null;
  specialConstitutionStatsApplied: boolean;
  /** The same list under three keys: older records and cards look for each of them. */
  specialHandTags: string[];
  specialhandTags: string[];
  特殊手札: string[];
  /**
   * Holds the source's own explicit tags first and then `specialHandTags`, inferred ones included,
   * so a tag in here does not prove that somebody declared it.
   */
  explicitSpecialHandTags: string[];
  notes: string;
}

interface ListOptions {
  limit?: number;
}

/**
 * These defaults step in only when the source's own grade or stage is not recognised; without them
 * the profile falls back on 'grade2' and 'custom'.
 */
export interface ProfileOptions {
  defaultGrade?: VisibleGradeKey;
  defaultStage?: CharacterStage;
}

const HAND_TAG_LIST = { limit: SPECIAL_HAND_TAG_LIMIT };

/** One line; nothing, false and 0 are no text. */
export function normalizeCharacterText(value: unknown, maxLength: unknown = TEXT_LENGTH): string {
  // Without this check a record would be turned into text as a whole; callers that accept records
  // pick a text field out of them first.
  if (!value || isRecord(value)) return '';
  return toSafeText(value).replace(/\s+/g, ' ').trim().slice(0, toNumber(maxLength, TEXT_LENGTH));
}

/**
 * Differs from the short form only in its limit: line breaks in a description or in notes become
 * single blanks here too.
 */
export function normalizeCharacterLongText(value: unknown, maxLength: unknown = LONG_TEXT_LENGTH): string {
  return normalizeCharacterText(value, toNumber(maxLength, LONG_TEXT_LENGTH));
}

/** A list, or a text with separators, as distinct texts; of two spellings the first stays. */
export function splitCharacterList(value: unknown, options: ListOptions = {}): string[] {
  // Only a text is cut at separators. The elements of an array are taken whole, so ['a,b'] stays
  // one entry while 'a,b' gives two.
  const items: readonly unknown[] = Array.isArray(value)
    ? value
    : toSafeText(value || '').split(/[\r\n]+|[,，、;；]+/);
  const found = new Map<string, string>();
  for (const item of items) {
    const text = normalizeCharacterText(
      isRecord(item) ? item.displayName || item.name || item.text || item.id : item,
    );
    // Spellings are compared without blanks and letter case: 'Iron Fist, ironfist' gives just
    // 'Iron Fist'. An element without text has an empty key and is dropped.
    const key = lookupKey(text);
    if (key && !found.has(key)) found.set(key, text);
  }
  // The limit is applied after duplicates are gone, so repeated entries take no places away from
  // later ones.
  return [...found.values()].slice(0, options.limit ?? LIST_LENGTH);
}

export function mergeCharacterList(primary: unknown, fallback: unknown, options: ListOptions = {}): string[] {
  // Both lists are split without a limit, so that the cut happens once, on the merged list.
  // Entries of `primary` stand first: they keep their spelling and are the last to be cut.
  const everything = { limit: Number.POSITIVE_INFINITY };
  return splitCharacterList(
    [...splitCharacterList(primary, everything), ...splitCharacterList(fallback, everything)],
    options,
  );
}

export function normalizeCharacterRank(value: unknown, fallback: DuelRank = 'B'): DuelRank {
  // All names in `DUEL_RANKS` are in capitals, so 'ex-' has to be raised to 'EX-' before the
  // lookup. The text is looked up as a whole, not by its beginning as in `readLeadingRank`.
  const rank = normalizeCharacterText(value, 8).toUpperCase();
  return memberOf(DUEL_RANKS, rank) ?? fallback;
}

export function normalizeCharacterGrade(
  value: unknown,
  fallback: VisibleGradeKey = 'grade2',
): VisibleGradeKey {
  const text = normalizeCharacterText(value, 60);
  if (isVisibleGradeKey(text)) return text;
  // The order decides for mixed texts: an exact key comes first, then a grade word found in the
  // text, and 辅助 counts only when neither was there.
  return findGradeWord(text) ?? (text.includes('辅助') ? 'support' : fallback);
}

export function labelCharacterGrade(value: unknown): string {
  // An unreadable grade is labelled as 'support' here, not as the 'grade2' that
  // `normalizeCharacterGrade` uses when called without a fallback.
  return gradeLabel(normalizeCharacterGrade(value, 'support'));
}

export function normalizeCharacterStage(value: unknown, fallback: CharacterStage = 'custom'): CharacterStage {
  const stage = normalizeCharacterText(value, 40);
  return memberOf(CHARACTER_STAGES, stage) ?? fallback;
}

export function normalizeCharacterBaseStats(
  stats: unknown,
  fallback: CharacterBaseStats = DUEL_DEFAULT_CUSTOM_STATS,
): CharacterBaseStats {
  const given = recordOf(stats);
  // Each stat falls back on its own, so one unreadable rank leaves the other five as given. Keys
  // besides these six do not reach the result.
  const rank = (stat: StatName): DuelRank => normalizeCharacterRank(given[stat], fallback[stat]);
  return {
    cursedEnergy: rank('cursedEnergy'),
    control: rank('control'),
    efficiency: rank('efficiency'),
    body: rank('body'),
    martial: rank('martial'),
    talent: rank('talent'),
  };
}

export function normalizeSelectedLibrary(value: unknown): SelectedLibrary {
  const library = recordOf(value);
  // A shelf may be an array or a separated text, and each one is limited by itself, not the
  // library as a whole.
  const shelf = (name: (typeof LIBRARY_SHELVES)[number]): string[] => splitCharacterList(library[name]);
  return {
    techniques: shelf('techniques'),
    domains: shelf('domains'),
    advanced: shelf('advanced'),
    resources: shelf('resources'),
    tools: shelf('tools'),
    cursedTools: shelf('cursedTools'),
  };
}

export function normalizeCharacterProfile(raw: unknown, options: ProfileOptions = {}): CharacterProfile {
  // Where two keys are joined by `||`, the second is read only if the first is falsy. An empty
  // text passes on to it, but an empty array does not: `innateTraits: []` hides a filled `traits`.
  const source = recordOf(raw);
  const displayName =
    normalizeCharacterText(source.displayName || source.name || source.characterName) || '未命名角色';
  const visibleGrade = normalizeCharacterGrade(source.visibleGrade, options.defaultGrade ?? 'grade2');
  const techniqueName = normalizeCharacterText(source.techniqueName || source.technique);
  const selectedMechanisms = splitCharacterList(source.selectedMechanisms || source.mechanismTags);
  const selectedToolTags = splitCharacterList(source.selectedToolTags || source.toolTags);
  // Traits and loadout stay raw here. They are split when merged into the profile below, and
  // `evidenceOf` splits them again for the hand tags.
  const traits = source.innateTraits || source.traits;
  const loadout = source.loadout || source.tools;
  const advancedTechniques = splitCharacterList(source.advancedTechniques || source.advanced);
  const selectedLibrary = normalizeSelectedLibrary(source.selectedLibrary || source.librarySelection);
  // The evidence is a hand-picked record rather than the source itself, so the technique's
  // description and the notes have no influence on inferred tags.
  const specialHandTags = readHandTags(source, {
    techniqueName,
    selectedMechanisms,
    selectedToolTags,
    innateTraits: traits,
    advancedTechniques,
    loadout,
    selectedLibrary,
  });
  // The id falls back on the display name without punctuation, and on 'character' when nothing
  // remains, as for a name of only brackets. The three tag keys share one array, so changing it in
  // place shows under each of them. In the manual values 0 counts as given and does not give way
  // to the older key; a manual unit of 0 is then raised to 1.
  return {
    characterId:
      normalizeCharacterText(source.characterId || source.id, 96) ||
      looseLookupKey(displayName) ||
      'character',
    displayName,
    customDuel: Boolean(source.customDuel),
    stage: normalizeCharacterStage(source.stage, options.defaultStage ?? 'custom'),
    baseStats: normalizeCharacterBaseStats(source.baseStats || source.stats),
    innateTraits: mergeCharacterList(
      techniqueName ? [techniqueName] : [],
      mergeCharacterList(traits, selectedMechanisms),
    ),
    advancedTechniques,
    loadout: mergeCharacterList(loadout, selectedToolTags),
    selectedMechanisms,
    selectedToolTags,
    selectedLibrary,
    externalResource: normalizeCharacterText(source.externalResource || source.resource),
    techniqueName,
    techniqueDescription: normalizeCharacterLongText(source.techniqueDescription),
    techniquePower: normalizeCharacterRank(source.techniquePower),
    domainProfile: normalizeCharacterText(source.domainProfile || source.domain),
    visibleGrade,
    officialGrade: normalizeCharacterText(source.officialGrade) || gradeLabel(visibleGrade),
    powerTier: normalizeCharacterText(source.powerTier || source.tier),
    trialSubjectType: normalizeCharacterText(source.trialSubjectType),
    trialEligibility: normalizeCharacterText(source.trialEligibility),
    verdictVocabulary: normalizeCharacterText(source.verdictVocabulary),
    hasLegalAgency: source.hasLegalAgency,
    hasSelfAwareness: source.hasSelfAwareness,
    canDefend: source.canDefend,
    canRemainSilent: source.canRemainSilent,
    debugManualCombatScore: optionalNumber(
      source.debugManualCombatScore || source.debugManualCombatScore === 0
        ? source.debugManualCombatScore
        : source.manualCombatScore,
      0,
      12,
    ),
    debugManualCombatUnit: optionalNumber(
      source.debugManualCombatUnit || source.debugManualCombatUnit === 0
        ? source.debugManualCombatUnit
        : source.manualCombatUnit,
      1,
      99999999,
    ),
    encodedCombatProfile: isRecord(source.encodedCombatProfile) ? source.encodedCombatProfile : null,
    specialConstitutionStatsApplied: areConstitutionStatsApplied(source),
    specialHandTags,
    specialhandTags: specialHandTags,
    特殊手札: specialHandTags,
    explicitSpecialHandTags: mergeCharacterList(
      source.explicitSpecialHandTags,
      specialHandTags,
      HAND_TAG_LIST,
    ),
    notes: normalizeCharacterLongText(source.notes),
  };
}

/** Declared tags stay as they were written; only without any are they read from what the character can do. */
function readHandTags(source: JsonRecord, evidence: JsonRecord): string[] {
  // Every field is read, not just the first that is filled. The order of `HAND_TAG_FIELDS`
  // therefore decides which spelling stays and which tags fall past the limit.
  const declared = HAND_TAG_FIELDS.flatMap((field) => splitCharacterList(source[field], HAND_TAG_LIST));
  // The joined list goes through the splitter once more, because two fields may name the same tag
  // and together exceed the limit that each of them kept.
  return declared.length > 0
    ? splitCharacterList(declared, HAND_TAG_LIST)
    : normalizeMechanismSourceTags(evidence);
}

function areConstitutionStatsApplied(source: JsonRecord): boolean {
  // The marks are searched in the shortened notes, so one that stands beyond `LONG_TEXT_LENGTH` is
  // not seen. The flag itself must be exactly `true`; 1 or 'true' does not count.
  const notes = normalizeCharacterLongText(source.notes);
  return (
    source.specialConstitutionStatsApplied === true ||
    notes.includes(CONSTITUTION_APPLIED_NOTE) ||
    /special_constitution_stats_applied/i.test(notes)
  );
}

function optionalNumber(value: unknown, min: number, max: number): number | null {
  // NaN as the fallback separates "no number" from a real 0, which a numeric fallback would blur.
  const number = toNumber(typeof value === 'string' ? value.trim() : value, Number.NaN);
  // A number out of range is pulled to the nearer end and not rejected: with the limits 0 and 12,
  // 15 becomes 12, and 3.14159 becomes 3.1416.
  return Number.isNaN(number) ? null : roundTo(clamp(number, min, max), 4);
}

/** The special hand tags that the sources speak of: by the strict registry, or by keywords without it. */
export function normalizeMechanismSourceTags(...sources: unknown[]): string[] {
  // Arrays among the sources are opened one level deep, so a call may pass single texts, records
  // or lists of them. All evidence becomes one text with blanks between the parts.
  const evidence = sources.flat().map(evidenceOf).filter(Boolean).join(' ');
  // Looked up anew on each call, so a registry that arrives later is used from then on.
  const registry = lookUp('VeskSpecialHandTagRegistry');
  // Both ways end in the same splitter, which removes duplicates and keeps the number of tags
  // within the hand's limit.
  return splitCharacterList(
    registry ? registry.normalizeMechanismSourceTagsFromText(evidence) : inferHandTagsFromKeywords(evidence),
    HAND_TAG_LIST,
  );
}

function evidenceOf(source: unknown): string {
  if (!isRecord(source)) return normalizeCharacterText(source, 240);
  const library = normalizeSelectedLibrary(source.selectedLibrary);
  // The older key names are read here as well, because callers may hand in raw records that never
  // went through `normalizeCharacterProfile`.
  const lists = [
    source.innateTraits || source.traits,
    source.advancedTechniques || source.advanced,
    source.loadout || source.tools,
    source.selectedMechanisms || source.mechanismTags,
    source.selectedToolTags || source.toolTags,
    ...HAND_TAG_FIELDS.map((field) => source[field]),
    ...LIBRARY_SHELVES.map((shelf) => library[shelf]),
  ];
  return [
    normalizeCharacterText(source.techniqueName),
    normalizeCharacterText(source.technique),
    ...lists.flatMap((list) => splitCharacterList(list)),
  ]
    .filter(Boolean)
    .join(' ');
}

/** Under which a name or an id is looked for: without blanks, in small letters. */
export function lookupKey(value: unknown): string {
  // The 240 characters are counted before the blanks are taken out. ' Iron  Fist ' becomes
  // 'ironfist'.
  return normalizeCharacterText(value, 240).replace(/\s/g, '').toLowerCase();
}

/** The lookup key without brackets and punctuation. */
export function looseLookupKey(value: unknown): string {
  // 'A-B（C）' becomes 'abc'. A name made only of such signs leaves an empty key, for which the
  // caller needs a fallback.
  return lookupKey(value).replace(/[（）()[\]【】「」『』·・/\\|:：,，.。;；_-]/g, '');
}
