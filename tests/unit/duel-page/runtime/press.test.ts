// @vitest-environment happy-dom
// @vitest-environment-options {"url": "http://127.0.0.1:8787/"}
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { runDuelAutoBattle } from '../../../../client/duel/runtime/press.ts';
import { clearCurrentDuelBattle, takeSpinToken } from '../../../../client/duel/runtime/start.ts';
import { listen } from '../../../../client/platform/page-events.ts';
import { setDuelRound } from '../../../../game/duel/battle/end-check.ts';
import { addDuelScenario } from '../../../../game/duel/scenario.ts';
import type { DuelBattle, KarveltGauntlet } from '../../../../game/duel/types.ts';
import { state } from '../../../../game/state/state.ts';
import { openPage, render, start, wait } from './page.ts';

/**
 * Used where the opponent needs no server. Tests that call slowServer use a plain start() instead.
 */
const startLocally = () => start({ cpuComputeMode: 'local' });
const frozen = (battle: DuelBattle) => JSON.stringify(battle);

/** A server that answers when the test says so, and takes no notice of being given up. */
function slowServer(): (() => void)[] {
  // Each request adds one function to this list, in the order of asking. Calling answers[0]
  // resolves the first request, however late. The stub ignores its arguments, so an abort signal
  // has no effect on it.
  const answers: (() => void)[] = [];
  const reply = () => new Response(JSON.stringify({ ok: true, actionIds: [] }));
  vi.stubGlobal('fetch', () => new Promise((resolve) => answers.push(() => resolve(reply()))));
  return answers;
}

beforeEach(() => openPage());
afterEach(() => vi.useRealTimers());

test('a press plays one round after the cards have flown; a second press meanwhile plays none', async () => {
  const battle = startLocally();
  runDuelAutoBattle();
  await wait(100);
  runDuelAutoBattle();
  // 100 + 119 makes 219 ms, one short of the 220 at which the round is played. Had the second
  // press started the flight anew, the round would not come before 320 ms.
  await wait(119);
  expect(battle).toMatchObject({ round: 0, autoRunning: true });
  render.mockClear();
  await wait(1);
  expect(battle).toMatchObject({ round: 1, autoRunning: false });
  expect(render).toHaveBeenCalledOnce();
  // A second press that was merely put in line would show up here as round 2.
  await wait(10_000);
  expect(battle.round).toBe(1);
});

test('the opponent plans while the cards fly, so a quick server costs the player no time', async () => {
  const answers = slowServer();
  const battle = start();
  runDuelAutoBattle();
  await wait(100);
  // The answer is in at 100 ms, yet the round still waits for 220. Flight and planning run side by
  // side, so their times do not add up.
  answers[0]?.();
  await wait(119);
  expect(battle.round).toBe(0);
  await wait(1);
  expect(battle).toMatchObject({ round: 1, autoRunning: false });
});

test.each([
  ['a new start', () => startLocally()],
  ['a clear', () => clearCurrentDuelBattle()],
  ['a change of fighters', () => Object.assign(state, { duelBattle: null })],
])('%s while the cards fly: no round is played in any battle', async (_, interrupt) => {
  // The old battle is kept in hand, because each interruption takes it out of the state or puts
  // another in its place. Both are checked: the old one must not have moved, nor the one that is
  // current now.
  const battle = startLocally();
  runDuelAutoBattle();
  await wait(100);
  interrupt();
  // Taken after the interruption. With no battle left this is the text "null", so the same
  // comparison serves all three rows.
  const current = JSON.stringify(state.duelBattle);
  await wait(10_000);
  expect(battle).toMatchObject({ round: 0, log: [], operations: ['strategy:balanced'] });
  expect(JSON.stringify(state.duelBattle)).toBe(current);
});

test('a start that failed leaves the old battle, which says that its round was interrupted', async () => {
  const battle = startLocally();
  runDuelAutoBattle();
  // Taking a token without putting a new battle in place is what a failed start leaves behind. The
  // waiting press finds its own token outdated while its battle is still the current one, and so
  // has to release the controls and say why.
  takeSpinToken();
  await wait(220);
  expect(battle).toMatchObject({
    round: 0,
    autoRunning: false,
    actionUiMessage: '回合生成已被新操作打断，请重新执行本回合。',
  });
});

test('the watchdog gives the controls back, and the answer that comes after it is dropped', async () => {
  const answers = slowServer();
  const battle = start();
  runDuelAutoBattle();
  // The limit is 6000 ms from the press: at 5999 the controls are still held, one millisecond
  // later they are free.
  await wait(5999);
  expect(battle.autoRunning).toBe(true);
  await wait(1);
  expect(battle).toMatchObject({
    autoRunning: false,
    actionUiMessage: '回合生成超时，已恢复操作；请重新执行本回合。',
  });
  // The whole battle is compared as text, so a late answer may not change even a field that no
  // other check names.
  const before = frozen(battle);
  answers[0]?.();
  await wait(0);
  // Shows that a request was really made. Without it, answers[0]?.() would quietly do nothing and
  // the test would pass for the wrong reason.
  expect(answers).toHaveLength(1);
  expect(frozen(battle)).toBe(before);
});

