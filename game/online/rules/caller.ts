// What all rules of a room have in common. A rule is given the room, who calls, what he sent and the time. It
// refuses before it has changed anything, or changes the room in place. The local backend and the server call the
// same ones; keeping the room, and raising its revision, is theirs.

import { isKarveltRoom } from '../room/kinds.ts';
import { settleRoom } from '../room/phases.ts';
import { findSeat, getPlayerSide } from '../room/seats.ts';
import { isKarveltSide, type OnlineSide } from '../sides.ts';
import type { OnlinePlayer, OnlineRoom } from '../types.ts';

export interface Caller {
  playerId: string;
  /** A claim. It decides only in which words a stranger is refused. */
  side?: OnlineSide | '' | undefined;
}

export interface RuleOutcome {
  /** Where the caller is now. */
  side: OnlineSide | '';
  changed: boolean;
}

export type RefusalCode = 'NOT_ALLOWED' | 'WRONG_PHASE' | 'ROOM_FULL' | 'INVALID_REQUEST' | 'STALE_TURN';

export class RoomRefusal extends Error {
  readonly code: RefusalCode;

  constructor(code: RefusalCode, message: string) {
    super(message);
    this.code = code;
  }
}

/** The caller's own seat, whichever he claims. */
export function authorizeSide(room: OnlineRoom, caller: Caller): OnlinePlayer {
  const seat = findSeat(room, caller.playerId);
  if (seat) return seat;
  const side = getPlayerSide(room, caller.playerId) || caller.side;
  if (side === 'spectator') throw new RoomRefusal('NOT_ALLOWED', '观战者不能执行对战操作。');
  const meansBossRoom = isKarveltRoom(room) && isKarveltSide(side);
  throw new RoomRefusal('NOT_ALLOWED', meansBossRoom ? '当前玩家不在卡维特房间内。' : '当前玩家不在房间内。');
}

/** In a formal competition, whose owner only watches, the left seat stands in for him. */
export function speaksForOwner(
  room: OnlineRoom,
  { side, playerId }: { side: OnlineSide; playerId: string },
): boolean {
  return side === room.ownerSide || playerId === room.ownerPlayerId;
}

/** How a rule ends that has changed the room. */
export function changed(room: OnlineRoom, side: OnlineSide, now: number): RuleOutcome {
  settleRoom(room, now);
  return { side, changed: true };
}

export const unchanged = (side: OnlineSide | ''): RuleOutcome => ({ side, changed: false });
