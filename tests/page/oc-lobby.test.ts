// The lobby between two login cards, and for a guest whose line fails.
import type { Page } from '@playwright/test';
import { ONLINE_HELP_SEEN_STORAGE_KEY } from '../../client/platform/storage-keys.ts';
import { playRound, playToTheEnd, prepareBattle, readBattle } from './battle-player.ts';
import { enterWithNewCard, storeCharacter } from './card-player.ts';
import { comment, detailOf, goToLobby, lookAt, pressInDetail, publishCharacter } from './lobby-player.ts';
import { test } from './own-server.ts';
import { expect } from './page-test.ts';
import { createRoom, lockCharacters, lockTurn, turnToOnlinePage, waitForBattle } from './room-player.ts';
import { makeCharacter, openWorkbench } from './workbench-player.ts';

/**
 * Goes into the story and a comment, which one player writes and the other reads. The later checks
 * look for these characters as plain text, so they fail as soon as the page takes the string for
 * HTML, because an element has no such text.
 */
const MARKUP = '<img src=x onerror=alert(1)>';
const statusOf = (page: Page) => page.locator('[data-oc-detail-status]');
/**
 * Takes the value of the last query parameter whatever its name, so it relies on the room code
 * standing at the end of the link. A link without a query gives an empty string.
 */
const roomCodeOf = (invitation: string) => [...new URL(invitation).searchParams.values()].at(-1) ?? '';
/**
 * The string is evaluated inside the page and the result comes back as a copy. Two readings can
 * therefore be compared, and a later change in the page does not alter the first.
 */
const poolOf = (page: Page) => page.evaluate('VeskDuelRuntime.getCustomDuelCards()');

