// Reading what players or an AI wrote for a card. It is data for fixed readers: every copy has its limits, no
// key reaches a prototype, and no value runs code to become text.
import { isGiven, isRecord, type JsonRecord } from '../base/json.ts';
import { toNumber } from '../base/numbers.ts';
import { beginningOf } from '../base/text.ts';

/** As many letters as a hand card's record has of its name. The workbench's own field takes fewer. */
export const CARD_NAME_LENGTH = 60;

export interface CopyLimits {
  /** How many levels below itself a record keeps. */
  depth: number;
  entries: number;
  keys: number;
  /** Of each text. Without this limit all are kept whole. */
  letters?: number;
}

/** Every record seems to hold "toString" and its like already: whoever added to it would add to a function. */
export function isSafeKey(key: string): boolean {
  return key !== '' && key !== 'prototype' && !(key in Object.prototype);
}

/** A deep copy of plain data. What lies too deep, beyond a limit or is no data is left out. */
export function copyAuthored(value: unknown, limits: CopyLimits): unknown {
  if (limits.depth < 0) return undefined;
  if (typeof value === 'string') return beginningOf(value, limits.letters ?? Infinity);
  if (value === null || ['number', 'boolean'].includes(typeof value)) return value;
  const inner = { ...limits, depth: limits.depth - 1 };
  if (Array.isArray(value))
    return value
      .slice(0, limits.entries)
      .map((entry) => copyAuthored(entry, inner))
      .filter((entry) => entry !== undefined);
  return isRecord(value) ? copyAuthoredRecord(value, limits) : undefined;
}

export function copyAuthoredRecord(record: JsonRecord, limits: CopyLimits): JsonRecord {
  const copy: JsonRecord = {};
  const inner = { ...limits, depth: limits.depth - 1 };
  for (const key of Object.keys(record).slice(0, limits.keys)) {
    const value = isSafeKey(key) ? copyAuthored(record[key], inner) : undefined;
    if (value !== undefined) copy[key] = value;
  }
  return copy;
}

/** The text of a text, a number or a truth value; records and lists have none. */
export function authoredText(value: unknown): string {
  return typeof value === 'string' || typeof value === 'number' || typeof value === 'boolean'
    ? String(value)
    : '';
}

/** The same for a number. */
export function authoredNumber(value: unknown, fallback = 0): number {
  return toNumber(authoredText(value), fallback);
}

/** Those of the fields that are given and that the reader makes something of. */
export function readFields<Key extends string, Value>(
  record: Readonly<JsonRecord>,
  keys: readonly Key[],
  read: (value: unknown) => Value | undefined,
): { [Field in Key]?: Value } {
  const fields: { [Field in Key]?: Value } = {};
  for (const key of keys) {
    const value = isGiven(record[key]) ? read(record[key]) : undefined;
    if (value !== undefined) fields[key] = value;
  }
  return fields;
}
