// An administrator: has the server's one-time address, and switches the debug mode on and off.
import type { Page } from '@playwright/test';
import { startBuiltServer } from '../../scripts/server-process.ts';
import { test as base } from './page-test.ts';

/** A server of its own, since the address that lets an administrator in works once. */
export const test = base.extend<{ entrance: string }>({
  // biome-ignore lint/correctness/noEmptyPattern: Playwright reads the names from this pattern.
  entrance: async ({}, use, info) => {
    const server = await startBuiltServer({
      env: { ...process.env, ADMIN_NAME: '值班员', DATA_DIR: info.outputPath('server-data') },
      greeting: /http:\S+enter\?code=\S+(?=\n)/,
    });
    await use(server.address);
    await server.stop();
  },
  baseURL: async ({ entrance }, use) => use(new URL('/', entrance).href),
});

export const isPhone = (page: Page): boolean => (page.viewportSize()?.width ?? 0) < 900;

export async function pressInBar(page: Page, name: RegExp): Promise<void> {
  if (isPhone(page)) await page.getByRole('button', { name: '更多' }).click();
  await page.getByRole('button', { name }).click();
}

export async function switchDebugMode(page: Page): Promise<void> {
  await pressInBar(page, /AI 设置/);
  await page.getByLabel('启用调试模式').click();
}
