// The entry that replaces a stored character when its editor is saved.
import { dropUnnamedPicks } from '../authoring/pool-card/library.ts';
import { type JsonRecord, keysOf, listOf, pickFields, recordFor, recordOf, recordsOf } from '../base/json.ts';
import { gradeLabel, SPECIAL_GRADES, VISIBLE_GRADE_KEYS } from '../base/visible-grades.ts';
import { readDuelCharacterCard } from '../duel/fighters/character-card.ts';
import { normalizeCustomDuelMechanismSourceTags } from '../duel/fighters/pool/mechanism-source-tags.ts';
import { inferCustomDuelTechniqueFamilies } from '../duel/fighters/pool/technique-tags.ts';
import { isNone, syncLoginCardCharacterCanonicalState } from './canonical.ts';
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
/** What the workbench writes beside a grade. Any other word is somebody's own, and stays. */
const GRADE_LABELS: readonly unknown[] = [...VISIBLE_GRADE_KEYS, ''].map(gradeLabel);
const OWN_TIERS: readonly unknown[] = ['custom', ...SPECIAL_GRADES];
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
  const merged = followWords(entry.card, { ...withHands(entry.card), ...edited, characterId });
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

/** What the workbench has noted beside the words changes with them, or it would count on and bring them back. */
function followWords(old: Loose, edited: Loose): JsonRecord {
  const former = describeCharacter(old).techniqueText.trim();
  const technique = [describeCharacter(edited).techniqueText].filter((text) => !isNone(text));
  const { visibleGrade: grade, officialGrade, powerTier } = edited;
  const card = {
    ...edited,
    // A character of the workbench has his technique among his traits, too.
    innateTraits: listOf(edited.innateTraits).flatMap((trait) => (trait === former ? technique : [trait])),
    ...(GRADE_LABELS.includes(officialGrade) && { officialGrade: gradeLabel(grade) }),
    ...(OWN_TIERS.includes(powerTier) && { powerTier: SPECIAL_GRADES.includes(grade) ? grade : 'custom' }),
  };
  return { ...card, ...dropUnnamedPicks(readDuelCharacterCard(card), readDuelCharacterCard(old)) };
}

/** A canonical record does not know everything about a character. What was not edited stays as it was. */
function keepUnprojected(old: Loose, edited: Loose, projected: Loose): JsonRecord {
  const [before, after] = [describeCharacter(old), describeCharacter(edited)];
  const hands = getLoginCardEditableHands(edited);
  return {
    ...(before.techniqueText.trim() === after.techniqueText
      ? keepTags(old, edited)
      : { techniqueFamilies: inferCustomDuelTechniqueFamilies(after.techniqueText) }),
    // A domain without a script plays by its name, and must not be given an empty one.
    ...(before.domainProfile.trim() === after.domainProfile && { domainScript: edited.domainScript ?? null }),
    techniquePower: edited.techniquePower, // who has no technique keeps its strength, too
    customHandCards: recordsOf(projected.customHandCards).map((hand, at) => keepNotes(hands[at] ?? {}, hand)),
  };
}

/** All but those of a tool, a trait or a domain that has been taken off. */
function keepTags(old: Loose, edited: Loose): JsonRecord {
  const [before = [], after = []] = [old, edited].map(readSpokenTags);
  const tags = pickFields(old, TAG_FIELDS);
  return recordFor(keysOf(tags), (field) =>
    [tags[field]].flat().filter((tag) => after.includes(tag) || !before.includes(tag)),
  );
}

const readSpokenTags = (card: Loose): unknown[] =>
  normalizeCustomDuelMechanismSourceTags({
    ...readDuelCharacterCard(card),
    specialHandTags: [],
    特殊手札: [],
  });

function keepNotes(edited: Loose, projected: Loose): JsonRecord {
  const { weightDeltas } = recordOf(edited.effects);
  return {
    ...pickFields(edited, HAND_NOTES),
    ...(weightDeltas !== undefined && { effects: { weightDeltas } }),
    ...(edited.logTemplate !== undefined && { logTemplate: projected.effectSummary }),
    ...projected,
  };
}