test('one publishes, the other likes, comments, challenges and loses', async ({
  page,
  browser,
  baseURL,
  watch,
}, info) => {
  test.skip(info.project.name !== 'phone');
  const name = '<b>收银员</b>';
  // This page gets a context of its own, and the fixtures do not watch it: its console errors and
  // refused requests do not fail the test. It is closed by hand at the end.
  const owner = await browser.newPage({ baseURL: baseURL ?? '' });
  await Promise.all([enterWithNewCard(owner, '末班车'), enterWithNewCard(page, '盖章的人')]);
  await Promise.all([
    storeCharacter(owner, { name, cards: [{ name: '概不退换' }] }),
    storeCharacter(page, { name: '门卫' }),
  ]);
  await goToLobby(owner);
  // The name, the message and the story all carry markup. The 2000 letters without a space cannot
  // wrap at a word boundary, which gives the width check below something to catch.
  await publishCharacter(owner, name, MARKUP, `${MARKUP}\n${'w'.repeat(2000)}`);

  await goToLobby(page);
  await lookAt(page, name);
  await pressInDetail(page, '阅读故事');
  await expect(page.locator('.oc-story')).toContainText(MARKUP);
  await pressInDetail(page, '点赞');
  await expect(statusOf(page)).toHaveText('点赞成功，设计者 OC score +1。');
  await comment(page, `${MARKUP}${'w'.repeat(900)}`);
  await expect(page.locator('[data-oc-comment]')).toContainText(MARKUP);
  const widths = '#characterArena, #ocCharacterList, [data-oc-detail-body], .oc-story';
  // A difference of 0 means that nothing sticks out sideways. The list of boxes is taken at once,
  // without waiting, so it has to come after the checks that saw the story and the comment on the
  // page.
  for (const box of await page.locator(widths).all())
    expect(await box.evaluate(({ scrollWidth, clientWidth }) => scrollWidth - clientWidth)).toBe(0);
  watch.expected.push('ERR_FAILED');
  // Only the first request is aborted, as the route ends after one use. The same button therefore
  // fails once and then reaches the server, and the success has to clear the message of the
  // failure.
  await page.route('**/api/oc-comments/*', (route) => route.abort(), { times: 1 });
  await pressInDetail(page, '删除');
  await expect(statusOf(page)).toHaveText('无法连接服务器，请稍候重试。');
  await pressInDetail(page, '删除');
  await expect(detailOf(page)).toContainText('暂无评论。');
  await expect(statusOf(page)).toHaveText('');
  const comments = page.locator('[data-oc-comment]');
  // Waiting for the count, first 1 and then 2, makes sure that one comment has arrived before the
  // next is sent.
  for (const [place, words] of ['先说的', '后说的'].entries()) {
    await comment(page, words);
    await expect(comments).toHaveCount(place + 1);
  }
  // The older comment goes first, and the message about the newer one stays. Once the newer one is
  // deleted too, the message has to go with it.
  for (const [words, answer] of [
    ['先说的', '评论已发布。'],
    ['后说的', ''],
  ] as const) {
    await comments.filter({ hasText: words }).getByRole('button').click();
    await expect(comments.filter({ hasText: words })).toHaveCount(0);
    await expect(statusOf(page)).toHaveText(answer);
  }

  await pressInDetail(page, '返回');
  await pressInDetail(page, '进入挑战');
  // Answers just the next start request in place of the server. Each call covers one press, so the
  // third press on 开始挑战 finds no such route left and starts a real challenge.
  const handOver = (challenge: object) =>
    page.route('**/start', (route) => route.fulfill({ json: { challenge } }), { times: 1 });
  // A started challenge that brings no battle data must end in a message and not in a half-built
  // battle.
  await handOver({ status: 'started' });
  await pressInDetail(page, '开始挑战');
  await expect(statusOf(page)).toHaveText('完整玄契对战引擎或 OC 冻结快照未就绪。');
  // The answer names a winning side but no character, and the page is expected to show 未决 for the
  // winner. The 4 回合 come from endingRound.
  await handOver({ status: 'settled', winnerSide: 'right', endingRound: 4 });
  await pressInDetail(page, '开始挑战');
  await expect(page.locator('.oc-result')).toHaveText(/胜者：未决\s*4 回合 · 服务器权威结算/);
  await pressInDetail(page, '返回');
  await pressInDetail(page, '进入挑战');

  // Kept for comparison after some rounds: the opponent's character must not slip into the
  // challenger's own collection.
  const pool = await poolOf(page);
  await pressInDetail(page, '开始挑战');
  await page.locator('#duelBattle .duel-battle-stage').waitFor();
  expect(await readBattle(page, ({ right, cpuDifficulty }) => [right.name, cpuDifficulty])).toEqual([
    name,
    'hard',
  ]);
  // With 100,000 points on both sides nobody should fall while the loop below waits for the
  // opponent to draw his own card. The loop has no limit but the time allowed for the test.
  await prepareBattle(page, ({ resourceState: { p1, p2 } }) => {
    for (const side of [p1, p2]) side.hp = side.maxHp = 100_000;
  });
  while (!(await readBattle(page, ({ handState }) => JSON.stringify(handState.right).includes('概不退换'))))
    await playRound(page);
  expect(await poolOf(page)).toEqual(pool);
  // The challenger now falls at the next hit, so the published character gets the win that the
  // rankings are asked for below.
  await prepareBattle(page, ({ resourceState }) => {
    resourceState.p1.hp = 1;
  });
  // Waiting begins before the battle ends, since a response that came earlier would be missed. The
  // owner looks at the rankings only after it, when the server has answered the settlement.
  const settled = page.waitForResponse('**/settle');
  await playToTheEnd(page);
  await settled;

  // Start was pressed three times, yet 热度榜 shows 1 次: the two answers made up above never reached
  // the server.
  const figures = { 战神榜: '1 胜', 热度榜: '1 次', 喜爱榜: '1 赞', 'OC score': '2' };
  for (const [tab, figure] of Object.entries(figures)) {
    await owner.getByRole('tab', { name: tab }).click();
    await expect(owner.locator('.oc-place', { hasText: name }).locator('b').last()).toHaveText(figure);
  }
  await owner.locator('.oc-place', { hasText: name }).click();
  await pressInDetail(owner, '阅读故事');
  await expect(owner.getByRole('button', { name: '自己的作品' })).toBeDisabled();
  await pressInDetail(owner, '编辑故事');
  await detailOf(owner).getByLabel('角色故事').fill('改上白班。');
  await pressInDetail(owner, '保存故事');
  await expect(statusOf(owner)).toHaveText('故事已保存并生成新 revision。');
  await expect(owner.locator('.oc-story')).toHaveText('改上白班。');
  await pressInDetail(owner, '返回');
  // Has to be in place before the press. Playwright dismisses a dialog that nobody listens for,
  // and the deletion would then not be confirmed.
  owner.once('dialog', (question) => question.accept());
  await pressInDetail(owner, '删除 OC');
  await expect(owner.locator('#ocCharacterList')).not.toContainText(name);
  await expect(owner.locator('#ocPublishStatus')).not.toContainText('已发布');
  await owner.close();
});

