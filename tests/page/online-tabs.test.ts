// A room without a server: two tabs of one browser share it through their storage, and each plays out every turn.
import { BACKEND_MODE_STORAGE_KEY } from '../../client/platform/storage-keys.ts';
import { readBattle } from './battle-player.ts';
import { expect, watchPage } from './page-test.ts';
import {
  createRoom,
  lockCharacters,
  lockTurn,
  openOnline,
  readOutcome,
  test,
  waitForBattle,
} from './room-player.ts';

test.skip(({ isMobile }) => isMobile, 'A room is the same on every screen.');

test('two tabs on the local backend play ten turns and agree', async ({ page: host, context, watch }) => {
  test.setTimeout(300_000);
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

  // Nobody shall fall before the tenth turn.
  for (const tab of [host, guest])
    await readBattle(tab, ({ resourceState: { p1, p2 } }) => {
      for (const fighter of [p1, p2]) Object.assign(fighter, { hp: 50_000, maxHp: 50_000 });
    });

  // The log is left out: each tab calls its own side 我方.
  const read = async (tab: typeof host) => ({ ...(await readOutcome(tab)), log: [] });
  for (let turn = 1; turn <= 10; turn++) {
    // One after the other: two tabs that write at the same moment overwrite each other's lock.
    await lockTurn(host);
    await guest.waitForFunction(
      'Object.values(VeskOnline.getUiState().currentRoom.turnState.locks).includes(true)',
    );
    await lockTurn(guest);
    for (const tab of [host, guest])
      await tab.waitForFunction(`VeskDuelRuntime.getDuelBattle().round === ${turn}`);
    expect(await read(guest)).toEqual({ ...(await read(host)), round: turn });
  }
});
