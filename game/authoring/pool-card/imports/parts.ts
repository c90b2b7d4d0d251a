// The parts of an imported character that are read alike from every source. What fails its check is dropped.
import { isRecord, type JsonRecord, listOf, recordOf } from '../../../base/json.ts';
import { isVisibleGradeKey } from '../../../base/visible-grades.ts';
import { mergeDuelLocalList, splitCustomDuelList } from '../../../character/custom-texts.ts';
import { normalizeDuelSpecialHandTagsForImport } from '../../../character/hand-tags/hand-tag-evidence.ts';
import { authoredNumber } from '../../../duel/authored.ts';
import { MAX_CHARACTER_CARDS } from '../../character/character.ts';
import { readLibrary } from '../form.ts';
import { OWN_CARD_TAGS, USUAL_CONTEXTS } from '../hand-shape.ts';
import type { LibrarySelection } from '../types.ts';
import { cloneDuelImportValue, firstLine, firstText } from '../written.ts';

/** A list, or a text that holds one. */
export function normalizeDuelImportList(value: unknown): string[] {
  // A text is split into entries first; after that both forms take the same path through
  // mergeDuelLocalList.
  return mergeDuelLocalList(Array.isArray(value) ? value : splitCustomDuelList(value));
}

export function normalizeDuelSelectedLibraryForImport(library: unknown): LibrarySelection {
  // Passing the list reader along lets a shelf of the library be written as a list or as a text,
  // like the other lists of an import.
  return readLibrary(library, normalizeDuelImportList);
}

export function readImportedGrade(grade: unknown): string {
  // A missing or unknown grade becomes 'support', so callers always get a string to put in the
  // form.
  return isVisibleGradeKey(grade) ? grade : 'support';
}

/**
 * The word boundaries spare words like functional, but function or eval as a separate word matches
 * even in plain prose.
 */
const LOOKS_LIKE_CODE = /\b(?:function|eval)\b|new Function|=>|<script/i;

export function normalizeImportedCustomDuelDomainScript(written: unknown): JsonRecord | null {
  const script = cloneDuelImportValue(written);
  // The test runs on the JSON text, so it sees keys and values at any depth. One match drops the
  // whole script, not just the part that holds it.
  return script && !LOOKS_LIKE_CODE.test(JSON.stringify(script)) ? script : null;
}

const NAME_LENGTH = 40;

/**
 * The hand cards of a character, as many as it may have, under whichever of three names it lists them. Of two with one
 * id the first stays.
 */
export function normalizeImportedCustomDuelHandCards(character: Readonly<JsonRecord>): JsonRecord[] {
  // The first truthy name wins: an empty customHandCards list hides the cards under the other two
  // names.
  const written = listOf(character.customHandCards || character.specialHandCards || character.specialHands);
  const cards = new Map<string, JsonRecord>();
  for (const [place, entry] of written.entries()) {
    // The limit counts cards kept, not entries read, so nameless and repeated entries do not use
    // up room.
    if (cards.size === MAX_CHARACTER_CARDS) break;
    const card = cloneDuelImportValue(entry) ?? {};
    const name = firstLine(card.name, card.label).slice(0, NAME_LENGTH);
    // The number is the entry's place in the written list. A second entry without an id becomes
    // imported_special_hand_2 even if the first was dropped.
    const id = readId(card) || `imported_special_hand_${place + 1}`;
    if (name && !cards.has(id)) cards.set(id, completeHandCard(card, id, name));
  }
  return [...cards.values()];
}

function readId({ id, cardId }: JsonRecord): string {
  // 'Fire Slash!' becomes 'fire_slash_' and then 'fire_slash'. An id made only of Chinese
  // characters shrinks to nothing, and the caller then gives it a numbered one.
  return firstLine(id, cardId)
    .toLowerCase()
    .replace(/[^a-z0-9_-]+/g, '_')
    .replace(/^_+|_+$/g, '');
}

function completeHandCard(card: JsonRecord, id: string, name: string): JsonRecord {
  const cost = recordOf(card.cost);
  const effect = recordOf(card.effect);
  const cardType = firstLine(card.cardType, card.type).toLowerCase() || 'technique';
  // The places are tried in order and 0 counts as an answer, so a free card stays free. Only when
  // none holds a value, or the chosen one is no number, does the cost become 10.
  const ceCost = readAmount(cost.ce ?? cost.flatCe ?? card.ceCost ?? card.costCe, 10);
  const damage = readAmount(effect.damage ?? card.damage, 0);
  const block = readAmount(effect.block ?? card.block, 0);
  const specialHandTags = normalizeDuelSpecialHandTagsForImport(
    card.specialHandTags,
    card.特殊手札,
    card.specialHandTag,
  );
  // The card is spread first: unknown fields survive, while the checked values replace the written
  // ones. An existing cost record keeps its other entries and gets the settled ce; otherwise a
  // flat cost is built from that number.
  return {
    ...card,
    id,
    cardId: firstText(card.cardId, `card_${id}`),
    label: firstText(card.label, name),
    name,
    type: firstText(card.type, cardType),
    cardType,
    apCost: readAmount(card.apCost ?? card.ap, 1),
    ceCost,
    damage,
    block,
    costType: firstText(card.costType, 'flat'),
    cost: isRecord(card.cost) ? { ...cost, ce: ceCost } : { ce: ceCost, flatCe: ceCost, minCe: ceCost },
    effect: { ...effect, damage, block },
    contexts: Array.isArray(card.contexts) ? card.contexts : [...USUAL_CONTEXTS],
    effectSummary: firstLine(card.effectSummary, card.summary, card.description, `${name}：导入特殊手札。`),
    specialHandTags,
    特殊手札: [...specialHandTags],
    tags: normalizeDuelSpecialHandTagsForImport(card.tags, OWN_CARD_TAGS, specialHandTags),
    rarity: firstText(card.rarity, 'special'),
    weight: authoredNumber(card.weight) || 1,
    source: firstLine(card.source, 'imported'),
  };
}

/** Zero stays zero: only what is no number gets the fallback. */
function readAmount(value: unknown, fallback: number): number {
  // Negative amounts end at 0 and fractions are rounded: -5 gives 0 and 2.6 gives 3.
  return Math.max(0, Math.round(authoredNumber(value, fallback)));
}
