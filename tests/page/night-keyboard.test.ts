// A night without a pointer: after every press the focus is somewhere, and in sight.
import type { Page } from '@playwright/test';
import { byKeyboard, discardOverflow, edgeOf } from './battle-player.ts';
import { counterOf, undoWounds } from './boss-player.ts';
import { currentStop, openNightAt, sheetOf } from './night-player.ts';
import { expect, test } from './page-test.ts';
import { expectSoundScreen } from './screen-check.ts';

const ANSWERS = ['贴墙切线', '抢进内圈', '击开供水点', '顺势引入水中', '压低重心', '守住下盘再还击'];

test('a stop, its dialogs and its boss are played by keyboard alone', async ({ page, hasTouch }) => {
  test.skip(hasTouch);
  await openNightAt(page, 'abrevoth_station');
  await byKeyboard(currentStop(page));
  await expectSoundScreen(page, 'briefing');
  await answerByKeyboard(page);
  await expectSoundScreen(page, 'boss');

  // The index counts from 0 and the badge from 1, so after the answer at index 0 the badge must
  // read 2, and after index 4 it must read 6. The last answer ends the battle, so a dialog is
  // awaited instead.
  for (const [round, answer] of ANSWERS.entries()) {
    await undoWounds(page);
    await discardOverflow(page, byKeyboard);
    await byKeyboard(counterOf(page, answer));
    await byKeyboard(edgeOf(page));
    if (answer === ANSWERS.at(-1)) await sheetOf(page).waitFor();
    else await expect(page.locator('.duel-round-badge')).toContainText(`第 ${round + 2} 回合`);
  }
  await answerByKeyboard(page);
  await expect(currentStop(page)).toContainText('手指与接管');
  await expect(currentStop(page)).toBeFocused();
  await expectSoundScreen(page, 'line');
});

/**
 * Presses the first enabled answer until the sheet is gone, without the preference for yellow that
 * `answerAll` has. `isVisible` does not wait, so the sheet must be open before the call, or
 * nothing is answered.
 */
async function answerByKeyboard(page: Page): Promise<void> {
  while (await sheetOf(page).isVisible())
    await byKeyboard(sheetOf(page).locator('[data-velin-answer]:enabled').first());
}
