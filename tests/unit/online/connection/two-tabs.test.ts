// @vitest-environment happy-dom
// Two tabs, each with modules of its own, meet in this browser's storage and at the real server.
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import type { BackendMode } from '../../../../client/online/constants.ts';
import type { DuelSide } from '../../../../game/duel/types.ts';
import type { OnlineRoom } from '../../../../game/online/types.ts';
import { startServer, type TestServer } from '../../server/server-fixture.ts';

const HOME = window.location.href;
/**
 * Replaced by the restart in the last test, so `afterAll` stops whichever server is running by
 * then.
 */
let server: TestServer;

beforeAll(async () => {
  server = await startServer();
  // The page moves to the server's origin, which is known only once the server is up. `HOME` was
  // read before that and is put back at the end.
  window.location.href = server.origin;
});
afterAll(() => {
  window.location.href = HOME;
  return server.stop();
});

/**
 * Builds one tab. After the module reset the imports below share a fresh registry, so the tab has
 * a `uiState` of its own, while `localStorage` is left as it is and shared between tabs. Tabs must
 * be opened one after the other: a reset in the middle of another tab's imports would split its
 * state.
 */
async function openTab(backendMode: BackendMode) {
  vi.resetModules();
  sessionStorage.clear();
  const tab = {
    ...(await import('../../../../client/online/connection/errands.ts')),
    ...(await import('../../../../client/online/connection/get-room.ts')),
    ...(await import('../../../../client/online/connection/identities.ts')),
    ...(await import('../../../../client/online/connection/polling.ts')),
    ...(await import('../../../../client/online/connection/settings.ts')),
    ...(await import('../../../../client/online/page-port.ts')),
    ...(await import('../../../../client/online/rooms/choosing.ts')),
    ...(await import('../../../../client/online/rooms/entering.ts')),
    ...(await import('../../../../client/online/state.ts')),
    ...(await import('../../../../client/online/turn/lock.ts')),
    showStatus: vi.fn(),
  };
  (await import('../../duel/shipped.ts')).loadShippedDuel();
  // Stands in for the drawing: the room is just stored, which is where the lock later finds the
  // turn on the screen.
  const render = (room: OnlineRoom | null) => {
    tab.uiState.currentRoom = room;
  };
  tab.connectOnlinePage({ ...tab.onlinePage(), render, showStatus: tab.showStatus });
  tab.saveBackendSettings({ backendMode });
  tab.getOrCreatePlayerId();
  const side = (): DuelSide => (tab.uiState.side === 'right' ? 'right' : 'left');
  // A poll made by hand. With no timer running, a tab learns what the other has done only when the
  // test calls this.
  async function look(): Promise<OnlineRoom> {
    const room = await tab.getRoomState(tab.uiState.roomId);
    render(room);
    return room;
  }
  return { ...tab, side, look };
}

async function meet(backendMode: BackendMode) {
  // The awaits in this list run from left to right, so the owner's tab is complete before the
  // guest's resets the modules.
  const [owner, guest] = [await openTab(backendMode), await openTab(backendMode)];
  const { roomId } = await owner.createRoom();
  await guest.joinRoom(`${server.origin}/?onlineRoom=${roomId}`);
  for (const tab of [owner, guest]) {
    // Each tab locks the character that its own seat already shows, so the test needs no character
    // id of its own.
    const { characterId } = (await tab.look()).players[tab.side()];
    await tab.lockCharacter(roomId, tab.side(), { characterId });
  }
  return { owner, guest, roomId };
}

test.each(['local_mock_backend', 'custom_endpoint'] as const)('ten turns on the %s', async (backendMode) => {
  const { owner, guest } = await meet(backendMode);
  for (let round = 1; round <= 10; round += 1) {
    // The tabs take turns at locking first: the owner in odd rounds, the guest in even ones.
    const [first, second] = round % 2 ? [owner, guest] : [guest, owner];
    expect(await first.look()).toMatchObject({ round, turnState: { locks: { left: false, right: false } } });
    await first.lockSelectedTurnFromBattle();
    // The second tab still holds the room from before the first lock. This look must show that
    // lock alone; the second tab's own lock then settles the turn and raises the round by one.
    const { turnState } = await second.look();
    expect([turnState.locks[first.side()], turnState.locks[second.side()]]).toEqual([true, false]);
    expect((await second.lockSelectedTurnFromBattle()).round).toBe(round + 1);
  }
  const [one, other] = [await owner.look(), await guest.look()];
  expect(one.viewerSide).not.toBe(other.viewerSide);
  // The two sides see the room from different seats, yet after ten turns their battles must be
  // equal in every field.
  expect(one.battleState).toEqual(other.battleState);
});

test('a plan for a turn that is over is not played in the next, and a restart of the server ends the room', async () => {
  const { owner, guest, roomId } = await meet('custom_endpoint');
  const firstTurn = await owner.look();
  expect(firstTurn.privateState?.side).toBe(owner.side());
  await owner.lockSelectedTurnFromBattle();
  await guest.look();
  await guest.lockSelectedTurnFromBattle();
  // Puts the finished first turn back on the owner's screen, as if he had missed the change. His
  // lock must bring him to round 2 with both sides still unlocked, so the old plan was not counted
  // there.
  owner.uiState.currentRoom = firstTurn;
  expect(await owner.lockSelectedTurnFromBattle()).toMatchObject({
    round: 2,
    turnState: { locks: { left: false, right: false } },
  });

  // The room does not outlive the restart. The next poll therefore finds it gone, tells the player
  // and clears the page's state.
  server = await server.restart();
  owner.startPolling(roomId, owner.side());
  await vi.waitFor(() =>
    expect(owner.showStatus).toHaveBeenCalledWith(expect.stringContaining('房间已关闭')),
  );
  expect(owner.uiState).toMatchObject({ roomId: '', currentRoom: null });
});
