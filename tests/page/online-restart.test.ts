// The server keeps its rooms in memory, so a restart ends them.
import { click } from './battle-player.ts';
import { openBattlePage } from './duel-player.ts';
import { test } from './own-server.ts';
import { expect } from './page-test.ts';
import {
  comeIn,
  createRoom,
  lockCharacters,
  openOnline,
  playTurn,
  turnToOnlinePage,
  waitForBattle,
} from './room-player.ts';

test.skip(({ isMobile }) => isMobile, 'A room is the same on every screen.');

test('a restart of the server ends the battle in plain words, and the next one can begin', async ({
  page: host,
  newcomer,
  server,
  watch,
}) => {
  // Requests fail while the server is down, and after the restart it answers 404 for a room it no
  // longer knows.
  watch.expected.push('net::ERR_', '404');
  const guest = await newcomer();
  // Runs once before the restart and once after it, so the second call shows that nothing left
  // over from the lost room hinders a new one.
  const meet = async (invitation: string) => {
    await comeIn(guest, invitation);
    await lockCharacters(host, guest);
    await waitForBattle(host, guest);
    await playTurn([host, guest]);
  };
  await openOnline(host);
  await meet(await createRoom(host));

  await server.stop();
  await expect(host.getByText('暂时连不上联机服务器')).toBeInViewport();

  // The address stays the same, so the open pages reach the new server by themselves, without a
  // reload.
  await server.start();
  for (const page of [host, guest]) {
    await expect(page.locator('#onlineExitNotice')).toHaveText(
      '房间已关闭或不存在，已自动退出并清理对战状态。',
    );
    await expect(page.locator('#onlineExitNotice')).toBeInViewport();
    await expect(page.locator('.duel-battle-stage')).toHaveCount(0);
    // The remembered room has to go as well, not just the battle on the screen.
    expect(await page.evaluate("localStorage.getItem('vesk-online-battle-active-room-v1')")).toBeNull();
  }
  await turnToOnlinePage(host);
  await meet(await createRoom(host));

  // Whoever has had enough of waiting for the server gets out, and can play alone.
  await server.stop();
  await click(host.locator('#duelExitFocusBtn'));
  await host.getByRole('button', { name: '离开房间' }).click();
  await expect(host.locator('#onlineExitNotice')).toContainText('没能通知服务器');
  await openBattlePage(host, '单人对战');
  await expect(host.locator('#duelStartBtn')).toBeEnabled();
});
