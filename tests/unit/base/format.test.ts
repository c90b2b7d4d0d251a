/*
 * Compares `groupThousands` with the platform's own zh-CN formatting, including negative numbers
 * and fractions longer than three decimals.
 */
import { expect, test } from 'vitest';
import { groupThousands } from '../../../game/base/format.ts';

test('numbers are grouped as a Chinese browser would', () => {
  for (const value of [0, 7, 999, 1000, 12_345, 1_234_567.5, 0.125, -4_321, -12.0625, 1234.0004])
    expect(groupThousands(value)).toBe(value.toLocaleString('zh-CN'));
});
