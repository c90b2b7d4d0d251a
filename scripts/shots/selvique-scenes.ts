// The last stand and the finale. `npm run shots -- -g selvique` takes only them.
import { discardOverflow } from '../../tests/page/battle-player.ts';
import { answerBoss, counterOf } from '../../tests/page/boss-player.ts';
import { startEncounter } from '../../tests/page/night-player.ts';
import { test } from '../../tests/page/page-test.ts';
import { takePicture } from './picture.ts';

/**
 * Two boss fights are played by one script, and this table holds what differs: the name, the
 * encounter, four answers and a last one. The answers are given in order, one call after another,
 * as the fight moves on between them. Pictures are taken at the start, after the last choice and
 * with the orders.
 */
const FIGHTS = [
  ['stand', 'fenstrow_selvique_last_stand', ['清开走廊', '守住视野', '转身截步', '截断伸手'], '站稳再击'],
  ['finale', 'selvique_pursuit', ['分开路线', '盯住本体', '重新站起', '跟上空隙'], '击碎薄弱一侧'],
] as const;

for (const [fight, encounterId, answers, lastAnswer] of FIGHTS)
  test(`selvique ${fight}`, async ({ page }) => {
    const shoot = async (name: string): Promise<void> => {
      await page.waitForTimeout(700);
      await takePicture(page, `selvique-${fight}-${name}`);
    };
    await startEncounter(page, encounterId);
    await shoot('first');
    for (const answer of answers) await answerBoss(page, answer);
    await discardOverflow(page);
    // The fifth answer is only clicked and not handed to `answerBoss`, so the picture shows the
    // choice just made.
    await counterOf(page, lastAnswer).click();
    await shoot('fifth');
    // The event is sent straight to the element, so it arrives even where something covers the
    // summary.
    await page.locator('.boss-fold summary').dispatchEvent('click');
    await shoot('orders');
  });
