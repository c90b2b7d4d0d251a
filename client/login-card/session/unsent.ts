// Characters that no server has yet. A card's file may lack them too, so the browser keeps them for the next reading of
// that card, whatever is read in between and also when the tab is closed.
import { recordOf } from '../../../game/base/json.ts';
import {
  commitLoginCardCharacterLocally,
  findCharacterEntry,
  normalizeCharacterEntries,
} from '../../../game/login-card/characters.ts';
import { isUnsent } from '../../../game/login-card/merge.ts';
import type { LoginCardCharacterEntry, LoginCardPayload } from '../../../game/login-card/types.ts';
import { persistentStore } from '../../platform/storage.ts';

/** Each has its own place: two tabs that write one list at the same moment lose what the other has added. */
const shelfOf = ({ ownerId }: LoginCardPayload): string =>
  `vesk-login-card-unsent-v2:${JSON.stringify(ownerId)}:`;
/** Where an earlier build has kept all of them. */
const olderListOf = ({ ownerId }: LoginCardPayload): string => `vesk-login-card-unsent-v1:${ownerId}`;

/** The ids of those that this page has set aside or taken back. The others are another tab's. */
const ownIds = new WeakMap<LoginCardPayload, Set<string>>();

export function setUnsentAside(payload: LoginCardPayload): void {
  emptyOlderList(payload);
  const unsent = payload.characters.filter(isUnsent);
  for (const id of noteAsOwn(payload, unsent))
    if (!unsent.some(({ characterId }) => characterId === id)) persistentStore.remove(shelfOf(payload) + id);
  for (const entry of unsent) setAside(payload, entry);
}

export function takeUnsentBack(payload: LoginCardPayload): void {
  emptyOlderList(payload);
  const shelf = shelfOf(payload);
  const stored = persistentStore.keys().filter((key) => key.startsWith(shelf));
  const aside = normalizeCharacterEntries(stored.map(persistentStore.readJson), Date.now());
  // A storage has no order of its own.
  aside.sort((one, other) => one.updatedAt.localeCompare(other.updatedAt));
  for (const entry of aside) {
    const written = findCharacterEntry(payload, entry.characterId);
    // With a full storage, a later edit is only in the file.
    const isLater = written && isUnsent(written) && written.updatedAt > entry.updatedAt;
    if (!isLater) commitLoginCardCharacterLocally(payload, entry);
  }
  noteAsOwn(payload, aside);
}

/** Not where the browser's storage is full: there, at most an earlier version stands. */
export function isSetAside(
  payload: LoginCardPayload,
  { characterId, updatedAt }: LoginCardCharacterEntry,
): boolean {
  return recordOf(persistentStore.readJson(shelfOf(payload) + characterId)).updatedAt === updatedAt;
}

function setAside(payload: LoginCardPayload, entry: LoginCardCharacterEntry): void {
  persistentStore.writeJson(shelfOf(payload) + entry.characterId, entry);
}

function emptyOlderList(payload: LoginCardPayload): void {
  const older = normalizeCharacterEntries(persistentStore.readJson(olderListOf(payload)), Date.now());
  persistentStore.remove(olderListOf(payload));
  for (const entry of older) setAside(payload, entry);
}

function noteAsOwn(payload: LoginCardPayload, entries: readonly LoginCardCharacterEntry[]): Set<string> {
  const own = ownIds.get(payload) ?? new Set();
  ownIds.set(payload, own);
  for (const { characterId } of entries) own.add(characterId);
  return own;
}
