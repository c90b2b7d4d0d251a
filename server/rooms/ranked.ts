// The room of a ranked match. Nobody enters it or chooses in it: it is made with its battle under way.
import type { Entrant } from '../../game/online/room/seats.ts';
import { lockCharacter } from '../../game/online/rules/choosing.ts';
import { joinRoom } from '../../game/online/rules/entering.ts';
import type { OnlineRoom } from '../../game/online/types.ts';
import { followChange } from './course.ts';
import { type Hall, openRoom } from './hall.ts';

export interface RankedPairing {
  matchId: string;
  opponentType: 'human' | 'cpu';
  /** The first owns the room. The CPU has a bot's id and no card, and locks a plan whenever a turn opens. */
  entrants: readonly (Entrant & { cardId: string })[];
}

export function openRankedRoom(hall: Hall, { matchId, opponentType, entrants }: RankedPairing): OnlineRoom {
  const [owner, guest] = entrants;
  if (!owner || !guest) throw new Error('A ranked match takes two.');
  const now = hall.now();
  const wishes = { competitionRoom: true, competitionType: 'points', rankedMatchId: matchId };
  const kept = openRoom(hall, '', wishes, owner);
  const { room } = kept;
  room.rankedOpponentType = opponentType;
  joinRoom(room, guest, now);
  for (const { playerId, cardId } of [owner, guest]) {
    kept.cardIds.set(playerId, cardId);
    lockCharacter(room, { playerId }, {}, now);
  }
  followChange(hall, kept);
  return room;
}
