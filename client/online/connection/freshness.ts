// Answers overtake each other. The older of two must not roll the page back.
import { recordFor, recordOf } from '../../../game/base/json.ts';
import { wholeNumber } from '../../../game/login-card/fields.ts';
import { normalizeRoomId } from '../../../game/online/fields.ts';
import type { OnlineRoom } from '../../../game/online/types.ts';
import { uiState } from '../state.ts';

const COUNTERS = ['revision', 'round', 'updatedAt'] as const;

/** What tells how old a room is. A revision of 0 is unknown, and decides nothing. */
type Dated = Pick<OnlineRoom, 'roomId' | (typeof COUNTERS)[number]>;

/** 1 when the candidate is newer, -1 when it is older; 0 also for two different rooms. */
export function compareOnlineRoomFreshness(candidate: Dated, current: Dated | null): number {
  if (!candidate.roomId || candidate.roomId !== current?.roomId) return 0;
  const counters = candidate.revision && current.revision ? COUNTERS : COUNTERS.slice(1);
  const deciding = counters.find((counter) => candidate[counter] !== current[counter]);
  return deciding ? Math.sign(candidate[deciding] - current[deciding]) : 0;
}

export function shouldIgnoreStaleRoomSnapshot(
  candidate: Dated,
  current: Dated | null = uiState.currentRoom,
): boolean {
  return compareOnlineRoomFreshness(candidate, current) < 0;
}

/** Of a room as anybody may hand it over. */
export function readDated(value: unknown): Dated {
  const { roomId, roomCode, ...room } = recordOf(value);
  return {
    roomId: normalizeRoomId(roomId || roomCode),
    ...recordFor(COUNTERS, (counter) => wholeNumber(room[counter])),
  };
}
