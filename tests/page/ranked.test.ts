// Ranked matches on our own server, from the queue to the board. Each test has a queue of its own.
import type { Page } from '@playwright/test';
import { click } from './battle-player.ts';
import { test } from './own-server.ts';
import { expect } from './page-test.ts';
import { acceptMatch, openPoints, queueUp, turnToPointsPage } from './ranked-player.ts';
import { playTurn, readOutcome, waitForBattle } from './room-player.ts';

test.skip(({ isMobile }) => isMobile, 'A match is the same on every screen.');
// Long enough that the two people are matched with each other. The last group of this file
// shortens it to get the other opponent.
test.use({ serverSettings: { RANKED_HUMAN_WAIT_MS: '600000' } });

const FIGHTER = 'tahlix_brenvoch_velin';
const CRUSHER = 'tahlix_brenvoch_after68';

const opponent = (page: Page) => page.locator('#pointsMatchOpponent');
const ownRow = (page: Page) => page.locator('#pointsTotalLeaderboardList .own');

/** From the battle to the points page, where the queue is open again. */
async function leave(page: Page, banner: string): Promise<void> {
  // The result can be left from the full-screen battle only by way of this button, and the banner
  // is looked at before the room is left.
  await click(page.locator('#duelExitFocusBtn'));
  await expect(page.locator('#rankedBattleStageBanner')).toContainText(banner);
  await page.getByRole('button', { name: '离开房间' }).click();
  // The body must lose this class, or the page would still count as being in a ranked battle when
  // the points page is opened.
  await expect(page.locator('body')).not.toHaveClass(/ranked-battle-mode/);
  await turnToPointsPage(page);
  await expect(page.getByRole('button', { name: '开始智能匹配' })).toBeEnabled();
}

/** From the battle by way of its result, which tells what it was worth. */
async function queueAgain(page: Page): Promise<void> {
  await click(page.locator('#duelExitFocusBtn'));
  // The yellow button is one that is not refused.
  await expect(page.locator('#onlineLeaveRoomBtn')).toHaveCSS('background-color', 'rgb(255, 207, 0)');
  await turnToPointsPage(page);
  // Both changes of points must be shown with their sign, as in +4 on one side and -6 on the
  // other.
  await expect(page.locator('#pointsMatchTimer')).toContainText(/积分：左方 [+-]\d+，右方 [+-]\d+/);
  await page.getByRole('button', { name: '离开房间，回到匹配' }).click();
  await expect(page.getByRole('button', { name: '开始智能匹配' })).toBeEnabled();
}

test('two cards find each other, fight, and stand on the board with their points', async ({
  page,
  newcomer,
}) => {
  const other = await newcomer();
  await Promise.all([openPoints(page, '<i>末班车</i>'), openPoints(other, '盖章的人')]);
  // Both cards start from 30 points. The sums further down are counted from here.
  await expect(page.locator('#pointsCurrentScoreValue')).toHaveText('30');
  await queueUp(page, CRUSHER);
  // The order matters only for the reader: the second to queue completes the pair, and his page
  // must then name the first.
  await queueUp(other, FIGHTER);
  await expect(opponent(other)).toHaveText('<i>末班车</i>');
  await Promise.all([acceptMatch(page), acceptMatch(other)]);

  await waitForBattle(page, other);
  await playTurn([page, other]);
  // A reload leads back into the battle, where somebody waits.
  await page.reload();
  // Only the page that was reloaded has to find its way back, and it must still know whom it
  // fights.
  await waitForBattle(page);
  await expect(opponent(page)).toHaveText('盖章的人');
  // The length of the fight is not fixed, so turns are played until the battle says that it is
  // resolved. The outcome is read afresh before each turn, because no turn can be locked in a
  // settled battle.
  while (!(await readOutcome(page)).resolved) await playTurn([page, other]);
  await expect.poll(() => readOutcome(other)).toEqual(await readOutcome(page));
  // The two players take the two different ways out at once, so one match covers both.
  await Promise.all([leave(page, '本场比赛已结算'), queueAgain(other)]);
  await expect(opponent(page)).toHaveText('尚未确定');

  // A crushing win brings a third.
  await expect(ownRow(page)).toContainText('34 分1 胜 / 1 战');
  await expect(page.locator('#pointsDailyGainLeaderboardList .own')).toContainText('+4 分');
  // The loser pays 6: 30 - 6 = 24. Gain and loss are not the same size.
  await expect(other.locator('#pointsCurrentScoreValue')).toHaveText('24');
  await expect(other.locator('#pointsTotalLeaderboardList')).toContainText('<i>末班车</i>');

  // A second match between the same two shows that neither card is still tied to the first one.
  await queueUp(page, CRUSHER);
  await queueUp(other, FIGHTER);
  await Promise.all([acceptMatch(page), acceptMatch(other)]);
  await waitForBattle(page, other);
});

test.describe('without another person', () => {
  // Replaces the ten minutes above for this group: after one second without a human the CPU steps
  // in.
  test.use({ serverSettings: { RANKED_HUMAN_WAIT_MS: '1000' } });

  test('who stays alone meets the CPU, and loses a part of the points by leaving', async ({ page }) => {
    await openPoints(page, '排队中');
    await queueUp(page, FIGHTER);
    // The click waits for its button, and so bridges the second until the CPU is found.
    await acceptMatch(page);
    await waitForBattle(page);
    await playTurn([page]);
    await leave(page, '战术人机');
    // Leaving after one turn costs 2 of the 30 points, less than the 6 of the defeat above.
    await expect(page.locator('#pointsCurrentScoreValue')).toHaveText('28');
    // The CPU is an opponent but not a competitor, so its name may not appear on the board.
    await expect(page.locator('#pointsGroupLeaderboardList')).not.toContainText('战术人机');
  });
});
