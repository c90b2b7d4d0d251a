// The other ways into a points battle, and out of the queue. Each test has a queue of its own.
import type { Page } from '@playwright/test';
import { enter, showCard, sign, storeCharacter, takeCard } from './card-player.ts';
import { test } from './own-server.ts';
import { expect } from './page-test.ts';
import {
  acceptMatch,
  expectStage,
  openPoints,
  openPointsAsQualifier,
  queueUp,
  turnToPointsPage,
} from './ranked-player.ts';
import {
  createRoom,
  lockCharacters,
  playTurn,
  readOutcome,
  turnToOnlinePage,
  waitForBattle,
} from './room-player.ts';
import { openWheel } from './wheel-player.ts';

test.skip(({ isMobile }) => isMobile, 'A match is the same on every screen.');
// Ten minutes in milliseconds, far longer than these tests take, so the wait for a human opponent
// does not run out in the middle of one.
test.use({ serverSettings: { RANKED_HUMAN_WAIT_MS: '600000' } });

const CASHIER = { name: '收银台前的人', cards: [{ name: '保留小票' }] };

const press = (page: Page, name: string) => page.getByRole('button', { name }).click();

/**
 * Both pages must be on their way into the same battle. One turn is enough to show that the two
 * browsers play the same game.
 */
async function playOneTurn(one: Page, other: Page): Promise<void> {
  await waitForBattle(one, other);
  await playTurn([one, other]);
  // The outcome of the first page is read once and then held fixed, while the second is read
  // repeatedly until it agrees. This works because playTurn has already seen the new round on both
  // pages and nobody locks another turn meanwhile.
  await expect.poll(() => readOutcome(other)).toEqual(await readOutcome(one));
}

test('a qualifier cancels, rejects and reloads, and then meets a character that its player wrote', async ({
  page: qualifier,
  newcomer,
}) => {
  const author = await newcomer();
  // The two pages do not depend on each other here, so they get ready side by side. Only the first
  // result is kept: the id of the character that the qualifier drew.
  const [drawn] = await Promise.all([
    openPointsAsQualifier(qualifier, '海选的人', '德拉文'),
    openPoints(author, '写卡的人'),
  ]);
  const written = await storeCharacter(author, CASHIER);
  // queueUp picks from the select of the points page, so the author has to be there again before
  // he can queue with the stored character.
  await turnToPointsPage(author);
  await expect(qualifier.locator('#pointsMatchZoneSelect')).toHaveValue('dravenhull_wilderness');
  await expect(qualifier.locator('#eventCenterCardIdentity')).toContainText('海选的人');

  await queueUp(qualifier, drawn);
  await expect(qualifier.locator('#pointsMatchTimer')).toHaveText('正在全服寻找真人对手');
  await press(qualifier, '取消匹配');
  await expect(qualifier.locator('#pointsMatchmakingStatus')).toContainText('已取消本次匹配');

  // The author queues first and the qualifier second, which makes the pair. That the author's page
  // reaches accepting proves that he was told of the match without doing anything himself.
  await queueUp(author, written);
  await queueUp(qualifier, drawn);
  await expectStage(author, 'accepting');
  // One refusal has two effects: who refuses is back at selecting and out of the queue, while the
  // other goes on searching without a new tap.
  await press(qualifier, '拒绝并返回队列');
  await expectStage(qualifier, 'selecting');
  await expect(author.locator('#pointsMatchOpponent')).toHaveText('正在扫描全服队列');

  // The place in the queue must outlive a reload. The author therefore does not call queueUp
  // again: the cancel button and the chosen character have to come back by themselves, and the
  // next match has to find him.
  await author.reload();
  await expect(author.getByRole('button', { name: '取消匹配' })).toBeVisible();
  await expect(author.getByLabel('参赛角色')).toHaveValue(written);
  await queueUp(qualifier, drawn);
  await Promise.all([acceptMatch(author), acceptMatch(qualifier)]);
  await playOneTurn(author, qualifier);
  // Looks for the name among both fighters, so it does not matter which side the author was given.
  expect((await readOutcome(qualifier)).fighters.map(({ name }) => name)).toContain(CASHIER.name);
});

test('a guest reads beside the button what he lacks, and gets it there', async ({ page }) => {
  await openWheel(page);
  await turnToPointsPage(page);
  await expect(page.getByRole('button', { name: '开始智能匹配' })).toBeDisabled();
  await expect(page.getByText('要先有登录卡')).toBeVisible();
  // Without exact the name would match as a part of longer button names too, and the click would
  // fail if it found several.
  await page.getByRole('button', { name: '登录卡', exact: true }).click();
  await showCard(page, await takeCard(page));
  await sign(page, '末班车');
  await enter(page);
  await expect(page.getByRole('button', { name: '开始智能匹配' })).toBeEnabled();
  await expect(page.getByText('须在这里确认')).toBeVisible();
});

test('a points room is published, found in the lobby and joined by its code', async ({
  page: host,
  newcomer,
}) => {
  const guest = await newcomer();
  // The host's nickname looks like markup on purpose. Further down the lobby row must show it with
  // its tags as plain text; if it were taken for HTML, the tags would be gone from the text.
  await Promise.all([openPoints(host, '<i>房主</i>'), openPoints(guest, '路过的人')]);
  await turnToOnlinePage(host);
  // The invite link carries the room code in its onlineRoom parameter: a link that ends in
  // ?onlineRoom=K7 gives K7. The guest's field is compared with it later.
  const code = new URL(await createRoom(host, 'points')).searchParams.get('onlineRoom') ?? '';
  await press(host, '发布到联机大厅');
  await expect(host.locator('#onlinePublishLobbyBtn')).toHaveText('已发布到联机大厅');

  await press(guest, '查看已发布房间');
  await expect(guest.locator('.points-battle-lobby-row')).toContainText('<i>房主</i>');
  await press(guest, '填入房间码');
  // The code was filled in from the lobby on the points page and has to be in the field of the
  // online page after the turn.
  await turnToOnlinePage(guest);
  await expect(guest.getByLabel('房间码或邀请链接')).toHaveValue(code);
  await press(guest, '加入房间');
  await lockCharacters(host, guest);
  await playOneTurn(host, guest);
});
