// Answers overtake each other. The older of two must not roll the page back.
import type { OnlineRoom } from '../../../game/online/types.ts';
import { uiState } from '../state.ts';

const COUNTERS = ['revision', 'round', 'updatedAt'] as const;

/** 1 when the candidate is newer, -1 when it is older; 0 also for two different rooms. */
export function compareOnlineRoomFreshness(candidate: OnlineRoom, current: OnlineRoom | null): number {
  if (!candidate.roomId || candidate.roomId !== current?.roomId) return 0;
  const deciding = COUNTERS.find((counter) => candidate[counter] !== current[counter]);
  return deciding ? Math.sign(candidate[deciding] - current[deciding]) : 0;
}

export function shouldIgnoreStaleRoomSnapshot(candidate: OnlineRoom, current = uiState.currentRoom): boolean {
  return compareOnlineRoomFreshness(candidate, current) < 0;
}
