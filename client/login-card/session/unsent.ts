// Characters that no server has yet. A card's file may lack them too, so the browser keeps them for the next reading of
// that card, whatever is read in between and also when the tab is closed.
import {
  commitLoginCardCharacterLocally,
  normalizeCharacterEntries,
} from '../../../game/login-card/characters.ts';
import { isUnsent } from '../../../game/login-card/merge.ts';
import type { LoginCardCharacterEntry, LoginCardPayload } from '../../../game/login-card/types.ts';
import { persistentStore } from '../../platform/storage.ts';

const keyOf = ({ ownerId }: LoginCardPayload): string => `vesk-login-card-unsent-v1:${ownerId}`;

/** The ids of those that this page has set aside or taken back. The others are another tab's. */
const ownIds = new WeakMap<LoginCardPayload, Set<string>>();

export function setUnsentAside(payload: LoginCardPayload): void {
  const unsent = payload.characters.filter(isUnsent);
  const own = noteAsOwn(payload, unsent);
  const kept = [...readAside(payload).filter(({ characterId }) => !own.has(characterId)), ...unsent];
  if (kept.length > 0) persistentStore.writeJson(keyOf(payload), kept);
  else persistentStore.remove(keyOf(payload));
}

export function takeUnsentBack(payload: LoginCardPayload): void {
  const aside = readAside(payload);
  for (const entry of aside) commitLoginCardCharacterLocally(payload, entry);
  noteAsOwn(payload, aside);
}

const readAside = (payload: LoginCardPayload): LoginCardCharacterEntry[] =>
  normalizeCharacterEntries(persistentStore.readJson(keyOf(payload)), Date.now());

function noteAsOwn(payload: LoginCardPayload, entries: readonly LoginCardCharacterEntry[]): Set<string> {
  const own = ownIds.get(payload) ?? new Set();
  ownIds.set(payload, own);
  for (const { characterId } of entries) own.add(characterId);
  return own;
}
