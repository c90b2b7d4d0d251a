// On a real host the game server chooses the CPU's cards.
import type { Page } from '@playwright/test';
import { nextFrame, playRound, readBattle } from './battle-player.ts';
import { startDuel } from './duel-player.ts';
import { expect, test } from './page-test.ts';

/** The page takes this address for a host with a planner. What it asks there, the tests' own server answers. */
const HOST = 'http://localhost:8787/';

async function startOnHost(page: Page, baseURL = ''): Promise<void> {
  // HOST ends with a slash that is replaced along with it, so baseURL has to end with one too.
  // HOST + api/duel-cpu-plan then becomes baseURL + api/duel-cpu-plan, while the page still sees
  // an answer from HOST.
  await page.route(`${HOST}**`, async (route) => {
    const url = route.request().url().replace(HOST, baseURL);
    await route.fulfill({ response: await route.fetch({ url }) });
  });
  await page.addInitScript(() => {
    // This assigns, while the script in openDuel fills the key with ??= when it is empty.
    // Whichever of the two runs first, 'auto' is what remains.
    localStorage['vesk-duel-cpu-compute-mode-v1'] = 'auto';
  });
  await startDuel(page, { address: HOST, difficulty: 'hard' });
}

test('the opponent plays what the game server chose', async ({ page, baseURL }) => {
  await startOnHost(page, baseURL);
  for (let turn = 0; turn < 2; turn += 1) {
    // The wait starts before the round, or a quick answer could pass unnoticed.
    const asked = page.waitForResponse(`${HOST}api/duel-cpu-plan`);
    await playRound(page);
    const { actionIds } = await (await asked).json();
    const { log, played } = await readBattle(page, ({ cpuPlannerLog, cpuActions }) => ({
      log: cpuPlannerLog,
      played: cpuActions.map(({ id }) => id),
    }));
    expect(log).toMatchObject({ source: 'cloud', actionIds, finalSelectedCount: 3 });
    // Every card played must be among the chosen ones, but a chosen one may be missing from those
    // played.
    expect(actionIds).toEqual(expect.arrayContaining(played));
  }
});

test('while the opponent plans, the player may read on or leave, and the page stays there', async ({
  page,
  baseURL,
  hasTouch,
}) => {
  test.skip(hasTouch, 'Only a wide screen scrolls the whole battle.');
  await startOnHost(page, baseURL);
  const pages = page.locator('#duelPages');
  const playWhile = async (act: () => Promise<unknown>): Promise<number> => {
    // The route added last is asked first. It holds the request while the player acts, then
    // fallback hands it to the route from startOnHost. After one request it is gone, so the second
    // call adds its own.
    await page.route(
      `${HOST}api/duel-cpu-plan`,
      async (route) => {
        await nextFrame(page);
        await act();
        await route.fallback();
      },
      { times: 1 },
    );
    await playRound(page);
    await nextFrame(page);
    return pages.evaluate(({ scrollTop }) => scrollTop);
  };
  // Scrolled to 200, the page may settle somewhat lower or higher, but a jump back to the top
  // would give 0.
  expect(await playWhile(() => pages.evaluate((all) => all.scrollTo(0, 200)))).toBeGreaterThan(100);
  expect(await playWhile(() => page.keyboard.press('Escape'))).toBe(0);
});
