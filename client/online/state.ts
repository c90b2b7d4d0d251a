// The room as this page sees it. Timers and caches lie with whoever sets them.
import { normalizeRoomId } from '../../game/online/fields.ts';
import type { RoomOperation } from '../../game/online/protocol.ts';
import type { OnlineSide } from '../../game/online/sides.ts';
import type { OnlineRoom, RoomMode } from '../../game/online/types.ts';
import type { BackendMode } from './constants.ts';

export interface OnlineUiState {
  /** Empty while the page is in no room. */
  roomId: string;
  /** The id under which this page acts: a spectator's id while it watches. */
  playerId: string;
  side: OnlineSide | '';
  backendMode: BackendMode | '';
  endpoint: string;
  /** The last one that was drawn. */
  currentRoom: OnlineRoom | null;
  currentRoomMode: RoomMode | '';
}

export const uiState: OnlineUiState = {
  roomId: '',
  playerId: '',
  side: '',
  backendMode: '',
  endpoint: '',
  currentRoom: null,
  currentRoomMode: '',
};

export const getUiState = (): OnlineUiState => ({ ...uiState });

/** The room on the screen, if it is this one. */
export function shownRoom(roomId: string): OnlineRoom | undefined {
  return uiState.currentRoom?.roomId === normalizeRoomId(roomId) ? uiState.currentRoom : undefined;
}

export const activeRoomId = (): string => normalizeRoomId(uiState.roomId || uiState.currentRoom?.roomId);

/** Polls, reconnects and retries stop when this turns false. */
export function isCurrentOnlineRoomActive(roomId: string): boolean {
  const id = normalizeRoomId(roomId);
  return id !== '' && id === activeRoomId();
}

/** A late answer from a room that the player has left must not draw him back into it. */
export function canAdoptReturnedRoom(operation: RoomOperation, roomId: string): boolean {
  return ['createRoom', 'joinRoom', 'watchRoom'].includes(operation) || isCurrentOnlineRoomActive(roomId);
}
