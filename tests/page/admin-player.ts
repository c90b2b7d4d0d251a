// An administrator: has the server's one-time address, and switches the debug mode on and off.
import { spawn } from 'node:child_process';
import type { Page } from '@playwright/test';
import { test as base } from './page-test.ts';

/** A server of its own, since the address that lets an administrator in works once. */
export const test = base.extend<{ entrance: string }>({
  // biome-ignore lint/correctness/noEmptyPattern: Playwright reads the names from this pattern.
  entrance: async ({}, use, info) => {
    const server = spawn('node', ['dist/server/main.js'], {
      env: { ...process.env, PORT: '0', ADMIN_NAME: '值班员', DATA_DIR: info.outputPath('server-data') },
    });
    const address = await new Promise<string>((resolve) => {
      let said = '';
      server.stdout.on('data', (text) => {
        said += text;
        const [found] = /http:\S+enter\?code=\S+/.exec(said) ?? [];
        if (found) resolve(found);
      });
    });
    await use(address);
    server.kill();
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
