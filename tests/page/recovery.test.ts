// What a player meets when the server is busy or files do not arrive: a plain word, and a way on.
import type { Page } from '@playwright/test';
import { openBattlePage, pickFighters } from './duel-player.ts';
import { expect, test } from './page-test.ts';

interface Trouble {
  /** Which requests meet it. */
  files: RegExp;
  /** How many of them, before all is well again. */
  times: number;
}

/** These requests fail as if the network were gone; answers how many have been made. */
async function lose(page: Page, { files, times }: Trouble): Promise<() => number> {
  // Shared by the route handler, which counts up, and the function handed back, which reads the
  // count at the moment it is called.
  let asked = 0;
  await page.route(files, (route) => {
    asked += 1;
    // With times 1 the first request fails and the second goes through, so asked() gives 2 after
    // one retry. With infinity the comparison holds for every request, until the route is taken
    // away.
    return asked <= times ? route.abort() : route.continue();
  });
  return () => asked;
}

const guestWay = (page: Page) => page.getByRole('button', { name: /忘了吧/ });
const status = (page: Page) => page.locator('#loginCardStatus');

/**
 * Routes must be set before this is called, since the first requests go out as soon as the address
 * is opened.
 */
async function tapGuestWay(page: Page): Promise<void> {
  await page.goto('./');
  await page.getByRole('button', { name: '知道了' }).click();
  await guestWay(page).click();
}

const isInside = (page: Page): Promise<void> => expect(page.locator('#loginCardGate')).toBeHidden();

// These tests provoke failed requests, so the messages they leave are announced as expected
// beforehand. The void drops the number that push returns.
test.beforeEach(({ watch }) => void watch.expected.push('net::ERR_FAILED', ' 404 ', '404 http'));

test('a busy server tells the place in the line, and then lets in', async ({ page }) => {
  let polls = 0;
  await page.route(/bootstrap-admission\?/, (route) => {
    polls += 1;
    // The first two polls are answered with a place in the line, 37, and a pause of 900 ms; the
    // third reaches the real server, which lets in.
    return polls < 3
      ? route.fulfill({ status: 202, json: { queuePosition: 37, pollAfterMs: 900 } })
      : route.continue();
  });
  await page.goto('./');
  await expect(status(page)).toHaveText('当前访问人数较多，正在按组进入；前方约 37 人……');
  await page.getByRole('button', { name: '知道了' }).click();
  await guestWay(page).click();
  await isInside(page);
});

test('a server that is silent at first is asked again', async ({ page }) => {
  await lose(page, { files: /bootstrap-admission\?/, times: 1 });
  await page.goto('./');
  await expect(status(page)).toContainText('正在连接正式服务器入口（1/重试）');
  await page.getByRole('button', { name: '知道了' }).click();
  await guestWay(page).click();
  await isInside(page);
});

test('without the entry itself the next tap loads the page anew, and leads in', async ({ page }) => {
  await lose(page, { files: /modules\/entry/, times: 1 });
  await page.goto('./');
  await expect(status(page)).toHaveText('登录模块加载失败：网络异常。请点击重试。');
  await page.getByRole('button', { name: '知道了' }).click();
  // Ticked before the tap that loads the page anew. The last line of the test checks that the
  // choice was carried across the reload.
  await page.getByText('以极简模式加载').click();
  // One tap has to do both: load the page again and then lead in. There is no second click.
  await guestWay(page).click();
  await isInside(page);
  await expect(page.locator('body'), 'what was ticked counts').toHaveClass(/duel-lite-mode/);
});

test('without its first styles the page fetches them again, and the gate can be used', async ({ page }) => {
  const asked = await lose(page, { files: /assets\/index-.*css/, times: 1 });
  await tapGuestWay(page);
  await isInside(page);
  // Exactly two requests: the one that failed and one more. A higher number would mean that the
  // styles are fetched again without need.
  expect(asked()).toBe(2);
});

// Makes three tests, one for each kind of file that can vanish when the site is published anew.
for (const { name, files } of [
  { name: 'code', files: /chunks\/(login|runtime)-/ },
  { name: 'markup', files: /assets\/pages-/ },
  { name: 'styles', files: /assets\/styles\/app-/ },
])
  test(`a page whose ${name} the site no longer has loads itself anew, once`, async ({ page }) => {
    let visits = 0;
    // Counts every navigation of the page: the opening is the first, the reload that the page
    // starts itself is the second.
    page.on('framenavigated', () => {
      visits += 1;
    });
    // During the first visit the files are gone; from the second on they are served, as they would
    // be to a page of the new build.
    await page.route(files, (route) => (visits < 2 ? route.fulfill({ status: 404 }) : route.continue()));
    // Returns as soon as the navigation is committed. The page may reload itself before its load
    // event, and waiting for that event could be cut short.
    await page.goto('./', { waitUntil: 'commit' });
    await expect.poll(() => visits).toBe(2);
    await page.getByRole('button', { name: '知道了' }).click();
    await guestWay(page).click();
    await isInside(page);
    // Looked at again at the end, so that a late third load would be noticed too.
    expect(visits).toBe(2);
  });

