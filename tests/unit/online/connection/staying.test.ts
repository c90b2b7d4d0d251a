// @vitest-environment happy-dom
import { describe, expect, test, vi } from 'vitest';
import { getBattlePageState, setDuelBattleMode } from '../../../../client/duel/battle-page/battle-page.ts';
import { handleRoomGone } from '../../../../client/online/connection/letting-go.ts';
import { markPendingTurnLock } from '../../../../client/online/connection/locks.ts';
import { startPolling } from '../../../../client/online/connection/polling.ts';
import { reconnectRememberedRoom } from '../../../../client/online/connection/reconnect.ts';
import { restoreRemembered } from '../../../../client/online/connection/remembered.ts';
import { getBackendSettings } from '../../../../client/online/connection/settings.ts';
import { pendingTurnLocks } from '../../../../client/online/pending-locks.ts';
import { uiState } from '../../../../client/online/state.ts';
import { ACTIVE_ROOM_STORAGE_KEY } from '../../../../client/platform/storage-keys.ts';
import { seededRandom } from '../../../../game/base/random.ts';
import type { OnlineRequestEnvelope } from '../../../../game/online/protocol.ts';
import { damageJson } from '../../damage.ts';
import { lockedRoom, OWNER } from '../rooms.ts';
import { page, refusal, serve, sitIn, useQuietPage } from './line.ts';

useQuietPage();

document.body.innerHTML = '<p id="onlineExitNotice"></p>';

const room = lockedRoom();
const { roomId } = room;
const OFFLINE = new Error('offline');

/**
 * The first request has no pause before it, so n requests give n - 1 pauses. After the slice,
 * index points at the request just before.
 */
const pausesOf = (requests: OnlineRequestEnvelope[]): number[] =>
  requests.slice(1).map(({ sentAt }, index) => sentAt - (requests[index]?.sentAt ?? 0));

/**
 * Acts as a page load: the state in memory is emptied, while storages and history stay, and the
 * seat is restored from those.
 */
function reload() {
  Object.assign(uiState, { roomId: '', playerId: '', side: '', currentRoom: null });
  return restoreRemembered();
}

describe('the remembered room', () => {
  test('survives in the history when both storages are lost, beside what others keep there', () => {
    // Set before sitting down, so the room has to be added beside the entry of another feature and
    // not in place of it.
    window.history.replaceState({ tab: 'duel' }, '');
    sitIn(room);
    sessionStorage.clear();
    localStorage.clear();
    expect(reload()).toMatchObject({ roomId, side: 'left', ...OWNER });
    // Leaving takes only the room out of the history and keeps the player's id, so the same player
    // can join again.
    handleRoomGone();
    expect(window.history.state).toEqual({ tab: 'duel' });
    expect(uiState).toMatchObject({ roomId: '', side: '', ...OWNER });
  });

  // Only this tab's session record is broken. The copies elsewhere are whole, but they may belong
  // to another tab, so nothing is restored.
  test("is never another tab's when this tab's own record is broken", () => {
    sitIn(room);
    sessionStorage.setItem(ACTIVE_ROOM_STORAGE_KEY, '{"roomId":');
    expect(reload().roomId).toBe('');
  });

  test('brings nothing but texts into the page, however it was damaged', () => {
    sitIn(room);
    const whole = sessionStorage.getItem(ACTIVE_ROOM_STORAGE_KEY) ?? '';
    // A fixed seed makes the hundred damaged records the same on every run, and how is shown with
    // a failure to tell which damage caused it.
    const random = seededRandom('remembered');
    for (let trial = 0; trial < 100; trial += 1) {
      const { json, how } = damageJson(whole, random);
      sessionStorage.setItem(ACTIVE_ROOM_STORAGE_KEY, json);
      // currentRoom is set aside because it is an object or null; every other value must be text,
      // and so must the backend settings.
      const { currentRoom: _room, ...texts } = reload();
      for (const value of Object.values({ ...texts, ...getBackendSettings() }))
        expect(value, how).toBeTypeOf('string');
    }
  });
});

