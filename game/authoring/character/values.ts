// How texts, names, lists and numbers of an authored record are brought within their limits. Each rule takes
// anything at all.
import { isRecord, type JsonRecord } from '../../base/json.ts';
import { distinct } from '../../base/lists.ts';
import { clamp, finiteOr, readNumber } from '../../base/numbers.ts';
import { authoredText, copyAuthored, copyAuthoredRecord } from '../../duel/authored.ts';

/** One line without control characters. What is empty, 0, false, a record or a list has no text. */
export function text(value: unknown, max = 240): string {
  if (!value) return '';
  return authoredText(value).replace(BLANKS, ' ').trim().slice(0, max);
}

/** Only a-z, 0-9, "_" and "-" are left, so nothing of a Chinese name is. */
export function slug(value: unknown, fallback = 'item'): string {
  const dashed = text(value, SLUG_LENGTH)
    .toLowerCase()
    .replace(/[^a-z0-9_-]+/g, '-');
  // A few capitals grow when they are lowered.
  return dashed.slice(0, SLUG_LENGTH).replace(/^-+|-+$/g, '') || fallback;
}

/** Of a list, or of one text that names several things. */
export function uniqueStrings(values: unknown, max = 24): string[] {
  const items = Array.isArray(values) ? values : values ? authoredText(values).split(/[、,，;；\n]+/) : [];
  return distinct(items.map((item) => text(item, 80)).filter(Boolean)).slice(0, max);
}

/** The fallback stands for what spells no finite number; null and a blank text spell 0. */
export function clampNumber(value: unknown, min: number, max: number, fallback = min): number {
  return clamp(finiteOr(readNumber(value), fallback), min, max) + 0;
}

export function clampInteger(value: unknown, min: number, max: number, fallback = min): number {
  return Math.round(clampNumber(value, min, max, fallback)) + 0;
}

/** A deep copy of a record; an empty one for anything else. */
export function copyRecord(value: unknown): JsonRecord {
  return isRecord(value) ? copyAuthoredRecord(value, COPY_LIMITS) : {};
}

/** A deep copy of a record or a list; nothing for anything else. */
export function copyData(value: unknown): JsonRecord | unknown[] | undefined {
  const copy = copyAuthored(value, COPY_LIMITS);
  return isRecord(copy) || Array.isArray(copy) ? copy : undefined;
}

// biome-ignore lint/suspicious/noControlCharactersInRegex: they are what is taken out
const BLANKS = /[\s\u0000-\u001f\u007f]+/g;
const SLUG_LENGTH = 120;
/** Far beyond what any author writes, and far short of what would exhaust the stack. */
const COPY_LIMITS = { depth: 16, entries: 1000, keys: 1000 };
