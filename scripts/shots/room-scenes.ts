// A room from its making to its battle. `npm run shots -- -g room` takes only these.
import type { Page } from '@playwright/test';
import { click } from '../../tests/page/battle-player.ts';
import { test } from '../../tests/page/own-server.ts';
import {
  comeIn,
  createRoom,
  lockCharacters,
  openOnline,
  playTurn,
  turnToOnlinePage,
  waitForBattle,
} from '../../tests/page/room-player.ts';
import { takePicture } from './picture.ts';

// A host, a guest and a spectator share one room, each on a page of their own, and `shoot` takes
// the page as an argument because the pictures change sides. The invitation returned by
// `createRoom` is what the others come in with. After the battle the host leaves and makes a
// second room, against a boss, where a new onlooker comes in.
test('room', async ({ page: host, newcomer }) => {
  const shoot = async (page: Page, name: string): Promise<void> => {
    await page.waitForTimeout(700);
    await takePicture(page, `room-${name}`);
  };
  const [guest, spectator] = [await newcomer(), await newcomer()];
  await openOnline(host);
  await shoot(host, 'ways');
  await host.getByRole('button', { name: '联机说明' }).click();
  await shoot(host, 'help');
  await host.locator('#onlineHelpConfirmBtn').click();
  const invitation = await createRoom(host);
  await Promise.all([comeIn(guest, invitation), comeIn(spectator, invitation, '观战')]);
  await lockCharacters(guest);
  // The guest's lock has to reach the host's page first. The host is still free to choose, so the
  // room is pictured before the battle can begin.
  await host.locator('.online-lock.locked').waitFor();
  await shoot(host, 'preparing');
  await shoot(spectator, 'watching');
  await lockCharacters(host);
  // All three pages must have reached the battle before a turn is played across them.
  await waitForBattle(host, guest, spectator);
  await playTurn([host, guest], [spectator]);
  await shoot(guest, 'battle');
  await shoot(spectator, 'watching-battle');
  await click(host.locator('#onlineLeaveRoomBtn'));
  await shoot(host, 'home');
  await turnToOnlinePage(host);
  const toTheBoss = await createRoom(host, 'karvelt');
  await host.getByRole('button', { name: '卡维特空位加入人机' }).click();
  await shoot(host, 'boss');
  const onlooker = await newcomer();
  await comeIn(onlooker, toTheBoss, '观战');
  // Setting `open` unfolds the panel whether it was closed or not, where a click would close an
  // open one.
  await onlooker.locator('#onlineSpecialSpectatorPanel').evaluate((fold: HTMLDetailsElement) => {
    fold.open = true;
    fold.scrollIntoView();
  });
  await shoot(onlooker, 'seat-board');
});
