// Locks that this page has asked for and the server may not show yet.
import { normalizeRoomId } from '../../game/online/fields.ts';
import type { OnlineLockedAction } from '../../game/online/locked-action.ts';
import { isTurnPhase } from '../../game/online/room/kinds.ts';
import { normalizeSide, type OnlineSide } from '../../game/online/sides.ts';
import type { OnlineRoom, SeatCharacters } from '../../game/online/types.ts';
import { uiState } from './state.ts';

/** For so long after its confirmation a lock still covers for an answer that was overtaken. */
export const PENDING_LOCK_GRACE_MS = 15_000;

/**
 * What both kinds of lock share. The expiry decides whether a turn lock still counts; confirm()
 * sets confirmedAt and may push the expiry back.
 */
interface PendingLock {
  roomId: string;
  side: OnlineSide;
  expiresAt: number;
  confirmedAt?: number;
}

export interface PendingCharacterLock extends PendingLock, SeatCharacters {
  /** Of the room that confirmed it. A later room knows better: it may have been reset. */
  confirmedRevision?: number;
}

/**
 * A turn lock holds the actions themselves, tied to one turnId, so it cannot count for a later
 * turn.
 */
export interface PendingTurnLock extends PendingLock {
  turnId: string;
  round: number;
  actions: OnlineLockedAction[];
  requestId: string;
  attempts: number;
}

/**
 * Both maps are keyed by pendingLockKey, so a room and side hold at most one lock of each kind,
 * and a new one replaces the old.
 */
export const pendingCharacterLocks = new Map<string, PendingCharacterLock>();
export const pendingTurnLocks = new Map<string, PendingTurnLock>();

type Side = OnlineSide | '';

/**
 * Both parts are normalized here, so callers may pass raw values and still reach the same entry.
 */
export const pendingLockKey = (roomId: string, side: Side): string =>
  `${normalizeRoomId(roomId)}|${normalizeSide(side)}`;

export function clearPendingCharacterLock(roomId: string, side: Side): void {
  pendingCharacterLocks.delete(pendingLockKey(roomId, side));
}

export function clearPendingTurnLock(roomId: string, side: Side): void {
  pendingTurnLocks.delete(pendingLockKey(roomId, side));
}

export function confirmPendingCharacterLock(roomId: string, side: Side, revision: number): void {
  const lock = pendingCharacterLocks.get(pendingLockKey(roomId, side));
  // confirm() hands back the stored object itself, so the revision lands in the map's entry.
  // Without a lock nothing happens.
  if (lock) confirm(lock).confirmedRevision = revision;
}

export function confirmPendingTurnLock(roomId: string, side: Side): void {
  const lock = pendingTurnLocks.get(pendingLockKey(roomId, side));
  if (lock) confirm(lock);
}

/**
 * An expired lock reads as absent but stays in the map until it is cleared or replaced. The
 * millisecond of expiry still counts as valid.
 */
function getPendingTurnLock(roomId: string, side: Side): PendingTurnLock | undefined {
  const lock = pendingTurnLocks.get(pendingLockKey(roomId, side));
  return lock && lock.expiresAt >= Date.now() ? lock : undefined;
}

export function hasPendingTurnLock(
  roomId: string,
  side: Side,
  room: OnlineRoom | null = uiState.currentRoom,
): boolean {
  // The turn ids must match: a lock left from the turn before does not make the present turn look
  // locked.
  return isTurnPhase(room) && getPendingTurnLock(roomId, side)?.turnId === room?.turnState.turnId;
}

function confirm<Lock extends PendingLock>(lock: Lock): Lock {
  lock.confirmedAt = Date.now();
  // The expiry only ever moves later. A lock with 4 seconds left gets 15 from now; one with 40
  // seconds left keeps its 40.
  lock.expiresAt = Math.max(lock.expiresAt, lock.confirmedAt + PENDING_LOCK_GRACE_MS);
  return lock;
}
