// How the fields of a card are read. Anybody can edit the file, so none of these fails, whatever it is given.
import { isRecord, type JsonRecord } from '../base/json.ts';
import { finiteOr, readNumber } from '../base/numbers.ts';

/** Far more than any character needs, and far less than overflows the stack of whoever copies it later. */
const DEEPEST_NESTING = 64;

/** The first of the values that says something, as text; lists and records say nothing. */
export function firstText(...values: unknown[]): string {
  return String(values.find((value) => value && typeof value !== 'object') ?? '');
}

export const trimmedText = (...values: unknown[]): string => firstText(...values).trim();

/** To the nearest whole number; what is no number counts as the least. */
export function wholeNumber(value: unknown, least = 0): number {
  return Math.max(least, Math.round(finiteOr(readNumber(value), least)));
}

export const isoTime = (now: number): string => new Date(now).toISOString();

/** A deep copy of what a card merely carries along. */
export function copyCarried(record: Readonly<JsonRecord>, depth = 0): JsonRecord {
  const copy: JsonRecord = {};
  for (const [key, value] of Object.entries(record))
    if (key !== '__proto__' && value !== undefined) copy[key] = copyValue(value, depth + 1);
  return copy;
}

function copyValue(value: unknown, depth: number): unknown {
  if (depth > DEEPEST_NESTING) return null;
  if (Array.isArray(value)) return value.map((entry) => copyValue(entry, depth + 1));
  return isRecord(value) ? copyCarried(value, depth) : value;
}
