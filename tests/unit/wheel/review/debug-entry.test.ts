// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';
import type { LoginCard } from '../../../../client/login-card/port.ts';
import { showWholePage } from '../../page/whole-page.ts';

/**
 * Shared by the tests of this file; `openPage` empties it, so calls count from the last opened
 * page.
 */
const alert = vi.fn();

/**
 * Opens the page as if freshly loaded, by default on a phone 390 wide with an administrator's
 * session. What `card` brings replaces the default answers, so a test names just what differs.
 */
async function openPage(card: LoginCard & { hasSession?: boolean } = {}, width = 390) {
  // Has to come before the imports below. They then load new modules that share one new state, and
  // no taps are left over from an earlier test.
  vi.resetModules();
  showWholePage();
  document.querySelector('.app')?.removeAttribute('inert'); // the player has passed the gate
  vi.stubGlobal('alert', alert.mockReset());
  // Plays a screen of the given width by reading the limit out of the query. A query without
  // max-width gives NaN, and no comparison with NaN is true, so it does not match.
  vi.stubGlobal('matchMedia', (query: string) => ({
    matches: width <= Number(/max-width: (\d+)px/.exec(query)?.[1]),
  }));
  vi.stubGlobal('VeskLoginCard', {
    hasAuthenticatedAdminSession: async () => ({ ok: card.hasSession ?? true }),
    ...card,
  });
  const entry = await import('../../../../client/wheel/review/debug-entry.ts');
  const { state } = await import('../../../../game/state/state.ts');
  const { connectModeSwitches } = await import('../../../../client/login-card/competition/mode-switches.ts');
  const { syncDebugMode } = await import('../../../../client/wheel/page/settings/modes.ts');
  connectModeSwitches({ syncDebugMode });
  const tap = (action: 'restart' | 'feedback' | 'lifeFile', times: number): void => {
    for (let count = 0; count < times; count += 1) entry.trackMobileDebugGesture(action);
  };
  return { ...entry, state, tap };
}

/**
 * The last tap starts a check of the session that `tap` cannot wait for. A timer fires after the
 * waiting promise callbacks, so by then the check is done.
 */
const settle = (): Promise<void> => new Promise((resolve) => setTimeout(resolve));
const START = { restartCount: 0, feedbackCount: 0, lifeFileCount: 0, phase: 'restart' };

// The taps have to come in this order and number. Afterwards the count stands at its start again,
// so opening the mode once more takes the whole row.
test('on a phone three restarts, eight taps on the contact and two on the life story open the debug mode', async () => {
  const { state, tap } = await openPage();
  tap('restart', 3);
  tap('feedback', 8);
  tap('lifeFile', 2);
  await settle();
  expect(state.debugMode).toBe(true);
  expect(document.body.classList.contains('debug-mode')).toBe(true);
  expect(state.mobileDebugGesture).toEqual(START);
});

// The taps are listed in pairs of action and number. Three restarts lead on to the contact, so a
// fourth is out of turn and opens a new row with a count of 1. A wrong contact clears the count
// instead, as it cannot begin a row.
test.each([
  ['a fourth restart counts as the first', ['restart', 4], { ...START, restartCount: 1 }],
  ['a contact too early counts for nothing', ['restart', 2, 'feedback', 1], START],
  ['a ninth contact ends it', ['restart', 3, 'feedback', 9], START],
  [
    'a restart in the middle begins anew',
    ['restart', 3, 'feedback', 8, 'lifeFile', 1, 'restart', 1],
    { ...START, restartCount: 1 },
  ],
] as const)('%s', async (_case, taps, progress) => {
  const { state, tap } = await openPage();
  for (let step = 0; step < taps.length; step += 2) tap(taps[step] as 'restart', taps[step + 1] as number);
  expect(state.mobileDebugGesture).toEqual(progress);
});

test('on a wide screen the taps lead nowhere', async () => {
  const { state, tap } = await openPage({}, 1440);
  // Enough restarts to reach the next phase on a phone; here not even the count moves.
  tap('restart', 3);
  expect(state.mobileDebugGesture).toEqual(START);
});

test('without a session the way ends with a word, in a competition without one', async () => {
  const guest = await openPage({ hasSession: false });
  // Called directly and not through taps, so that its promise can be awaited.
  await guest.activateMobileDebugGesture();
  expect(alert).toHaveBeenCalledWith('请先在监控器登录管理员账号；移动端调试入口未开启。');
  expect(guest.state.debugMode).toBe(false);

  // This guest has a session by default, so the competition card alone keeps the mode shut.
  // Opening the page also emptied `alert`, and the message from the first half no longer counts.
  const competitor = await openPage({ isCompetitionCard: () => true });
  await competitor.activateMobileDebugGesture();
  await competitor.summonDebugControl();
  expect(alert).not.toHaveBeenCalled();
  expect([competitor.state.debugMode, competitor.state.debugSummoned]).toEqual([false, false]);
});

test('the key chord reveals the switch and leaves the debug mode off', async () => {
  const { state, handleDebugSummonKeydown } = await openPage({}, 1440);
  // Sends the full chord with the changes in `more`, waits for the handler's async part and tells
  // whether the switch is revealed.
  const press = async (more: KeyboardEventInit = {}, target: EventTarget = document.body) => {
    const event = new KeyboardEvent('keydown', {
      key: 'D',
      ctrlKey: true,
      shiftKey: true,
      bubbles: true,
      cancelable: true,
      ...more,
    });
    // A real dispatch gives the event its target, which the handler would lack if it were called
    // directly. With `once` a press is not heard again by the listener of an earlier one.
    target.addEventListener('keydown', (heard) => handleDebugSummonKeydown(heard as KeyboardEvent), {
      once: true,
    });
    target.dispatchEvent(event);
    await settle();
    return state.debugSummoned;
  };
  const templateName = document.getElementById('templateName');
  // In the field for the template's name the chord is ignored. Were the field missing, the result
  // would be null and the test would fail.
  expect(templateName && (await press({}, templateName))).toBe(false);
  // The refused chords come before the accepted one, as `debugSummoned` stays true once it is set.
  expect(await press({ altKey: true })).toBe(false);
  expect(await press({ shiftKey: false })).toBe(false);
  expect(await press({ key: 'd' })).toBe(true);
  expect(state.debugMode).toBe(false);
  expect(document.activeElement?.id).toBe('debugToggle');
});
