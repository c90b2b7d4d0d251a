// The gate and the ways through the page, as a player finds them.
import type { Page } from '@playwright/test';
import { expect, test } from './page-test.ts';
import { expectSoundScreen } from './screen-check.ts';

/**
 * The notice stands before the gate on a first visit, so nothing behind it can be pressed until
 * this has run. The address is relative to the configured base URL.
 */
async function closeNotice(page: Page): Promise<void> {
  await page.goto('./');
  await page.getByRole('button', { name: '知道了' }).click();
}

async function enterAsGuest(page: Page): Promise<void> {
  await closeNotice(page);
  await page.getByRole('button', { name: /忘了吧/ }).click();
  // Waiting for the draw button keeps callers from acting while the gate is still closing. Without
  // exact, the name would also match longer ones that contain it, such as 一键抽取到评级.
  await expect(page.getByRole('button', { name: '抽取', exact: true })).toBeVisible();
}

/**
 * Where the viewport has no fixed size, the width counts as 0, and so as a phone.
 */
const isPhone = (page: Page): boolean => (page.viewportSize()?.width ?? 0) < 900;

test('a guest is let in, stays in after a reload, and can go back to the gate', async ({ page }) => {
  await enterAsGuest(page);
  await page.reload();
  await expect(page.locator('#loginCardGate')).toBeHidden();
  // On narrow screens the way to the login card leads through the 更多 menu.
  if (isPhone(page)) await page.getByRole('button', { name: '更多' }).click();
  await page.getByRole('button', { name: '登录卡', exact: true }).click();
  await expect(page.getByRole('heading', { name: '玄契转盘登录' })).toBeVisible();
  await expect(page.locator('#loginCardStatus')).toContainText('点“使用普通登录卡登录”领一张');
  await expectSoundScreen(page, 'gate');
  await page.getByRole('button', { name: /忘了吧/ }).click();
  await expect(page.locator('#drawBtn')).toBeVisible();
});

test('the way to the tutorial leads in, and begins the first course', async ({ page }) => {
  await closeNotice(page);
  await page.getByRole('button', { name: /进入新手教学/ }).click();
  await expect(page.locator('#loginCardGate')).toBeHidden();
  await expect(page.getByRole('dialog', { name: '首次游玩' })).toBeVisible();
});

test('the keyboard alone leads from the notice to the wheel', async ({ page }) => {
  await page.goto('./');
  await page.keyboard.press('Tab');
  await expect(page.getByRole('button', { name: '知道了' })).toBeFocused();
  await page.keyboard.press('Enter');
  await page.keyboard.press('Tab');
  await page.keyboard.press('Tab');
  await expect(page.getByRole('button', { name: /忘了吧/ })).toBeFocused();
  await page.keyboard.press('Enter');
  await expect(page.locator('#loginCardGate')).toBeHidden();

  const settings = page.getByRole('button', { name: /^(转盘)?设置$/ });
  // Tabs on until the settings button has the focus, 12 times at most. The loop itself does not
  // fail: if the button is out of reach, Enter lands elsewhere and the heading check below does.
  for (
    let steps = 0;
    steps < 12 && !(await settings.evaluate((it) => it === document.activeElement));
    steps++
  )
    await page.keyboard.press('Tab');
  await page.keyboard.press('Enter');
  await expect(page.getByRole('heading', { name: '转盘设置' })).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(page.getByRole('heading', { name: '转盘设置' })).toBeHidden();
  await expect(settings).toBeFocused();
});

test('nothing is cut off, and every control is large enough for a thumb', async ({ page }) => {
  await enterAsGuest(page);
  const press = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).first().click();
  // On a wide screen this way is empty, so that round presses nothing and measures the bare page.
  const more = isPhone(page) ? ['更多'] : [];
  for (const way of [
    [/^(转盘)?设置$/],
    [/^(当前)?状态$/],
    more,
    [/^结果/],
    [...more, /^更新日志/],
    [...more, /AI 设置/],
  ]) {
    for (const name of way) await press(name);
    // Playwright sends findMisfits to the browser as source text, so it can use page globals such
    // as innerWidth but nothing from this module.
    expect(await page.locator('button, select, input, textarea').evaluateAll(findMisfits)).toEqual([]);
    if (isPhone(page)) await expectSoundScreen(page, way.join());
    await page.keyboard.press('Escape');
  }
});

/** What a player can see of the controls, but hardly press. A label around a control counts as its area. */
function findMisfits(controls: Element[]): string[] {
  // Sizes are compared before rounding: a control 43.6 wide is reported although its line reads
  // 44. An id names the control, or its HTML where it has none.
  return controls
    .filter((control) => control.checkVisibility({ visibilityProperty: true }))
    .map((control) => ({
      name: control.id || control.outerHTML,
      box: (control.closest('label') ?? control).getBoundingClientRect(),
    }))
    .filter(({ box }) => box.height < 44 || box.width < 44 || box.left < 0 || box.right > innerWidth)
    .map(({ name, box }) => `${name}: ${Math.round(box.width)} × ${Math.round(box.height)} at ${box.left}`);
}
