// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';
import { compareOnlineRoomFreshness } from '../../../../client/online/connection/freshness.ts';
import {
  applyPendingLocksToRoom,
  markPendingCharacterLock,
  markPendingTurnLock,
} from '../../../../client/online/connection/locks.ts';
import { snapshot } from '../../../../client/online/connection/viewer-copy.ts';
import {
  confirmPendingCharacterLock,
  confirmPendingTurnLock,
  pendingCharacterLocks,
  pendingTurnLocks,
} from '../../../../client/online/pending-locks.ts';
import { seatCharacters } from '../../../../game/online/room/characters.ts';
import { openTurn } from '../../../../game/online/room/phases.ts';
import { character, fullRoom, lockedRoom } from '../rooms.ts';
import { useQuietPage } from './line.ts';

useQuietPage();

const chosen = seatCharacters(character('chosen'));

// The pauses add up to 0, 20, 40 and 90 seconds. The lock still holds at exactly 90 seconds and is
// gone one millisecond later, so looking at a room does not extend it.
test('a slow character lock stays on every room until it expires, however often a room is looked at', () => {
  const room = fullRoom();
  markPendingCharacterLock(room.roomId, 'right', chosen);
  for (const pause of [0, 20_000, 20_000, 50_000]) {
    vi.advanceTimersByTime(pause);
    // A newer revision without the lock must not remove it, because the lock has not been
    // confirmed yet.
    room.revision += 1;
    // snapshot already lays pending locks over the room, so here they are laid twice, and the
    // second time must change nothing.
    expect(applyPendingLocksToRoom(snapshot(room, 'right'))).toMatchObject({
      phase: 'preparing',
      players: { right: { characterId: 'chosen', characterLocked: true } },
      readyState: { leftCharacterLocked: false, rightCharacterLocked: true },
    });
  }
  vi.advanceTimersByTime(1);
  expect(snapshot(room, 'right').players.right.characterLocked).toBe(false);
});

// The lock is confirmed at revision 8. Revision 7 is older and is still covered; revision 9 is
// newer and shows no lock, so the server's word counts and the entry is dropped. The array is
// evaluated from left to right, so the size is read last.
test('a confirmed character lock covers an overtaken room, but not one that was reset afterwards', () => {
  const room = fullRoom({ mode: 'karvelt' });
  markPendingCharacterLock(room.roomId, 'karvelt3', chosen);
  confirmPendingCharacterLock(room.roomId, 'karvelt3', 8);
  // karvelt3 is the third seat, hence index 2.
  const lockedAt = (revision: number) => snapshot({ ...room, revision }).readyState.karveltLocked[2];
  expect([lockedAt(7), lockedAt(9), pendingCharacterLocks.size]).toEqual([true, false, 0]);
});

test('a lock that the server shows is forgotten after its grace, and at once in another room', () => {
  const room = lockedRoom();
  markPendingCharacterLock(room.roomId, 'left', chosen);
  // The room already shows the character as locked. The entry is kept at 0 and at 15,000
  // milliseconds after the first look and is gone at 15,001.
  const left = [0, 15_000, 1].map((pause) => {
    vi.advanceTimersByTime(pause);
    snapshot(room);
    return pendingCharacterLocks.size;
  });
  expect(left).toEqual([1, 1, 0]);
  markPendingTurnLock(room.roomId, 'left', [], room);
  // Merely looking at a room with another id clears the plan, without any waiting.
  snapshot({ ...room, roomId: 'XYZ789' });
  expect(pendingTurnLocks.size).toBe(0);
});

test('a plan is laid over its own turn and no other', () => {
  const room = lockedRoom();
  markPendingTurnLock(room.roomId, 'left', [{ id: 'cut' }], room);
  // The plan's id comes back as actionId, so the page sees it in the form of a locked action.
  expect(snapshot(room, 'left')).toMatchObject({
    localPendingLock: true,
    turnState: { locks: { left: true, right: false }, actions: { left: [{ actionId: 'cut' }] } },
  });
  // The pending plan belongs to the left seat, so the right viewer's copy carries no mark of it.
  expect(snapshot(room, 'right').localPendingLock).toBeUndefined();
  openTurn(room, 2);
  // In round 2 the plan no longer shows, but it stays stored because nothing has confirmed it.
  // Only after the confirmation does the next look remove it.
  expect([snapshot(room, 'left').turnState.locks.left, pendingTurnLocks.size]).toEqual([false, 1]);
  confirmPendingTurnLock(room.roomId, 'left');
  snapshot(room, 'left');
  expect(pendingTurnLocks.size).toBe(0);
});

// 1 means the changed room is fresher, -1 staler, 0 neither. A higher revision wins even with a
// lower round, and a higher round wins over an older time. A revision of 0 does not make a room
// older, so the round decides there. Rooms with different ids are not ranked.
test.each([
  [{ revision: 12, round: 1 }, 1],
  [{ round: 5, updatedAt: 1 }, 1],
  [{ revision: 0, round: 5 }, 1],
  [{ updatedAt: 99 }, -1],
  [{}, 0],
  [{ roomId: 'XYZ789', revision: 1 }, 0],
])('%o against revision 11, round 4, time 100: %i', (change, freshness) => {
  const current = { ...fullRoom(), revision: 11, round: 4, updatedAt: 100 };
  expect(compareOnlineRoomFreshness({ ...current, ...change }, current)).toBe(freshness);
});
