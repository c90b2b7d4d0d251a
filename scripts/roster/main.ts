// node scripts/run.mjs roster
// The roster ships in three forms: one file a character, all of them in one bundle, and a list for readers that
// know nothing of either. The files are written by hand, and `manifest.json` gives their order; this script copies
// them into everything else.
import { readFileSync, writeFileSync } from 'node:fs';
import { resolve } from 'node:path';
import type { JsonRecord } from '../../game/base/json.ts';
import { mergeCharacterManifestEntryRecord, normalizeCharacterRecord } from '../../game/character/roster.ts';

interface Manifest extends JsonRecord {
  characters: { file: string }[];
}

const folder = resolve('site/public/character');
const read = (file: string): unknown => JSON.parse(readFileSync(resolve(folder, file), 'utf8'));

const { characters, ...header } = read('manifest.json') as Manifest;
const members = characters.map(({ file }) => {
  const card = read(file) as JsonRecord;
  const { displayName: name, characterId, specialHandTags } = card;
  return { entry: { name, file, characterId, specialHandTags }, card };
});

write('character/manifest.json', header, { characters: members.map(({ entry }) => entry) });
write(
  'character/runtime-bundle.json',
  { schema: 'vesk-character-runtime-bundle-v1', manifest: header },
  { characters: members },
);
write(
  'data/character-cards-v0.1.json',
  { ...header, schema: 'vesk-character-cards' },
  {
    cards: members.map(({ entry, card }) =>
      normalizeCharacterRecord(mergeCharacterManifestEntryRecord(entry, card)),
    ),
  },
);

/** One record a line, so that a change reads well. */
function write(file: string, head: JsonRecord, lists: Readonly<Record<string, readonly unknown[]>>): void {
  const members = [
    ...Object.entries(head).map(([key, value]) => `  ${JSON.stringify(key)}: ${JSON.stringify(value)}`),
    ...Object.entries(lists).map(([key, list]) => {
      const lines = list.map((item) => `    ${JSON.stringify(item)}`);
      return `  ${JSON.stringify(key)}: [\n${lines.join(',\n')}\n  ]`;
    }),
  ];
  writeFileSync(resolve('site/public', file), `{\n${members.join(',\n')}\n}\n`);
}
