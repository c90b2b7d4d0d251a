// The tutorial on the real page: every step of every course, the keyboard's way through the first, and the offers.
import type { Locator, Page } from '@playwright/test';
import { TUTORIAL_CATALOG } from '../../game/tutorial/catalogue.ts';
import { enterWithNewCard } from './card-player.ts';
import { openBattlePage, startDuel } from './duel-player.ts';
import { currentStop, openNightAt, startNight, takeStop } from './night-player.ts';
import { expect, test } from './page-test.ts';
import { comeIn, createRoom, lockCharacters, turnToOnlinePage, waitForBattle } from './room-player.ts';
import { openCenter, takeCourse, walkCourse } from './tutorial-player.ts';
import { openWheel } from './wheel-player.ts';

test.use({ isOfferedCourses: true });

/**
 * The one target for which the status must say that the control is not loaded. The targets in
 * HIDDEN get the usual status, though they too have no ring.
 */
const ABSENT = "[data-vesk-battle-open='custom']";
/** What the game shows only at its own time: at the gate, in a room, in a night, on Android, with a key of one's own. */
const HIDDEN = [
  '#loginCardGate',
  '#loginCardUseBtn',
  '#loginCardLibraryImportBtn',
  '#onlineLockTurnBtn',
  '#pointsMatchAcceptanceActions',
  '.velin-hud',
  '.velin-party-panel',
  '#velinEventTreeViewport',
  '#customHandEncyclopedia',
  '#aiByokKeyInput',
];

const dockOf = (page: Page) => page.locator('#tutorialResumeDock');

/** Runs in the page: what keeps the player from seeing the ringed thing or reading the card. */
function findFlaws(selector: string): string[] {
  // An element that is missing counts as an empty box at the origin. For the dock that is as it
  // should be; a missing ring or card shows up as a flaw below.
  const boxOf = (id: string) => document.getElementById(id)?.getBoundingClientRect() ?? new DOMRect();
  const [ring, card] = [boxOf('tutorialRing'), boxOf('tutorialCard')];
  const page = document.querySelector('.app')?.getBoundingClientRect() ?? new DOMRect();
  const target = document.querySelector(`${selector}.tutorial-target-highlight`);
  // A control inside a field or a setting is judged by that whole block, so its label in the ring
  // does not count as something foreign.
  const ringed = target?.closest('.field, .setting') ?? target;
  // At nine spots in the ring: the target, unless something with a ground of its own lies above it.
  const spots = [0.2, 0.5, 0.8].flatMap((across) =>
    [0.2, 0.5, 0.8].map((down) =>
      document
        .elementsFromPoint(ring.x + ring.width * across, ring.y + ring.height * down)
        .find(
          (each) => ringed?.contains(each) || getComputedStyle(each).backgroundColor !== 'rgba(0, 0, 0, 0)',
        ),
    ),
  );
  const words = document.querySelector('.tutorial-words');
  // Each check is true when all is well and bears the name of its flaw. Three of the nine spots
  // are enough, as a target need not fill its ring. The card must stand below the page or to its
  // right, with one pixel left for rounding: a page ending at 600 allows a card from 599 on.
  // Missing words count as cut off.
  const checks = {
    'no ring': ring.width >= 44 && ring.height >= 44,
    'something else is in the ring': spots.filter((spot) => spot && ringed?.contains(spot)).length >= 3,
    'the card lies over the page': page.bottom <= card.top + 1 || page.right <= card.left + 1,
    'the card is off the screen': card.bottom <= innerHeight + 1 && card.right <= innerWidth + 1,
    'the dock is there too': boxOf('tutorialResumeDock').width === 0,
    'the words are cut off': words !== null && words.scrollHeight <= words.clientHeight + 1,
  };
  return Object.entries(checks).flatMap(([flaw, isFine]) => (isFine ? [] : flaw));
}

async function expectRinged(page: Page, target: string): Promise<void> {
  // Polled, as ring and card may still be moving when a step opens. A soft failure lets the walk
  // go on, so one run names every target that fails. findFlaws is sent to the page as text and can
  // use nothing from this module.
  await expect
    .configure({ soft: true, timeout: 30_000 })
    .poll(() => page.evaluate(findFlaws, target), target)
    .toEqual([]);
}

