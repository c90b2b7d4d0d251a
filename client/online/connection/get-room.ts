// Looking at a room, on whichever backend it is.
import { getPlayerSide } from '../../../game/online/room/seats.ts';
import type { OnlineSide } from '../../../game/online/sides.ts';
import type { OnlineRoom } from '../../../game/online/types.ts';
import { requireLocalRoom } from '../local-rooms.ts';
import type { OperationOptions } from '../requests.ts';
import { uiState } from '../state.ts';
import { shouldUseRemote } from './settings.ts';
import { remoteOperation } from './transport.ts';
import { snapshot } from './viewer-copy.ts';

/**
 * Fetches one room, from this page's own rooms or from the server, as shouldUseRemote decides by
 * the options. A local room is turned into a snapshot for one viewer, while a remote one comes
 * back through remoteOperation.
 */
export interface GetRoomOptions extends OperationOptions {
  viewerSide?: OnlineSide | '' | undefined;
  /** A server may spare a spectator the room that he has already. */
  knownRevision?: number | undefined;
}

export async function getRoomState(roomId: string, options: GetRoomOptions = {}): Promise<OnlineRoom> {
  if (!shouldUseRemote(options)) {
    const room = requireLocalRoom(roomId);
    // An explicit viewer side wins, then the seat that this page's player id holds in the room,
    // and last the side from the options.
    return snapshot(room, options.viewerSide || getPlayerSide(room, uiState.playerId) || options.side);
  }
  const side = options.side || uiState.side;
  const { knownRevision = 0 } = options;
  // Only a spectator with a revision above 0 sends it, so a player's request has an empty payload
  // here.
  const payload = side === 'spectator' && knownRevision > 0 ? { knownRevision } : {};
  return remoteOperation('getRoom', { roomId, side, payload }, options);
}
