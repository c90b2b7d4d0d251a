// The night from its poster to its endings. `npm run shots -- -g night` takes only these.
import type { Page } from '@playwright/test';
import {
  answerAll,
  currentStop,
  isInBattle,
  openNight,
  openNightAt,
  sheetOf,
  startNight,
  takeStop,
  winBattle,
} from '../../tests/page/night-player.ts';
import { test } from '../../tests/page/page-test.ts';
import { takePicture } from './picture.ts';

/**
 * Scripted nights are played here up to the screens worth a picture, each test with a page of its
 * own. Some begin at the start, while others open the night at a named stop and save themselves
 * the way there. `shoot` waits 500 ms unless told otherwise, which the opening needs because its
 * stages move at their own pace. Sheets have to be answered before the map can be used again, so
 * `answerAll` stands between most of the steps.
 */
async function shoot(page: Page, name: string, afterMs = 500): Promise<void> {
  await page.waitForTimeout(afterMs);
  await takePicture(page, `night-${name}`);
}

test('night: the opening', async ({ page }) => {
  await openNight(page, { characters: ['夜班店员', '检票员', '末班车司机'] });
  await shoot(page, 'member');
  await page.keyboard.press('Escape');
  await shoot(page, 'start');
  await page.locator('#velinEnterBtn').click();
  await page.locator('[data-velin-member]').first().click();
  // The stages are listed in the order in which they play, since each is waited for in turn. The
  // number is the time from the start of a stage to its picture, so `collapse` is taken 1500 ms
  // after its class appears.
  for (const [stage, afterMs] of Object.entries({ text: 800, veil: 650, collapse: 1500, map: 1700 })) {
    // The string is run in the browser, where an element with an id can be reached as a global of
    // that name.
    await page.waitForFunction(`velinCinematic.matches('.stage-${stage}')`);
    await shoot(page, `opening-${stage}`, afterMs);
  }
  await page.locator('#velinFirstStarNode').click();
  await shoot(page, 'opening-white', 1000);
  await page.locator('#velinCinematic').waitFor({ state: 'hidden' });
  await shoot(page, 'first-stop');
});

test('night: the ride', async ({ page }) => {
  await openNightAt(page, 'ketrow_sealed');
  await currentStop(page).click();
  await shoot(page, 'story');
  await answerAll(page, /分头行动/);
  await shoot(page, 'fork');
  await answerAll(page, /选择推进路线/);
  await shoot(page, 'lanes');
  await answerAll(page);
  for (let stops = 0; stops < 3; stops += 1) {
    await takeStop(page);
    // Not each stop leads to a battle, so the test looks before it tries to win one.
    if (await isInBattle(page)) await winBattle(page);
    await answerAll(page);
  }
  await shoot(page, 'tree');
  const partyTab = page.getByRole('tab', { name: '队伍状态' });
  // `isVisible` answers at once and doesn't wait. Where the layout shows no such tab, the step is
  // passed over and the picture is taken of the screen as it is.
  if (await partyTab.isVisible()) await partyTab.click();
  await shoot(page, 'party');
  await page.locator('#velinAbandonBtn').click();
  await shoot(page, 'give-up');
  await answerAll(page, /中止/);
  await sheetOf(page).locator('.sky').waitFor();
  await shoot(page, 'ending-failed');
  await answerAll(page);
  // Waits for a row that isn't the placeholder, so the boards are pictured with an entry in them.
  await page.locator('#velinBestLeaderboard li:not(.empty)').first().scrollIntoViewIfNeeded();
  await shoot(page, 'boards');
});

test('night: before a boss', async ({ page }) => {
  await openNightAt(page, 'manager_hunter');
  await currentStop(page).click();
  // The pattern fits a text in which 选择 doesn't occur, because the lookahead refuses it at any
  // place of the line.
  await answerAll(page, /^(?!.*选择)/);
  await shoot(page, 'briefing');
  await answerAll(page, /战前强化/);
  await shoot(page, 'buff');
});

test('night: a boon', async ({ page }) => {
  await openNightAt(page, 'support_corridor');
  await takeStop(page);
  await winBattle(page);
  await shoot(page, 'boon');
});

test('night: the change of lanes', async ({ page }) => {
  await startNight(page);
  // How many stops it takes isn't fixed: the night goes on until the button shows. If it never
  // did, only the time limit of the test would end the loop.
  while (!(await page.locator('#velinRouteShiftBtn').isVisible())) await takeStop(page);
  await page.locator('#velinRouteShiftBtn').click();
  await shoot(page, 'shift');
});

// One test is made for each pair of ending and stop, and the ending gives both the test and its
// picture their name.
for (const [ending, stop] of [
  ['closed', 'outside_ending'],
  ['changed', 'tahlix_ending'],
] as const)
  test(`night: the ${ending} ending`, async ({ page }) => {
    await openNightAt(page, stop, (run) => {
      // Only the `changed` ending needs this entry in the run; for `closed` the run is left as it
      // was. The key is the same as the id inside `REWRITE`.
      if (ending === 'changed') run.historyRewrite.rewrites.tahlix_remained_conscious = REWRITE;
    });
    await currentStop(page).click();
    await answerAll(page, /结算/);
    await sheetOf(page).locator('.sky').waitFor();
    await shoot(page, `ending-${ending}`);
  });

/**
 * Declared below the loop that uses it, which works because `test` only registers its function
 * there. The function runs after the whole module has been loaded.
 */
const REWRITE = {
  id: 'tahlix_remained_conscious',
  label: '',
  effect: '',
  nodeId: '',
  encounterId: '',
  routeId: '',
  at: '',
  evidence: {},
};
