// @vitest-environment happy-dom
// The documents as they ship, read by the page's own loaders.
import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import {
  loadCriticalRuntimeData,
  loadOptionalRuntimeData,
} from '../../../client/start-up/documents/runtime-documents.ts';
import { PAGE_BUILD_VERSION } from '../../../game/base/build.ts';

const site = resolve(import.meta.dirname, '../../../site/public');
const read = (path: string) => JSON.parse(readFileSync(resolve(site, path), 'utf8'));
/**
 * The mock below holds on to this very array, so it is emptied by its length and never replaced.
 */
const warnings: unknown[][] = [];

beforeEach(() => {
  warnings.length = 0;
  vi.spyOn(console, 'warn').mockImplementation((...values) => void warnings.push(values));
  // The version is cut off before decoding, so an encoded question mark in a file name survives:
  // `a%3Fb.json?v=1` becomes `a?b.json`. Addresses must be relative, since a leading slash would
  // make resolve drop the site folder. A missing file rejects the fetch.
  vi.stubGlobal('fetch', async (address: string) => {
    const path = decodeURIComponent(address.replace(/\?v=.*$/, ''));
    return new Response(readFileSync(resolve(site, path), 'utf8'));
  });
});

test('all critical and all nineteen optional documents load, each in its first form', async () => {
  await loadCriticalRuntimeData();
  await loadOptionalRuntimeData();
  expect(warnings).toEqual([]);
});

test('the compressed battle cards are those of the source', () => {
  const { sourceSha256 } = read('data/battle/cards.runtime.json');
  const source = readFileSync(resolve(site, 'data/battle/cards.json'));
  // The hash is taken over the raw bytes, so even a change of white space in the source calls for
  // the command in the message.
  expect(sourceSha256, 'npm run cards').toBe(createHash('sha256').update(source).digest('hex'));
});

test('the battle rules say the same as the rule files that the duel reads', () => {
  const { hand, domainHand, ap, cpuDifficulty, resource } = read('data/battle/rules.json');
  // The rule files may say more than the battle rules, but not otherwise. The resource rules stand
  // at the top of their own file, not under a name.
  expect(read('data/battle/runtime/hand-rules.json')).toMatchObject({ hand, domainHand, ap, cpuDifficulty });
  expect(read('data/battle/runtime/resource-rules.json')).toMatchObject(resource);
});

test('the release names the build that the page announces', () => {
  expect(read('version.json').buildVersion).toBe(PAGE_BUILD_VERSION);
});
