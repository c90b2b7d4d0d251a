// A lock takes a while to reach the server, and the polls go on meanwhile. Until a room shows the lock, this page
// writes it into every room that arrives.
import type { DuelSide } from '../../../game/duel/types.ts';
import { normalizeRoomId } from '../../../game/online/fields.ts';
import { normalizeActionsOrPass } from '../../../game/online/locked-action.ts';
import { REQUEST_ID_LIMIT } from '../../../game/online/protocol.ts';
import { redactSecrets } from '../../../game/online/redaction.ts';
import { allyOf, seatCharacters } from '../../../game/online/room/characters.ts';
import { turnIdOf } from '../../../game/online/room/phases.ts';
import { seatOf } from '../../../game/online/room/seats.ts';
import {
  isKarveltSide,
  normalizePlayableOnlineSide,
  type OnlineSide,
  type SeatSide,
  seatNumber,
} from '../../../game/online/sides.ts';
import type { OnlinePlayer, OnlineRoom, SeatCharacters } from '../../../game/online/types.ts';
import {
  confirmPendingCharacterLock,
  confirmPendingTurnLock,
  PENDING_LOCK_GRACE_MS,
  type PendingCharacterLock,
  type PendingTurnLock,
  pendingCharacterLocks,
  pendingLockKey,
  pendingTurnLocks,
} from '../pending-locks.ts';
import { makeRequestId } from '../requests.ts';
import { uiState } from '../state.ts';

const CHARACTER_LOCK_LIFE_MS = 90_000;
const TURN_LOCK_LIFE_MS = 120_000;

/** A room passes here more than once, and must not then confirm the lock that this page has written into it. */
const seatsWrittenHere = new WeakSet<OnlinePlayer>();

export function markPendingCharacterLock(roomId: string, side: SeatSide, chosen: SeatCharacters): void {
  if (!normalizeRoomId(roomId)) return;
  pendingCharacterLocks.set(pendingLockKey(roomId, side), {
    roomId: normalizeRoomId(roomId),
    side,
    ...redactSecrets(seatCharacters(chosen, allyOf(chosen))),
    expiresAt: Date.now() + CHARACTER_LOCK_LIFE_MS,
  });
}

export function markPendingTurnLock(
  roomId: string,
  side: DuelSide,
  actions: unknown,
  room = uiState.currentRoom,
  { requestId, attempts }: Partial<Pick<PendingTurnLock, 'requestId' | 'attempts'>> = {},
): PendingTurnLock | undefined {
  if (!normalizeRoomId(roomId)) return undefined;
  const key = pendingLockKey(roomId, side);
  const earlier = pendingTurnLocks.get(key);
  const lock: PendingTurnLock = {
    roomId: normalizeRoomId(roomId),
    side,
    turnId: room?.turnState.turnId ?? turnIdOf(1),
    round: room?.round ?? 1,
    actions: normalizeActionsOrPass(actions),
    requestId: (requestId || earlier?.requestId || makeRequestId('lockTurn')).slice(0, REQUEST_ID_LIMIT),
    attempts: attempts || earlier?.attempts || 1,
    expiresAt: Date.now() + TURN_LOCK_LIFE_MS,
  };
  pendingTurnLocks.set(key, lock);
  return lock;
}

/** Without an id, those of every room. */
export function clearPendingLocksForRoom(roomId: string): void {
  const id = normalizeRoomId(roomId);
  for (const locks of [pendingCharacterLocks, pendingTurnLocks])
    for (const [key, lock] of locks) if (!id || lock.roomId === id) locks.delete(key);
}

/** Changes the room in place, but never its phase. Locks that have served are forgotten on the way. */
export function applyPendingLocksToRoom(room: OnlineRoom, viewerSide: OnlineSide | '' = ''): OnlineRoom {
  if (!room.roomId) return room;
  const now = Date.now();
  const isLive = (lock: PendingCharacterLock | PendingTurnLock): boolean =>
    lock.roomId === room.roomId && lock.expiresAt >= now;
  for (const [key, lock] of pendingCharacterLocks)
    if (!isLive(lock) || !layCharacterLock(room, lock, now)) pendingCharacterLocks.delete(key);
  for (const [key, lock] of pendingTurnLocks)
    if (!isLive(lock) || !layTurnLock(room, lock, viewerSide || room.viewerSide, now))
      pendingTurnLocks.delete(key);
  return room;
}

/** Whether the server itself holds this side's plan, and not merely this page. */
export function isTurnLockedOnServer(room: OnlineRoom, side: DuelSide): boolean {
  const seat = room.players[side];
  return (room.turnState.locks[side] || seat.actionLocked) && !seatsWrittenHere.has(seat);
}

/** Answers whether the lock is still needed. */
function layCharacterLock(room: OnlineRoom, lock: PendingCharacterLock, now: number): boolean {
  if (lock.side === 'spectator') return false;
  const seat = seatOf(room, lock.side);
  if (seatsWrittenHere.has(seat)) return true;
  if (seat.characterLocked) {
    if (!lock.confirmedAt) confirmPendingCharacterLock(lock.roomId, lock.side, room.revision);
    return isInGrace(lock, now);
  }
  // A room that is newer than the lock's answer and lacks the lock has been reset.
  if (lock.confirmedRevision !== undefined && room.revision > lock.confirmedRevision) return false;

  seat.characterId = lock.characterId || seat.characterId;
  seat.characterSnapshot = lock.characterSnapshot ?? seat.characterSnapshot;
  seat.characterLocked = true;
  if (isKarveltSide(lock.side)) room.readyState.karveltLocked[seatNumber(lock.side) - 1] = true;
  else {
    seat.allyCharacterId = lock.allyCharacterId || seat.allyCharacterId;
    seat.allyCharacterSnapshot = lock.allyCharacterSnapshot ?? seat.allyCharacterSnapshot;
    room.readyState[`${lock.side}CharacterLocked`] = true;
  }
  seatsWrittenHere.add(seat);
  return true;
}

/** Answers whether the lock is still needed. */
function layTurnLock(
  room: OnlineRoom,
  lock: PendingTurnLock,
  viewerSide: OnlineSide | '' | undefined,
  now: number,
): boolean {
  const side = normalizePlayableOnlineSide(lock.side);
  if (!side) return false;
  if (isTurnLockedOnServer(room, side)) {
    if (!lock.confirmedAt) confirmPendingTurnLock(lock.roomId, side);
    return isInGrace(lock, now);
  }
  if (room.phase !== 'turn_selecting') return false;
  if (room.turnState.turnId !== lock.turnId) return !lock.confirmedAt;

  room.turnState.actions[side] = normalizeActionsOrPass(lock.actions);
  room.turnState.locks[side] = true;
  room.players[side].actionLocked = true;
  if (side === viewerSide) room.localPendingLock = true;
  seatsWrittenHere.add(room.players[side]);
  return true;
}

function isInGrace({ confirmedAt = 0 }: { confirmedAt?: number }, now: number): boolean {
  return now - confirmedAt <= PENDING_LOCK_GRACE_MS;
}
