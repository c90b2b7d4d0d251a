/*
 * Plays two battles by naming cards to `playCards`. The first is reached through a dialog at a
 * prepared stop and lasts five rounds without a hit; the second ends a ritual, reloads the page
 * while its closing dialog is still open, and expects the settlement to be within reach.
 */
import { expect } from '@playwright/test';
import { edgeOf } from './battle-player.ts';
import { playCards, startDeathBattle } from './guest-player.ts';
import { answerAll, currentStop, goToNight, openNightAt, sheetOf, takeStop } from './night-player.ts';
import { test } from './page-test.ts';

test('the fire is answered, and then 布拉斯 burns his five rounds', async ({ page }) => {
  await openNightAt(page, 'burrask_flashover');
  await currentStop(page).click();
  await expect(page.getByRole('region', { name: '布拉斯瞬袭事件' })).toContainText('温莉丝：严重烧伤');
  await page.getByRole('button', { name: '先封住坍塌通道' }).click();
  expect(await answerAll(page)).toContain('余焰之后');

  await takeStop(page);
  const panel = page.getByRole('region', { name: '摩沃恩与布拉斯的火焰挑战' });
  // The heading must still read 0 hits before each of the five plays, so none of the first four
  // may land.
  for (const card of ['火山热积', '火山热积', '极之番陨', '火山热积', '火山热积']) {
    for (const part of [panel.getByRole('heading', { name: '实际命中 0' }), edgeOf(page)])
      await expect(part).toBeInViewport({ ratio: 0.9 });
    await playCards(page, card);
  }
  await expect(sheetOf(page)).toContainText('极之番「陨」已释放但未命中；逼近 4 / 4。');
  await answerAll(page);
  await expect(currentStop(page)).not.toContainText('布拉斯');
});

test('摩沃恩 ends the ritual, and a page closed over the telling still gets its ending', async ({ page }) => {
  await startDeathBattle(page);
  await playCards(page, '解', '捌', '领域展开', '解');
  await expect(page.getByRole('heading', { name: '斩击（深度适应）' })).toBeInViewport({ ratio: 1 });
  await playCards(page, '灶·开');
  await sheetOf(page).waitFor();
  // `answerAll` breaks off before it presses anything in the matching dialog, so the reload below
  // comes with the telling unfinished.
  await answerAll(page, /调伏仪式解除/);

  await page.reload();
  await goToNight(page);
  await page.getByRole('button', { name: '进入结算' }).click();
  await expect(page.locator('#velinModalTitle')).toContainText('维林事变结算');
});
