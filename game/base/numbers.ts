// Numbers as every rule needs them.

/** The value held between the two bounds. */
export function clamp(value: number, min: number, max: number): number {
  return Math.max(min, Math.min(max, value));
}

/** What is missing, no number or below zero counts as none. */
export function atLeastZero(amount: number | undefined): number {
  return Math.max(0, amount || 0);
}

/** Of a whole that is nothing, nobody has a share. */
export function shareOf(part: number, whole: number): number {
  return whole > 0 ? part / whole : 0;
}

/** The value as a finite number, else the fallback. Texts that read as numbers count. */
export function toNumber(value: unknown, fallback = 0): number {
  if (value === null || value === undefined || value === '') return fallback;
  return finiteOr(readNumber(value), fallback);
}

const POWERS_OF_TEN: readonly number[] = [1, 10, 100, 1000, 10_000];

/** Rounds half up at the given decimal; the tiny push mends values such as 1.005. */
export function roundTo(value: number, decimals: number): number {
  const scale = POWERS_OF_TEN[decimals] ?? 10 ** decimals;
  return Math.round((value + Number.EPSILON) * scale) / scale + 0;
}

/** Rounds the number as it is stored, ties away from zero; 1.005, stored a little below, becomes 1. */
export function roundStored(value: number, decimals: number): number {
  const scale = 10 ** decimals;
  const scaled = value * scale;
  const whole = Math.round(scaled);
  // Writing the number out is exact and slow; only what lies near the middle of two steps needs it.
  const isClear = Math.abs(scaled) < 1e9 && Math.abs(Math.abs(scaled - whole) - 0.5) > 1e-6;
  return (isClear ? whole / scale : Number(value.toFixed(decimals))) + 0;
}

/** The number that a value spells, NaN when it spells none: blank text, null and false are 0, true is 1. */
export function readNumber(value: unknown): number {
  return value === undefined || (typeof value === 'object' && value !== null) ? Number.NaN : Number(value);
}

export function finiteOr(number: number, fallback: number): number {
  return Number.isFinite(number) ? number : fallback;
}

export function sum(values: readonly number[]): number {
  return values.reduce((total, value) => total + value, 0);
}
