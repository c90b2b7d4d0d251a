// How a duel character's fields are kept, wherever they come from: short texts of one line, and short lists of them.
import { normalizeText } from '../base/text.ts';

const TEXT_LENGTH = 160;
const LIST_LENGTH = 12;

export function normalizeCustomDuelText(value: unknown): string {
  return normalizeText(value).slice(0, TEXT_LENGTH);
}

/** Every text once, in the order of the sources; each source is a value or a list of them. */
export function collectCustomDuelTexts(...sources: unknown[]): string[] {
  return [...new Set(sources.flat().map(normalizeCustomDuelText))].filter((text) => text !== '');
}

export function mergeDuelLocalList(primary: unknown, fallback: unknown = []): string[] {
  return collectCustomDuelTexts(primary, fallback).slice(0, LIST_LENGTH);
}
