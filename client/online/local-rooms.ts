// The rooms of the local backend. They lie in the browser's storage, where its other tabs find them.
import { parseJson } from '../../game/base/json.ts';
import { normalizeRoomId } from '../../game/online/fields.ts';
import { redactSecrets } from '../../game/online/redaction.ts';
import { settleRoom, touch } from '../../game/online/room/phases.ts';
import { normalizeRoom } from '../../game/online/room/read-room.ts';
import type { OnlineRoom } from '../../game/online/types.ts';
import { pause } from '../platform/pause.ts';
import { persistentStore } from '../platform/storage.ts';
import { ROOM_STORAGE_PREFIX } from '../platform/storage-keys.ts';

/** Firefox and Safari show a tab some milliseconds late what another has written. */
const WRITING_MS = 150;

/** What this page wrote last, by room id. It is the store itself where storage is blocked. */
const memoryRooms = new Map<string, string>();

const roomKey = (roomId: string): string => ROOM_STORAGE_PREFIX + normalizeRoomId(roomId);

/** A record that no longer names its own room counts as missing: it would be written back under another key. */
export function readLocalRoom(roomId: string): OnlineRoom | null {
  const stored = persistentStore.read(roomKey(roomId)) ?? memoryRooms.get(normalizeRoomId(roomId));
  const room = normalizeRoom(parseJson(stored), Date.now());
  return room?.roomId === normalizeRoomId(roomId) ? room : null;
}

export function listLocalRooms(): OnlineRoom[] {
  const stored = persistentStore.keys().filter((key) => key.startsWith(ROOM_STORAGE_PREFIX));
  const ids = new Set([...memoryRooms.keys(), ...stored.map((key) => key.slice(ROOM_STORAGE_PREFIX.length))]);
  return [...ids].flatMap((roomId) => readLocalRoom(roomId) ?? []);
}

export function requireLocalRoom(roomId: string): OnlineRoom {
  const room = readLocalRoom(roomId);
  if (!room) throw new Error('房间不存在。');
  return room;
}

/**
 * Two tabs that read at the same moment would overwrite each other. A page on plain HTTP has no locks to prevent it.
 * The lock is held until the next tab can read what this one has written; the player does not wait for that.
 */
export async function withRoomToItself<Result>(roomId: string, change: () => Result): Promise<Result> {
  const { locks } = navigator;
  if (!locks) return change();
  return new Promise((resolve, reject) => {
    const changeAndHold = (): Promise<void> => {
      resolve(change());
      return pause(WRITING_MS);
    };
    locks.request(roomKey(roomId), changeAndHold).catch(reject);
  });
}

/** Answers the room as another tab will read it. */
export function writeLocalRoom(room: OnlineRoom): OnlineRoom {
  const key = roomKey(room.roomId);
  const json = JSON.stringify(redactSecrets(settleRoom(touch(room, Date.now()), Date.now())));
  // A blocked storage shows no keys. A full one would leave the other tabs with an older room, or with none.
  if (!persistentStore.write(key, json) && persistentStore.keys().length > 0)
    throw new Error('浏览器存储空间不足，本地房间未能保存。');
  memoryRooms.set(room.roomId, json);
  return requireLocalRoom(room.roomId);
}
