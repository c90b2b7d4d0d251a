// A player in a running battle, who presses with a finger, a mouse or the keyboard alone.
import { expect, type Locator, type Page } from '@playwright/test';
import { ONLINE_HELP_SEEN_STORAGE_KEY } from '../../client/platform/storage-keys.ts';
import { normalizeOnlineResolvedActions } from '../../game/duel/round/online-plan.ts';
import type { DuelBattle } from '../../game/duel/types.ts';

export type Press = (control: Locator) => Promise<void>;

/** Without aiming: nothing is scrolled, and no movement is waited for. */
export const click: Press = (control) => control.dispatchEvent('click');
export const tap: Press = (control) => control.tap();

/** Tabs to the control, forwards or backwards from wherever the last press left off. The focus must stay in sight. */
export const byKeyboard: Press = async (control) => {
  const page = control.page();
  // The first stretch at once, as far as can be told from the page; the rest step by step.
  for (let tries = 0; tries < 80; tries++) {
    const way = await control.evaluate(countTabStops);
    if (way === 0) {
      await expectFocusInSight(page);
      await expect(control).not.toHaveCSS('pointer-events', 'none'); // as a tap waits, too
      await page.keyboard.press('Enter');
      return expectFocusInSight(page);
    }
    for (let steps = tries === 0 ? Math.abs(way) : 1; steps > 0; steps--)
      await page.keyboard.press(way < 0 ? 'Shift+Tab' : 'Tab');
  }
  throw new Error(`The keyboard does not reach ${control}`);
};

/** Runs in the page: how far it is from the focus to the control, below 0 if that lies behind. */
function countTabStops(wanted: Element): number {
  const from = document.activeElement ?? document.body;
  if (from === wanted) return 0;
  const isAfter = (one: Element, other: Element): boolean =>
    Boolean(other.compareDocumentPosition(one) & Node.DOCUMENT_POSITION_FOLLOWING);
  const isBehind = from !== document.body && isAfter(from, wanted);
  const [first, last] = isBehind ? [wanted, from] : [from, wanted];
  const between = [
    ...document.querySelectorAll<HTMLElement>('a, button, input, select, summary, textarea, [tabindex]'),
  ]
    .filter(
      (each) =>
        each.tabIndex >= 0 &&
        !each.matches(':disabled, [inert] *') &&
        each.checkVisibility({ visibilityProperty: true }),
    )
    .filter((each) => isAfter(each, first) && isAfter(last, each)).length;
  return isBehind ? -between - 1 : between + 1;
}

/** Something has the focus, and its middle is neither covered nor scrolled away. */
async function expectFocusInSight(page: Page): Promise<void> {
  await nextFrame(page);
  const findTrouble = (): string => {
    const focused = document.activeElement;
    if (!focused || focused === document.body) return 'nothing has the focus';
    const { x, y, width, height } = focused.getBoundingClientRect();
    const seen = document.elementFromPoint(x + width / 2, y + height / 2);
    return focused.contains(seen) ? '' : `out of sight: ${focused.outerHTML.slice(0, 160)}`;
  };
  await expect.poll(() => page.evaluate(findTrouble)).toBe('');
}

export const edgeOf = (page: Page): Locator =>
  page.locator('#duelBattle .duel-turn-edge button').filter({ visible: true }).last();

export const viewTab = (page: Page, name: string): Locator => page.getByRole('tab', { name, exact: true });

/** Runs in the page, on the live battle. It sees nothing of the test but its argument. */
export async function readBattle<Answer>(page: Page, read: (battle: DuelBattle) => Answer): Promise<Answer> {
  const battle = await page.evaluateHandle<DuelBattle>('VeskDuelRuntime.getDuelBattle()');
  return battle.evaluate(read);
}

/** For a state that no short duel reaches by itself. */
export async function prepareBattle(page: Page, change: (battle: DuelBattle) => void): Promise<void> {
  await readBattle(page, change);
  await page.evaluate('VeskDuelRuntime.renderDuelMode()');
}

/** A move is drawn on the next frame. */
export const nextFrame = (page: Page) => page.evaluate(() => new Promise(requestAnimationFrame));

export async function discardOverflow(page: Page, press: Press = click): Promise<void> {
  const discards = page.locator('[data-duel-discard]:enabled');
  while ((await page.locator('.duel-action-panel.discarding').count()) > 0) {
    await press(discards.last());
    await nextFrame(page);
  }
}

/** Throws away what is too many, picks the wanted card or else the hardest blows, and lets the round run. */
export async function playRound(page: Page, press: Press = click, wanted?: RegExp): Promise<void> {
  await discardOverflow(page, press);
  const open = page.locator('[data-duel-action]:enabled');
  const blows = open.filter({ hasText: /攻击 [1-9]/ });
  for (const cards of wanted ? [open.filter({ hasText: wanted })] : [blows, blows]) {
    if ((await cards.count()) > 0) await press(cards.first());
    await nextFrame(page);
  }
  await press(edgeOf(page));
  await page.waitForFunction('!VeskDuelRuntime.getDuelBattle().autoRunning');
}

export async function playToTheEnd(page: Page, press: Press = click): Promise<void> {
  while (!(await readBattle(page, ({ resolved }) => resolved))) await playRound(page, press);
}

/** Plays on until the player's own domain stands. */
export async function openOwnDomain(page: Page): Promise<void> {
  while (
    !(await readBattle(page, ({ resourceState, resolved }) => resolved || resourceState.p1.domain.active))
  )
    await playRound(page, click, /^\s*领域展开/);
}

/** The running battle becomes that of a room, seen from this seat. */
export async function seatOnline(page: Page, seat: 'left' | 'right' | 'spectator'): Promise<void> {
  await page.evaluate(`{
    localStorage['${ONLINE_HELP_SEEN_STORAGE_KEY}'] = 'true';
    const { left, right } = VeskDuelRuntime.getDuelBattle();
    VeskDuelRuntime.clearCurrentDuelBattle();
    VeskBattlePage.setBattleMode('online', { activeRoomId: 'R7', playerSide: '${seat}' });
    const snapshot = { roomId: 'R7', battleSeed: 'seed' };
    startDuelBattle({ mode: 'online', left, right, snapshot, spectator: ${seat === 'spectator'} });
  }`);
}

/** As if the left side had locked its first two cards, and a spectator were told so. */
export async function showLockedCards(page: Page): Promise<void> {
  const cards = await readBattle(page, ({ handState }) => handState.left.cards.slice(0, 2));
  const left = normalizeOnlineResolvedActions(cards, 'left', { round: 0 });
  await page.evaluate(`VeskDuelRuntime.getDuelBattle().spectatorActions = ${JSON.stringify({ left })}`);
  await page.evaluate('VeskDuelRuntime.renderDuelMode()');
}
