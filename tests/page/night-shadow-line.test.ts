/*
 * Fights its battles through a local `answerInSight`, which takes answer labels alone and checks
 * before each one that the intent, the last answer and the edge are in view. The first test goes
 * through three battles, leaving the page between the first two; the second holds out against one
 * pursuer and checks that his name is not shown.
 */
import { expect, type Page } from '@playwright/test';
import { discardOverflow, edgeOf } from './battle-player.ts';
import { answerUnhurt } from './boss-player.ts';
import { answerAll, currentStop, goToNight, sheetOf, startEncounter, takeStop } from './night-player.ts';
import { test } from './page-test.ts';

async function answerInSight(page: Page, ...labels: string[]): Promise<void> {
  for (const label of labels) {
    await discardOverflow(page);
    for (const control of [
      page.locator('.boss-intent h3'),
      page.locator('.boss-counter').last(),
      edgeOf(page),
    ])
      await expect(control).toBeInViewport({ ratio: 0.9 });
    await answerUnhurt(page, label);
  }
}

test('the three battles in the sea are fought by their buttons, with a reload between two of them', async ({
  page,
}) => {
  const allies = page.getByRole('list', { name: '领域内队友状态' }).getByRole('listitem');
  await startEncounter(page, 'pholbri_rotation');
  await expect(page.locator('#duelSides .duel-side').first()).toHaveClass(/cut-sea/);
  await answerInSight(page, '补上防线', '守住站位', '守住站位');
  await expect(sheetOf(page)).toContainText('海域压力为 1/5');

  await page.reload();
  await goToNight(page);
  await takeStop(page);
  // A list of patterns also fixes the number and order of the allies, so exactly three are present
  // here. The `s` flag lets `.` run over line breaks between a name and its state.
  await expect(allies).toHaveText([/芬斯卓.*尚可/s, /温莉丝.*负伤/s, /赫米斯.*尚可/s]);
  await answerInSight(page, '护住负伤者', '拉回队形', '牵住弗尔布');
  // Exactly one dialog stands between the second battle and the third, and a fourth ally has
  // joined after it.
  expect(await answerAll(page)).toEqual(['达弗雷伊斯介入']);
  await expect(allies).toHaveCount(4);
  await answerInSight(page, '守在达弗雷伊斯身前', '逼停弗尔布', '分担领域压力');
  expect(await answerAll(page)).toContain('活路之外，有人闯了进来');
  await expect(currentStop(page)).toBeVisible();
});

test('the pursuer is outlasted by the buttons, and never named', async ({ page }) => {
  await startEncounter(page, 'ysquell_gorvash');
  const name = page.locator('#duelSides h2').first();
  // A difference of 0 means that the name fits its box and is not cut off at the side.
  expect(await name.evaluate((sign) => sign.scrollWidth - sign.clientWidth)).toBe(0);
  await answerInSight(page, '切出直线', '抢在残影前动身', '放出莫蒂拉断线', '转入窄路');
  // Checked before the last answer, while the battle is still on the page.
  await expect(page.locator('#duelBattle')).not.toContainText('戈瓦什');
  await answerInSight(page, '只看落点');
  expect(await answerAll(page)).toContain('你读懂了三次追身');
  await expect(currentStop(page)).toContainText('23');
});
