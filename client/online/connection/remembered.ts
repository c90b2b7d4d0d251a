// What brings a player back into his seat after a reload. It is kept in three places, since a web view may refuse
// any of them.
import { PLATFORM_BUILD_VERSION } from '../../../game/base/build.ts';
import { type JsonRecord, parseJson, recordOf } from '../../../game/base/json.ts';
import { memberOf } from '../../../game/base/lists.ts';
import { cutText, normalizeRoomId } from '../../../game/online/fields.ts';
import { type OnlineSide, readSide } from '../../../game/online/sides.ts';
import { type KeyValueStore, persistentStore, sessionStore } from '../../platform/storage.ts';
import { ACTIVE_ROOM_HISTORY_KEY, ACTIVE_ROOM_STORAGE_KEY } from '../../platform/storage-keys.ts';
import { BACKEND_MODES } from '../constants.ts';
import { normalizeEndpoint, type OnlineBackendSettings } from '../requests.ts';
import { activeRoomId, getUiState, type OnlineUiState, uiState } from '../state.ts';
import { pushDebugEvent } from './debug-log.ts';
import { clearPendingLocksForRoom } from './locks.ts';
import { getBackendSettings } from './settings.ts';

/**
 * Writes the active room, the player's id, the side and the backend to every place, and reads them
 * back from the first place that holds anything. Both directions pass through the same reader, so
 * the page state and the stored copies have the same cleaned form. Restoring only fills the page
 * state; fetching the room is left to others.
 */
type RememberedOnlineRoom = Pick<OnlineUiState, 'roomId' | 'playerId' | 'side' | 'backendMode' | 'endpoint'>;

interface Place {
  name: string;
  /** Undefined when it holds nothing, null when what it holds is damaged. */
  read(): unknown;
  /** Whether the record is there afterwards. */
  write(room: RememberedOnlineRoom): boolean;
  remove(): void;
}

/** In the order in which they are believed. */
const PLACES: readonly Place[] = [
  inStore('session', sessionStore),
  inStore('local', persistentStore),
  {
    name: 'history',
    read: () => recordOf(window.history.state)[ACTIVE_ROOM_HISTORY_KEY],
    write: (room) => replaceHistoryState({ ...otherHistoryState(), [ACTIVE_ROOM_HISTORY_KEY]: room }),
    remove: () => replaceHistoryState(otherHistoryState()),
  },
];

/** Makes the room the active one. */
export function remember(
  roomId: string,
  playerId: string,
  side: OnlineSide | '',
  settings: OnlineBackendSettings = getBackendSettings(),
): void {
  const room = readRememberedRoom({ ...settings, roomId, playerId, side });
  Object.assign(uiState, room);
  // Every place is tried even after one has refused. The names of those that kept the record go
  // into the debug log.
  const persisted = PLACES.filter((place) => place.write(room)).map(({ name }) => name);
  pushDebugEvent({
    level: 'info',
    operation: 'rememberRoom',
    message: '联机重连凭据已刷新',
    detail: { roomId: room.roomId, side, persisted },
  });
}

export function restoreRemembered(): OnlineUiState {
  // A damaged record reads as null, which counts as found, so the places after it are not asked.
  const source = PLACES.find((place) => place.read() !== undefined);
  const room = readRememberedRoom(source?.read());
  if (source && room.roomId) {
    Object.assign(uiState, room);
    pushDebugEvent({
      level: 'info',
      operation: 'restoreRoom',
      message: '已恢复联机重连凭据',
      detail: { roomId: room.roomId, side: room.side, source: source.name, build: PLATFORM_BUILD_VERSION },
    });
  }
  return getUiState();
}

/** The player's id and the backend stay. */
export function clearRemembered(): void {
  // This must come first, while the page state still names the room whose locks are to go.
  clearPendingLocksForRoom(activeRoomId());
  uiState.roomId = '';
  uiState.side = '';
  uiState.currentRoom = null;
  uiState.currentRoomMode = '';
  for (const place of PLACES) place.remove();
}

/**
 * The value may come from storage or from the browser's history, so no field is taken as it
 * stands. An unknown backend mode becomes empty, which the choice of settings passes over.
 */
function readRememberedRoom(value: unknown): RememberedOnlineRoom {
  const { roomId, playerId, side, backendMode, endpoint } = recordOf(value);
  return {
    roomId: normalizeRoomId(roomId),
    playerId: cutText(120, playerId),
    side: readSide(side),
    backendMode: memberOf(BACKEND_MODES, backendMode) ?? '',
    endpoint: normalizeEndpoint(endpoint),
  };
}

function inStore(name: string, store: KeyValueStore): Place {
  return {
    name,
    read() {
      const json = store.read(ACTIVE_ROOM_STORAGE_KEY);
      // The null keeps a record that cannot be parsed apart from an empty place, which answers
      // undefined.
      return json ? (parseJson(json) ?? null) : undefined;
    },
    write(room) {
      const json = JSON.stringify(room);
      // The record is read back, because only an identical text proves that the store has kept it.
      return store.write(ACTIVE_ROOM_STORAGE_KEY, json) && store.read(ACTIVE_ROOM_STORAGE_KEY) === json;
    },
    remove: () => store.remove(ACTIVE_ROOM_STORAGE_KEY),
  };
}

function otherHistoryState(): JsonRecord {
  // Other code may keep its own entries in the same history state, so only the room's key is taken
  // out.
  const { [ACTIVE_ROOM_HISTORY_KEY]: _room, ...others } = recordOf(window.history.state);
  return others;
}

/** A browser refuses this when it is done too often. */
function replaceHistoryState(state: JsonRecord): boolean {
  try {
    // Without a third argument the address stays as it is, and no new entry is added for the back
    // button.
    window.history.replaceState(state, '');
    return true;
  } catch {
    return false;
  }
}
