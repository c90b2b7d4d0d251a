// A room without a server: two tabs of one browser share it through their storage, and each plays out every turn.
import type { Page } from '@playwright/test';
import { BACKEND_MODE_STORAGE_KEY } from '../../client/platform/storage-keys.ts';
import { readBattle } from './battle-player.ts';
import { test } from './own-server.ts';
import { expect, watchPage } from './page-test.ts';
import {
  createRoom,
  lockCharacters,
  lockTurn,
  openOnline,
  readOutcome,
  waitForBattle,
} from './room-player.ts';

test.use({ hasRunningClock: true }); // both tabs wait for the same millisecond
test.skip(({ isMobile }) => isMobile, 'A room is the same on every screen.');

test('two tabs on the local backend play ten turns and agree', async ({ page: host, watch }) => {
  const guest = await seatSecondTab(host, watch);

  // Nobody shall fall before the tenth turn.
  for (const tab of [host, guest])
    await readBattle(tab, ({ resourceState: { p1, p2 } }) => {
      for (const fighter of [p1, p2]) Object.assign(fighter, { hp: 50_000, maxHp: 50_000 });
    });

  // The log is left out: each tab calls its own side 我方.
  const read = async (tab: typeof host) => ({ ...(await readOutcome(tab)), log: [] });
  for (let turn = 1; turn <= 10; turn++) {
    await Promise.all([lockTurn(host), lockTurn(guest)]);
    for (const tab of [host, guest])
      await tab.waitForFunction(`VeskDuelRuntime.getDuelBattle().round === ${turn}`);
    expect(await read(guest)).toEqual({ ...(await read(host)), round: turn });
  }
});

test('two tabs that lock in the same millisecond lose neither lock', async ({ page, watch }) => {
  const tabs = [page, await seatSecondTab(page, watch)];
  for (let turn = 1; turn <= 5; turn++) {
    const moment = Date.now() + 500;
    const lockThen = `while (Date.now() < ${moment}); VeskOnline.lockSelectedTurnFromBattle().then(() => {})`;
    await Promise.all(tabs.map((tab) => tab.evaluate(lockThen)));
    for (const tab of tabs) await expect.poll(() => readBattle(tab, ({ round }) => round)).toBe(turn);
  }
});

/** Both are in the battle when it answers. */
async function seatSecondTab(host: Page, watch: Parameters<typeof watchPage>[1]): Promise<Page> {
  const context = host.context();
  await context.addInitScript(
    (key) => localStorage.setItem(key, 'local_mock_backend'),
    BACKEND_MODE_STORAGE_KEY,
  );
  const guest = await context.newPage();
  watchPage(guest, watch);
  // Both before the room is made: a tab that is opened later becomes the remembered player.
  await Promise.all([openOnline(host), openOnline(guest)]);
  await guest.getByLabel('房间码或邀请链接').fill(await createRoom(host));
  await guest.getByRole('button', { name: '加入房间' }).click();
  await lockCharacters(host);
  await lockCharacters(guest);
  await waitForBattle(host, guest);
  return guest;
}
