/*
 * Plays the gauntlet from the line-up to the leaderboard and checks what the player reads on the
 * way. Moments that would take long to reach are set up by changing the battle's state with
 * prepareBattle, and mostly it is the next playRound that acts on them, so the order of the two
 * matters. fellBoss and loseGauntlet are built the same way. The first test goes through a win and
 * a defeat in one page, once for each mode; the others cover a small screen, a lost connection and
 * an unreachable board.
 */
import { click, discardOverflow, edgeOf, playRound, prepareBattle, readBattle } from './battle-player.ts';
import { enterWithNewCard } from './card-player.ts';
import { openBattlePage, pickFighters } from './duel-player.ts';
import { fellBoss, goToGauntlet, loseGauntlet, openGauntlet, startGauntlet } from './gauntlet-player.ts';
import { test } from './own-server.ts';
import { expect } from './page-test.ts';

for (const mode of ['wheel', 'raid'] as const)
  test(`a ${mode} is won and lost, and both reach the board`, async ({ page }) => {
    await openGauntlet(page);
    await startGauntlet(page, mode);
    await playRound(page);
    // The boss has a second life. This first fall only moves the status on to it, and the second
    // fellBoss below wins the battle.
    await fellBoss(page);
    await expect(page.locator('.karvelt-status')).toContainText('摩沃恩第 2 命');

    // The intent is taken from the battle itself, so popup, card and status line are all compared
    // with one source. Were it missing, the fallback would look for a question mark in the popup.
    const intent = await readBattle(page, ({ karveltGauntlet }) => karveltGauntlet?.secondLifeIntent);
    await expect(page.locator('#karveltMorvaneTelegraphPopup')).toContainText(intent?.notice ?? '?');
    // Popups may not hang over the hand: the lower edge of each has to lie at or above the top of
    // the action panel. Without a panel the limit is 0, which a popup on the screen exceeds.
    const hand = await page.locator('.duel-action-panel').boundingBox();
    for (const popup of await page
      .locator('.karvelt-swap-popup')
      .evaluateAll((all) => all.map((one) => one.getBoundingClientRect().bottom)))
      expect(popup).toBeLessThanOrEqual(hand?.y ?? 0);
    await expect(page.locator(`[data-duel-action="${intent?.counterId}"] .duel-card-effect`)).toHaveText(
      /^效果：本回合打出时，/,
    );
    // Surplus cards go first; after that the notice must stand in the status line and the edge
    // must be ready for the next press.
    await discardOverflow(page);
    await expect(page.locator('.karvelt-intent')).toHaveText(intent?.notice ?? '?');
    await expect(edgeOf(page)).toBeEnabled();

    await fellBoss(page);
    // The message holds markup on purpose. Further down it is looked for in the list's text, where
    // it would be missing if the page had turned it into an image element.
    await page.getByLabel('通关留言（最多 48 字）').fill('<img src=x> 赢了');
    // Escape in the message field must neither take away the submit button nor lose what was
    // written.
    await page.keyboard.press('Escape');
    await page.getByRole('button', { name: '提交成绩' }).click();
    await page.locator('.duel-last-edge button').click();
    await page.getByText('卡维特排行榜').click();
    // The score must be above zero. The full stop right after one digit means a rank of 10 or more
    // does not match.
    await expect(page.locator('#karveltLeaderboardStatus')).toHaveText(
      /成绩已提交：内测赛季2，结算分 [1-9]\d*，当前排名 #[1-9]。/,
    );
    await expect(page.locator('#karveltLeaderboardList')).toContainText('留言：<img src=x> 赢了');

    await startGauntlet(page, mode);
    const news = page.locator('#duelRoundNews');
    // With 1 life left the first challenger falls in the next round while the others still stand,
    // so the news has to name a replacement.
    await prepareBattle(page, ({ resourceState }) => {
      resourceState.p1.hp = 1;
    });
    await playRound(page);
    await expect(news).toContainText(/我方.*，已经倒下，换.+上阵/);
    // Begun before the defeat and awaited after it. If the wait began only after loseGauntlet, the
    // reply might already have come and would be missed. Opening the board after the reply ensures
    // that the failure has reached the server.
    const failure = page.waitForResponse(
      (reply) => reply.request().method() === 'POST' && reply.url().includes('karvelt'),
    );
    await loseGauntlet(page);
    await failure;
    await expect(news).toContainText('胜者：摩沃恩');
    await expect(page.locator('.karvelt-swap-notice')).toHaveCount(0); // nobody fights on
    await page.locator('.duel-last-edge button').click();
    await page.getByText('卡维特排行榜').click();
    await page.getByRole('button', { name: '最区记录' }).click();
    // All who play without a card share one row.
    await expect(page.locator('#karveltLeaderboardList')).toContainText(/失败次数[1-9].*最好命数1/);
  });

