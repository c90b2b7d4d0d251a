// A player who uses the AI. Each test's own server asks a scripted endpoint, `ai`.
import type { Page } from '@playwright/test';
import { type ScriptedEndpoint, startScriptedEndpoint } from '../scripted-endpoint.ts';
import { test as base } from './own-server.ts';

export { expect } from './page-test.ts';

/**
 * Tests search received headers, answers and reports for this exact text, so it must not occur
 * there by chance.
 */
export const OWN_KEY = 'key.of.the.player.0815';

/**
 * The server settings depend on `ai`, so Playwright starts the endpoint first and the server is
 * given its environment. What stands after `use` runs once the test is over.
 */
export const test = base.extend<{ ai: ScriptedEndpoint }>({
  // biome-ignore lint/correctness/noEmptyPattern: Playwright reads the names from this pattern.
  ai: async ({}, use) => {
    const ai = await startScriptedEndpoint();
    await use(ai);
    await ai.stop();
  },
  serverSettings: ({ ai }, use) => use(ai.environment),
});

export async function openAiSettings(page: Page): Promise<void> {
  // `isVisible` answers at once without waiting. The menu is opened only when the settings button
  // is not already in view.
  if (!(await page.locator('#globalSettingsBtn').isVisible())) await page.locator('#moreBtn').click();
  await page.locator('#globalSettingsBtn').click();
}

export const closeAiSettings = (page: Page): Promise<void> => page.locator('#globalSettingsCloseBtn').click();

export async function chooseAiMode(page: Page, mode: 'off' | 'default'): Promise<void> {
  await openAiSettings(page);
  await page.locator('#aiProviderMode').selectOption(mode);
  await closeAiSettings(page);
}

export async function useOwnEndpoint(page: Page, endpoint: ScriptedEndpoint): Promise<void> {
  await openAiSettings(page);
  // The mode comes first: the address field is hidden in default mode, and `fill` waits for a
  // visible field.
  await page.locator('#aiProviderMode').selectOption('custom');
  await page.locator('#aiBaseUrlInput').fill(endpoint.baseUrl);
  await page.locator('#aiModelInput').fill('own-model');
  await page.locator('#aiByokKeyInput').fill(OWN_KEY);
  await closeAiSettings(page);
}
