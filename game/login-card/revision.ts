// The entry that replaces a stored character when its editor is saved. The form knows less of him than the card. So it is
// read twice, as it showed him and as it was left, and only what differs between the two is written.
import { renameDomain } from '../authoring/pool-card/brought-along.ts';
import { dropUnnamedPicks } from '../authoring/pool-card/library.ts';
import {
  followChanges,
  isRecord,
  type JsonRecord,
  keysOf,
  listOf,
  pickFields,
  recordFor,
  recordOf,
  recordsOf,
} from '../base/json.ts';
import { distinct, unite } from '../base/lists.ts';
import { gradeLabel, SPECIAL_GRADES, VISIBLE_GRADE_KEYS } from '../base/visible-grades.ts';
import { HAND_TAG_FIELDS } from '../character/hand-tags/hand-tags.ts';
import { readDuelCharacterCard } from '../duel/fighters/character-card.ts';
import { normalizeCustomDuelMechanismSourceTags } from '../duel/fighters/pool/mechanism-source-tags.ts';
import {
  inferCustomDuelTechniqueFamilies,
  inferCustomDuelTechniqueSpecialHandTags,
} from '../duel/fighters/pool/technique-tags.ts';
import type { DuelCharacterCard } from '../duel/types.ts';
import { isNone, syncLoginCardCharacterCanonicalState } from './canonical.ts';
import { normalizeCharacterCard, UNNAMED_CHARACTER } from './characters.ts';
import { describeCharacter, type Edit, withHands } from './editing.ts';
import { firstText, isoTime, trimmedText } from './fields.ts';
import { reviseHands } from './revised-hands.ts';
import type { LoginCardCharacterCard, LoginCardCharacterEntry } from './types.ts';

type Loose = Readonly<JsonRecord>;

/** The entry after a full save; its revision and hash still name the version that it replaces. */
export function reviseEntry(
  entry: LoginCardCharacterEntry,
  edit: Edit,
  now: number,
): LoginCardCharacterEntry {
  const { characterId } = entry;
  const { opened, untouched } = edit;
  // Nobody writes his tags: his words give them.
  const edited: Loose = { ...edit.edited, ...recordFor(TAG_FIELDS, (field) => untouched[field]) };
  const written = {
    ...followChanges(opened, untouched, edited),
    ...tidyChoices(edit),
    characterId,
    customDuel: true,
  };
  const hands = reviseHands(edit, characterId);
  const hasNone = hands.length === 0 && !('customHandCards' in written);
  const card = followWords(opened, hasNone ? written : withHands(written, hands));
  // The form's hands print what their effects do.
  const printed = { ...card, customHandCards: edited.customHandCards };
  const canonical = syncLoginCardCharacterCanonicalState(printed, { now, characterId });
  const made = pickFields(canonical, ['canonicalV3', 'canonicalSnapshot', 'canonicalValidation']);
  return succeed(entry, normalizeCharacterCard({ ...card, ...made }, characterId, now), now);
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

const TAG_FIELDS = [...HAND_TAG_FIELDS, 'techniqueFamilies'] as const;

/** An older page has stored a grade or a stage as it was typed. */
function tidyChoices({ opened, edited }: Edit): JsonRecord {
  const fields = (['visibleGrade', 'stage'] as const).filter((field) => opened[field]);
  return recordFor(fields, (field) => edited[field]);
}

/** What the workbench writes beside a grade. Any other word is somebody's own, and stays. */
const GRADE_LABELS: readonly unknown[] = [...VISIBLE_GRADE_KEYS, ''].map(gradeLabel);
const OWN_TIERS: readonly unknown[] = ['custom', ...SPECIAL_GRADES];

/** What the workbench has noted beside the words changes with them, or it would count on and bring them back. */
function followWords(opened: Loose, edited: Loose): JsonRecord {
  const { visibleGrade: grade, officialGrade, powerTier } = edited;
  const card = {
    ...edited,
    ...followTechnique(opened, edited),
    ...followDomain(opened, edited),
    ...(Boolean(grade) && GRADE_LABELS.includes(officialGrade) && { officialGrade: gradeLabel(grade) }),
    ...(OWN_TIERS.includes(powerTier) && { powerTier: SPECIAL_GRADES.includes(grade) ? grade : 'custom' }),
  };
  const [before, after] = [readDuelCharacterCard(opened), readDuelCharacterCard(card)];
  const picked = followChanges(card, dropUnnamedPicks(after, after), dropUnnamedPicks(after, before));
  const left = listSpokenTags(readDuelCharacterCard(picked));
  const gone = listSpokenTags(before).filter((tag) => !left.includes(tag));
  return gone.length === 0 ? picked : takeOffTags(picked, gone);
}

function followTechnique(opened: Loose, edited: Loose): JsonRecord {
  const former = describeCharacter(opened).techniqueText.trim();
  const technique = describeCharacter(edited).techniqueText.trim();
  if (technique === former) return pickFields(opened, ['techniqueText']); // an empty field takes nothing away
  const { selectedMechanisms, selectedLibrary } = edited;
  const picks = [selectedMechanisms, recordOf(selectedLibrary).advanced].flatMap((list) => listOf(list));
  // A character of the workbench has his technique among his traits, too, where he may also have picked it.
  const named = [...(isNone(technique) ? [] : [technique]), ...(picks.includes(former) ? [former] : [])];
  const traits = listOf(edited.innateTraits).flatMap((trait) => (trait === former ? named : [trait]));
  return {
    technique: undefined, // its name in older records
    techniqueName: technique,
    techniqueFamilies: inferCustomDuelTechniqueFamilies(technique),
    innateTraits: distinct(traits),
  };
}

function followDomain(opened: Loose, { domainProfile, domainScript }: Loose): JsonRecord {
  const domain = firstText(domainProfile);
  if (!isRecord(domainScript) || domain === firstText(opened.domainProfile)) return {};
  return { domainScript: isNone(domain) ? null : renameDomain(domainScript, domain, '') };
}

const listSpokenTags = (card: DuelCharacterCard): string[] =>
  unite(
    normalizeCustomDuelMechanismSourceTags({ ...card, specialHandTags: [], 特殊手札: [] }),
    inferCustomDuelTechniqueSpecialHandTags(card.techniqueName ?? '', card.selectedLibrary?.techniques),
  );

/** Also off his hand cards, on which the workbench has written them. */
function takeOffTags(card: Loose, gone: readonly unknown[]): JsonRecord {
  const tags = pickFields(card, [...TAG_FIELDS, 'tags']);
  const hands = recordsOf(card.customHandCards);
  return {
    ...card,
    ...recordFor(keysOf(tags), (field) => [tags[field]].flat().filter((tag) => !gone.includes(tag))),
    ...(hands.length > 0 && { customHandCards: hands.map((hand) => takeOffTags(hand, gone)) }),
  };
}
