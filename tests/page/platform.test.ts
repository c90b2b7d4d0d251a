// The page inside its shells, in a real browser: the phone's back gesture and preferences, the installation's
// own key, and the problem report.
import type { Page } from '@playwright/test';
import { expect, test } from './page-test.ts';
import { receive } from './received-file.ts';

/** Before any of the page's own code runs: the bridge of the phone app. Its preferences survive a reload. */
function phoneApp(): void {
  // The prefix keeps the phone's preferences apart from what the page itself puts into the same
  // storage.
  const kept = (key: string): string => `phone-preferences/${key}`;
  const phone = {
    // Does nothing until the page registers its listener, so a press during the start would go
    // unnoticed.
    pressBack: (): unknown => undefined,
    isNativePlatform: () => true,
    getPlatform: () => 'android',
    Plugins: {
      App: {
        // The name of the event is ignored and a later listener replaces the earlier one. This is
        // enough as long as the page listens for nothing else after the back gesture.
        addListener(_event: string, listener: () => unknown) {
          phone.pressBack = listener;
        },
      },
      Preferences: {
        // A key that was never set gives a value of null, as getItem does.
        get: async ({ key }: { key: string }) => ({ value: localStorage.getItem(kept(key)) }),
        set: async ({ key, value }: { key: string; value: string }) => localStorage.setItem(kept(key), value),
      },
    },
  };
  // Playwright sends the function to the page as text, so it can use nothing from outside its own
  // body. It runs again at each load and builds a new bridge, while the stored preferences remain.
  Object.assign(globalThis, { Capacitor: phone });
}

/**
 * Hands back what the page's listener answers: true when the press closed something, false when
 * nothing was left to close.
 */
const pressBack = (page: Page): Promise<unknown> =>
  page.evaluate(() =>
    (globalThis as unknown as { Capacitor: { pressBack(): unknown } }).Capacitor.pressBack(),
  );

async function enterAsGuest(page: Page): Promise<void> {
  await page.goto('./');
  await page.getByRole('button', { name: '知道了' }).click();
  await page.getByRole('button', { name: /忘了吧/ }).click();
  // The wait matters to findInBar, which looks for its button without waiting.
  await expect(page.getByRole('button', { name: '抽取' })).toBeVisible();
}

/** A phone keeps the less frequent ways behind 更多. */
async function findInBar(page: Page, name: string) {
  const more = page.getByRole('button', { name: '更多' });
  // isVisible answers at once. Asked too early it would say no, and the way behind 更多 would not be
  // found on a phone.
  if (await more.isVisible()) await more.click();
  return page.getByRole('button', { name });
}

test('in the phone app, one press on back takes one thing away', async ({ page }) => {
  await page.addInitScript(phoneApp);
  await page.goto('./');
  const root = page.locator('html');
  // The start has to be over before the first press, so that the page has had time to register its
  // listener.
  await expect(root).toHaveAttribute('data-vesk-app-booting', 'false');
  await expect(root).toHaveAttribute('data-vesk-app-ui', 'mobile');

  const notice = page.getByRole('dialog', { name: '最新公告' });
  await expect(notice).toBeVisible();
  expect(await pressBack(page)).toBe(true);
  await expect(notice).toBeHidden();
  expect(await pressBack(page)).toBe(false);
});

test('the phone app remembers where its screen may reach', async ({ page }) => {
  await page.addInitScript(phoneApp);
  await enterAsGuest(page);
  await (await findInBar(page, 'AI 设置')).click();
  await page.getByLabel('异形屏区域').selectOption('填充满整个屏幕');
  const root = page.locator('html');
  await expect(root).toHaveAttribute('data-vesk-display-cutout', 'full');
  await page.reload();
  await expect(root).toHaveAttribute('data-vesk-display-cutout', 'full');
});

test('an installation keeps one key, and nobody can read it out', async ({ page }) => {
  await enterAsGuest(page);
  // Asks the page to sign a small request and keeps only the prefix that names the installation.
  // Equal prefixes before and after the reload show that the key was kept and not made anew.
  const prove = () =>
    page.evaluate(async () => {
      const { VeskDeviceIdentity } = globalThis as unknown as {
        VeskDeviceIdentity: { authorizeAiRequest(request: object): Promise<{ installationPrefix: string }> };
      };
      return (await VeskDeviceIdentity.authorizeAiRequest({ body: '{}' })).installationPrefix;
    });
  await page.waitForFunction(() => 'VeskDeviceIdentity' in globalThis);
  const installation = await prove();
  expect(installation).toHaveLength(8);
  const isExtractable = await page.evaluate(
    () =>
      new Promise((resolve, reject) => {
        const opening = indexedDB.open('vesk-device-identity-v1');
        opening.onerror = () => reject(opening.error);
        opening.onsuccess = () => {
          const reading = opening.result.transaction('identities').objectStore('identities').get('primary');
          // With extractable set to false, Web Crypto refuses to export the private key, even to
          // the page's own scripts.
          reading.onsuccess = () => resolve(reading.result.privateKey.extractable);
        };
      }),
  );
  expect(isExtractable).toBe(false);

  await page.reload();
  await page.waitForFunction(() => 'VeskDeviceIdentity' in globalThis);
  expect(await prove()).toBe(installation);
});

test('the problem report tells what happened and keeps secrets to itself', async ({ page }) => {
  await enterAsGuest(page);
  // Planted so that the search through the whole text of the report has something to find if
  // stored values were copied into it.
  await page.evaluate(() => localStorage.setItem('my-token', 'very-secret'));
  const file = await receive(page, async () => (await findInBar(page, '下载问题报告')).click());
  expect(file.name).toMatch(/^vesk-diagnostic-report-\d{14}\.json$/);
  const text = String(file.buffer);
  expect(text).not.toContain('very-secret');
  const report = JSON.parse(text);
  expect(report.errors).toEqual([]);
  expect(report.stateSummary.activeTab).toBe('run');
  // Each path has to be a full address, since new URL throws on a relative one.
  expect(report.requests.map(({ path }: { path: string }) => new URL(path).pathname)).toContain(
    '/data/wheels.json',
  );
});
