import { expect, test } from 'vitest';
import { hashText } from '../../../game/base/random.ts';

// The published values of FNV-1a: ids that servers keep are made with them.
test.each([
  ['abc', 0x1a47e90b],
  ['', 0x811c9dc5],
])('%j has the hash %i', (text, hash) => {
  expect(hashText(text)).toBe(hash);
});
