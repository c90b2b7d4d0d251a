// Every page test also fails on console errors, uncaught errors and refused requests.
import {
  type BrowserContext,
  type BrowserContextOptions,
  test as base,
  expect,
  type Page,
} from '@playwright/test';
import { fixClock, seedChance } from './chance.ts';
import { declineOffers } from './tutorial-player.ts';

export { expect };

export interface PageWatch {
  /** What went wrong in the page so far. */
  problems: string[];
  /** Troubles that the test causes on purpose: a problem that contains one of these texts is none. */
  expected: string[];
}

interface Visits {
  isOfferedCourses: boolean;
  /** For what the page measures by the time of day. Its duels differ from run to run then. */
  hasRunningClock: boolean;
  watch: PageWatch;
  /** Somebody else, in a browser of his own: a second tab would become the first one's player. */
  newcomer: (device?: BrowserContextOptions) => Promise<Page>;
}

export const test = base.extend<Visits>({
  isOfferedCourses: [false, { option: true }],
  hasRunningClock: [false, { option: true }],
  context: async ({ context, isOfferedCourses, hasRunningClock }, use) => {
    if (!isOfferedCourses) await declineOffers(context);
    await skipEasterEgg(context);
    await seedChance(context);
    if (!hasRunningClock) await fixClock(context);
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
  newcomer: async ({ browser, hasRunningClock, watch }, use) => {
    const contexts: BrowserContext[] = [];
    await use(async (device) => {
      const context = await browser.newContext(device);
      contexts.push(context);
      await declineOffers(context);
      await skipEasterEgg(context);
      await seedChance(context, 1 + contexts.length); // two who draw alike would send the same ids
      if (!hasRunningClock) await fixClock(context);
      const page = await context.newPage();
      watchPage(page, watch);
      return page;
    });
    for (const context of contexts) await context.close();
  },
});

/** It covers one page in five hundred, and a whole run opens hundreds. */
const skipEasterEgg = (context: BrowserContext) =>
  context.addInitScript('globalThis.__VESK_FEMBOY_EASTER_EGG_TRIED__ = true');

/** A test with more than one page has the others watched too. */
export function watchPage(page: Page, watch: PageWatch): void {
  page.on('console', (message) => {
    if (message.type() === 'error')
      watch.problems.push(`console: ${message.text()} ${message.location().url}`);
  });
  page.on('pageerror', (error) => {
    // Firefox has no storage for a page that is still empty, and the tests' own scripts run there too.
    if (page.url() !== 'about:blank') watch.problems.push(`uncaught: ${error.message}`);
  });
  page.on('response', (response) => {
    if (response.status() >= 400) watch.problems.push(`${response.status()} ${response.url()}`);
  });
}
