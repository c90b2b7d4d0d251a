// The night in the page: its opening, a whole route, and what can go wrong on the way.
import type { Page } from '@playwright/test';
import { STORAGE_KEY } from '../../game/expedition/records/store.ts';
import { playRound, readBattle } from './battle-player.ts';
import { seedChance } from './chance.ts';
import {
  answerAll,
  currentStop,
  goToNight,
  isInBattle,
  loseBattle,
  openNight,
  openNightAt,
  sheetOf,
  startEncounter,
  stayOutsideToTheEnd,
  takeStop,
  winBattle,
} from './night-player.ts';
import { expect, test } from './page-test.ts';
import { openWheel } from './wheel-player.ts';
import { goToWorkbench, makeCharacter } from './workbench-player.ts';

const statusOf = (page: Page) => page.locator('#velinAccessStatus');
const openingOf = (page: Page) => page.locator('#velinCinematic');
/**
 * A string matches any part of a button's name, and the click fails when several buttons match, so
 * the name given must be unique on the page at that moment.
 */
const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).click();

/**
 * Presses the first member and returns a function that tells which stages the opening has gone
 * through so far. The observer is set before the press, so that the first change is not missed.
 * The list lives in the page and keeps growing; each call of the returned function copies it as it
 * then stands. A reload would destroy the handle, so the stages must be read before one.
 */
async function setOut(page: Page): Promise<() => Promise<string[]>> {
  const stages = await openingOf(page).evaluateHandle((opening) => {
    const seen: string[] = [];
    // Leaves what follows the last `stage-`: a class list ending in `stage-map` is noted as `map`.
    const note = () => seen.push(opening.className.replace(/.*stage-/, ''));
    new MutationObserver(note).observe(opening, { attributeFilter: ['class'] });
    return seen;
  });
  await page.locator('[data-velin-member]').first().click();
  // The set drops repeats and keeps the order of first sight, since the class can change without a
  // new stage.
  return async () => [...new Set(await stages.jsonValue())];
}

test('from 20:14 to the end of N-A, with a shift, a reload in a battle, and a row on the board', async ({
  page,
  isMobile,
}, { project, repeatEachIndex }) => {
  // The tag in the name must be shown as plain text, as the status check below expects. The
  // project and the repetition make the name distinct, so that its row can be found on the shared
  // board.
  const nickname = `<i>${project.name}${repeatEachIndex}`;
  await page.emulateMedia({ reducedMotion: 'reduce' });
  // Each screen has a night of its own, since they share the board.
  await seedChance(page, 2 * repeatEachIndex + Number(isMobile));
  await openNight(page, {
    nickname,
    ownerId: `night-${project.name}-${repeatEachIndex}`,
    characters: ['<img src=x>店员'],
  });
  await expect(page.locator('[data-velin-member]')).toContainText('<img src=x>店员');
  const stages = await setOut(page);
  await page.locator('#velinFirstStarNode').click();
  // With reduced motion the opening shows the map alone, not the ten stages it has otherwise.
  expect(await stages()).toEqual(['map']);
  await expect(statusOf(page)).toHaveText(`${nickname} · 登录卡；首次演出已完成。`);
  await expect(currentStop(page)).toBeFocused();

  // A question that must be answered holds the keyboard, and Escape does not leave the page under it.
  await page.keyboard.press('Enter');
  // Stops at the route question without answering it, so that the keyboard checks have an open
  // dialog to work on.
  await answerAll(page, /选择推进路线/);
  await expect(sheetOf(page).locator('.primary')).toBeFocused();
  await page.keyboard.press('Escape');
  // Going backwards, the focus passes from the yellow answer to the dialog's body, and from there
  // round to its last button, without reaching the page beneath.
  await page.keyboard.press('Shift+Tab');
  await expect(page.locator('#velinModalBody')).toBeFocused();
  await page.keyboard.press('Shift+Tab');
  await expect(sheetOf(page).locator('.acts button').last()).toBeFocused();
  await expect(page.locator('#velinRunSurface')).toBeVisible();
  await answerAll(page);

  await press(page, '改换路线 · 1次');
  expect(await answerAll(page)).toEqual(['改换路线 · 全程仅此一次', '路线已经偏转']);
  await expect(page.locator('.stop.bypassed')).toContainText('已改道');
  await expect(page.locator('#velinRouteShiftBtn')).toBeHidden();

  while (!(await isInBattle(page))) await takeStop(page);
  await expect(page.locator('#duelResetBtn')).toHaveCount(0);
  await page.getByRole('button', { name: '返回事件树' }).filter({ visible: true }).click();
  await expect(currentStop(page)).toContainText('战斗进行中 · 点击返回');
  await press(page, '返回进行中的战斗');
  await playRound(page);
  // Taken before the reload, to be compared with what the page shows after it.
  const score = await page.locator('#velinRunScore').textContent();
  await page.reload();
  await goToNight(page);
  await expect(page.locator('#velinRunScore')).toHaveText(score ?? '');
  expect(await takeStop(page)).toEqual(['恢复中断的战斗']);
  // One round had been played, yet the restored battle stands at 0: the reload costs this battle
  // its round, but not the run its score.
  expect(await readBattle(page, ({ round }) => round)).toBe(0);

  // The restored battle is still open here, so the loop begins with `winBattle` and only then goes
  // back to the line.
  await stayOutsideToTheEnd(page, winBattle);
  await expect(sheetOf(page)).toContainText('成绩已上传维林事变排行榜');
  await expect(page.locator('#velinModalTitle')).toHaveText('维林事变结算 · 闭门');
  const points = await sheetOf(page).locator('.points b').textContent();
  await press(page, '返回活动首页');

  // Read from the server alone, as another device would.
  await page.evaluate((key) => localStorage.removeItem(key), STORAGE_KEY);
  // The init script from `openNight` runs again on this load, but this visit gave it no store, so
  // the removed entry is not put back.
  await page.reload();
  const ownRow = page.locator('#velinBestLeaderboard li', { hasText: nickname });
  // The fallback text makes missing points fail the check; an empty string would be found in any
  // row.
  await expect(ownRow).toContainText(points ?? 'no points');
});

