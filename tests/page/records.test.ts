// What a player decides of a life himself, and the record of it that he takes away.
import type { Page } from '@playwright/test';
import { expect, test } from './page-test.ts';
import { receive } from './received-file.ts';
import { FAST, openWheel } from './wheel-player.ts';

async function downloadRecord(page: Page): Promise<string> {
  // Matches from the start of the name only, so whatever follows the word on the button does not
  // matter.
  await page.getByRole('button', { name: /^结果/ }).click();
  // A buffer turned into a string is decoded as UTF-8, which the Chinese text of the record needs.
  return String((await receive(page, () => page.getByRole('button', { name: '下载 MD' }).click())).buffer);
}

async function openSettings(page: Page): Promise<void> {
  await page.getByRole('button', { name: /^(转盘)?设置$/ }).click();
}

test('a half-custom life chooses when it begins, and its record says so', async ({ page }) => {
  await openWheel(page, { settings: FAST });
  await openSettings(page);
  await page.getByRole('radio', { name: '半自定义' }).check();
  await page.getByRole('button', { name: '关闭' }).click();
  // A name matches as a substring unless it is exact, and other buttons may contain this word.
  await page.getByRole('button', { name: '抽取', exact: true }).click();
  await page.getByRole('combobox', { name: '半自定义自选' }).selectOption('科兰迪决战时期');
  await page.getByRole('button', { name: '使用此选项' }).click();
  // The heading of the next question shows that the choice has been taken in, so the record is not
  // fetched too early.
  await expect(page.getByRole('heading', { name: '穿越后的地点' })).toBeVisible();
  // The line break at the end belongs to the check: nothing may follow the chosen value on its
  // line.
  expect(await downloadRecord(page)).toContain('2. **穿越后的时间点**（自选）：科兰迪决战时期\n');
});
