// Reading the parameters of an authored effect. Whatever stands there, the answer is a text or a number that a
// battle can hold.
import { type JsonRecord, listOf } from '../../base/json.ts';
import { distinct } from '../../base/lists.ts';
import { clamp, readNumber } from '../../base/numbers.ts';
import { authoredText } from '../authored.ts';

/** Far beyond any sensible card, and so far below infinity that products of such numbers stay finite. */
const LARGEST_AUTHORED_NUMBER = 1e9;

export function withinReason(value: number): number {
  return clamp(value, -LARGEST_AUTHORED_NUMBER, LARGEST_AUTHORED_NUMBER);
}

/** An authored 0 is a number; what spells none gives the fallback. */
export function numberParam(value: unknown, fallback = 0): number {
  const number = value === null || value === '' ? Number.NaN : readNumber(value);
  return Number.isFinite(number) ? withinReason(number) : fallback;
}

/** Never below 0. */
export function amountParam(value: unknown, fallback = 0): number {
  return Math.max(0, numberParam(value, fallback));
}

/** Turns and stacks, of which less than one means one. */
export function countParam(value: unknown, fallback = 1): number {
  return Math.max(1, numberParam(value) || fallback);
}

/** The `expiresAfterRounds` of a status whose rounds begin behind its wait. No card may hold more than 99. */
export function lifetimeOf({ rounds, activationDelayRounds }: JsonRecord): number {
  return Math.min(amountParam(activationDelayRounds) + countParam(rounds) - 1, 99);
}

export function textParam(value: unknown, fallback = ''): string {
  return (value ? authoredText(value) : '') || fallback;
}

/** An id that becomes the key of a record or the name of a counter. */
export function keyParam(value: unknown, fallback = ''): string {
  const key = textParam(value).trim() || fallback;
  // The one key under which a plain record cannot hold anything; counters rename it alike.
  return key === '__proto__' ? 'proto' : key;
}

/** A list of texts, or one text with commas. */
export function textsParam(value: unknown): string[] {
  const entries = typeof value === 'string' ? value.split(',') : listOf(value);
  return distinct(entries.map((entry) => textParam(entry).trim()).filter(Boolean));
}
