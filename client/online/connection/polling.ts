// No server calls the page. It learns of the other seats by asking for its room again and again.
import type { RoomPhase } from '../../../game/online/constants.ts';
import type { OnlineSide } from '../../../game/online/sides.ts';
import type { OnlineRoom } from '../../../game/online/types.ts';
import { DEFAULT_RULES } from '../constants.ts';
import { isRoomGoneError } from '../errors.ts';
import { onlinePage } from '../page-port.ts';
import { isCurrentOnlineRoomActive, uiState } from '../state.ts';
import { tellOfLine } from './battle-line.ts';
import { polling, stopPolling } from './errands.ts';
import { getRoomState } from './get-room.ts';
import { handleRoomGone } from './letting-go.ts';

/**
 * Keeps the page's copy of a room fresh by asking for it, drawing the answer and then planning the
 * next request. Each run keeps its own failure count and last room, and goes on only while its
 * errand is wanted and the room is still the active one. Side, phase and failures then set the
 * wait.
 */
type Pace = Partial<Record<RoomPhase, number>> & { otherwise: number };

const SPECTATOR_PACE: Pace = { turn_resolving: 450, turn_selecting: 700, otherwise: 950 };
const PLAYER_PACE: Pace = { turn_resolving: 700, otherwise: DEFAULT_RULES.sync.pollIntervalMs };

/** The first poll goes at once, and no poll before the last has been answered. */
export function startPolling(roomId: string, side: OnlineSide | ''): void {
  stopPolling();
  const isWanted = polling.begin();
  const goesOn = (): boolean => isWanted() && isCurrentOnlineRoomActive(roomId);
  let failures = 0;
  let last: OnlineRoom | undefined;

  async function poll(): Promise<void> {
    if (!goesOn()) return;
    try {
      // Before its first answer a run names the revision of the room already on the page.
      const knownRevision = (last ?? uiState.currentRoom)?.revision;
      const room = await getRoomState(roomId, { side, viewerSide: side, knownRevision });
      if (!goesOn()) return;
      failures = 0;
      last = room;
      onlinePage().renderPolledRoom(room, side);
    } catch (error) {
      if (!goesOn()) return;
      failures += 1;
      if (isRoomGoneError(error)) handleRoomGone(roomId);
      else onlinePage().showError(error);
    }
    // Drawing the room or handling its loss may have ended this run, so that is checked again
    // before another poll is planned.
    if (!goesOn()) return;
    tellOfLine(roomId, failures > 0);
    polling.later(pollDelay(side, last?.phase, failures), poll);
  }
  void poll();
}

function pollDelay(side: OnlineSide | '', phase: RoomPhase | undefined, failures: number): number {
  const pace = side === 'spectator' ? SPECTATOR_PACE : PLAYER_PACE;
  // While a turn resolves, a player waits 700 ms, after one failure 1050 ms, and from the fourth
  // on 2100 ms, since the factor stops at 3.
  return Math.round(((phase && pace[phase]) ?? pace.otherwise) * Math.min(3, 1 + failures / 2));
}
