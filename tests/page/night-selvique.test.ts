/*
 * Fights two encounters through the boss panel, mostly by giving `answerInSight` each turn's
 * intent with the answer to press. The first is played through to the next stop. The second serves
 * twice: once to measure that the hand stays in place when the last card is chosen, and once to
 * carry a half-played battle over a reload.
 */
import { expect } from '@playwright/test';
import { answerInSight, counterOf } from './boss-player.ts';
import { answerAll, currentStop, goToNight, startEncounter, takeStop } from './night-player.ts';
import { test } from './page-test.ts';

test('芬斯卓 holds the corridor by the buttons of the panel', async ({ page }) => {
  await startEncounter(page, 'fenstrow_selvique_last_stand');
  await answerInSight(page, [
    ['改造人群遮住了走廊', '清开走廊'],
    ['变形的肢体从侧面逼近', '守住视野'],
    ['塞维克绕进了视野死角', '转身截步'],
    ['伸长的手臂越过了前排', '截断伸手'],
    ['塞维克已经来到芬斯卓面前', '站稳再击'],
  ]);
  expect(await answerAll(page)).toContain('走廊尽头，脚步将至');
  await expect(currentStop(page)).toContainText('托付');
});

test('the last card chosen moves nothing on a laptop', async ({ page, isMobile }) => {
  test.skip(isMobile);
  await page.setViewportSize({ width: 1366, height: 640 });
  await startEncounter(page, 'selvique_pursuit');
  const hand = page.locator('.duel-hands');
  const before = await hand.boundingBox();
  // Playwright's own click would scroll the page while the cards still come to rest.
  await counterOf(page, '分开路线').dispatchEvent('click');
  for (const name of ['体术打击', '连续打击'])
    await page.getByRole('button', { name }).first().dispatchEvent('click');
  // This text shows that the page has taken in the choices, so the measurement below is of the
  // redrawn hand. The comparison is exact, in position and in size.
  await expect(counterOf(page, '盯住本体')).toContainText('选择数已达上限');
  expect(await hand.boundingBox()).toEqual(before);
});

test('the finale goes on at its turn after a reload', async ({ page }) => {
  await startEncounter(page, 'selvique_pursuit');
  await answerInSight(page, [
    ['塞维克把一般人推入交战路线', '分开路线'],
    ['变形的身体遮住了本体突进', '盯住本体'],
    ['塞维克趁布伦沃动摇继续逼近', '重新站起'],
  ]);
  await page.reload();
  await goToNight(page);
  await takeStop(page);
  // The progress made by the three answers before the reload has been kept: the meter stands at 3
  // of 4 and the next intent is the fourth.
  await expect(page.getByRole('img', { name: '有效判断 3 / 4' })).toBeVisible();
  await answerInSight(page, [
    ['格维林制造了位置空隙', '跟上空隙'],
    ['多重魂与拨体从四周压来', '击碎薄弱一侧'],
    ['塞维克以最后的形态压上', '等格维林出手'],
  ]);
  expect(await answerAll(page)).toContain('在最后一记欧兰契之后');
});
