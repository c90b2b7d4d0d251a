// Which version of a character an edit began from. Two devices may edit him at once, and an edit that has not seen the
// other's version must not take its place unasked.
import { stableHash } from '../authoring/character/stable-json.ts';
import { isSameJson, listOf, recordOf } from '../base/json.ts';
import { commitLoginCardCharacterLocally, findCharacterEntry, normalizeCharacterCard } from './characters.ts';
import { firstText, wholeNumber } from './fields.ts';
import type { LoginCardCharacterEntry, LoginCardPayload } from './types.ts';

/** What was saved from this page, each version upon the one before it, and first the one beneath them all. */
interface Line {
  versions: readonly string[];
  /** The place of the version with which the server has last answered. */
  answered: number;
}

const NO_LINE: Line = { versions: [], answered: 0 };

/** Of each character. A card that is read again has none. */
const lines = new WeakMap<LoginCardPayload, Map<string, Line>>();

/** The tab keeps them over a reload, which may come before the answer to a save. */
export const linesOf = (payload: LoginCardPayload | null) =>
  Object.fromEntries((payload && lines.get(payload)) ?? []);

export function resumeLines(payload: LoginCardPayload, stored: unknown): void {
  const kept = Object.entries(recordOf(stored));
  lines.set(payload, new Map(kept.map(([id, line]) => [id, readLine(line)])));
}

/** An older build kept the versions alone. */
function readLine(stored: unknown): Line {
  const { versions, answered } = Array.isArray(stored) ? { versions: stored, answered: 0 } : recordOf(stored);
  return { versions: listOf(versions).map((each) => firstText(each)), answered: wholeNumber(answered) };
}

/** What somebody wrote, without what follows from it, or tells when and how often it was saved. */
function fingerprint({ card, characterId }: LoginCardCharacterEntry): string {
  const {
    id: _again,
    summons: _summons,
    canonicalV3: _canonical,
    canonicalSnapshot: _snapshot,
    canonicalValidation: _validation,
    powerAssessment: _assessment,
    ...written
  } = normalizeCharacterCard(card, characterId, 0);
  return stableHash(written);
}

export const isSameVersion = (one: LoginCardCharacterEntry, other: LoginCardCharacterEntry): boolean =>
  isSameJson(one.card, other.card) || fingerprint(one) === fingerprint(other);

/** The version that the card holds; empty when the character is not on it. */
export function versionOf(payload: LoginCardPayload | null, characterId: string): string {
  const entry = payload && findCharacterEntry(payload, characterId);
  return entry ? fingerprint(entry) : '';
}

/**
 * Nobody is asked about a version that this very page has sent since the server last answered, nor about the one beneath
 * it. An older one that is there again was put there by another device, unless the server's data was brought back from a
 * copy: it then counts the character's versions lower than the card does.
 */
export const isFromHere = (payload: LoginCardPayload, entry: LoginCardCharacterEntry): boolean =>
  findOwn(payload, entry, fingerprint(entry)) >= 0;

/**
 * The server has this version, and what stands on the card is the same or was written upon it. One that is not from here
 * begins a line of its own.
 */
export function noteAnswer(payload: LoginCardPayload, entry: LoginCardCharacterEntry): void {
  const known = lines.get(payload);
  const line = known?.get(entry.characterId);
  if (!line) return;
  const version = fingerprint(entry);
  const answered = findOwn(payload, entry, version);
  known?.set(entry.characterId, answered < 0 ? { versions: [version], answered: 0 } : { ...line, answered });
}

/** Its place in the line, or -1. */
function findOwn(
  payload: LoginCardPayload,
  { characterId, characterRevision = 0 }: LoginCardCharacterEntry,
  version: string,
): number {
  const { versions, answered } = lines.get(payload)?.get(characterId) ?? NO_LINE;
  const place = versions.lastIndexOf(version);
  const isBroughtBack =
    characterRevision < (findCharacterEntry(payload, characterId)?.characterRevision ?? 0);
  return place >= (isBroughtBack ? 0 : answered) ? place : -1;
}

function isOneLine(payload: LoginCardPayload, characterId: string, ...versions: string[]): boolean {
  const { versions: line } = lines.get(payload)?.get(characterId) ?? NO_LINE;
  return versions.every((version) => line.includes(version));
}

/** What was saved from this page upon the version from which an edit began, the same player has just written himself. */
export function catchUp(payload: LoginCardPayload, characterId: string, begunFrom: string): string {
  const present = versionOf(payload, characterId);
  return isOneLine(payload, characterId, begunFrom, present) ? present : begunFrom;
}

/**
 * A saved edit takes its place on the card. One that began neither from the present version nor in one line with it names
 * no version that it replaces: the server answers with its own, and the player decides. Answers the version that the card
 * holds now.
 */
export function commitEdit(
  payload: LoginCardPayload,
  entry: LoginCardCharacterEntry,
  editBegunFrom?: string,
): string {
  const { characterId } = entry;
  const present = versionOf(payload, characterId);
  const begunFrom = editBegunFrom ?? present;
  if (begunFrom !== present && !isOneLine(payload, characterId, begunFrom, present)) replaceVersion(entry);
  commitLoginCardCharacterLocally(payload, entry);
  const saved = fingerprint(entry);
  const known = lines.get(payload) ?? new Map<string, Line>();
  const line = known.get(characterId);
  const { versions, answered } = line?.versions.includes(begunFrom)
    ? line
    : { versions: [begunFrom], answered: 0 };
  lines.set(payload, known.set(characterId, { versions: [...versions, saved], answered }));
  return saved;
}

/** The entry is to stand in the place of that version, or where there is none, and waits to be sent. */
export function replaceVersion(
  entry: LoginCardCharacterEntry,
  { characterRevision = 0, snapshotHash = '' }: Partial<LoginCardCharacterEntry> = {},
): void {
  Object.assign(entry, { characterRevision, snapshotHash, syncStatus: 'pending' });
}
