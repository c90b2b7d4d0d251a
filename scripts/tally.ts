// Counting things by name, and printing the counts.
import { sum } from '../game/base/numbers.ts';

export type Tally = Map<string, number>;

export function add(tally: Tally, key: string, count = 1): void {
  tally.set(key, (tally.get(key) ?? 0) + count);
}

export function countOf(tally: Tally, key: string): number {
  return tally.get(key) ?? 0;
}

export function totalOf(tally: Tally): number {
  return sum([...tally.values()]);
}

/**
 * An even count yields the upper of the two middle values: 1, 2, 3, 4 gives index 2, so 3. An
 * empty list gives 0.
 */
export function median(values: readonly number[]): number {
  return values.toSorted((left, right) => left - right)[Math.floor(values.length / 2)] ?? 0;
}

export function percent(part: number, whole: number): string {
  // Seven places just fit 100.00%, so shares line up in a column. A whole of 0 prints a dash
  // instead of being divided by.
  return (whole > 0 ? `${((100 * part) / whole).toFixed(2)}%` : '-').padStart(7);
}

export function section(heading: string, lines: readonly string[]): string {
  return [`\n${heading}`, ...lines.map((line) => `  ${line}`)].join('\n');
}

/** The most frequent first. */
export function describeTally(tally: Tally, whole: number, most = tally.size): string[] {
  // The sort is stable, so equal counts keep the order in which their keys were first added.
  const ranked = [...tally].sort(([, left], [, right]) => right - left).slice(0, most);
  return ranked.map(([key, count]) => `${percent(count, whole)}  ${key}`);
}
