// The official roster, from the best of its three shipped forms: one bundle, a folder with one file for each
// character, or the older complete document.
import { isRecord, type JsonRecord } from '../../../game/base/json.ts';
import {
  type CharacterCard,
  mergeCharacterManifestEntryRecord,
  normalizeCharacterRecord,
} from '../../../game/character/roster.ts';
import { warn } from '../../platform/console.ts';
import { documentAddress, fetchRuntimeJson, fetchRuntimeRecord } from './load-queue.ts';

export async function loadCharacterCards(): Promise<JsonRecord> {
  try {
    return await loadBundle();
  } catch {
    warn('Character runtime bundle load failed; falling back to character folder.');
  }
  try {
    return await loadFolder();
  } catch {
    warn('Character folder load failed; falling back to legacy character bundle.');
  }
  return fetchRuntimeRecord('data/character-cards-v0.1.json');
}

async function loadBundle(): Promise<JsonRecord> {
  const bundle = await fetchRuntimeRecord('character/runtime-bundle.json', { cache: 'no-store' });
  if (bundle.schema !== 'vesk-character-runtime-bundle-v1' || !Array.isArray(bundle.characters))
    throw new Error('character runtime bundle schema mismatch');
  const cards = bundle.characters
    .filter(isRecord)
    .map(({ entry, card }) => normalizeCharacterRecord(mergeCharacterManifestEntryRecord(entry, card)));
  return buildDocument(bundle.manifest, 'character-runtime-bundle', cards);
}

async function loadFolder(): Promise<JsonRecord> {
  const manifest = await fetchRuntimeRecord('character/manifest.json');
  const entries: unknown[] = Array.isArray(manifest.characters) ? manifest.characters : [];
  const files = entries
    .map((entry) => ({ entry, file: isRecord(entry) ? entry.file : entry }))
    .filter(({ file }) => typeof file === 'string' && file !== '');
  const cards = await Promise.all(
    files.map(async ({ entry, file }) => {
      const card = await fetchRuntimeJson(documentAddress(`character/${encodeURIComponent(String(file))}`));
      return normalizeCharacterRecord(mergeCharacterManifestEntryRecord(entry, card));
    }),
  );
  return buildDocument(manifest, 'character-folder', cards);
}

function buildDocument(manifest: unknown, defaultVersion: string, cards: CharacterCard[]): JsonRecord {
  const head = isRecord(manifest) ? manifest : {};
  return {
    schema: head.schema || 'vesk-character-cards',
    version: head.version || defaultVersion,
    status: head.status || 'APPROVED_FOR_PROTOTYPE',
    approvedByUserAt: head.approvedByUserAt || '',
    scope: head.scope || 'named-character calibration anchors for instant combat profile',
    notes: Array.isArray(head.notes) ? head.notes : [],
    cards,
  };
}
