// The way in, in a browser and in the phone app, and the frame behind it. `npm run shots -- -g gate`.
import type { Page } from '@playwright/test';
import { pressInBar } from '../../tests/page/admin-player.ts';
import { openGate, receiveFile, sign } from '../../tests/page/card-player.ts';
import { openTab } from '../../tests/page/community-player.ts';
import { test } from '../../tests/page/page-test.ts';
import { openWheel } from '../../tests/page/wheel-player.ts';
import { takePicture } from './picture.ts';

/**
 * Adds no prefix of its own, unlike the other scenes. The tests below must therefore keep their
 * names apart themselves.
 */
async function shoot(page: Page, name: string): Promise<void> {
  await page.waitForTimeout(500);
  await takePicture(page, name);
}

const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).first().click();

test('gate: the notice, the line, and a file that does not come', async ({ page, watch }) => {
  // This is what Chromium reports for the request aborted further down. It is announced before the
  // page is opened.
  watch.expected.push('net::ERR_FAILED');
  // Answers every request for admission with place 37 and another try after 900 ms, so the page
  // stays in the line for as long as this route stands.
  await page.route(/bootstrap-admission\?/, (route) =>
    route.fulfill({ status: 202, json: { queuePosition: 37, pollAfterMs: 900 } }),
  );
  await page.goto('./');
  await shoot(page, 'notice');
  await press(page, '知道了');
  await shoot(page, 'gate-queue');
  // With the route gone, the next request reaches the server and the page is let in. The version
  // appears once the login card's code has run.
  await page.unrouteAll();
  await page.waitForFunction('globalThis.VeskLoginCard?.version');
  await shoot(page, 'gate');
  // Set only after the first entry, and followed by a reload so that the page starts afresh with
  // this file failing.
  await page.route(/data\/wheels\.json/, (route) => route.abort());
  await page.reload();
  await page.waitForFunction('globalThis.VeskLoginCard?.version');
  await press(page, /忘了吧/);
  await page.locator('#loginCardStatus', { hasText: '加载失败' }).waitFor();
  await shoot(page, 'gate-error');
});

test('gate: a season card', async ({ page }) => {
  await openGate(page);
  await press(page, '登记霜裂巡礼第二赛季比赛卡');
  await press(page, '确认签名');
  await shoot(page, 'season-signature');
  // The picture is taken inside the callback, straight after the signing and before the callback
  // ends.
  await receiveFile(page, async () => {
    await sign(page, '一号选手');
    await shoot(page, 'season-card');
  });
  await page.waitForFunction('VeskLoginCard.isRuntimeReady()');
  await shoot(page, 'season-wheel');
  await press(page, /^(转盘)?设置$/);
  await page.locator('#competitionAutoGradeBtn').scrollIntoViewIfNeeded();
  await shoot(page, 'season-settings');
});

test('gate: the phone app', async ({ page, watch }) => {
  watch.expected.push('mobile-build.json');
  // Runs before the page's own scripts, so they find the app when they first look for it. It must
  // come before `goto`.
  await page.addInitScript(phoneApp);
  await page.goto('./');
  await page.getByRole('button', { name: '重试更新' }).waitFor();
  await shoot(page, 'app-update');
  await page.keyboard.press('Escape');
  // Sends the event directly, without the checks for visibility and for covering elements that
  // `click` would make.
  await page.getByRole('button', { name: '登陆卡保存库', exact: true }).dispatchEvent('click');
  await shoot(page, 'app-library');
});

test('gate: what a guest finds behind it', async ({ page }) => {
  await openWheel(page);
  await openTab(page, 'aiNarrative');
  await shoot(page, 'guest-story');
  await openTab(page, 'debateForum');
  await shoot(page, 'guest-forum');
  await pressInBar(page, /^结果/);
  await shoot(page, 'log-empty');
  await pressInBar(page, /^更新日志/);
  await shoot(page, 'changelog');
  // Only some layouts show this button. Elsewhere the picture is left out and the scene goes on.
  if (await page.locator('#moreBtn').isVisible()) {
    await press(page, '更多');
    await shoot(page, 'more');
  }
  await page.evaluate('VeskFemboyEasterEgg.show()');
  await shoot(page, 'easter-egg');
});

/** Runs in the page: an app that keeps two cards and cannot reach its update. */
function phoneApp(): void {
  // Playwright sends this function to the page as text, so it can use nothing from outside its own
  // body. The fixed size and time keep the library's picture the same on each run.
  const cards = ['末班车', '给咒灵让座的人'].map((name) => ({
    filename: `${name}.png`,
    bytes: 48_000,
    modifiedAt: Date.UTC(2026, 9, 31, 12, 14),
    contentUri: `content://cards/${name}`,
  }));
  // Stands in for the storage calls whose answers these scenes do not need: it resolves to an
  // empty object instead of failing.
  const nothing = async () => ({});
  const Plugins = {
    NativeUpdate: { syncWebPackage: async () => ({ ok: false, error: '网络不可用' }) },
    LoginCardStorage: {
      listCards: async () => ({ cards }),
      saveCard: nothing,
      readCard: nothing,
      pickCard: nothing,
    },
  };
  Object.assign(globalThis, {
    Capacitor: { isNativePlatform: () => true, getPlatform: () => 'android', Plugins },
  });
}
