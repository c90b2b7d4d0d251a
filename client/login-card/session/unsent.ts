// Characters that no server has yet. A card's file may lack them too, so the browser keeps them for the next reading of
// that card, whatever is read in between and also when the tab is closed.
import {
  commitLoginCardCharacterLocally,
  normalizeCharacterEntries,
} from '../../../game/login-card/characters.ts';
import { isUnsent } from '../../../game/login-card/merge.ts';
import type { LoginCardPayload } from '../../../game/login-card/types.ts';
import { persistentStore } from '../../platform/storage.ts';

const keyOf = ({ ownerId }: LoginCardPayload): string => `vesk-login-card-unsent-v1:${ownerId}`;

export function setUnsentAside(payload: LoginCardPayload): void {
  const unsent = payload.characters.filter(isUnsent);
  if (unsent.length > 0) persistentStore.writeJson(keyOf(payload), unsent);
  else persistentStore.remove(keyOf(payload));
}

export function takeUnsentBack(payload: LoginCardPayload): void {
  for (const entry of normalizeCharacterEntries(persistentStore.readJson(keyOf(payload)), Date.now()))
    commitLoginCardCharacterLocally(payload, entry);
}
