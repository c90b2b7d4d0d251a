import { expect, test } from 'vitest';
import { hashCompetitionDrawCycleKey } from '../../../../client/login-card/competition/draw-cycle-key.ts';

// The published value of FNV-1a for "abc"; nothing at all is the offset basis.
test.each([
  ['abc', '7aigaz'],
  [undefined, 'ztntfp'],
])('%j has the short form %s', (key, short) => {
  expect(hashCompetitionDrawCycleKey(key)).toBe(short);
});
