// The official roster as one document, whichever of its shipped forms it was read from.
import { isRecord, type JsonRecord, listOf, recordOf, recordsOf } from '../base/json.ts';
import { type CharacterCard, mergeCharacterManifestEntryRecord, normalizeCharacterRecord } from './roster.ts';

export const CHARACTER_BUNDLE_PATH = 'character/runtime-bundle.json';

/**
 * Throws unless the schema matches exactly and `characters` is an array, so a bundle in another
 * form never becomes a roster.
 */
export function readCharacterBundle(bundle: unknown): JsonRecord {
  if (
    !isRecord(bundle) ||
    bundle.schema !== 'vesk-character-runtime-bundle-v1' ||
    !Array.isArray(bundle.characters)
  )
    throw new Error('character runtime bundle schema mismatch');
  // Merging comes first: tags that stand only in the manifest entry must reach the normalizer,
  // which gathers the key's spellings and applies the zero-energy restriction.
  const cards = recordsOf(bundle.characters).map(({ entry, card }) =>
    normalizeCharacterRecord(mergeCharacterManifestEntryRecord(entry, card)),
  );
  return buildRosterDocument(bundle.manifest, 'character-runtime-bundle', cards);
}

/**
 * Takes the cards as they are, so the caller normalizes them first.
 */
export function buildRosterDocument(
  manifest: unknown,
  defaultVersion: string,
  cards: CharacterCard[],
): JsonRecord {
  const head = recordOf(manifest);
  // With `||`, an empty text in the manifest gets the default too.
  return {
    schema: head.schema || 'vesk-character-cards',
    version: head.version || defaultVersion,
    status: head.status || 'APPROVED_FOR_PROTOTYPE',
    approvedByUserAt: head.approvedByUserAt || '',
    scope: head.scope || 'named-character calibration anchors for instant combat profile',
    notes: listOf(head.notes),
    cards,
  };
}
