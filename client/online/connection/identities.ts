// The code of a new room, and the ids under which this tab plays and watches.
import { trimmedText } from '../../../game/login-card/fields.ts';
import { ROOM_ID_ALPHABET } from '../../../game/online/constants.ts';
import { normalizeRoomId } from '../../../game/online/fields.ts';
import { isSpectatorId } from '../../../game/online/sides.ts';
import { persistentStore, sessionStore } from '../../platform/storage.ts';
import { PLAYER_ID_STORAGE_KEY, SPECTATOR_ID_STORAGE_KEY } from '../../platform/storage-keys.ts';
import { DEFAULT_RULES } from '../constants.ts';
import { uiState } from '../state.ts';
import { INVITE_KEY } from './invite-link.ts';

export function generateRoomId(length: number = DEFAULT_RULES.room.roomIdLength): string {
  const draws = crypto.getRandomValues(new Uint32Array(length));
  return Array.from(draws, (draw) => ROOM_ID_ALPHABET.charAt(draw % ROOM_ID_ALPHABET.length)).join('');
}

export function getOrCreatePlayerId(): string {
  if (!uiState.playerId || isSpectatorId(uiState.playerId))
    uiState.playerId = storedOrNewId(PLAYER_ID_STORAGE_KEY, 'p');
  return uiState.playerId;
}

export const getOrCreateSpectatorId = (): string => storedOrNewId(SPECTATOR_ID_STORAGE_KEY, 'spectator');

/** The player may paste the whole invite link where the code is asked for. */
export function extractRoomIdFromInput(input: unknown): string {
  return invitedTo(trimmedText(input)) || normalizeRoomId(input);
}

function invitedTo(link: string): string {
  // Only the text's own query counts: read against this page's address, "#…" would find this page's invitation.
  const [, query = ''] = /^[^?#]*\?([^#]*)/.exec(link) ?? [];
  return normalizeRoomId(new URLSearchParams(query).get(INVITE_KEY));
}

/** Every tab is another player, unless the web view has no storage for a session. */
function storedOrNewId(key: string, kind: string): string {
  const stored = sessionStore.read(key);
  if (stored) return stored;
  const id = [kind, generateRoomId(10).toLowerCase(), Date.now().toString(36)].join('_');
  if (sessionStore.write(key, id)) return id;
  const shared = persistentStore.read(key) || id;
  persistentStore.write(key, shared);
  return shared;
}
