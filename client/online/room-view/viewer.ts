// Where the player of this page is in a room, and from which of the two cards his seat takes its characters.
import { getPlayerSide } from '../../../game/online/room/seats.ts';
import { isKarveltSide, type OnlineSide } from '../../../game/online/sides.ts';
import type { OnlineRoom } from '../../../game/online/types.ts';
import { uiState } from '../state.ts';

/** Empty outside a room. */
export type Viewer = OnlineSide | '';

export function getViewerSide(room: OnlineRoom | null): Viewer {
  return room ? getPlayerSide(room, uiState.playerId) || room.viewerSide || uiState.side : '';
}

/** The side in whose name the buttons act. */
export const getCurrentOnlineUiSide = (room = uiState.currentRoom): OnlineSide =>
  getViewerSide(room) || 'left';

export const ownsRoom = (room: OnlineRoom): boolean =>
  room.ownerPlayerId !== '' && room.ownerPlayerId === uiState.playerId;

export function shouldUseJoinCharacterSelect(room = uiState.currentRoom, side = uiState.side): boolean {
  if (side === '' || side === 'spectator') return false;
  if (isKarveltSide(side)) return side !== 'karvelt1';
  if (!room) return side === 'right';
  return room.competitionRoom || room.players[side].role !== 'owner';
}

/** Whoever came back after a kick was not kicked this time. */
export function wasCurrentPlayerKicked({ logs }: OnlineRoom): boolean {
  const newest = logs.findLast(({ type, playerId, targetPlayerId }) =>
    type === 'player_kicked'
      ? targetPlayerId === uiState.playerId
      : ARRIVALS.includes(type) && playerId === uiState.playerId,
  );
  return newest?.type === 'player_kicked';
}

const ARRIVALS = ['player_joined', 'player_reconnected', 'room_created'];
