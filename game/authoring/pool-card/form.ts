// The character form, read: typed entries and picks from the library become one record.
import { listOf, recordFor, recordOf, recordsOf } from '../../base/json.ts';
import { memberOf } from '../../base/lists.ts';
import { toSafeText } from '../../base/text.ts';
import { CONSTITUTION_APPLIED_NOTE } from '../../character/constitutions.ts';
import {
  mergeDuelLocalList,
  normalizeCustomDuelText,
  parseOptionalDuelNumber,
  splitCustomDuelList,
} from '../../character/custom-texts.ts';
import type { CharacterBaseStats } from '../../character/profile.ts';
import { DUEL_RANKS, type DuelRank } from '../../character/ranks.ts';
import { readDomainScript } from '../../duel/battle-cards/domain-script.ts';
import { BATTLE_PANEL_STAT_KEYS } from '../../duel/battle-cards/ranks.ts';
import { uniqueFeatureList } from '../../duel/feature-text.ts';
import { normalizeCustomDuelSpecialHandTags } from '../../duel/fighters/pool/tag-lists.ts';
import type { BaseStat } from '../../duel/types.ts';
import { DUEL_STAGE_OPTIONS } from '../../duel/vocabulary.ts';
import { accept, refuse } from './outcome.ts';
import type { CustomDuelForm, LibrarySelection, Outcome } from './types.ts';
import { firstLine, firstText } from './written.ts';

/** Takes `CustomDuelFields`; a field that is missing is an empty one. Only the name is required. */
export function readCustomDuelForm(written: unknown): Outcome<CustomDuelForm> {
  // The whole form is read before the name is checked, so the name is the one ground for refusal
  // here; other fields fall back to their defaults.
  const form = readWrittenForm(written);
  return form.name ? accept(form) : refuse('name', 'required', '请先填写自定义角色名字。');
}

/** As far as it is filled in, also without a name. */
export function readWrittenForm(written: unknown): CustomDuelForm {
  const fields = recordOf(written);
  // Read first, because its shelves are merged into technique, domain, traits and externalResource
  // below. readCharacterAsFields in editing.ts takes them out again.
  const library = readLibrary(fields.librarySelection, readSelectedValues);
  const merge = (typed: unknown, picked: string[]) => mergeDuelLocalList(splitCustomDuelList(typed), picked);
  const manualCombatScore = readManualCombatScore(fields.manualCombatScore);
  const manualCombatUnit = readManualCombatUnit(fields.manualCombatUnit);
  const domainScript = readDomainScript(fields.domainScript);
  // A score or unit that is undefined leaves its key out altogether, while a score of 0 is kept.
  // Tools are not merged with their picks, which stay apart in toolTags. The constitution flag
  // must be literally true; the text "true" counts as false.
  return {
    name: firstLine(fields.name),
    visibleGrade: firstText(fields.visibleGrade, 'grade2'),
    stage: getValidDuelStage(fields.stage),
    techniquePower: firstText(fields.techniquePower, 'B'),
    technique: merge(fields.technique, library.techniques).join('、'),
    domain: merge(fields.domain, library.domains).join('、'),
    tools: splitCustomDuelList(fields.tools),
    traits: merge(fields.traits, library.advanced),
    mechanismTags: readSelectedValues(fields.mechanismTags),
    toolTags: readSelectedValues(fields.toolTags),
    externalResource: merge(fields.externalResource, library.resources).join('、'),
    notes: firstLine(fields.notes),
    librarySelection: library,
    ...(manualCombatScore !== undefined && { manualCombatScore }),
    ...(manualCombatUnit !== undefined && { manualCombatUnit }),
    specialHandTags: normalizeCustomDuelSpecialHandTags(uniqueFeatureList(listOf(fields.specialHandTags))),
    customHandCards: recordsOf(fields.customHandCards).map((card) => ({ ...card })),
    ...(domainScript && { domainScript }),
    specialConstitutionStatsApplied: fields.specialConstitutionStatsApplied === true,
    stats: readRanks((stat) => recordOf(fields.stats)[stat]),
  };
}

/**
 * Editing and export use this too, so an unknown stage turns into "custom" in the same way on each
 * path.
 */
export function getValidDuelStage(stage: unknown): string {
  return DUEL_STAGE_OPTIONS.find(({ value }) => value === stage)?.value ?? 'custom';
}

/** A rank must be written exactly; anything else is a B. */
export function readRanks(rankOf: (stat: BaseStat) => unknown): CharacterBaseStats {
  // The caller says where a rank is found, so a stored card's baseStats and the form's stats go
  // through the same check.
  return recordFor(BATTLE_PANEL_STAT_KEYS, (stat): DuelRank => memberOf(DUEL_RANKS, rankOf(stat)) ?? 'B');
}

/**
 * The caller chooses how a shelf is read; readWrittenForm passes readSelectedValues, which caps
 * each shelf separately. Keys outside SHELVES are dropped.
 */
export function readLibrary(library: unknown, readShelf: (shelf: unknown) => string[]): LibrarySelection {
  return recordFor(SHELVES, (shelf) => readShelf(recordOf(library)[shelf]));
}

/** Whether the ranks already hold the shifts of a constitution. Older records say so in their notes only. */
export function areStatsApplied(character: {
  specialConstitutionStatsApplied?: unknown;
  notes?: unknown;
}): boolean {
  // Either sign is enough: a record whose flag is false still counts as applied if its notes carry
  // the marker.
  return (
    character.specialConstitutionStatsApplied === true || STATS_APPLIED.test(toSafeText(character.notes))
  );
}

export const readManualCombatScore = (value: unknown) => parseOptionalDuelNumber(value, 0, 12);
export const readManualCombatUnit = (value: unknown) => parseOptionalDuelNumber(value, 1, 99_999_999);

/**
 * The note is inserted unescaped, so a character with a meaning in regular expressions would
 * change the match. There is no g flag, which would make test() remember its position from one
 * call to the next.
 */
const STATS_APPLIED = new RegExp(`${CONSTITUTION_APPLIED_NOTE}|special_constitution_stats_applied`, 'i');
/**
 * The literal keys must agree with LibrarySelection; a new shelf has to be added in both places.
 */
const SHELVES = ['techniques', 'domains', 'advanced', 'resources'] as const;
const MOST_SELECTED = 18;

export function readSelectedValues(selected: unknown): string[] {
  // Blanks go before the cap is applied: 20 entries with 3 blank keep all 17, while 20 filled ones
  // lose the last two.
  return listOf(selected).map(normalizeCustomDuelText).filter(Boolean).slice(0, MOST_SELECTED);
}
