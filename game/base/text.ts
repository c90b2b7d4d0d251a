// Texts for people: plain text of any value, and the rules by which text becomes safe markup.
import { listOf } from './json.ts';

/** The text of a value; nothing gives the fallback. */
export function toSafeText(value: unknown, fallback: unknown = ''): string {
  if (value === null || value === undefined)
    return fallback === null || fallback === undefined ? '' : String(fallback);
  try {
    return String(value);
  } catch {
    // A record from outside may hold anything under `toString`.
    return toSafeText(null, fallback);
  }
}

/** The texts of a list's entries; what is no list has none. */
export function toSafeTexts(list: unknown): string[] {
  return listOf(list).map((entry) => toSafeText(entry));
}

/** One line without blanks at its ends or doubled inside. */
export function normalizeText(value: unknown, fallback: unknown = ''): string {
  return toSafeText(value, fallback).replace(/\s+/g, ' ').trim();
}

const entities: Readonly<Record<string, string>> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#039;',
};

export function escapeHtml(value: unknown): string {
  return toSafeText(value).replace(/[&<>"']/g, (character) => entities[character] ?? character);
}

/** Escapes a result text and shows its passages marked 【红字：…】 in red. */
export function formatRichText(text: unknown): string {
  return escapeHtml(text).replace(/【红字：([^】]+)】/g, '<span class="result-red-alert">【$1】</span>');
}

/** The text up to that length, without half of a sign that takes up two places. */
export function beginningOf(text: string, length: number): string {
  return text.length > length ? text.slice(0, length).replace(/\p{Surrogate}$/u, '') : text;
}

/** Whether the text contains one of the fragments. Rules read answers this way. */
export function includesAny(text: string, fragments: readonly string[]): boolean {
  return fragments.some((fragment) => text.includes(fragment));
}

/** A value as part of a file name: ASCII letters, digits, ".", "_" and "-"; whatever stands between becomes one "-". */
export function sanitizeFilenamePart(value: unknown, fallback: unknown = ''): string {
  return cleanFilenamePart(value) || toSafeText(fallback) || 'export';
}

/** The same, where nothing may remain. */
export function cleanFilenamePart(value: unknown): string {
  return toSafeText(value)
    .trim()
    .replace(/[^A-Za-z0-9._-]+/g, '-')
    .replace(/^-+|-+$/g, '');
}