for (const file of ['modules/login-card.js', 'build.txt'])
  test(`a page that meets ${file} of another build loads itself anew, once, before anything begins`, async ({
    page,
    watch,
  }) => {
    watch.expected.push('网站刚刚更新');
    // The answer below stays wrong through both visits, unlike in the tests above. The page must
    // then stop after one reload and say so, instead of loading itself in circles.
    let visits = 0;
    page.on('framenavigated', () => {
      visits += 1;
    });
    let isReplaced = true;
    await page.route(new RegExp(file), (route) =>
      isReplaced
        ? route.fulfill({ contentType: 'text/javascript', body: '__VESK_JOIN_PAGE__("another");' })
        : route.continue(),
    );
    await tapGuestWay(page);
    await expect.poll(() => visits).toBe(2); // the page says so before it goes, too
    await expect(status(page)).toContainText('网站刚刚更新，请刷新页面');
    expect(visits).toBe(2);
    // Nothing may have started from mixed builds, so the flag that the start has begun must still
    // be unset.
    expect(await page.evaluate('globalThis.__VESK_SITE_RUNTIME_BOOTSTRAP_STARTED__')).toBeFalsy();

    isReplaced = false;
    await page.reload();
    // The two cases go on differently once the right file is back: with build.txt the page leads
    // in without another tap, with the module the guest way is tapped again.
    if (file !== 'build.txt') await guestWay(page).click();
    await isInside(page);
  });

test('a tap on the gate before its code has come is answered once it has', async ({ page }) => {
  // Holds the chunk back until the page says that it is loading. The tap is thus certain to come
  // before the code, however fast the machine is.
  await page.route(/chunks\/gate-/, async (route) => {
    await status(page).filter({ hasText: '正在加载登录模块，请稍候……' }).waitFor();
    await route.continue();
  });
  // A plain goto would wait for the load event, which can depend on the chunk held back above, and
  // the tap that frees it would never come.
  await page.goto('./', { waitUntil: 'commit' });
  await page.getByRole('button', { name: '知道了' }).click();
  await guestWay(page).click();
  await isInside(page);
});

test('a browser that keeps nothing still plays', async ({ page }) => {
  await page.addInitScript(() => {
    const refuse = (): never => {
      throw new DOMException('denied', 'SecurityError');
    };
    // The getter throws as soon as the store is so much as read from window, before any method of
    // it is called. As an init script it is in place before the page's own code.
    for (const store of ['localStorage', 'sessionStorage', 'indexedDB'])
      Object.defineProperty(window, store, { get: refuse });
  });
  await tapGuestWay(page);
  await isInside(page);
  await expect(page.getByRole('button', { name: '抽取', exact: true })).toBeEnabled();
});

test('damaged things that the browser kept are forgotten', async ({ page }) => {
  await tapGuestWay(page);
  await isInside(page);
  const kept = await page.evaluate(() => {
    const damage = (store: Storage): string[] => {
      const keys = Object.keys(store);
      // An unfinished piece of JSON, which makes JSON.parse throw. The keys stay, so the page
      // finds each entry and has to cope with its value.
      for (const key of keys) store.setItem(key, '{"');
      return keys;
    };
    return [...damage(localStorage), ...damage(sessionStorage)];
  });
  // Guards the test itself: with nothing stored there would be nothing damaged, and the rest would
  // pass without proving much.
  expect(kept.length).toBeGreaterThan(3);
  // Opens the address again, so the page starts anew on the damaged entries.
  await tapGuestWay(page);
  await isInside(page);
  await expect(page.getByRole('button', { name: '抽取', exact: true })).toBeEnabled();
});

// Each row names files that never arrive and the words the gate must show for them. The message
// differs with the kind of file.
for (const { name, files, message } of [
  {
    name: 'a runtime chunk',
    files: /runtime-fight/,
    message: '核心资源加载失败：tool-fight。请检查网络后重试。',
  },
  {
    name: 'what the runtime chunks share',
    files: /chunks\/runtime-/,
    message: '网络异常，网站代码没有载齐',
  },
  {
    name: 'a critical module',
    files: /modules\/character/,
    message: '网络异常，未能载入 modules/character。',
  },
  {
    name: 'the wheels',
    files: /data\/wheels\.json/,
    message: '运行时资源加载失败：./data/wheels.json',
  },
])
  test(`without ${name} the gate says so, and the next tap leads in`, async ({ page }) => {
    await lose(page, { files, times: Number.POSITIVE_INFINITY });
    await tapGuestWay(page);
    await expect(status(page)).toContainText(message);
    // The failure has no end of its own, so the routes are removed before the next tap; that tap
    // must fetch again what was lost.
    await page.unrouteAll();
    await guestWay(page).click();
    await isInside(page);
  });

