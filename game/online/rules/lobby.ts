// The lobby: points rooms whose owners have made their codes known.
import type { LobbyRoomEntry } from '../protocol.ts';
import { isPointsCompetitionRoom } from '../room/kinds.ts';
import { appendLog } from '../room/log.ts';
import { findSeat, getPlayerSide, seatsOf } from '../room/seats.ts';
import type { OnlineRoom } from '../types.ts';
import { type Caller, RoomRefusal, type RuleOutcome } from './caller.ts';

/**
 * Cut after sorting, so the rooms published longest ago are the ones that drop out.
 */
const MOST_ROWS = 50;

const PUBLISHED = { type: 'lobby_published', message: '房主已发布房间码到对战大厅。' };
const WITHDRAWN = { type: 'lobby_unpublished', message: '房主已取消对战大厅发布。' };

/**
 * The same test guards publishing and withdrawing. While a battle is starting or a turn is being
 * resolved, neither is possible.
 */
export const mayPublish = (room: OnlineRoom, playerId: string): boolean =>
  isPointsCompetitionRoom(room) &&
  room.ownerPlayerId === playerId &&
  ['preparing', 'turn_selecting', 'reviewing'].includes(room.phase);

export function publishRoom(
  room: OnlineRoom,
  { playerId }: Caller,
  published: boolean,
  now: number,
): RuleOutcome {
  if (!mayPublish(room, playerId))
    throw new RoomRefusal('NOT_ALLOWED', '只有积分赛房主可以把房间发布到对战大厅。');
  room.lobbyPublished = published;
  // Publishing again sets a new time and so moves the room back to the top of the list.
  // Withdrawing clears the time and the publisher.
  room.lobbyPublishedAt = published ? now : 0;
  room.lobbyPublishedBy = published ? playerId : '';
  appendLog(room, published ? PUBLISHED : WITHDRAWN, now);
  return { side: getPlayerSide(room, playerId), changed: true };
}

/** Newest first. */
export function listLobby(rooms: readonly OnlineRoom[]): LobbyRoomEntry[] {
  // The flag alone is not enough: leaveRoom ends a room without clearing it.
  return rooms
    .filter((room) => room.lobbyPublished && isPointsCompetitionRoom(room) && room.phase !== 'ended')
    .map(toRow)
    .sort((one, other) => other.publishedAt - one.publishedAt)
    .slice(0, MOST_ROWS);
}

function toRow(room: OnlineRoom): LobbyRoomEntry {
  const { roomId, roomCode, phase } = room;
  // Undefined when the owner's id holds no seat. The row then falls back to the room's competition
  // name and a general word for the owner.
  const owner = findSeat(room, room.ownerPlayerId);
  const seats = seatsOf(room);
  // A player who has lost his connection still counts, as his seat keeps its id. One taken seat of
  // two gives 1 and 2.
  return {
    roomId,
    roomCode,
    phase,
    competitionName: owner?.competitionIdentity?.competitionName || room.competitionName || '',
    ownerName: owner?.displayName || '房主',
    playerCount: seats.filter(({ playerId }) => playerId).length,
    capacity: seats.length,
    publishedAt: room.lobbyPublishedAt || room.updatedAt,
  };
}
