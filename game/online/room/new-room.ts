// A new room, with its owner in it.
import type { CompetitionType, OnlineRoom, OwnerSide } from '../types.ts';
import { normalizeCompetitionType, normalizeRoomMode } from './kinds.ts';
import { appendLog } from './log.ts';
import { readRoom } from './read-room.ts';
import { type Entrant, getSeededOwnerSide, makePlayer, makeSpectator } from './seats.ts';

/** In the words of whoever asks; a proposed room will do. */
export interface RoomWishes {
  /** "1v1", "2v2", "karvelt" or "competition". */
  mode?: string | undefined;
  competitionRoom?: boolean | undefined;
  competitionType?: string | undefined;
  karveltBattleMode?: string | undefined;
  teamControlMode?: string | undefined;
  rankedSeasonId?: string | undefined;
  rankedMatchId?: string | undefined;
}

/**
 * Settles the type, the mode and the owner's place, in that order because each depends on the one
 * before, and then hands a plain proposal to readRoom. What readRoom returns is the room; the
 * first log entry is added to that.
 */
export function createRoomObject(
  roomId: string,
  wishes: RoomWishes,
  owner: Entrant,
  now: number,
): OnlineRoom {
  const competitionType = competitionTypeOf(wishes);
  // A competition is 1v1 whatever mode was asked for, so competitionRoom with "2v2" still gives a
  // 1v1 room.
  const mode = competitionType ? '1v1' : normalizeRoomMode(wishes.mode);
  const isFormal = competitionType === 'formal';
  // The owner of a formal competition is put down as left but sits nowhere: his seat stays
  // undefined below, and he enters among the spectators instead.
  let ownerSide: OwnerSide = isFormal ? 'left' : getSeededOwnerSide(roomId, owner.playerId);
  // Overrides the seeded side. It cannot clash with a formal competition, whose mode is already
  // 1v1.
  if (mode === 'karvelt') ownerSide = 'karvelt1';
  const seat = isFormal ? undefined : makePlayer(ownerSide, owner, now);
  const { karveltBattleMode, teamControlMode, rankedSeasonId, rankedMatchId } = wishes;
  // The seat is offered both as a boss room's first and under its side, whatever the mode. A
  // points competition counts as started at once; a formal one does not, and so waits in
  // battle_starting once both have locked.
  const room = readRoom(
    {
      roomId,
      createdAt: now,
      ownerPlayerId: owner.playerId,
      ownerSide,
      mode,
      karveltBattleMode,
      teamControlMode,
      rankedSeasonId,
      rankedMatchId,
      karveltPlayers: [seat],
      players: { [ownerSide]: seat },
      competitionRoom: competitionType !== '',
      competitionType,
      competitionStarted: competitionType === 'points',
      spectators: isFormal ? [makeSpectator({ playerId: owner.playerId, displayName: '比赛房主' }, now)] : [],
    },
    now,
  );
  appendLog(room, { type: 'room_created', message: CREATED[competitionType](room.roomId) }, now);
  return room;
}

/** Empty for a room that is no competition. */
export function competitionTypeOf({
  mode,
  competitionRoom,
  competitionType,
}: RoomWishes): CompetitionType | '' {
  // A type alone does not make a competition: without the flag or the mode "competition" the
  // answer is empty. With the flag and no type, the mode is read as the type, so "ranked" gives
  // points and "2v2" gives formal.
  return competitionRoom || mode === 'competition' ? normalizeCompetitionType(competitionType || mode) : '';
}

/**
 * The empty key is needed, since createRoomObject looks up and calls an entry for ordinary rooms
 * too.
 */
const CREATED: Readonly<Record<CompetitionType | '', (roomId: string) => string>> = {
  points: (roomId) => `积分赛房间 ${roomId} 已创建，创建者进入随机座位。`,
  formal: (roomId) => `比赛房间 ${roomId} 已创建，房主进入观战位。`,
  '': (roomId) => `房间 ${roomId} 已创建。`,
};
