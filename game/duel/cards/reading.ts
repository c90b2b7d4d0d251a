// The texts that stand on cards and in their documents.
import { distinct } from '../../base/lists.ts';
import { authoredText } from '../authored.ts';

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
export function gatherTexts<Source>(record: Source, fields: readonly (keyof Source)[]): string {
  let gathered = '';
  for (const field of fields) {
    const value = record[field];
    if (typeof value === 'string') gathered += value;
    else if (value) gathered += textsOf(value).join(' ');
    gathered += '|';
  }
  return gathered;
}
