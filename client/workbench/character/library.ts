// The definition library's six multiple selections.

import { readSelectedValues } from '../../../game/authoring/pool-card/form.ts';
import { buildDefinitionLibrary, type Shelf } from '../../../game/authoring/pool-card/library.ts';
import type { LibrarySelection } from '../../../game/authoring/pool-card/types.ts';
import { keysOf, recordFor } from '../../../game/base/json.ts';
import {
  collectCustomDuelTexts,
  mergeDuelLocalList,
  splitCustomDuelList,
} from '../../../game/character/custom-texts.ts';
import { getMechanismsDocument } from '../../../game/character/mechanism-cards.ts';
import { getWheel } from '../../../game/life-wheel/wheel-data.ts';
import { els } from '../../page/elements.ts';
import { html, show } from '../../page/markup.ts';
import { writeStatus } from '../../page/status-line.ts';

/**
 * Fills the six multiple selects with the definition library's labels, and reads and sets what is
 * picked in them. readPicks and pick are the two ways to the options, used by the form and by
 * refilling alike. Four shelves also have a text field into which their picks can be merged;
 * mechanism and tool tags have none and count as picks only.
 */
const SELECTS = {
  techniques: 'duelCustomTechniqueTags',
  domains: 'duelCustomDomainTags',
  advanced: 'duelCustomAdvancedTags',
  resources: 'duelCustomResourceTags',
  mechanismTags: 'duelCustomMechanisms',
  toolTags: 'duelCustomToolTags',
} as const satisfies Record<Shelf, string>;

const SHELVES = keysOf(SELECTS);

/** The field into which each shelf's picks go. */
const FIELDS = {
  techniques: 'duelCustomTechnique',
  domains: 'duelCustomDomain',
  advanced: 'duelCustomTraits',
  resources: 'duelCustomResource',
} as const satisfies Record<keyof LibrarySelection, string>;

/** What is picked stays picked, as far as it is still offered. */
export function populateDuelDefinitionSelects(): void {
  const library = buildDefinitionLibrary(getDuelWheelOptionTexts, getMechanismsDocument());
  for (const shelf of SHELVES) {
    const select = els[SELECTS[shelf]];
    const options = html`${library[shelf].map((label) => html`<option value="${label}">${label}</option>`)}`;
    // Unchanged options are left alone, picks included. A select missing from the page is not
    // noted as offered, so it is filled on a later call if it has appeared by then.
    if (!select || offered.get(shelf) === options.text) continue;
    // Read before show replaces the options, since the picks exist only as their selected flags. A
    // label no longer offered finds no option in pick and is dropped.
    const picked = readPicks(shelf);
    show(select, options);
    offered.set(shelf, options.text);
    pick(shelf, picked);
  }
}

export function readPicks(shelf: Shelf): string[] {
  const options = [...(els[SELECTS[shelf]]?.options ?? [])];
  return readSelectedValues(options.filter(({ selected }) => selected).map(({ value }) => value));
}

export function listShelvesWithPicks(): HTMLSelectElement[] {
  return SHELVES.filter((shelf) => readPicks(shelf).length > 0).flatMap((shelf) => els[SELECTS[shelf]] ?? []);
}

export function readDuelLibrarySelection(): LibrarySelection {
  // Covers the four shelves with a text field; mechanism and tool tags are read separately through
  // readPicks.
  return recordFor(keysOf(FIELDS), readPicks);
}

/** Exactly these are picked afterwards, on every shelf. */
export function setSelectedDuelDefinitionValues(picks: Record<Shelf, readonly string[]>): void {
  for (const shelf of SHELVES) pick(shelf, picks[shelf]);
}

/** Only to be seen and reworded: saving reads the picks anyway. */
export function applyDuelLibrarySelectionToFields(): void {
  const selection = readDuelLibrarySelection();
  for (const shelf of keysOf(FIELDS)) {
    const field = els[FIELDS[shelf]];
    // The field's own entries go into the merge first and the picks second, and the result is
    // joined with 、.
    if (field)
      field.value = mergeDuelLocalList(splitCustomDuelList(field.value), selection[shelf]).join('、');
  }
  // Counts picks, not changes to the fields: two techniques and one resource give 3, even if the
  // fields already named them.
  const count = Object.values(selection).flat().length;
  const applied = `已应用 ${count} 个定义库选项；加入角色池时会同步战力计算与特殊手札标签。`;
  writeStatus(els.duelLibraryStatus, count > 0 ? applied : '尚未选择定义库选项。');
}

/**
 * The option markup last written to each shelf, compared by populateDuelDefinitionSelects to see
 * whether a refill is needed.
 */
const offered = new Map<Shelf, string>();

function getDuelWheelOptionTexts(wheelId: number): string[] {
  return collectCustomDuelTexts(getWheel(wheelId)?.items.map(({ text }) => text));
}

function pick(shelf: Shelf, values: readonly string[]): void {
  const wanted = collectCustomDuelTexts(values);
  // Each option is set either way, so an earlier pick that is not wanted is cleared. Values
  // without an option are passed over.
  for (const option of els[SELECTS[shelf]]?.options ?? []) option.selected = wanted.includes(option.value);
}
