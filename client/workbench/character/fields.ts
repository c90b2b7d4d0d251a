// The character form as a record, and back. What it means is for the rules to say.
import {
  dropPartsWithoutWords,
  type FilledWords,
  readFilledWords,
} from '../../../game/authoring/pool-card/brought-along.ts';
import { readCustomDuelForm as readForm, readRanks } from '../../../game/authoring/pool-card/form.ts';
import type {
  CustomDuelFields,
  CustomDuelForm,
  PendingCharacterParts,
} from '../../../game/authoring/pool-card/types.ts';
import { keysOf, readKey, recordFor } from '../../../game/base/json.ts';
import { characterRankValue, DUEL_RANKS, formatCharacterRankScore } from '../../../game/character/ranks.ts';
import { DUEL_GRADE_OPTIONS, DUEL_STAGE_OPTIONS } from '../../../game/duel/vocabulary.ts';
import { state } from '../../../game/state/state.ts';
import { els } from '../../page/elements.ts';
import { show } from '../../page/markup.ts';
import { options } from '../hand-card/controls.ts';
import { renderPendingCustomDuelHandList } from '../hand-card/pending-list.ts';
import { markWrongField, unmarkFields } from '../status-line.ts';
import {
  listShelvesWithPicks,
  readDuelLibrarySelection,
  readPicks,
  setSelectedDuelDefinitionValues,
} from './library.ts';

/**
 * Moves a character between the workbench controls, the pending parts in shared state and one
 * plain record. Reading collects both through readControls, lets dropPartsWithoutWords thin the
 * result, and readCustomDuelForm then has it checked; writeFields goes the other way. The map
 * below ties each plain field to its element and drives reading, writing and unfolding alike, so
 * one entry serves all three. Hand cards, special hand tags, the domain script and the
 * constitution flag have no control in it and stay in state between a write and the next read.
 */
const CONTROLS = {
  name: 'duelCustomName',
  visibleGrade: 'duelCustomGrade',
  stage: 'duelCustomStage',
  techniquePower: 'duelCustomTechniquePower',
  technique: 'duelCustomTechnique',
  domain: 'duelCustomDomain',
  tools: 'duelCustomTools',
  traits: 'duelCustomTraits',
  externalResource: 'duelCustomResource',
  notes: 'duelCustomNotes',
  manualCombatScore: 'duelCustomCombatScore',
  manualCombatUnit: 'duelCustomCombatUnit',
} as const;

/** A standard fighter of the second grade. */
export function offerRanksAndGrades(): void {
  const ranks = DUEL_RANKS.map((rank) => ({
    value: rank,
    label: `${rank} · ${formatCharacterRankScore(characterRankValue(rank))}`,
  }));
  // Each rank select may name its own default in data-default-rank; a missing or empty one falls
  // back to B.
  for (const select of els.duelCustomRankSelects) offer(select, ranks, select.dataset.defaultRank || 'B');
  offer(els.duelCustomTechniquePower, ranks, 'B');
  offer(els.duelCustomGrade, DUEL_GRADE_OPTIONS, 'grade2');
  offer(els.duelCustomStage, DUEL_STAGE_OPTIONS, 'custom');
}

/** Nothing for a character without a name; the player is led to that field. */
export function readCustomDuelForm(): CustomDuelForm | undefined {
  const read = readForm(readFields());
  if (read.ok) return read.value;
  window.alert(read.issue.message);
  markWrongField(els.duelCustomName, read.issue.message);
  return undefined;
}

/** The next character starts from what saving has left in the form, so none of it may stay out of sight. */
export function unfoldFilledFields(): void {
  // Selects count as filled too as soon as they hold a value, and an element missing from the page
  // drops out here.
  const filled = Object.values(CONTROLS)
    .map((name) => els[name])
    .filter((field) => field?.value);
  // Passing true sets the attribute instead of flipping it, so a section already open stays open.
  // Only the nearest enclosing details is opened.
  for (const field of [...filled, ...listShelvesWithPicks()])
    field?.closest('details')?.toggleAttribute('open', true);
}

/**
 * The words as they stood when writeFields last filled the form. Each read hands them to
 * dropPartsWithoutWords beside the present ones, so they must be renewed with every write.
 */
let filled: FilledWords = { domain: '', tags: [] };

export const readFields = (): CustomDuelFields => dropPartsWithoutWords(readControls(), filled);

/** With all that the character has brought along. */
function readControls(): CustomDuelFields {
  // A missing control reads as an empty text. The pending lists are passed on as the very arrays
  // in state, not as copies, so changing them in the record changes the state as well.
  return {
    ...recordFor(keysOf(CONTROLS), (field) => els[CONTROLS[field]]?.value ?? ''),
    stats: readRanks(
      (stat) => els.duelCustomRankSelects.find(({ dataset }) => dataset.duelCustomRank === stat)?.value,
    ),
    librarySelection: readDuelLibrarySelection(),
    mechanismTags: readPicks('mechanismTags'),
    toolTags: readPicks('toolTags'),
    customHandCards: state.pendingCustomDuelHandCards,
    specialHandTags: state.pendingCustomDuelSpecialHandTags,
    domainScript: state.pendingCustomDuelDomainScript,
    specialConstitutionStatsApplied: state.pendingCustomDuelSpecialConstitutionStatsApplied === true,
  };
}

/**
 * Replaces the whole form: texts, ranks, picks and pending parts. Marks of wrong fields go too, as
 * they belonged to the former content.
 */
export function writeFields(fields: CustomDuelFields): void {
  const { stats, librarySelection, mechanismTags, toolTags } = fields;
  for (const field of keysOf(CONTROLS)) {
    const control = els[CONTROLS[field]];
    if (control) control.value = fields[field];
  }
  for (const select of els.duelCustomRankSelects) {
    // A select whose data attribute names no rank in the record keeps its present value.
    const stat = readKey(stats, select.dataset.duelCustomRank);
    if (stat) select.value = stats[stat];
  }
  setSelectedDuelDefinitionValues({ ...librarySelection, mechanismTags, toolTags });
  unmarkFields(els.customCharacterInterface);
  setPendingParts(fields);
  // Must come last, because readControls takes the pending parts from state and the words from the
  // controls just written. It is readControls and not readFields, which would still measure the
  // new form against the former words.
  filled = readFilledWords(readControls());
}

/**
 * Empties only what lives in state. Texts, ranks and picks stay in their controls, which is how a
 * saved character's words remain on the form.
 */
export function clearPendingParts(): void {
  setPendingParts({
    customHandCards: [],
    specialHandTags: [],
    domainScript: null,
    specialConstitutionStatsApplied: false,
  });
}

function setPendingParts(parts: PendingCharacterParts): void {
  state.pendingCustomDuelHandCards = parts.customHandCards;
  state.pendingCustomDuelSpecialHandTags = parts.specialHandTags;
  state.pendingCustomDuelDomainScript = parts.domainScript;
  state.pendingCustomDuelSpecialConstitutionStatsApplied = parts.specialConstitutionStatsApplied;
  // Drawn once all four parts are in place; the call takes no arguments, so the parts reach it by
  // no other way from here.
  renderPendingCustomDuelHandList();
}

function offer(
  select: (HTMLElement & { value: string }) | undefined,
  choices: readonly { value: string; label: string }[],
  chosen: string,
): void {
  show(select, options(choices.map(({ value, label }) => [value, label])));
  // A select accepts only a value that one of its options has, so the options are put in before
  // the choice is made.
  if (select) select.value = chosen;
}
