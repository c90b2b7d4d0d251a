// The words by which rules recognise a card. Dozens of rules ask for them, of cards that are copied at every
// step, so a card's texts are joined once for all its copies, and each search of a text is remembered.

import { isSameList } from '../../base/lists.ts';
import type { TextTest } from '../../base/text-tests.ts';
import { copyCard } from '../card-record.ts';
import type { DuelAction, PlayedCard } from '../types.ts';
import { REMEMBERED_CARDS } from '../vocabulary.ts';

/** Ids, names and tags, in small letters. */
export function collectDuelActionIdentityText(action: DuelAction): string {
  return wordsOf(action).names;
}

/** Ids, names, descriptions and tags, in small letters. */
export function collectDuelActionSearchText(action: DuelAction): string {
  return wordsOf(action).search;
}

/** Ids, names, description, kind, family, tags and mechanics, as they are written. */
export function getDuelActionIdentityText(action: DuelAction): string {
  return wordsOf(action).identity;
}

export function getActionLabel(action: DuelAction): string {
  return action.label || action.name || action.id;
}

/**
 * A test of one of a card's texts, which searches each text once. Make it at the top of a file:
 * `const isChain = wordTest(collectDuelActionSearchText, /vondrecol|冯德雷/)`.
 */
export function wordTest(
  textOf: (action: DuelAction) => string,
  words: RegExp | TextTest,
): (action: DuelAction) => boolean {
  const isFound: TextTest = words instanceof RegExp ? (text) => words.test(text) : words;
  return oncePerWording((action) => isFound(textOf(action)));
}

/** Remembers whatever follows from the fields of the three texts alone; the answer is shared. */
export function oncePerWording<Answer>(ask: (action: DuelAction) => Answer): (action: DuelAction) => Answer {
  const question = questions++;
  return (action) => {
    const { answers } = wordsOf(action);
    answers[question] ??= ask(action);
    return answers[question] as Answer;
  };
}

/** A copy with other fields than its words, which therefore need not be looked up again. */
export function withSameWords<const Fields extends Partial<PlayedCard> & Unworded>(
  action: DuelAction,
  fields: Fields,
): DuelAction & Fields {
  const copy = copyCard(action, fields);
  wordsByCopy.set(copy, wordsOf(action));
  return copy;
}

type Unworded = { [Field in 'id' | (typeof WORDED_FIELDS)[number]]?: never };

interface Words {
  /** What stood in the fields from which they were read. */
  wording: readonly unknown[];
  names: string;
  search: string;
  identity: string;
  /** By the number of the question. */
  answers: unknown[];
}

let questions = 0;

const WORDED_FIELDS = [
  'actionId',
  'cardId',
  'name',
  'label',
  'displayName',
  'description',
  'effectSummary',
  'cardType',
  'type',
  'scalingProfile',
  'sourceTechniqueFamily',
  'techniqueName',
  'ownerOrRepresentative',
  'mechanicId',
  'tags',
  'specialHandTags',
  '特殊手札',
  'mechanicIds',
] as const;

/** One id is worded in a few ways: as its document has it, as it is dealt, as a copy of it is named. */
const WORDINGS_PER_ID = 8;
const wordsById = new Map<string, Words[]>();
/** Rules ask about one card many times, and often in a row. */
const wordsByCopy = new WeakMap<DuelAction, Words>();
let lastAction: DuelAction | undefined;
let lastWords: Words | undefined;

/** A card is worded before anybody asks about it, and keeps its words: a renamed card is a copy. */
function wordsOf(action: DuelAction): Words {
  if (action === lastAction && lastWords) return lastWords;
  lastWords = wordsByCopy.get(action);
  if (!lastWords) {
    lastWords = recallWords(action);
    wordsByCopy.set(action, lastWords);
  }
  lastAction = action;
  return lastWords;
}

function recallWords(action: DuelAction): Words {
  const wording = WORDED_FIELDS.map((field) => action[field]);
  const known = wordsById.get(action.id) ?? [];
  const same = known.find((words) => isSameList(words.wording, wording));
  if (same) return same;

  const words = { wording, answers: [], ...readTexts(action) };
  if (wordsById.size >= REMEMBERED_CARDS) wordsById.clear();
  wordsById.set(action.id, [words, ...known].slice(0, WORDINGS_PER_ID));
  return words;
}

function readTexts(action: DuelAction): Omit<Words, 'wording' | 'answers'> {
  const { id, actionId, cardId, name, label, displayName, description, effectSummary } = action;
  const { cardType, type, scalingProfile, sourceTechniqueFamily, techniqueName } = action;
  const { ownerOrRepresentative, mechanicId, tags, specialHandTags, 特殊手札, mechanicIds } = action;
  const ids = [id, actionId, cardId];
  const names = [...ids, name, label, displayName];
  const kind = [cardType, type, scalingProfile];
  const origin = [sourceTechniqueFamily, techniqueName, ownerOrRepresentative, mechanicId];
  const listed = [tags, specialHandTags, 特殊手札, mechanicIds].flat().filter(Boolean);
  return {
    names: joinSmall([...names, tags, specialHandTags]),
    search: joinSmall([...names, description, effectSummary, tags, specialHandTags]),
    identity: [...ids, label, name, description, ...kind, ...origin, ...listed].join(' '),
  };
}

function joinSmall(texts: readonly (string | readonly string[] | undefined)[]): string {
  return texts.flat().filter(Boolean).join(' ').toLowerCase();
}
