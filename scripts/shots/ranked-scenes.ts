// The points page from the choice of a fighter to the battle. `npm run shots -- -g ranked` takes only these.
import { click } from '../../tests/page/battle-player.ts';
import { test } from '../../tests/page/own-server.ts';
import { acceptMatch, openPoints, queueUp } from '../../tests/page/ranked-player.ts';
import { waitForBattle } from '../../tests/page/room-player.ts';
import { takePicture } from './picture.ts';

// Two players on two pages meet in the ranked queue, and the pictures are taken from the first
// one's side. The second page, made by `newcomer`, exists to be the opponent. The order of
// queueing and accepting decides which screen the first player sees, so each picture sits between
// two such moves.
test('ranked', async ({ page, newcomer }) => {
  const shoot = async (name: string, afterMs = 700): Promise<void> => {
    await page.waitForTimeout(afterMs);
    await takePicture(page, `ranked-${name}`);
  };
  const other = await newcomer();
  await Promise.all([openPoints(page, '收银台前的人'), openPoints(other, '盖章的人')]);
  await shoot('choice');
  await page.getByRole('button', { name: '查看已发布房间' }).click();
  await page.locator('.event-centre summary').click();
  await page.getByRole('button', { name: '前往转盘构筑' }).scrollIntoViewIfNeeded();
  await shoot('season');
  await page.locator('#pointsMatchStageLabel').scrollIntoViewIfNeeded();
  await queueUp(page, 'tahlix_brenvoch_velin');
  // The other player hasn't queued yet, so no match can end the waiting before its picture.
  await shoot('queue');
  await queueUp(other, 'ysquell_dalvreth_velin');
  // The opponent accepts first, and the match then waits for `page`, which leaves time for the
  // picture.
  await acceptMatch(other);
  await page.getByRole('button', { name: '接受对战' }).waitFor();
  await shoot('found', 1200);
  await acceptMatch(page);
  // Only 200 ms, since the page goes on to the battle without another click.
  await shoot('versus', 200);
  await waitForBattle(page);
  await click(page.locator('#duelExitFocusBtn'));
  await page.locator('#rankedBattleStageBanner').scrollIntoViewIfNeeded();
  await shoot('room');
});
