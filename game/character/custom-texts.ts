// How a duel character's fields are kept, wherever they come from: short texts of one line, and short lists of them.
import { isRecord } from '../base/json.ts';
import { distinct } from '../base/lists.ts';
import { clamp, roundTo } from '../base/numbers.ts';
import { normalizeText, toSafeText } from '../base/text.ts';

export const TEXT_LENGTH = 160;
export const LONG_TEXT_LENGTH = 1200;
export const LIST_LENGTH = 12;

export function normalizeCustomDuelText(value: unknown): string {
  return normalizeText(value).slice(0, TEXT_LENGTH);
}

export function normalizeCustomDuelLongText(value: unknown, maxLength?: number): string {
  return normalizeText(value).slice(0, Math.max(1, maxLength || LONG_TEXT_LENGTH));
}

/** Every text once, in the order of the sources; each source is a value or a list of them. */
export function collectCustomDuelTexts(...sources: unknown[]): string[] {
  const written = sources.flat().filter((item) => !isRecord(item));
  return distinct(written.map(normalizeCustomDuelText)).filter((text) => text !== '');
}

export function mergeDuelLocalList(primary: unknown, fallback: unknown = []): string[] {
  return collectCustomDuelTexts(primary, fallback).slice(0, LIST_LENGTH);
}

/** The items of a list that was typed into one field. */
export function splitCustomDuelList(value: unknown): string[] {
  const items = toSafeText(value).split(/[\n,，、;；]+/);
  return items.map(normalizeCustomDuelText).filter(Boolean).slice(0, LIST_LENGTH);
}

/** Only 永夜当铺 of 领域展开：永夜当铺. */
export function nameOfDomain(domain: string): string {
  const name = normalizeCustomDuelText(domain);
  return name.replace(/^领域展开[\s:：·・-]+/, '') || name;
}

/** A number that was typed, within its bounds; nothing for an empty field or one that holds no number. */
export function parseOptionalDuelNumber(value: unknown, min: number, max: number): number | undefined {
  const text = toSafeText(value).trim();
  const number = Number(text);
  return text !== '' && Number.isFinite(number) ? roundTo(clamp(number, min, max), 4) : undefined;
}
