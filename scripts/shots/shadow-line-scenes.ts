// The sea and the hunt that follows it. `npm run shots -- -g 'sea|streets'` takes only them.
import type { Page } from '@playwright/test';
import { discardOverflow } from '../../tests/page/battle-player.ts';
import { answerUnhurt, counterOf } from '../../tests/page/boss-player.ts';
import { answerAll, startEncounter } from '../../tests/page/night-player.ts';
import { test } from '../../tests/page/page-test.ts';
import { takePicture } from './picture.ts';

/**
 * Two boss fights are led by fixed answers to the moments where their panels change. `shoot` adds
 * no prefix, so each name carries its own, `sea-` or `streets-`. The answers belong to one course
 * of the fight and can't be reordered.
 */
async function shoot(page: Page, name: string): Promise<void> {
  await page.waitForTimeout(700);
  await takePicture(page, name);
}

test('sea', async ({ page }) => {
  await startEncounter(page, 'pholbri_rotation');
  await shoot(page, 'sea-caught');
  // An answer that is named twice is given twice, once for each time the boss is met.
  await answerUnhurt(page, '补上防线', '守住站位', '守住站位');
  await shoot(page, 'sea-relief');
  // The sheets stand between two parts of the fight and are cleared before the next answers.
  await answerAll(page);
  await answerUnhurt(page, '拉回队形', '拉回队形', '牵住弗尔布');
  await answerAll(page);
  await counterOf(page, '守在达弗雷伊斯身前').click();
  await shoot(page, 'sea-lifeline');
});

test('streets', async ({ page }) => {
  await startEncounter(page, 'ysquell_gorvash');
  await shoot(page, 'streets-start');
  await answerUnhurt(page, '切出直线', '抢在残影前动身', '放出莫蒂拉断线', '转入窄路');
  await discardOverflow(page);
  await shoot(page, 'streets-landing');
  await answerUnhurt(page, '只看落点');
  await answerAll(page, /他停下了/);
  await shoot(page, 'streets-stop');
});