test('a start that fails behind its documents is reported once and waits for the next tap', async ({
  page,
}) => {
  // The document arrives and does have a list, but its one wheel is null. So the loading succeeds
  // and the failure comes later, while the data is being used.
  await page.route(/data\/wheels\.json/, (route) => route.fulfill({ json: { wheels: [null] } }));
  await tapGuestWay(page);
  await expect(status(page)).toContainText('网站数据加载失败');
  // The route is still there, so the second try fails in the same way. The button must be usable
  // again after it, not stay locked.
  await guestWay(page).click();
  await expect(status(page)).toContainText('网站数据加载失败');
  await expect(guestWay(page)).toBeEnabled();
  await expect(guestWay(page), 'the yellow lies under the retry').toHaveCSS(
    'background-color',
    'rgb(255, 207, 0)',
  );
});

test('wheels without their list are fetched again at the next tap', async ({ page }) => {
  // Here the list itself is absent, which the gate can tell by name. Once the route is gone, the
  // next tap must fetch the document again and not reuse the bad one.
  await page.route(/data\/wheels\.json/, (route) => route.fulfill({ json: { version: 3 } }));
  await tapGuestWay(page);
  await expect(status(page)).toContainText('data/wheels.json 没有转盘列表');
  await page.unrouteAll();
  await guestWay(page).click();
  await isInside(page);
});

test('after a gap in the network the rest of the game still arrives', async ({ page }) => {
  const missing = page.getByText('网络不稳，还没有载入：对战、联机和社区等页面。正在重试。');
  // The five failures are shared by all files that match, not counted for each of them. After the
  // fifth, everything passes.
  await lose(page, { files: /modules\/main|chunks\/(rules|application)-/, times: 5 });
  await tapGuestWay(page);
  // The wheel does not wait for the rest: the player is inside while the notice about the missing
  // pages is still shown.
  await isInside(page);
  await expect(missing).toBeVisible();
  // Nobody taps anything in between, so the page has to succeed by its own retries.
  await expect(missing).toBeHidden();
  await openBattlePage(page, '单人对战');
  await expect(page.getByRole('button', { name: '开始单人对战' })).toBeVisible();
});

test('a tap on the duel before its code has come is answered once it has', async ({ page }) => {
  const soloPage = page.getByRole('tab', { name: '单人对战' });
  // The chunk is released only when the duel page shows itself busy, which proves that the tap
  // came first.
  await page.route(/chunks\/application-/, async (route) => {
    await page.locator('#duel [aria-busy]').waitFor();
    await route.continue();
  });
  await tapGuestWay(page);
  await isInside(page);
  await page.locator('.tab[data-tab="duel"]').click();
  // The tab is tapped while its code may still be on the way; the start button appears only if
  // that tap was remembered.
  await soloPage.click();
  await expect(page.getByRole('button', { name: '开始单人对战' })).toBeVisible();
});

test('no duel starts without its rules, and once they are there it is counted with them', async ({
  page,
}) => {
  const lost = /runtime\/resource-rules/;
  // Kept failing until the refusal has been seen, or the page's own retry could bring the rules
  // before the button is pressed.
  await lose(page, { files: lost, times: Number.POSITIVE_INFINITY });
  await tapGuestWay(page);
  await expect(page.getByText('网络不稳，还没有载入：对战数据。正在重试。')).toBeVisible();
  await openBattlePage(page, '单人对战');
  await pickFighters(page, '布拉斯（维林）', '摩沃恩（维林）');
  const refusal = page.waitForEvent('dialog');
  // Not awaited yet: the click may not finish while its dialog is open. First the dialog is
  // accepted, then the click is awaited. The promise of the dialog can be awaited twice and gives
  // the same dialog.
  const press = page.getByRole('button', { name: '开始单人对战' }).click();
  await (await refusal).accept();
  await press;
  expect((await refusal).message()).toContain('对战数据还没有载齐');
  await page.unroute(lost);
  // Waits until the page has fetched the rules by itself. Pressed earlier, the button would only
  // be refused again.
  await expect(page.getByText('网络不稳')).toBeHidden();
  await page.getByRole('button', { name: '开始单人对战' }).click();
  await expect(page.locator('#duelBattle')).toContainText('366');
});

test('when the rest never arrives, the wheel stays, and nothing asks for it in circles', async ({ page }) => {
  const asked = await lose(page, { files: /modules\/main/, times: Number.POSITIVE_INFINITY });
  await tapGuestWay(page);
  await isInside(page);
  // That nothing more happens cannot be waited for as an event, so the test gives the page a fixed
  // time to misbehave.
  await page.waitForTimeout(1500);
  // A few retries are allowed, at most five requests in all; a loop without pauses would go far
  // beyond that.
  expect(asked()).toBeLessThan(6);
  await isInside(page);
});

test('without any optional document the page still gets ready', async ({ page }) => {
  await page.addInitScript(() => {
    // The event may be over before the test can look, so a listener set up ahead of the page's
    // code leaves a mark on the body that stays.
    document.addEventListener('vesk-runtime-ready', () => document.body.setAttribute('data-ready', ''));
  });
  // A 404 is an answer, unlike the aborted requests above: the server is there but does not have
  // these files.
  await page.route(/data\/(battle|ai-|card_prompt)/, (route) => route.fulfill({ status: 404 }));
  await tapGuestWay(page);
  await isInside(page);
  await expect(page.locator('body[data-ready]')).toBeAttached();
});