test('on the shortest phone the player reads how to be spared the World Slash', async ({
  page,
  isMobile,
}) => {
  test.skip(!isMobile, 'A desktop has room.');
  await page.setViewportSize({ width: 360, height: 560 });
  await openGauntlet(page);
  await startGauntlet(page, 'wheel');
  await playRound(page);
  await prepareBattle(page, ({ resourceState: { p1, p2 } }) => {
    p1.hp = p1.maxHp;
    p2.hp = 130;
  });
  await playRound(page);
  await discardOverflow(page);
  // A ratio of 1 asks for the whole sentence on the screen, without scrolling, at 360 × 560.
  await expect(page.getByText('体势低于一半就会挨世界斩')).toBeInViewport({ ratio: 1 });
  // Once the slash is marked as used, the warning changes from "will" to "may". No round is played
  // in between, so the page has to show the new wording from the changed state alone.
  await prepareBattle(page, ({ karveltGauntlet }) => {
    if (karveltGauntlet) karveltGauntlet.worldSlashUsed = true;
  });
  await expect(page.getByText('体势低于一半可能会挨世界斩')).toBeInViewport({ ratio: 1 });
});

test("a win is entered under the login card's name, markup and all, also after a reload and a gap in the network", async ({
  page,
  isMobile,
  context,
  watch,
}) => {
  test.skip(isMobile, 'The size is beside the point.');
  watch.expected.push('ERR_INTERNET_DISCONNECTED');
  await enterWithNewCard(page, '<b>末班车');
  await goToGauntlet(page);
  await startGauntlet(page, 'wheel');
  await fellBoss(page);
  await fellBoss(page);
  const send = page.getByRole('button', { name: '不写留言直接提交' });
  // The offer to submit must be there before the reload, so that the win exists by then. The same
  // locator serves afterwards, since it looks the button up anew each time.
  await send.waitFor();
  await page.reload();
  await send.waitFor();
  // Cut off only after the reload, because the page itself needs the network to load.
  await context.setOffline(true);
  await send.click();
  await page.getByText('通关成绩没有提交上去').waitFor();
  await context.setOffline(false);
  await page.getByRole('button', { name: '再提交一次' }).click();
  await expect(page.locator('#karveltLeaderboardList')).toContainText('<b>末班车');
  await page.reload();
  // An empty page has no such button either, so the count means something only once the page is
  // ready. The optional chaining covers the time before the script has run.
  await page.waitForFunction('globalThis.VeskLoginCard?.isRuntimeReady()');
  await expect(send).toHaveCount(0);
});

test('a fighter in two places starts nothing, and a board that cannot be reached stops no battle', async ({
  page,
  watch,
}) => {
  watch.expected.push('karvelt-leaderboard');
  // Set up before the page opens, so that the first request for the board fails too.
  await page.route('**/api/karvelt-leaderboard*', (route) => route.abort());
  await openGauntlet(page);
  await page.getByLabel('第 4 位').selectOption(await page.getByLabel('第 1 位').inputValue());
  await expect(page.locator('#karveltStatus')).toHaveText('5 名挑战者必须不同，避免同一角色连续刷新。');
  const alerts: string[] = [];
  // With a listener in place, Playwright leaves the dialog to it. Unless it is accepted, the click
  // below would hang.
  page.on('dialog', (dialog) => {
    alerts.push(dialog.message());
    return dialog.accept();
  });
  await page.locator('#karveltStartBtn').click();
  // Compared in one go: exactly one alert, and no battle behind it.
  expect([alerts, await page.evaluate('VeskDuelRuntime.getDuelBattle()')]).toEqual([
    ['卡维特大陆需要选择 5 名不同角色。'],
    null,
  ]);

  await page.getByText('自动填入 5 人').click();
  await startGauntlet(page, 'raid');
  await playRound(page);
  expect(await readBattle(page, ({ round }) => round)).toBe(1);
  await expect(page.locator('#karveltLeaderboardStatus')).toContainText('榜单加载失败：');

  // A battle that is left waits on its own page, and on no other.
  const stage = page.locator('.duel-battle-stage');
  const goToSoloPage = () =>
    openBattlePage(page, '对战首页').then(() => page.locator('[data-vesk-battle-open="solo"]').click());
  // Leaves the battle without ending it, which the checks below rely on.
  await click(page.locator('#duelExitFocusBtn'));
  await goToSoloPage();
  await expect(page.getByText('另有一场还没打完')).toBeVisible();
  await expect(page.locator('#duelSummary'), 'who would fight here').not.toContainText('摩沃恩');
  await expect(stage).toBeHidden();
  const odds = page.locator('#duelOdds');
  await pickFighters(page, '克朗维（霜裂巡礼）', '摩沃恩（维林）');
  await expect(odds).toContainText('第一场不妨换一位');
  // The hint depends on who stands on which side: the same two fighters, swapped, no longer bring
  // it up.
  await page.getByRole('button', { name: '交换双方' }).click();
  await expect(odds).not.toContainText('第一场不妨换一位');
  await goToGauntlet(page);
  await expect(stage).toBeVisible();
  await goToSoloPage();
  // Starting a solo battle takes the place of the waiting gauntlet, so the gauntlet's page
  // afterwards offers a new start instead of the stage.
  await page.getByRole('button', { name: '开始单人对战' }).click();
  await expect(stage).toBeVisible();
  await click(page.locator('#duelExitFocusBtn'));
  await goToGauntlet(page);
  await expect(page.locator('#karveltStartBtn')).toBeVisible();
  await expect(stage).toBeHidden();
});
