// The entry that replaces a stored character when its editor is saved.
import { type JsonRecord, pickFields, recordOf, recordsOf } from '../base/json.ts';
import { syncLoginCardCharacterCanonicalState } from './canonical.ts';
import { getLoginCardEditableHands } from './canonical-hands.ts';
import { normalizeCharacterCard, UNNAMED_CHARACTER } from './characters.ts';
import { describeCharacter, withHands } from './editing.ts';
import { isoTime, trimmedText } from './fields.ts';
import type { LoginCardCharacterCard, LoginCardCharacterEntry } from './types.ts';

type Loose = Readonly<JsonRecord>;

/** They give a character the shipped cards of its technique. */
const TAG_FIELDS = [
  'specialHandTags',
  'specialhandTags',
  '特殊手札',
  'explicitSpecialHandTags',
  'techniqueFamilies',
];
/** What the workbench notes on a hand card beside its canonical form. */
const HAND_NOTES = [
  'actionId',
  'cardId',
  'status',
  'effectSourceText',
  'originalEffectDescription',
  'rarity',
  'weight',
];

/** The entry after a full save; its revision and hash still name the version that it replaces. */
export function reviseEntry(
  entry: LoginCardCharacterEntry,
  edited: Loose,
  now: number,
): LoginCardCharacterEntry {
  const { characterId } = entry;
  const merged = { ...withHands(entry.card), ...edited, characterId };
  const projected = syncLoginCardCharacterCanonicalState(merged, { now, characterId });
  // A canonical id has only small Latin letters. An older one stays: by it the character is known everywhere.
  const card = {
    ...projected,
    ...keepUnprojected(entry.card, merged, projected),
    characterId,
    id: characterId,
  };
  return succeed(entry, normalizeCharacterCard(card, characterId, now), now);
}

/** All that a competition card allows. */
export function renameEntry(
  entry: LoginCardCharacterEntry,
  typed: string,
  now: number,
): LoginCardCharacterEntry {
  const name = trimmedText(typed, entry.card.displayName) || UNNAMED_CHARACTER;
  const card = normalizeCharacterCard({ ...entry.card, displayName: name, name }, entry.characterId, now);
  return succeed(entry, card, now);
}

function succeed(
  { characterRevision = 0, snapshotHash }: LoginCardCharacterEntry,
  card: LoginCardCharacterCard,
  now: number,
): LoginCardCharacterEntry {
  return {
    characterId: card.characterId,
    displayName: card.displayName,
    updatedAt: isoTime(now),
    characterRevision,
    ...(snapshotHash && { snapshotHash }),
    syncStatus: 'pending',
    card,
  };
}

/** A canonical record does not know everything about a character. What was not edited stays as it was. */
function keepUnprojected(old: Loose, edited: Loose, projected: Loose): JsonRecord {
  const [before, after] = [describeCharacter(old), describeCharacter(edited)];
  const hands = getLoginCardEditableHands(edited);
  return {
    ...(before.techniqueText.trim() === after.techniqueText && pickFields(old, TAG_FIELDS)),
    // A domain without a script plays by its name, and must not be given an empty one.
    ...(before.domainProfile.trim() === after.domainProfile && { domainScript: edited.domainScript ?? null }),
    techniquePower: edited.techniquePower, // who has no technique keeps its strength, too
    customHandCards: recordsOf(projected.customHandCards).map((hand, at) => keepNotes(hands[at] ?? {}, hand)),
  };
}

function keepNotes(edited: Loose, projected: Loose): JsonRecord {
  const { weightDeltas } = recordOf(edited.effects);
  return {
    ...pickFields(edited, HAND_NOTES),
    ...(weightDeltas !== undefined && { effects: { weightDeltas } }),
    ...(edited.logTemplate !== undefined && { logTemplate: projected.effectSummary }),
    ...projected,
  };
}
