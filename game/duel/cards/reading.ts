// Cards and fighters come from documents, authors and other players, so their fields are read with care.
import { type JsonRecord, recordOf } from '../../base/json.ts';
import { distinct } from '../../base/lists.ts';
import { authoredText } from '../authored.ts';
import type { CardInput } from './types.ts';

/** The action that a hand card carries, else the card itself. */
export function actionOf(card: CardInput): Readonly<JsonRecord> {
  return recordOf(card?.action || card);
}

/** A list as it is, a single value as a list of one; nothing and the empty text give none. */
export function asArray(value: unknown): readonly unknown[] {
  if (Array.isArray(value)) return value;
  return value === undefined || value === null || value === '' ? [] : [value];
}

export function textsOf(value: unknown): string[] {
  return asArray(value).map(authoredText).filter(Boolean);
}

/** Each text once; empty ones say nothing. */
export function distinctTexts(texts: readonly string[]): string[] {
  return distinct(texts).filter(Boolean);
}

/**
 * The texts that stand in the fields, singly or as lists. Every field ends with a bar, so that the same words in
 * other fields make another text.
 */
export function gatherTexts(record: Readonly<JsonRecord>, fields: readonly string[]): string {
  let gathered = '';
  for (const field of fields) {
    const value = record[field];
    if (typeof value === 'string') gathered += value;
    else if (value) gathered += textsOf(value).join(' ');
    gathered += '|';
  }
  return gathered;
}
