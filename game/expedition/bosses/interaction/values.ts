// How the library reads what it is given: whatever it is, it comes out as plain data, and nothing is shared.
import { isRecord, type JsonRecord, listOf } from '../../../base/json.ts';
import { distinct } from '../../../base/lists.ts';
import { toNumber } from '../../../base/numbers.ts';
import { toSafeText } from '../../../base/text.ts';

/** The first of these that is not blank. */
export function textOf(...values: unknown[]): string {
  return values.map((value) => toSafeText(value).trim()).find(Boolean) ?? '';
}

/** Only a number, or a text that reads as one. */
export function numberOf(value: unknown): number | null {
  const number = toNumber(textOf(value), Number.NaN);
  return Number.isNaN(number) ? null : number;
}

export function countOf(value: unknown, fallback = 0): number {
  return Math.max(0, Math.trunc(numberOf(value) ?? fallback));
}

/** A single value is a list of one. */
export function itemsOf(value: unknown): readonly unknown[] {
  return value === undefined || value === null || Array.isArray(value) ? listOf(value) : [value];
}

export function textsOf(value: unknown): string[] {
  return distinct(itemsOf(value).map((item) => textOf(item))).filter(Boolean);
}

/** Neither a list nor an instance of anything. */
export function isPlainRecord(value: unknown): value is JsonRecord {
  return isRecord(value) && [Object.prototype, null].includes(Object.getPrototypeOf(value));
}

export function fieldsOf(value: unknown): Readonly<JsonRecord> {
  return isPlainRecord(value) ? value : {};
}

/** Answers nothing for what is no data: a function, a symbol, or a record inside itself. */
export function copyData(value: unknown, path: readonly object[] = []): unknown {
  if (typeof value === 'number') return Number.isFinite(value) ? value : 0;
  if (typeof value === 'bigint') return Number(value);
  if (typeof value === 'function' || typeof value === 'symbol') return undefined;
  if (typeof value !== 'object' || value === null) return value;
  if (path.includes(value)) return undefined;
  return Array.isArray(value) ? copyItems(value, path) : copyOwnFields(value, path);
}

export function copyItems(value: unknown, path: readonly object[] = []): unknown[] {
  const items = listOf(value);
  return items.map((item) => copyData(item, [...path, items])).filter((copy) => copy !== undefined);
}

export function copyFields(value: unknown): JsonRecord {
  return copyOwnFields(fieldsOf(value), []);
}

const PROTOTYPE_KEYS = ['__proto__', 'prototype', 'constructor'];

function copyOwnFields(value: object, path: readonly object[]): JsonRecord {
  const copies = Object.entries(value)
    .filter(([key]) => !PROTOTYPE_KEYS.includes(key))
    .map(([key, field]) => [key, copyData(field, [...path, value])] as const);
  return Object.fromEntries(copies.filter(([, copy]) => copy !== undefined));
}
