// On a real host the game server chooses the CPU's cards.
import { playRound, readBattle } from './battle-player.ts';
import { startDuel } from './duel-player.ts';
import { expect, test } from './page-test.ts';

/** The page takes this address for a host with a planner. What it asks there, the tests' own server answers. */
const HOST = 'http://localhost:8787/';

test('the opponent plays what the game server chose', async ({ page, baseURL }) => {
  await page.route(`${HOST}**`, async (route) => {
    const url = route
      .request()
      .url()
      .replace(HOST, baseURL ?? '');
    await route.fulfill({ response: await route.fetch({ url }) });
  });
  await page.addInitScript(() => {
    localStorage['vesk-duel-cpu-compute-mode-v1'] = 'auto';
  });
  await startDuel(page, { address: HOST, difficulty: 'hard' });
  for (let turn = 0; turn < 2; turn += 1) {
    const asked = page.waitForResponse(`${HOST}api/duel-cpu-plan`);
    await playRound(page);
    const { actionIds } = await (await asked).json();
    const { log, played } = await readBattle(page, ({ cpuPlannerLog, cpuActions }) => ({
      log: cpuPlannerLog,
      played: cpuActions.map(({ id }) => id),
    }));
    expect(log).toMatchObject({ source: 'cloud', actionIds, finalSelectedCount: 3 });
    expect(actionIds).toEqual(expect.arrayContaining(played));
  }
});
