// The fight in the station, after which the other bosses' panels are drawn. `npm run shots -- -g station` takes only it.
import { discardOverflow } from '../../tests/page/battle-player.ts';
import { answerBoss, counterOf } from '../../tests/page/boss-player.ts';
import { startEncounter } from '../../tests/page/night-player.ts';
import { test } from '../../tests/page/page-test.ts';
import { takePicture } from './picture.ts';

test('station', async ({ page }) => {
  const shoot = async (name: string): Promise<void> => {
    await page.waitForTimeout(700);
    await takePicture(page, `station-${name}`);
  };
  await startEncounter(page, 'abrevoth_station');
  await shoot('corridor');
  await answerBoss(page, '贴墙切线');
  await answerBoss(page, '抢进内圈');
  await discardOverflow(page);
  await counterOf(page, '击开供水点').click();
  await shoot('water');
  await page.locator('.boss-fold summary').dispatchEvent('click');
  await shoot('orders');
});
