// The characters that a card stores: the door for them, and how one takes its place among the others.
import { copyJson, isRecord, type JsonRecord, listOf, recordOf } from '../base/json.ts';
import { readNumber } from '../base/numbers.ts';
import { normalizeDuelSpecialHandTagsForImport } from '../character/hand-tags/hand-tag-evidence.ts';
import { inferHandTagsFromKeywords } from '../character/hand-tags/hand-tag-keywords.ts';
import { HAND_TAG_FIELDS } from '../character/hand-tags/hand-tags.ts';
import { lookUp } from '../registry/namespaces.ts';
import { copyCarried, firstText, isoTime, trimmedText, wholeNumber } from './fields.ts';
import type {
  LoginCardCharacterCard,
  LoginCardCharacterEntry,
  LoginCardPayload,
  PoolCharacterCard,
} from './types.ts';

export const UNNAMED_CHARACTER = '未命名角色';

/** The entries of a foreign list; what holds no character is left out, and nothing is cut. */
export function normalizeCharacterEntries(raw: unknown, now: number): LoginCardCharacterEntry[] {
  return listOf(raw).flatMap((element, position) => normalizeCharacterEntry(element, position, now) ?? []);
}

export function normalizeCharacterEntry(
  raw: unknown,
  position: number,
  now: number,
): LoginCardCharacterEntry | null {
  if (!isRecord(raw)) return null;
  const source = raw.card || raw.character || raw.json || raw;
  if (!isRecord(source)) return null;
  const fallbackId = firstText(raw.characterId, raw.id, `login_character_${position + 1}`);
  const card = normalizeCharacterCard(source, fallbackId, now);
  const snapshotHash = firstText(raw.snapshotHash).slice(0, 80);
  const drawId = firstText(raw.drawId).slice(0, 180);
  const runtimeVersion = firstText(raw.runtimeVersion).slice(0, 120);
  const syncStatus = firstText(raw.syncStatus).slice(0, 24);
  const hasRevision = Number.isFinite(readNumber(raw.characterRevision));
  return {
    characterId: card.characterId,
    displayName: card.displayName,
    updatedAt: firstText(raw.updatedAt) || isoTime(now),
    card,
    ...(snapshotHash && { snapshotHash }),
    ...(hasRevision && { characterRevision: wholeNumber(raw.characterRevision) }),
    ...(drawId && { drawId }),
    ...(runtimeVersion && { runtimeVersion }),
    ...(syncStatus && { syncStatus }),
    ...(isRecord(raw.powerAssessment) && { powerAssessment: copyCarried(raw.powerAssessment) }),
  };
}

export function normalizeCharacterCard(
  raw: Readonly<JsonRecord>,
  fallbackId: string,
  now: number,
): LoginCardCharacterCard {
  const card = copyCarried(raw);
  const displayName = trimmedText(card.displayName, card.name, card.nickname) || UNNAMED_CHARACTER;
  const tags = normalizeLoginCardMechanismSourceTags(card);
  return {
    ...card,
    characterId: trimmedText(card.characterId, card.id, fallbackId) || `login_character_${now.toString(36)}`,
    displayName,
    name: firstText(card.name, displayName),
    specialHandTags: tags,
    specialhandTags: [...tags],
    特殊手札: [...tags],
    explicitSpecialHandTags: normalizeLoginCardSpecialHandTags(card.explicitSpecialHandTags, tags),
    customDuel: card.customDuel !== false,
    source: firstText(card.source, 'login-card'),
  };
}

/** Each source is a tag or a list of them. */
function normalizeLoginCardSpecialHandTags(...sources: unknown[]): string[] {
  return normalizeDuelSpecialHandTagsForImport(sources.flat().map((tag) => firstText(tag)));
}

/** The stored tags, then those that the character's texts speak of. */
function normalizeLoginCardMechanismSourceTags(card: Readonly<JsonRecord>): string[] {
  return normalizeLoginCardSpecialHandTags(
    ...HAND_TAG_FIELDS.map((field) => card[field]),
    readSpokenTags(card),
  );
}

function readSpokenTags(card: Readonly<JsonRecord>): readonly string[] {
  const registry = lookUp('VeskSpecialHandTagRegistry');
  if (registry) return registry.normalizeMechanismSourceTagsFromText(gatherEvidence(card));
  // At the gate it has not arrived yet. A guess stays with the character, so it is only for one that was never given
  // any tags: each reading would deal cards to all others.
  return HAND_TAG_FIELDS.some((field) => field in card)
    ? []
    : inferHandTagsFromKeywords(gatherEvidence(card));
}

export function findCharacterEntry(
  payload: LoginCardPayload,
  characterId: string,
): LoginCardCharacterEntry | undefined {
  return payload.characters.find((entry) => entry.characterId === characterId);
}

/** The entry takes the place of the one with its id, or the last. Whether there is room is the caller's question. */
export function commitLoginCardCharacterLocally(
  payload: LoginCardPayload,
  entry: LoginCardCharacterEntry,
): void {
  const place = payload.characters.findIndex(({ characterId }) => characterId === entry.characterId);
  if (place < 0) payload.characters.push(entry);
  else payload.characters[place] = entry;
}

export function getPayloadCharacterCards(payload: LoginCardPayload | null): PoolCharacterCard[] {
  if (!payload) return [];
  return payload.characters.map(({ card }) => ({
    ...copyJson(card),
    __loginCardCharacter: true,
    __loginCardOwnerId: payload.ownerId,
  }));
}

const EVIDENCE_TEXTS = [
  'characterId',
  'id',
  'displayName',
  'name',
  'technique',
  'techniqueName',
  'techniqueText',
  'techniqueDescription',
  'domainProfile',
  'externalResource',
  'notes',
];
const EVIDENCE_LISTS = [
  'innateTraits',
  'traits',
  'advancedTechniques',
  'loadout',
  'selectedMechanisms',
  'selectedToolTags',
  ...HAND_TAG_FIELDS,
];
const LIBRARY_LISTS = ['techniques', 'domains', 'advanced', 'resources', 'tools', 'cursedTools'];

function gatherEvidence(card: Readonly<JsonRecord>): string {
  const library = recordOf(card.selectedLibrary || card.librarySelection);
  return [
    ...EVIDENCE_TEXTS.map((field) => card[field]),
    ...EVIDENCE_LISTS.flatMap((field) => listOf(card[field])),
    ...LIBRARY_LISTS.flatMap((field) => listOf(library[field])),
  ]
    .map((value) => firstText(value))
    .filter(Boolean)
    .join(' ');
}
