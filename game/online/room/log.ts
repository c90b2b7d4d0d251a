// What has happened in a room, in words for those who are in it.
import { appendLimited } from '../../base/lists.ts';
import { ROOM_LOG_LIMIT } from '../constants.ts';
import type { OnlineRoom, OnlineRoomLogEntry } from '../types.ts';

/** What the log says already of the same turn is not said again. */
export function appendLog(room: OnlineRoom, entry: Omit<OnlineRoomLogEntry, 'at'>, now: number): void {
  const isSaid = room.logs.some(
    ({ type, message, turn, targetPlayerId }) =>
      type === entry.type &&
      message === entry.message &&
      turn === entry.turn &&
      // A kicked player learns of it from the log alone, also when he is the second on that seat.
      targetPlayerId === entry.targetPlayerId,
  );
  if (!isSaid) room.logs = appendLimited(room.logs, { at: now, ...entry }, ROOM_LOG_LIMIT);
}