test('every step of the seventeen courses rings its target, and nothing lies over it', async ({ page }) => {
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await enterWithNewCard(page);
  await expect(dockOf(page), 'nothing is offered for a page that he has not seen').toBeHidden();
  await openCenter(page);
  // walkCourse starts at the open centre and ends there, so opening it once serves all courses.
  for (const course of TUTORIAL_CATALOG)
    await walkCourse(page, course, async ({ target }) => {
      const status =
        target === ABSENT ? '当前界面暂未加载此控件，可继续阅读下一步。' : '已高亮当前讲解区域。';
      await expect(page.locator('#tutorialTargetStatus')).toHaveText(status);
      // A target in HIDDEN is found by its step but cannot be seen: no ring may be drawn, and a
      // note must be shown instead. For the absent one the status alone says it.
      if (target === ABSENT || HIDDEN.includes(target))
        await expect(page.locator('#tutorialRing'), target).toBeHidden();
      else await expectRinged(page, target);
      if (HIDDEN.includes(target)) await expect(page.locator('#tutorialTargetNote')).toBeVisible();
    });
  await expect(page.getByText('已完成 · 重播')).toHaveCount(17);
});

test('during a night, its course rings the clock, the squad and the line', async ({ page }) => {
  await startNight(page);
  await page.evaluate("VeskTutorialSystem.startCourse('velin')");
  // These three are in HIDDEN, so the walk above could only check that they get no ring. Each
  // click comes before its check, which makes them the second, third and fourth steps.
  for (const target of ['.velin-hud', '.velin-party-panel', '#velinEventTreeViewport']) {
    await page.locator('#tutorialNextBtn').click();
    await expectRinged(page, target);
  }
});

test('beside its course, a laptop has room for a night’s stop, a boss’s name and what stands below the hand', async ({
  page,
  isMobile,
}) => {
  test.skip(isMobile);
  await page.setViewportSize({ width: 1366, height: 640 });
  await openNightAt(page, 'abrevoth_station');
  await page.evaluate("VeskTutorialSystem.startCourse('velin')");
  // Counts the different tops among the boxes of the text: tops of 12, 12 and 30 make two rows. It
  // looks only once, so the element must already show its final words.
  const countRows = (part: Locator) =>
    part.evaluate((each) => {
      const words = document.createRange();
      words.selectNodeContents(each);
      return new Set([...words.getClientRects()].map(({ top }) => top)).size;
    });
  expect(await countRows(currentStop(page).locator('.label'))).toBe(1);

  await takeStop(page);
  await expect(page.locator('.duel-side h2').first()).toContainText('阿布雷');
  expect(await countRows(page.locator('.duel-side h2').first())).toBe(1);
  const tray = await page.locator('[data-duel-hand-clear]').boundingBox();
  const column = await page.locator('.boss-column').boundingBox();
  // The right edge of what stands below the hand must lie left of the boss's column. With tray or
  // column missing, the NaN or the 0 makes the comparison fail rather than pass.
  expect((tray?.x ?? Number.NaN) + (tray?.width ?? 0)).toBeLessThan(column?.x ?? 0);
});

test('during a duel, its course rings the fighters and the hand', async ({ page }) => {
  await startDuel(page);
  await page.evaluate("VeskTutorialSystem.startCourse('solo-battle')");
  // Passes over the second step; the loop then clicks again before each check and so looks at the
  // third and the fourth.
  await page.locator('#tutorialNextBtn').click();
  for (const target of ['#duelSides', '.duel-hands']) {
    await page.locator('#tutorialNextBtn').click();
    await expectRinged(page, target);
  }
});

test('in a room’s battle, the last step of its course rings what locks the turn', async ({
  page: host,
  newcomer,
}) => {
  const guest = await newcomer();
  await enterWithNewCard(host);
  await turnToOnlinePage(host);
  const invitation = await createRoom(host);
  await comeIn(guest, invitation);
  await lockCharacters(host, guest);
  await waitForBattle(host);
  await host.evaluate("VeskTutorialSystem.startCourse('online')");
  // Three clicks lead from the first step to the fourth.
  for (let step = 1; step < 4; step += 1) await host.locator('#tutorialNextBtn').click();
  await expectRinged(host, '.duel-turn-edge');
});

