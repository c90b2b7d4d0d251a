// The fire, and the two battles of a guest. `npm run shots -- -g guests` takes only them.
import type { Page } from '@playwright/test';
import { discardAllBut, playCards, startDeathBattle } from '../../tests/page/guest-player.ts';
import { answerAll, currentStop, openNightAt, sheetOf } from '../../tests/page/night-player.ts';
import { test } from '../../tests/page/page-test.ts';
import { takePicture } from './picture.ts';

/**
 * Two tests play scripted battles by the names of their cards and stop at chosen moments for a
 * picture. `shoot` gives the page 700 ms to settle and puts `guests-` before the name. The cards
 * must be played in the order written, since each call works on the hand and the screen left by
 * the call before.
 */
async function shoot(page: Page, name: string): Promise<void> {
  await page.waitForTimeout(700);
  await takePicture(page, `guests-${name}`);
}

test('guests: the fire and the challenge', async ({ page }) => {
  await openNightAt(page, 'burrask_flashover');
  await currentStop(page).click();
  await shoot(page, 'fire');
  await answerAll(page);
  await currentStop(page).click();
  await answerAll(page);
  await playCards(page, '火山热积', '熔岩地表');
  await shoot(page, 'meteor');
  await playCards(page, '极之番陨', '火砾虫', '火山热积');
  await shoot(page, 'embers');
});

test('guests: the exorcism', async ({ page }) => {
  await startDeathBattle(page);
  await playCards(page, '解', '捌');
  // The card named here is kept through both discards, because the last play of the test needs it.
  await discardAllBut(page, '灶·开');
  await shoot(page, 'wheel');
  await playCards(page, '领域展开', '体术打击');
  await discardAllBut(page, '灶·开');
  await shoot(page, 'finish');
  await playCards(page, '灶·开');
  // Playing the card brings up the sheet after a while, so the test waits for it before answering.
  await sheetOf(page).waitFor();
  await answerAll(page, /调伏仪式解除/);
  await shoot(page, 'lifted');
});