describe('reconnecting', () => {
  // Five pauses mean six tries. The pause doubles from 650 milliseconds and is capped at 8000,
  // where doubling 5200 would give 10,400. All six fall within the 50 seconds, so a seventh would
  // be noticed.
  test('gives up after six tries and keeps the record', async () => {
    sitIn(room);
    const requests = serve(() => OFFLINE);
    await reconnectRememberedRoom(roomId, 'left');
    // The first pause of 650 milliseconds is shown to the player as 1 second.
    expect(page.showStatus).toHaveBeenLastCalledWith('重连暂时失败，1 秒后重试（凭据已保留）。');
    await vi.advanceTimersByTimeAsync(50_000);
    expect(pausesOf(requests)).toEqual([650, 1300, 2600, 5200, 8000]);
    expect(page.showStatus).toHaveBeenLastCalledWith(expect.stringContaining('房间 ABC234 暂时无法恢复'));
    expect(reload().roomId).toBe(roomId);
  });

  test('draws the room and hands it to the polls, which end when the player leaves', async () => {
    sitIn(room);
    // The first try fails, the second brings the room after 650 milliseconds, and the third
    // request is the first poll. The reconnect draws through render, the poll through
    // renderPolledRoom.
    const requests = serve((_request, earlier) => (earlier === 0 ? OFFLINE : { room }));
    await reconnectRememberedRoom(roomId, 'left');
    await vi.advanceTimersByTimeAsync(1000);
    expect([page.render.mock.calls, page.renderPolledRoom.mock.calls]).toMatchObject([
      [[{ roomId }]],
      [[{ roomId }, 'left']],
    ]);
    handleRoomGone();
    await vi.advanceTimersByTimeAsync(50_000);
    // Still three after 50 more seconds, so leaving has ended the polling and not just hidden its
    // results.
    expect(requests).toHaveLength(3);
  });
});

describe('polling', () => {
  // Each failure in a row adds 800 milliseconds to the normal pause of 1600, up to 4800. The first
  // good answer brings it straight back to 1600. The pauses add up to 20,800, so the seventh
  // request falls just inside the 21 seconds.
  test('slows down while it fails, and is back at its pace with the first answer', async () => {
    sitIn(room);
    const requests = serve((_request, earlier) => (earlier < 5 ? OFFLINE : { room }));
    startPolling(roomId, 'left');
    await vi.advanceTimersByTimeAsync(21_000);
    expect(pausesOf(requests)).toEqual([2400, 3200, 4000, 4800, 4800, 1600]);
    expect(page.showError).toHaveBeenCalledTimes(5);
  });

  // Each start asks at once, hence the pause of 0, but only one chain of polls goes on at 700
  // milliseconds. Of the four answers three are drawn, because the second start makes the first
  // one's answer void.
  test('is quicker for a spectator, and runs once however often it is started', async () => {
    sitIn(room, 'spectator', 'spectator_1');
    const requests = serve(() => ({ room, side: 'spectator' }));
    startPolling(roomId, 'spectator');
    startPolling(roomId, 'spectator');
    await vi.advanceTimersByTimeAsync(1500);
    expect(pausesOf(requests)).toEqual([0, 700, 700]);
    expect(page.renderPolledRoom).toHaveBeenCalledTimes(3);
  });
});

// Both ways of asking for a room must end alike when the server says it does not exist.
test.each([
  ['a poll', startPolling],
  ['a reconnect', reconnectRememberedRoom],
])('%s that finds the room gone leaves a clean page', async (_name, begin) => {
  sitIn(room);
  // Sets up everything that has to be undone: an online battle page that is locked, and below it a
  // plan still waiting for confirmation.
  setDuelBattleMode('online', { activeRoomId: roomId, activePage: 'online', localLocked: true });
  markPendingTurnLock(roomId, 'left', []);
  const requests = serve(() => refusal(404, '房间不存在。'));
  // Not awaited, because a reconnect may wait on a timer that moves only when the fake clock is
  // advanced in the next line.
  void begin(roomId, 'left');
  await vi.advanceTimersByTimeAsync(50_000);
  // A single request shows that a missing room is final and is not retried the way a network
  // failure is.
  expect([requests.length, pendingTurnLocks.size, reload().roomId]).toEqual([1, 0, '']);
  expect(getBattlePageState()).toMatchObject({ mode: 'none', activePage: 'home', localLocked: false });
  expect(page.render).toHaveBeenLastCalledWith(null);
  expect(page.showStatus).toHaveBeenLastCalledWith('房间已关闭或不存在，已自动退出并清理对战状态。');
  expect(document.body.textContent).toContain('房间已关闭');
  // The notice about the closed room goes away once the player enters another mode.
  setDuelBattleMode('solo', { activePage: 'solo' });
  expect(document.body.textContent).toBe('');
});
