// The official roster, from the best of its three shipped forms: one bundle, a folder with one file for each
// character, or the older complete document.
import { isRecord, type JsonRecord } from '../../../game/base/json.ts';
import {
  mergeCharacterManifestEntryRecord,
  normalizeCharacterRecord,
} from '../../../game/character/roster.ts';
import {
  buildRosterDocument,
  CHARACTER_BUNDLE_PATH,
  readCharacterBundle,
} from '../../../game/character/roster-documents.ts';
import { warn } from '../../platform/console.ts';
import { documentAddress, fetchRuntimeJson, fetchRuntimeRecord } from './load-queue.ts';

/**
 * The first form that loads wins. The last request has no catch, so its failure reaches the
 * caller.
 */
export async function loadCharacterCards(): Promise<JsonRecord> {
  try {
    return readCharacterBundle(await fetchRuntimeRecord(CHARACTER_BUNDLE_PATH, { cache: 'no-store' }));
  } catch {
    warn('Character runtime bundle load failed; falling back to character folder.');
  }
  try {
    // Without `await`, a rejected folder load would leave the function past this catch.
    return await loadFolder();
  } catch {
    warn('Character folder load failed; falling back to legacy character bundle.');
  }
  return fetchRuntimeRecord('data/character-cards-v0.1.json');
}

async function loadFolder(): Promise<JsonRecord> {
  const manifest = await fetchRuntimeRecord('character/manifest.json');
  const entries: unknown[] = Array.isArray(manifest.characters) ? manifest.characters : [];
  // An entry is a file name or a record holding one: "a.json" and { file: "a.json" } both give
  // "a.json". Entries without a usable name are dropped silently.
  const files = entries
    .map((entry) => ({ entry, file: isRecord(entry) ? entry.file : entry }))
    .filter(({ file }) => typeof file === 'string' && file !== '');
  // One failed file rejects the whole folder, so no partial roster is built; the cards keep the
  // manifest's order. All requests enter the queue at once: if it was empty, 6 run, 192 wait, and
  // a 199th is refused.
  const cards = await Promise.all(
    files.map(async ({ entry, file }) => {
      const card = await fetchRuntimeJson(documentAddress(`character/${encodeURIComponent(String(file))}`));
      return normalizeCharacterRecord(mergeCharacterManifestEntryRecord(entry, card));
    }),
  );
  return buildRosterDocument(manifest, 'character-folder', cards);
}
