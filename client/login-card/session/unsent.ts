// Characters that the player has made and no server has yet. A card's file may lack them too, so the browser keeps them
// for the next reading of that card, whatever is read in between and also when the tab is closed. What came in with a file
// is not kept here: the file has it, and may be anybody's.
import { recordOf } from '../../../game/base/json.ts';
import {
  commitLoginCardCharacterLocally,
  findCharacterEntry,
  normalizeCharacterEntries,
} from '../../../game/login-card/characters.ts';
import { isoTime } from '../../../game/login-card/fields.ts';
import { isUnsent } from '../../../game/login-card/merge.ts';
import type { LoginCardCharacterEntry, LoginCardPayload } from '../../../game/login-card/types.ts';
import { persistentStore } from '../../platform/storage.ts';
import { placeOfCard } from './card-place.ts';

const SHELVES = 'vesk-login-card-unsent-v';

export const shelfOf = (payload: LoginCardPayload): string => `${SHELVES}3:${placeOfCard(payload)}:`;

/** Earlier builds have asked for the id alone. */
const isOlderPlace = (key: string, cardId: string): boolean =>
  key === `${SHELVES}1:${cardId}` || key.startsWith(`${SHELVES}2:${JSON.stringify(cardId)}:`);

/** Two tabs that write one list at the same moment lose what the other has added, so each character has its place. */
interface Kept {
  place: string;
  characterId: string;
}

/** Those that this page has made or taken back. The others are another tab's. */
const ownCharacters = new WeakMap<LoginCardPayload, readonly Kept[]>();

export function setAside(payload: LoginCardPayload, entry: LoginCardCharacterEntry): void {
  ownCharacters.set(payload, [...findOwn(payload), placeOf(payload, entry)]);
  renewUnsent(payload);
}

/** What has been sent or deleted leaves its place; the rest lies there as it is now. */
export function renewUnsent(payload: LoginCardPayload): void {
  const former = findOwn(payload);
  const isOwn = ({ characterId }: LoginCardCharacterEntry): boolean =>
    former.some((kept) => kept.characterId === characterId);
  const unsent = payload.characters.filter((entry) => isUnsent(entry) && isOwn(entry));
  const present = unsent.map((entry) => placeOf(payload, entry));
  for (const { place } of former)
    if (!present.some((kept) => kept.place === place)) persistentStore.remove(place);
  for (const entry of unsent) persistentStore.writeJson(placeOf(payload, entry).place, entry);
  ownCharacters.set(payload, present);
}

/**
 * `fileShelf` is that of the file, to which the server may have given another token since. What lies elsewhere than on
 * the card's present shelf moves there when the card is saved.
 */
export function takeUnsentBack(payload: LoginCardPayload, fileShelf: string): void {
  const shelves = [shelfOf(payload), fileShelf];
  takeBack(
    payload,
    readPlaces((key) => shelves.some((shelf) => key.startsWith(shelf))),
  );
}

/**
 * Those that an earlier build has kept move to the card's shelf once the server has taken its token. A forged file may
 * have left some there too: as the oldest of all they replace nothing without a question.
 */
export function takeOlderBack(payload: LoginCardPayload): void {
  const cardId = payload.serverAccount?.cardId ?? payload.ownerId;
  const older = readPlaces((key) => isOlderPlace(key, cardId));
  if (older.length === 0) return;
  const unknown = { updatedAt: isoTime(0), characterRevision: 0, snapshotHash: '' };
  // What lies on the shelf already is a later version.
  const findLater = (entry: LoginCardCharacterEntry) =>
    readPlaces((key) => key === placeOf(payload, entry).place)[0]?.entry;
  takeBack(
    payload,
    older.map(({ place, entry }) => ({ place, entry: findLater(entry) ?? { ...entry, ...unknown } })),
  );
  renewUnsent(payload);
}

function takeBack(payload: LoginCardPayload, aside: PlacedEntry[]): void {
  const own = findOwn(payload);
  // A storage has no order of its own.
  aside.sort((one, other) => one.entry.updatedAt.localeCompare(other.entry.updatedAt));
  for (const { entry } of aside) {
    const written = findCharacterEntry(payload, entry.characterId);
    // With a full storage, a later edit is only in the file.
    const isLater = written && isUnsent(written) && written.updatedAt > entry.updatedAt;
    if (!isLater) commitLoginCardCharacterLocally(payload, entry);
  }
  const taken = aside.map(({ place, entry }) => ({ place, characterId: entry.characterId }));
  ownCharacters.set(payload, [...own, ...taken]);
}

/** Those of all other cards. One that nobody reads again, or that no server takes, would leave them here for good. */
export function findLeftCharacters(payload: LoginCardPayload | null) {
  const isOfCard = (key: string): boolean =>
    payload !== null && (key.startsWith(shelfOf(payload)) || isOlderPlace(key, payload.ownerId));
  return readPlaces((key) => key.startsWith(SHELVES) && !isOfCard(key)).map(({ place, entry }) => ({
    name: entry.displayName,
    remove: () => persistentStore.remove(place),
  }));
}

export const isKeptOn = (shelf: string, { characterId }: LoginCardCharacterEntry): boolean =>
  persistentStore.read(shelf + characterId) !== null;

/** Not where the browser's storage is full: there, at most an earlier version stands. */
export function isSetAside(payload: LoginCardPayload, entry: LoginCardCharacterEntry): boolean {
  const { place } = placeOf(payload, entry);
  return recordOf(persistentStore.readJson(place)).updatedAt === entry.updatedAt;
}

const placeOf = (payload: LoginCardPayload, { characterId }: LoginCardCharacterEntry): Kept => ({
  place: shelfOf(payload) + characterId,
  characterId,
});

/** A tab that was loaded anew knows its own by their places. */
const findOwn = (payload: LoginCardPayload): readonly Kept[] =>
  ownCharacters.get(payload) ??
  payload.characters
    .filter(isUnsent)
    .map((entry) => placeOf(payload, entry))
    .filter(({ place }) => persistentStore.read(place) !== null);

interface PlacedEntry {
  place: string;
  entry: LoginCardCharacterEntry;
}

function readPlaces(isWanted: (key: string) => boolean): PlacedEntry[] {
  return persistentStore
    .keys()
    .filter(isWanted)
    .flatMap((place) => {
      const kept = [persistentStore.readJson(place)].flat(); // the oldest build had one list for all
      return normalizeCharacterEntries(kept, Date.now()).map((entry) => ({ place, entry }));
    });
}
