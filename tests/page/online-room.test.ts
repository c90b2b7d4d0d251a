// Rooms on our own server, with every person in a browser of his own.
import type { Page } from '@playwright/test';
import { click, readBattle } from './battle-player.ts';
import { fellBoss } from './gauntlet-player.ts';
import { test } from './own-server.ts';
import { expect } from './page-test.ts';
import {
  comeIn,
  createRoom,
  lockCharacters,
  lockTurn,
  openOnline,
  playTurn,
  readOutcome,
  turnToOnlinePage,
  waitForBattle,
} from './room-player.ts';

test.skip(({ isMobile }) => isMobile, 'A room is the same on every screen.');

/**
 * Reads the first page once for each of the others and then polls the other until it shows the
 * same. The first page must therefore have finished its turn before the call, or the rest are held
 * against an outcome that is already out of date.
 */
async function expectAgreement(first: Page, ...others: Page[]): Promise<void> {
  for (const other of others) await expect.poll(() => readOutcome(other)).toEqual(await readOutcome(first));
}

test('two people meet by an invite link, see one battle to its end and begin another', async ({
  page: host,
  newcomer,
}) => {
  const [guest, spectator] = [await newcomer(), await newcomer()];
  await openOnline(host);
  const invitation = await createRoom(host);
  // A tab in the same context shares the host's storage, so the room takes it for the host himself
  // and answers that he already has a seat. A newcomer has a context of his own and counts as
  // somebody else.
  const secondTab = await host.context().newPage();
  await openOnline(secondTab, invitation);
  await secondTab.getByRole('button', { name: '加入房间', exact: true }).click();
  await expect(secondTab.locator('#onlineSyncStatus')).toContainText('你已经坐在房间');
  await secondTab.close();

  await comeIn(guest, invitation);
  await comeIn(spectator, invitation, '观战');
  // Picks the sixth entry, as the index counts from 0, so that the guest does not play with
  // whatever was selected already.
  await guest.locator('#onlineSeatChoices select').selectOption({ index: 5 });
  await lockCharacters(host, guest);
  await waitForBattle(host, guest, spectator);

  // The pages are compared after each turn and not only at the end, so a difference shows in the
  // turn in which it arises.
  while (!(await readOutcome(host)).resolved) {
    await playTurn([host, guest]);
    await expectAgreement(host, guest);
  }
  const { winnerSide, log } = await readOutcome(host);
  // A draw would fail here.
  expect(['left', 'right']).toContain(winnerSide);
  expect(log.length).toBeGreaterThan(1);
  await expect(guest.locator('.duel-result h3')).toHaveText(
    (await host.locator('.duel-result h3').textContent()) ?? '',
  );

  await click(guest.locator('#duelExitFocusBtn'));
  // The guest asks for the rematch, not the host. It takes the old battle from the spectator too,
  // and the characters have to be locked again before round 1.
  await guest.getByRole('button', { name: '再来一把' }).click();
  await expect(spectator.locator('.duel-spectator-stage')).toHaveCount(0);
  await lockCharacters(host, guest);
  await waitForBattle(host, guest);
  await playTurn([host, guest]);
  await expectAgreement(host, guest);
  expect(await readOutcome(guest)).toMatchObject({ round: 1, resolved: false });
});

test('whoever reloads or comes to watch a 2v2 finds it as it stands', async ({
  page: host,
  newcomer,
  watch,
}) => {
  const [guest, spectator] = [await newcomer(), await newcomer()];
  await openOnline(host);
  const invitation = await createRoom(host, '2v2');
  await comeIn(guest, invitation);
  await lockCharacters(host, guest);
  await waitForBattle(host, guest);
  await playTurn([host, guest]);
  await expect(host.locator('#duelCustomList'), 'nobody owns a team').toHaveText('暂无自定义角色。');

  // The room will not change again until the host moves. The guest's link leads him back by itself.
  await lockTurn(guest);
  // The guest's lock was made before the reload. It has to be still there afterwards, because only
  // the host locks again below, and the turn is played all the same.
  await Promise.all([host.reload(), guest.reload()]);
  await comeIn(spectator, invitation, '观战');
  await waitForBattle(host, guest, spectator);
  await expectAgreement(host, guest, spectator);
  // A side in a 2v2 carries the names of both its members, joined by a slash.
  expect(await readBattle(spectator, ({ left }) => left.name)).toContain(' / ');
  await spectator.getByText('2V2 四人出牌观战').click();
  await expect(spectator.getByText('右方队友')).toBeVisible();

  // The answer to his lock is lost on its way, and the turn is played once all the same.
  watch.expected.push('net::ERR_FAILED');
  // The request is really sent with fetch, so the server takes the lock, and only then is the
  // answer thrown away. Other requests to the room pass untouched, and through them the host can
  // still learn how the turn ended.
  await host.route('**/online-room', async (route) => {
    if (!route.request().postData()?.includes('"lock_actions"')) return route.fallback();
    await route.fetch();
    return route.abort();
  });
  await lockTurn(host);
  // One turn was played before the reload and this is the second, so the battle stands at 2.
  for (const page of [host, guest]) await page.waitForFunction('VeskDuelRuntime.getDuelBattle().round === 2');
  await expectAgreement(host, guest, spectator);
  await spectator.locator('[data-online-spectator-exit]').click();
  await expect(spectator.getByRole('heading', { name: '玄契对战' })).toBeVisible();
  // Watching must leave none of the players' characters behind in the spectator's collection.
  expect(await spectator.evaluate('VeskDuelRuntime.getCustomDuelCards()')).toEqual([]);
});

