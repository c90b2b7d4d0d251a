// The account keeps a character until it is told of the deletion. Until then, no answer may bring it back.
import { findCharacterEntry } from '../../../game/login-card/characters.ts';
import type { LoginCardPayload } from '../../../game/login-card/types.ts';

const deletions = new WeakMap<LoginCardPayload, readonly string[]>();

export function deleteCharactersLocally(payload: LoginCardPayload, ids: readonly string[]): void {
  payload.characters = payload.characters.filter(({ characterId }) => !ids.includes(characterId));
  deletions.set(payload, [...unsentDeletions(payload), ...ids]);
}

/** Without those that have been stored again since. */
export const unsentDeletions = (payload: LoginCardPayload): string[] =>
  (deletions.get(payload) ?? []).filter((id) => !findCharacterEntry(payload, id));

export function forgetDeletions(payload: LoginCardPayload, sent: readonly string[]): void {
  const unsent = unsentDeletions(payload).filter((id) => !sent.includes(id));
  deletions.set(payload, unsent);
}
