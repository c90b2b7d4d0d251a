// Every page test also fails on console errors, uncaught errors and refused requests.
import { type BrowserContext, test as base, expect, type Page } from '@playwright/test';
import { declineOffers } from './tutorial-player.ts';

export { expect };

export interface PageWatch {
  /** What went wrong in the page so far. */
  problems: string[];
  /** Troubles that the test causes on purpose: a problem that contains one of these texts is none. */
  expected: string[];
}

export const test = base.extend<{ watch: PageWatch; isOfferedCourses: boolean }>({
  isOfferedCourses: [false, { option: true }],
  context: async ({ context, isOfferedCourses }, use) => {
    if (!isOfferedCourses) await declineOffers(context);
    await skipEasterEgg(context);
    await use(context);
  },
  // biome-ignore lint/correctness/noEmptyPattern: Playwright reads the names from this pattern.
  baseURL: async ({}, use) => use(`http://127.0.0.1:${process.env.SITE_PORT}/`),
  watch: [
    async ({ page }, use) => {
      const watch: PageWatch = { problems: [], expected: [] };
      watchPage(page, watch);
      await use(watch);
      const isExpected = (problem: string): boolean => watch.expected.some((text) => problem.includes(text));
      expect(watch.problems.filter((problem) => !isExpected(problem))).toEqual([]);
    },
    { auto: true },
  ],
});

/** It covers one page in five hundred, and a whole run opens hundreds. */
export async function skipEasterEgg(browser: BrowserContext | Page): Promise<void> {
  await browser.addInitScript('globalThis.__VESK_FEMBOY_EASTER_EGG_TRIED__ = true');
}

/** A test with more than one page has the others watched too. */
export function watchPage(page: Page, watch: PageWatch): void {
  page.on('console', (message) => {
    if (message.type() === 'error')
      watch.problems.push(`console: ${message.text()} ${message.location().url}`);
  });
  page.on('pageerror', (error) => watch.problems.push(`uncaught: ${error.message}`));
  page.on('response', (response) => {
    if (response.status() >= 400) watch.problems.push(`${response.status()} ${response.url()}`);
  });
}
