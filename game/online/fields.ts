// How single fields of a room are read. Other players write them, so none of these fails, whatever it is given.
import { isGiven, isRecord, listOf } from '../base/json.ts';
import { toNumber } from '../base/numbers.ts';
import { firstText, trimmedText } from '../login-card/fields.ts';

/** The first of the values that says something, cut to the limit. */
export const cutText = (limit: number, ...values: unknown[]): string => firstText(...values).slice(0, limit);

/** Codes of other producers may be longer than ours, and may hold the signs that ours avoid. */
export function normalizeRoomId(value: unknown): string {
  return firstText(value)
    .toUpperCase()
    .replace(/[^A-Z0-9]/g, '')
    .slice(0, 12);
}

export function normalizeStringArray(value: unknown, limit = 20): string[] {
  return listOf(value)
    .map((item) => trimmedText(item))
    .filter(Boolean)
    .slice(0, limit);
}

/** A cost is a number, or a record that holds one. */
export function normalizeFlatCeCost(value: unknown, fallback = 0): number {
  if (!isRecord(value)) return value === null || value === '' ? 0 : toNumber(value, fallback);
  const inner = [value.value, value.flat, value.amount, value.ce].find(isGiven);
  return inner === undefined ? fallback : normalizeFlatCeCost(inner, fallback);
}