test('a round that was settled in the last moment is not called off before it is drawn', async () => {
  const answers = slowServer();
  const battle = start();
  runDuelAutoBattle();
  await wait(5999);
  // At 5999 ms the answer still beats the watchdog. The loop then runs promise callbacks only and
  // moves no timer, which stops the battle between settled and drawn: round is 1, autoRunning
  // still true.
  answers[0]?.();
  // All that follows from the answer at once, up to the browser's next task: that may be the watchdog's.
  for (let turn = 0; turn < 200; turn++) await Promise.resolve();
  expect(battle).toMatchObject({ round: 1, autoRunning: true });
  // The synchronous form fires the timer due at 6000 ms without letting promises run first. The
  // watchdog thus gets its turn at the worst moment, and wait(0) finishes the rest.
  vi.advanceTimersByTime(1);
  await wait(0);
  expect(battle).toMatchObject({ round: 1, autoRunning: false });
  expect(battle.actionUiMessage).not.toContain('超时');
});

test("a late answer does not touch the next press's round", async () => {
  const answers = slowServer();
  const battle = start();
  runDuelAutoBattle();
  // The first press has timed out by now, so the second makes a request of its own, answers[1].
  // After another 220 ms its cards have landed and it waits for that answer alone.
  await wait(6000);
  runDuelAutoBattle();
  await wait(220);
  answers[0]?.();
  await wait(0);
  expect(battle).toMatchObject({ round: 0, autoRunning: true });
  answers[1]?.();
  await wait(0);
  expect(battle).toMatchObject({ round: 1, autoRunning: false });
});

test('an answer for a battle that was cleared meanwhile settles nothing', async () => {
  const answers = slowServer();
  const battle = start();
  runDuelAutoBattle();
  // 300 ms is past the flight, so the press is waiting for nothing but the server when the battle
  // is cleared. The right side's picks must stay empty, as the plan in the answer was never taken
  // over.
  await wait(300);
  clearCurrentDuelBattle();
  answers[0]?.();
  await wait(0);
  expect(answers).toHaveLength(1);
  expect(battle).toMatchObject({ round: 0, log: [], selectedHandActions: { right: [] } });
});

test('a rule that throws is told to the player, who may press again', async () => {
  const battle = startLocally();
  const leave = addDuelScenario({
    replaceRound() {
      throw new Error('坏了');
    },
  });
  runDuelAutoBattle();
  await wait(220);
  // The scenario is taken out before the checks, so it cannot leak into other tests if one of them
  // fails, and the second press runs by the ordinary rules.
  leave();
  expect(battle).toMatchObject({ autoRunning: false, actionUiMessage: '回合结算失败：坏了' });
  runDuelAutoBattle();
  await wait(220);
  expect(battle.round).toBe(1);
});

test('an online gauntlet asks no server, and tells its room of the round', async () => {
  // The battle is one object that goes on changing. Returning copies of the two fields records how
  // they stood at the moment of the call, which the argument itself would not show later.
  const reportOnlineTurn = vi.fn(({ round, autoRunning }: DuelBattle) => ({ round, autoRunning }));
  openPage({ reportOnlineTurn });
  const answers = slowServer();
  // A plain start() would ask the server, as the tests above show. The gauntlet put on the battle
  // is what keeps the list of answers empty.
  start().karveltGauntlet = { online: true, bossLife: 1 } as KarveltGauntlet;
  runDuelAutoBattle();
  await wait(220);
  expect(answers).toEqual([]);
  expect(reportOnlineTurn).toHaveReturnedWith({ round: 1, autoRunning: false });
});

test('an online gauntlet also tells of a round that moved without being played', async () => {
  const reportOnlineTurn = vi.fn(({ round }: DuelBattle) => round);
  openPage({ reportOnlineTurn });
  start().karveltGauntlet = { online: true, bossLife: 1 } as KarveltGauntlet;
  // As when the challenger falls before his hand, and the next one comes on.
  onTestFinished(
    addDuelScenario({
      // The round counter moves from 0 to 1 here, and returning true keeps the ordinary round from
      // being played. The room has to hear of it all the same.
      replaceRound(battle) {
        setDuelRound(battle, 1);
        return true;
      },
    }),
  );
  runDuelAutoBattle();
  await wait(220);
  expect(reportOnlineTurn).toHaveReturnedWith(1);
});

test('the page hears of the end once, and of progress only where somebody gave a context', async () => {
  const ended = vi.fn();
  const progressed = vi.fn();
  onTestFinished(listen('vesk-duel-battle-ended', (news) => ended(news)));
  onTestFinished(listen('vesk-duel-battle-progress', progressed));
  startLocally();
  runDuelAutoBattle();
  await wait(220);
  expect(progressed).not.toHaveBeenCalled();

  const battle = start({ cpuComputeMode: 'local', activityContext: { type: 'oc-challenge' } });
  // Ninety presses are enough to finish the battle. Those that come after its end must not
  // announce it a second time.
  for (let press = 0; press < 90; press++) {
    runDuelAutoBattle();
    await wait(220);
  }
  const { battleId, winnerSide, endReason, activityContext } = battle;
  expect(battle).toMatchObject({ resolved: true, autoRunning: false });
  expect(progressed).toHaveBeenCalled();
  expect(ended).toHaveBeenCalledExactlyOnceWith({ battle, battleId, winnerSide, endReason, activityContext });
  // The listener gets an equal context but not the battle's own object, so changing it cannot
  // reach back into the battle.
  expect(ended.mock.lastCall?.[0].activityContext).not.toBe(activityContext);
});
