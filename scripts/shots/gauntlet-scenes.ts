// The gauntlet from its line-up to its leaderboard. `npm run shots -- -g gauntlet` takes only these.
import { discardOverflow, playRound } from '../../tests/page/battle-player.ts';
import { fellBoss, openGauntlet, startGauntlet } from '../../tests/page/gauntlet-player.ts';
import { test } from '../../tests/page/page-test.ts';
import { takePicture } from './picture.ts';

// One player is taken through a gauntlet from set-up to leaderboard on a single page, and `shoot`
// waits 700 ms before each picture so that the screen can settle. Every step starts from the
// screen the step before it left, so none can be moved or dropped alone. The second `fellBoss`
// leads to the form for the score, and handing that in comes before the board.
test('gauntlet', async ({ page }) => {
  const shoot = async (name: string): Promise<void> => {
    await page.waitForTimeout(700);
    await takePicture(page, `gauntlet-${name}`);
  };
  await openGauntlet(page);
  await shoot('set-up');
  await page.getByRole('tab', { name: '对战首页' }).click();
  await shoot('home');
  await page.locator('[data-vesk-battle-open="karvelt"]').click();
  await startGauntlet(page, 'raid');
  await playRound(page);
  await fellBoss(page);
  await discardOverflow(page);
  await shoot('telegraph');
  await fellBoss(page);
  // The label allows 48 characters and this message has 9.
  await page.getByLabel('通关留言（最多 48 字）').fill('末班车之前赶回来了');
  await shoot('win');
  await page.getByRole('button', { name: '提交成绩' }).click();
  await page.locator('.duel-last-edge button').click();
  await page.getByText('卡维特排行榜').click();
  // Scrolls even when the list is already in view, so that it stands in the middle of the picture.
  await page.locator('#karveltLeaderboardList').evaluate((list) => list.scrollIntoView({ block: 'center' }));
  await shoot('board');
});
