// Packs the battle cards for the page: run it after every change of `cards.json`.
import { createHash } from 'node:crypto';
import { readFileSync, writeFileSync } from 'node:fs';
import { gzipSync } from 'node:zlib';

const folder = new URL('../site/public/data/battle/', import.meta.url);
const cards = readFileSync(new URL('cards.json', folder));
const wrapper = {
  schema: 'vesk-runtime-gzip-base64-v1',
  encoding: 'gzip-base64',
  source: 'data/battle/cards.json',
  sourceSha256: createHash('sha256').update(cards).digest('hex'),
  uncompressedBytes: cards.length,
  payload: gzipSync(cards, { level: 9 }).toString('base64'),
};
writeFileSync(new URL('cards.runtime.json', folder), `${JSON.stringify(wrapper, null, 2)}\n`);