test('the keyboard alone leads from the gate to the end of the first course', async ({ page }) => {
  const press = async (...keys: string[]): Promise<void> => {
    for (const key of keys) await page.keyboard.press(key);
  };
  await page.goto('./');
  await press('Tab', 'Enter');
  await page.waitForFunction('globalThis.VeskLoginCard?.version');
  await press('Tab', 'Tab', 'Tab');
  // Focus is checked before Enter is pressed, so that a changed tab order fails here and not at
  // some later place.
  await expect(page.getByRole('button', { name: /新手教学/ })).toBeFocused();
  await press('Enter');

  const counter = page.locator('#tutorialStepCounter');
  await expect(page.getByRole('button', { name: '下一步' })).toBeFocused();
  // On to the second step, back to the control before, and by it to the first step again.
  await press('Enter', 'Shift+Tab', 'Enter');
  await expect(counter).toHaveText('1/4');
  // Two more steps lead to the third, which works only if going back has returned the focus to the
  // button for the next step. Escape folds the course into the dock, and Enter there resumes it at
  // the same step.
  await press('Enter', 'Enter', 'Escape');
  await expect(page.getByRole('button', { name: '继续「首次游玩」教学' })).toBeFocused();
  await press('Enter');
  await expect(counter).toHaveText('3/4');
  await press('Enter');
  await expect(page.getByRole('button', { name: '完成课程' })).toBeFocused();
  await press('Enter');

  await expect(page.getByRole('button', { name: /^首次游玩 已完成 · 重播/ })).toBeVisible();
  // Shift+Tab and Tab cancel out, so Enter falls on the control that had the focus when the course
  // ended: the one that closes the centre.
  await press('Shift+Tab');
  await expect(page.locator('[data-tutorial-course="changelog"]')).toBeFocused();
  await press('Tab', 'Enter');
  await expect(page.locator('#tutorialCenterDialog')).toBeHidden();
  await expect(page.locator('#drawBtn')).toBeVisible();
  await expect(dockOf(page)).toBeHidden();
});

test('an offer waits for the notice, comes once, covers nothing, and stays away for a day when put off', async ({
  page,
}) => {
  const dock = dockOf(page);
  // The click is dispatched, so it reaches the tab even under an open notice. The pause gives an
  // offer time to appear; without it, a check that the dock is hidden could pass too early.
  const visit = async (tab: string): Promise<void> => {
    await page.locator('[data-vesk-tutorial-system="ready"]').waitFor();
    await page.locator(`.tab[data-tab="${tab}"]`).dispatchEvent('click');
    await page.waitForTimeout(700);
  };
  const comeBack = async (hoursLater: number): Promise<void> => {
    // The hours count from the real present, not from the visit before, so they do not add up.
    // Only the date is held; timers run on, and an offer that waits for one can still come.
    await page.clock.setFixedTime(Date.now() + hoursLater * 3_600_000);
    await page.reload();
  };
  await openWheel(page);
  await page.waitForFunction('VeskLoginCard.isRuntimeReady()');
  await expect(dock).toBeHidden();

  await page.locator('#v224UpdateModal').evaluate((notice) => notice.removeAttribute('hidden'));
  await visit('run');
  await expect(dock).toBeHidden();
  await page.getByRole('button', { name: '知道了' }).click();
  await expect(dock).toHaveText('开始「转盘」教学');
  // A trial click presses nothing but fails if something else would receive it at that spot, such
  // as the dock.
  for (const control of ['#drawBtn', '.tab[data-tab="results"]'])
    await page.locator(control).click({ trial: true, position: { x: 30, y: 50 } });
  const [edge, offer] = [await page.locator('#drawBtn').boundingBox(), await dock.boundingBox()];
  expect(offer?.y).toBeGreaterThanOrEqual((edge?.y ?? Number.NaN) + (edge?.height ?? 0));

  // The offer was neither taken nor put off, yet having been shown once is enough: it does not
  // return on this page. The results page still has its own.
  await comeBack(0);
  await visit('run');
  await expect(dock).toBeHidden();
  await visit('results');
  await dock.click();
  await page.getByRole('button', { name: '稍后提醒' }).click();
  // With the offer put off just before, 23.9 hours fall six minutes short of a day and 24.1 go six
  // minutes beyond it. The few seconds that the test itself takes cannot blur this.
  await comeBack(23.9);
  await visit('results');
  await expect(dock).toBeHidden();
  await comeBack(24.1);
  await visit('results');
  await expect(dock).toHaveText('开始「结果与导出」教学');
});

test('a guest gets the help in place of the course on online play, and the back button finds the centre', async ({
  page,
}) => {
  const help = page.locator('#onlineHelpDialog');
  await openWheel(page);
  await turnToOnlinePage(page);
  await expect(help).toBeHidden();
  await page.locator('#onlineHelpBtn').click();
  await page.getByRole('button', { name: '明白，开始联机' }).click();

  await openBattlePage(page, '对战首页');
  await openCenter(page);
  await expect(page.getByRole('button', { name: /^联机模式 使用登录卡登录后可用/ })).toBeDisabled();
  // Calls what the phone's back button would set off. The centre must close and hand the focus
  // back to the button that opened it.
  await page.evaluate('VeskAppShell.handleMobileBack()');
  await expect(page.locator('#tutorialCenterDialog')).toBeHidden();
  await expect(page.locator('#tutorialCenterBtn')).toBeFocused();
  await openCenter(page);
  await takeCourse(page, 'solo-battle');
  // With a course open, the same call does not end it but folds it into the dock, as Escape does.
  await page.evaluate('VeskAppShell.handleMobileBack()');
  await expect(dockOf(page)).toHaveText('继续「单人对战」教学');
});
