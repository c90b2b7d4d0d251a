// The page never works on a room as a backend keeps it, only on a copy made for one viewer.
import { redactSecrets } from '../../../game/online/redaction.ts';
import { readPrivateState } from '../../../game/online/room/read-seats.ts';
import { getPlayerSide } from '../../../game/online/room/seats.ts';
import { hideFromViewer } from '../../../game/online/rules/viewer.ts';
import type { OnlineSide } from '../../../game/online/sides.ts';
import type { OnlineRoom } from '../../../game/online/types.ts';
import { uiState } from '../state.ts';
import { applyPendingLocksToRoom } from './locks.ts';

/** Without secrets, with this page's pending locks, and without what that side must not see yet. */
export function snapshot(room: OnlineRoom, side: OnlineSide | '' = ''): OnlineRoom {
  const copy = redactSecrets(room);
  const viewer = side || getPlayerSide(copy, uiState.playerId);
  copy.viewerSide = viewer;
  applyPendingLocksToRoom(copy, viewer);
  return hideFromViewer(copy, viewer);
}

/** A void one leaves the room with the private state that it had. */
export function mergeOnlinePrivateState(room: OnlineRoom, sent: unknown): OnlineRoom {
  const privateState = readPrivateState(sent);
  if (privateState) room.privateState = privateState;
  return room;
}