test.describe('on one screen', () => {
  // Given a function, `skip` covers the whole group and is decided by the `isMobile` of the
  // project that runs it.
  test.skip(({ isMobile }) => !isMobile);

  test('the opening plays whole, once', async ({ page }) => {
    await openNight(page);
    const stages = await setOut(page);
    await press(page, '轻触金色节点，进入现场');
    await expect(openingOf(page)).toBeHidden();
    expect((await stages()).join(' ')).toBe(
      'ready curtain text ash veil command red collapse fall map white',
    );

    await page.getByRole('tab', { name: '队伍状态' }).click();
    await expect(currentStop(page)).toBeHidden();
    // Ends this run in order to begin a second with the same card, which must go straight to the
    // line without the opening.
    await press(page, '结束本次行动');
    await press(page, '结束并结算');
    await press(page, '返回活动首页');
    await press(page, '进入维林事变');
    await page.locator('[data-velin-member]').click();
    await expect(currentStop(page)).toBeVisible();
    await expect(openingOf(page)).toBeHidden();
  });

  test('a damaged store is a new one; the invitation comes once, and Escape skips the opening', async ({
    page,
  }) => {
    // The text breaks off inside an array, so it cannot be parsed as JSON, and the page has to
    // begin as if nothing were stored.
    await openNight(page, { store: '{"cards":{"login:x":[' });
    await press(page, '关闭');
    await press(page, '返回对战菜单');
    await goToNight(page);
    // The invitation was closed on the first visit, so coming back to the night must not open it
    // again.
    await expect(sheetOf(page)).toBeHidden();
    await press(page, '进入维林事变');
    const stages = await setOut(page);
    await expect(openingOf(page)).toHaveClass(/stage-(curtain|text)/);
    await page.keyboard.press('Escape');
    await expect(statusOf(page)).toContainText('首次演出已完成');
    // Escape may arrive during the curtain or the text, so both `ready curtain white` and `ready
    // curtain text white` are right. What matters is that nothing else comes before the white.
    expect((await stages()).join(' ')).toMatch(/^ready curtain (text )?white$/);
  });

  test('a fallen fighter hands the battle over', async ({ page }) => {
    await startEncounter(page, 'klothwin');
    // The name is read before the loss, because the battle that follows has another fighter on the
    // left.
    const fallen = await readBattle(page, ({ left }) => left.name);
    await loseBattle(page);
    await answerAll(page);
    expect(await isInBattle(page)).toBe(true);
    expect(await readBattle(page, ({ left }) => left.name)).not.toBe(fallen);
  });

  test('a battle goes on after its player has written a character at the workbench', async ({ page }) => {
    await startEncounter(page, 'klothwin');
    await playRound(page);
    await press(page, '返回事件树');
    await press(page, '返回对战菜单');
    await goToWorkbench(page);
    await makeCharacter(page, { name: '岚' });
    await goToNight(page);
    await press(page, '返回进行中的战斗');
    // Nothing was reloaded on the way to the workbench and back, so the played round still counts
    // and the battle stands at 1.
    expect(await readBattle(page, ({ round }) => round)).toBe(1);
  });

  test('a score waits for the network beside what the card won elsewhere, and goes when it is back', async ({
    page,
    context,
    watch,
  }) => {
    watch.expected.push('ERR_INTERNET_DISCONNECTED');
    await openNightAt(page, 'outside_ending');
    // Gives the card a best score and a sum from elsewhere, before this run adds its own. `void`
    // keeps the call's result from being handed back to the test.
    await page.evaluate(
      'void VeskLoginCard.setVelinActivitySummary({ bestScore: 600546, cumulativeScore: 900000 })',
    );
    // The network goes only after the page has loaded and before the ending is taken, so it is the
    // upload of the score that fails.
    await context.setOffline(true);
    await currentStop(page).click();
    await answerAll(page, /结算/);
    await expect(sheetOf(page)).toContainText('进入自动补传队列（待上传 1 条）');
    await press(page, '返回活动首页');
    // The waiting row carries the best score of 600,546 set above, not one of this run alone,
    // while the sum below must pass 900,000 because the new points are added to it.
    await expect(page.locator('#velinBestLeaderboard .is-local-pending')).toContainText('待上传600,546');
    expect(await page.evaluate('VeskVelinIncident.getState().cumulativeScore')).toBeGreaterThan(900_000);
    await context.setOffline(false);
    // Nothing is pressed once the network is back: the waiting score has to go out by itself.
    await expect(page.locator('.is-local-pending')).toHaveCount(0);
    expect(await page.evaluate('VeskVelinIncident.getState().runs[0].rankingSync.status')).toBe('synced');
  });

  test('a second refresh keeps the rows of others, until the server is lost', async ({ page, watch }) => {
    watch.expected.push('ERR_FAILED');
    const row = { cardKey: 'x', nickname: '<b>别人', bestScore: 9, cumulativeScore: 9, completedRuns: 1 };
    const json = { ok: true, highest: [row], cumulative: [row], runCount: 1 };
    await page.route('**/api/velin-leaderboard*', (route) => route.fulfill({ json }));
    await openNight(page, { characters: [] });
    const [line, board] = [page.locator('#velinLeaderboardStatus'), page.locator('#velinBestLeaderboard')];
    await expect(line).toContainText('排行榜已同步');
    await press(page, '刷新排行榜');
    await expect(board).toContainText(row.nickname);

    // The route added last is asked first, so from here on this one replaces the answer given
    // above.
    await page.route('**/api/velin-leaderboard*', (route) => route.abort());
    // Holds the page's date at one minute ahead, while its timers keep running.
    await page.clock.setFixedTime(Date.now() + 60_000);
    await press(page, '刷新排行榜');
    await expect(line).toContainText('排行榜暂未连通');
    await expect(board).not.toContainText(row.nickname);
  });

  test('a score that the server refuses is kept', async ({ page, watch }) => {
    watch.expected.push('409');
    // Only the sending of scores is refused; the other requests go through. The tag in the error
    // must appear in the dialog as plain text.
    await page.route('**/api/velin-score', (route) =>
      route.fulfill({ status: 409, json: { error: '<b>已有别的结果' } }),
    );
    await openNightAt(page, 'outside_ending');
    await currentStop(page).click();
    await answerAll(page, /结算/);
    await expect(sheetOf(page)).toContainText('保留在待恢复队列中；服务器返回：<b>已有别的结果');
    // The refusal is lifted before the reload, so that the next attempt can reach the server.
    await page.unroute('**/api/velin-score');
    await page.reload();
    // Polled from the first moments of the page, when the global may not exist yet; `?.` then
    // gives undefined and the wait goes on. The night is not opened, so the kept score must be
    // sent without that.
    await page.waitForFunction(
      "globalThis.VeskVelinIncident?.getState()?.runs[0].rankingSync.status === 'synced'",
    );
  });

  test('a refused save is said, and stays said', async ({ page }) => {
    await openNightAt(page, 'outside_first_aid');
    // The closing `0` is the value of the script. Without it the value would be the new function,
    // which Playwright would call at once, and the evaluation would fail with its error.
    await page.evaluate("Storage.prototype.setItem = () => { throw new Error('full'); }; 0");
    await takeStop(page);
    // Another press comes between the failed save and the check, so the message has to outlast it.
    await press(page, '定位当前节点');
    await expect(statusOf(page)).toContainText('进度未能保存');
    await expect(currentStop(page)).toContainText('现场急救');
  });

  test('a guest is told why he cannot enter', async ({ page }) => {
    // `openNight` would have put a login card into the session; this way in is taken to arrive
    // without one.
    await openWheel(page);
    await goToNight(page);
    await press(page, '进入维林事变');
    await expect(statusOf(page)).toHaveText('维林事变仅允许比赛卡或普通登录卡进入，请先读取登录卡。');
  });

  test('so is the holder of an empty card', async ({ page }) => {
    // The default member stands in only for an omitted list, so the empty one reaches the card as
    // it is.
    await openNight(page, { characters: [] });
    await expect(statusOf(page)).toHaveText('当前登录卡内没有可用成员，无法进入维林事变。');
  });

  test('a document of another schema keeps the night closed', async ({ page }) => {
    // Set before the page is opened, so that the first request for the rules already gets the
    // other schema.
    await page.route('**/velin-incident-v1.json', (route) => route.fulfill({ json: { schema: 'other' } }));
    await openWheel(page);
    await expect(statusOf(page)).toHaveText('活动规则加载失败：活动规则 schema 不匹配');
    await page.locator('.tab[data-tab="duel"]').click();
    // The anchor keeps the pattern from matching `进入维林事变`, which contains the same words further
    // on.
    await press(page, /^维林事变/);
    await press(page, '进入维林事变');
    await expect(statusOf(page)).toContainText('活动规则加载失败');
  });
});
