// The three panels of the tower. `npm run shots -- -g tower` takes only these.
import type { Page } from '@playwright/test';
import { discardOverflow } from '../../tests/page/battle-player.ts';
import { startEncounter } from '../../tests/page/night-player.ts';
import { test } from '../../tests/page/page-test.ts';
import { answerAtTower, pickAtTower } from '../../tests/page/tower-player.ts';
import { takePicture } from './picture.ts';

/**
 * Two encounters are played until their panels change, with a picture before and after. `shoot`
 * first gives up surplus cards, so a picture may change the hand as well as show it, and then
 * waits 900 ms. The tactics are named by their labels and depend on the turns before.
 */
async function shoot(page: Page, name: string): Promise<void> {
  await discardOverflow(page);
  await page.waitForTimeout(900);
  await takePicture(page, `tower-${name}`);
}

test('tower: the seance', async ({ page }) => {
  await startEncounter(page, 'tail_granny_gorvash');
  await shoot(page, 'ritual');
  // One after another, since each answer needs the turn that the last one has brought.
  for (const tactic of ['逼退护卫', '守住要害', '逼退护卫']) await answerAtTower(page, tactic);
  await shoot(page, 'hunt');
});

test('tower: the nails', async ({ page }) => {
  await startEncounter(page, 'klothwin');
  await shoot(page, 'hidden');
  // The same clue is compared in two turns before the pair is picked.
  for (let clue = 0; clue < 2; clue += 1) await answerAtTower(page, '比对承伤');
  await pickAtTower(page, '蛤蟆牵制', '咒力爆发打击');
  await shoot(page, 'paired');
});