test('a guest reads, is told why he cannot write, and keeps his words when the line fails', async ({
  page,
  watch,
}, info) => {
  test.skip(info.project.name !== 'desktop');
  // The address is part of what the watch records for a failed request, so this one text excuses
  // the requests aborted at the end.
  watch.expected.push('/api/oc-');
  // Collects the method of each lobby request. It must still be empty after a character is made,
  // and must hold no POST after the guest has tried to publish and to like.
  const asked: string[] = [];
  page.on('request', (request) => request.url().includes('/api/oc-') && asked.push(request.method()));
  const item = { ocId: 'a', characterName: '名'.repeat(80), viewer: { characterLiked: true } };
  // Playwright asks the route added last first. The general answer therefore comes before the two
  // narrower ones, which would otherwise never be used.
  await page.route('**/api/oc-**', (route) => route.fulfill({ json: { items: [item], total: 1, item } }));
  await page.route('**/api/oc-comments/**', (route) => route.fulfill({ json: { items: [] } }));
  await page.route('**/api/oc-characters/a', (route) => route.fulfill({ json: { item } }));
  await openWorkbench(page);
  await makeCharacter(page, { name: '门卫' });
  // A character left by another owner. The select below must offer 门卫 alone.
  await page.evaluate(
    `VeskDuelRuntime.importLoginCardCharacters([{ id: 'x', name: '上一张卡的' }], { ownerId: 'earlier' })`,
  );
  expect(asked).toEqual([]);

  await goToLobby(page);
  await expect(page.locator('#ocPublishCharacterSelect option')).toHaveText(['门卫']);
  await page.getByLabel('迎战留言').fill('请出示证件。');
  await page.getByRole('button', { name: '发布当前角色' }).click();
  await expect(page.locator('#ocPublishStatus')).toHaveText('请先使用服务器登录卡登录。');
  const openChallenge = async () => {
    await lookAt(page, item.characterName);
    await pressInDetail(page, '进入挑战');
  };
  await openChallenge();
  await pressInDetail(page, '取消赞');
  await expect(statusOf(page)).toHaveText('请先使用服务器登录卡登录。');
  await page.keyboard.press('Escape');
  await expect(page.locator('[data-oc-detail]')).toBeFocused();

  // The routes above hold this same object and turn it into JSON at each request, so the next
  // answer already says that the character is not liked. The event then tells the page that the
  // login has changed.
  item.viewer.characterLiked = false;
  await page.evaluate(
    `document.dispatchEvent(new CustomEvent('vesk-login-card-auth-changed', { detail: {} }))`,
  );
  await openChallenge();
  await pressInDetail(page, '点赞');
  await pressInDetail(page, '关闭');
  expect(asked).not.toContain('POST');

  // The routes add up: in the first pass only the rankings fail and the one character is still
  // counted, in the second the list fails as well.
  for (const [address, words] of [
    ['**/api/oc-rankings?*', '已读取 1 个公开角色；排行榜暂时不可用。'],
    ['**/api/oc-characters?*', '无法连接服务器，请稍候重试。'],
  ] as const) {
    await page.route(address, (route) => route.abort());
    await page.locator('#ocLobbyRefreshBtn').click();
    await expect(page.locator('#ocLobbyStatus')).toHaveText(words);
  }
  await expect(page.getByLabel('迎战留言')).toHaveValue('请出示证件。');
});

