// How the previews of a card write numbers, and which of their lines may be shown.
import { distinct } from '../../../base/lists.ts';
import { readNumber, roundStored } from '../../../base/numbers.ts';

/** Small numbers with up to two decimals, others whole: 3.46, 13. Nothing for what is no number. */
export function formatPlainNumber(value: unknown): string {
  const number = readNumber(value);
  return Number.isFinite(number) ? String(roundStored(number, Math.abs(number) < 10 ? 2 : 0)) : '';
}

/** Of a fraction: +15%, -20%, +0.5%. Nothing for 0. */
export function formatSignedPercent(fraction: unknown): string {
  const number = readNumber(fraction || 0);
  if (number === 0 || !Number.isFinite(number)) return '';
  const percent = roundStored(number * 100, Math.abs(number) < 0.01 ? 1 : 0);
  return `${signOf(percent)}${percent}%`;
}

/** By how much a factor changes what it is applied to; nothing for a factor of 1. */
export function formatScalePercent(factor: unknown): string {
  return formatSignedPercent(readNumber(factor) - 1);
}

/** "+" for what is above 0; a negative number brings its own sign. */
export function signOf(value: number): string {
  return value > 0 ? '+' : '';
}

/** Blank lines, and lines in which a value was missing, are never shown. */
export function isReadablePreviewText(value: unknown): value is string {
  return typeof value === 'string' && value.trim() !== '' && !/undefined|null|todo|nan/i.test(value);
}

export function addPreviewLine(lines: string[] | null | undefined, line: unknown): void {
  if (!lines || !isReadablePreviewText(line)) return;
  const text = line.trim();
  if (!lines.includes(text)) lines.push(text);
}

export function cleanPreviewLines(lines: readonly unknown[] | null | undefined): string[] {
  return distinct((lines ?? []).filter(isReadablePreviewText));
}