test('a watching owner starts his competition, and two with bots meet the boss', async ({
  page: owner,
  newcomer,
}) => {
  const [left, right] = [await newcomer(), await newcomer()];
  await openOnline(owner);
  const invitation = await createRoom(owner, 'competition');
  // The owner only watches, so both seats go to the newcomers. They lock their characters, but the
  // battle waits until he presses 开赛.
  await Promise.all([comeIn(left, invitation), comeIn(right, invitation)]);
  await lockCharacters(left, right);
  await owner.getByRole('button', { name: '开赛' }).click();
  await waitForBattle(owner, left, right);
  await playTurn([left, right], [owner]);
  await expectAgreement(owner, left, right);

  // One player leaving closes the competition for the other, who has to be told and rid of the
  // battle before both can meet in a new room.
  await click(left.locator('#onlineLeaveRoomBtn'));
  await expect(right.locator('#onlineSyncStatus')).toHaveText('房间已关闭，已自动退出并清理对战状态。');
  await expect(right.locator('.duel-battle-stage')).toHaveCount(0);

  await Promise.all([turnToOnlinePage(left), turnToOnlinePage(right)]);
  // The field is given the whole link here, while another test types a bare code into it.
  await right.getByLabel('房间码或邀请链接').fill(await createRoom(left, 'karvelt'));
  await right.getByRole('button', { name: '加入房间' }).click();
  // Two of five seats are taken, so the bots fill the other three.
  await expect(left.locator('#onlineNextStepHint')).toHaveText('等待卡维特挑战者加入：2/5。');
  await left.getByRole('button', { name: '卡维特空位加入人机' }).click();
  await lockCharacters(left, right);
  await waitForBattle(left, right);
  await playTurn([left], [right]);
  // Compares just the second fighter, where expectAgreement would compare the whole outcome.
  expect((await readOutcome(right)).fighters[1]).toEqual((await readOutcome(left)).fighters[1]);

  await click(left.locator('#duelExitFocusBtn'));
  await left.getByRole('button', { name: '再来一把' }).click();
  const seats = left.locator('#onlineKarveltRosterGrid');
  // The three seats of the bots are empty again after the rematch, 5 less the 2 people, so the
  // bots have to be called a second time.
  await expect(seats.getByText('未选择'), 'else a bot would take a fighter from them').toHaveCount(3);
  await left.getByRole('button', { name: '卡维特空位加入人机' }).click();
  await lockCharacters(left, right);
  await waitForBattle(left, right);
});

test('five who leave the choice to the page are five different challengers, and all see the boss rise again', async ({
  page: owner,
  newcomer,
  watch,
}) => {
  watch.expected.push('400'); // two who come at the same moment bring the same challenger at first
  await openOnline(owner);
  const invitation = await createRoom(owner, 'karvelt');
  const members: Page[] = [];
  // The newcomers are opened one after another, since each draws its seed from the number of
  // contexts before it. With the owner the four make five, and only their joining happens at the
  // same moment.
  while (members.length < 4) members.push(await newcomer());
  await Promise.all(members.map((member) => comeIn(member, invitation)));
  await lockCharacters(owner, ...members);
  await waitForBattle(owner, ...members);
  for (const member of members) await expect(member.getByText('本场由房主出牌')).toBeVisible();

  await playTurn([owner], members);
  // Only the owner's page is touched. The four others have to learn of the fall, and of the second
  // life after the next turn, through the room.
  await fellBoss(owner);
  await expectAgreement(owner, ...members);
  await playTurn([owner], members);
  await expectAgreement(owner, ...members);
  for (const page of [owner, ...members])
    await expect(page.locator('.karvelt-status')).toContainText('摩沃恩第 2 命');
});

test('a link that cannot be copied is shown, a kicked guest is told so, and a wrong code is refused in words', async ({
  page: host,
  newcomer,
  watch,
}) => {
  const guest = await newcomer();
  await openOnline(host);
  const invitation = await createRoom(host);
  // The clipboard is a getter of the browser, so a plain assignment would not remove it. The
  // change lasts until the page is loaded again.
  await host.evaluate("Object.defineProperty(navigator, 'clipboard', { value: undefined })");
  await host.getByRole('button', { name: '复制邀请链接' }).click();
  await expect(host.locator('#onlineSyncStatus')).toContainText(`请手动复制：${invitation}`);

  await comeIn(guest, invitation);
  // Listening starts before the kick. The dialog then holds up the guest's page until it is
  // accepted, so that has to happen before anything else is asked of him.
  const notice = guest.waitForEvent('dialog');
  await expect(guest.locator('#onlineKickRightPlayerBtn')).toBeDisabled();
  await host.getByRole('button', { name: /^踢出/ }).click();
  expect((await notice).message()).toBe('你已被移出房间，已返回对战首页。');
  await (await notice).accept();
  await expect(guest, 'a reload in his next room would follow the old link').not.toHaveURL(/onlineRoom/);

  // The list is read when the test ends, so from here or from anywhere else it excuses a 404 in
  // the whole test.
  watch.expected.push('404');
  await turnToOnlinePage(guest);
  await guest.getByLabel('房间码或邀请链接').fill('ZZZZZZ');
  await guest.getByRole('button', { name: '加入房间' }).click();
  await expect(guest.locator('#onlineSyncStatus')).toContainText('房间不存在');
});