test('a room lends no character to the lobby, and goes on after a challenge', async ({
  page,
  newcomer,
  isMobile,
}) => {
  test.skip(isMobile);
  const rival = await newcomer();
  // An init script runs before the page's own scripts, so it has to be added before either page is
  // opened.
  for (const each of [page, rival])
    await each.addInitScript((key) => localStorage.setItem(key, 'true'), ONLINE_HELP_SEEN_STORAGE_KEY);
  await Promise.all([enterWithNewCard(page), openWorkbench(rival)]);
  await storeCharacter(page, { name: '站务员' });
  const lentId = await makeCharacter(rival, { name: '别人的' });
  for (const each of [page, rival]) await turnToOnlinePage(each);
  // The rival types the bare code here, cut out of the invitation, and does not follow the link.
  await rival.locator('#onlineJoinRoomCodeInput').fill(await createRoom(page).then(roomCodeOf));
  await rival.getByRole('button', { name: '加入房间', exact: true }).click();
  await rival.locator('#onlineSeatChoices select').selectOption(lentId);
  await lockCharacters(page, rival);
  await waitForBattle(page, rival);

  await page.locator('#duelExitFocusBtn').click();
  await goToLobby(page);
  // The rival's character is in the room's battle by now, but the lobby may offer only what
  // belongs to this player.
  await expect(page.locator('#ocPublishCharacterSelect option')).toHaveText(['站务员']);
  await publishCharacter(page, '站务员');
  await lookAt(page, '站务员');
  await pressInDetail(page, '进入挑战');
  await pressInDetail(page, '开始挑战');
  await waitForBattle(page);
  await playRound(page);
  // Tells the challenge from the room's battle, which is still going on and is taken up again
  // below.
  expect(await readBattle(page, ({ activityContext }) => activityContext?.type)).toBe('oc-challenge');

  await page.locator('#duelExitFocusBtn').click();
  await turnToOnlinePage(page);
  await waitForBattle(page);
  await lockTurn(page); // first, so that only a poll can bring the turn's outcome
  await expect.poll(() => page.evaluate('VeskDuelRuntime.getDuelModeState().localLocked')).toBe(true);
  await lockTurn(rival);
  await expect.poll(() => readBattle(page, ({ round }) => round)).toBe(1);

  await page.locator('#duelResetBtn').click(); // the room's battle cannot be thrown away
  // A battle begun afresh would not stand at round 1, so this shows that the reset left the room's
  // battle alone.
  await page.waitForFunction('VeskDuelRuntime.getDuelBattle()?.round === 1');

  // A solo duel that has taken its place is not seen from the room's seat, and the lent character goes with the room.
  await page.evaluate(`startDuelBattle({ mode: 'solo', allowOnline: true })`);
  await page.locator('#duelExitFocusBtn').click();
  await lockTurn(rival);
  // Waits until this page has heard of the rival's lock. Without it the next check could pass
  // before the room had any chance to disturb the solo duel.
  await page.waitForFunction(
    'Object.values(VeskOnline.getUiState().currentRoom.turnState.locks).some(Boolean)',
  );
  expect(await page.evaluate('VeskDuelRuntime.getDuelModeState()')).toMatchObject({
    mode: 'solo',
    playerSide: null,
  });
  // The event is sent straight to the button, so it need not be visible or free to click.
  await page.locator('#onlineLeaveRoomBtn').dispatchEvent('click');
  // Matching against an array also compares its length: exactly one character may be left.
  await expect.poll(() => poolOf(page)).toMatchObject([{ displayName: '站务员' }]);
});
