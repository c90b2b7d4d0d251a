// The built page loads its code in pieces, some of them by address. What two pieces share must exist once.
import type { Namespaces } from '../../game/registry/namespaces.ts';
import { expect, test } from './page-test.ts';
import { openWheel } from './wheel-player.ts';

test('the full application takes over the modules that the page already runs', async ({ page }) => {
  await openWheel(page);
  await expect(page.locator('html')).toHaveAttribute('data-vesk-tab-bridge', 'installed');
  // Runs in the page and returns only names, texts and a boolean, since live modules could not be
  // carried back whole.
  const found = await page.evaluate(() => {
    const shelf = globalThis as unknown as Namespaces & Record<string, unknown>;
    const { modules } = shelf.VeskSite.getSiteModuleRegistry();
    // Initializing again, after the page is already running, yields the warnings that are searched
    // below for missing namespaces.
    const { warnings } = shelf.VeskLegacyMain.initializeSite({ silent: true });
    return {
      isInCharge: shelf.VeskMain === shelf.VeskSite,
      secondCopies: Object.values(modules)
        .filter(({ api, legacyNamespaces: [name = ''] }) => name in shelf && shelf[name] !== api)
        .map(({ id }) => id),
      missing: warnings.filter((warning) => warning.includes('Missing required namespace')),
    };
  });
  // Lists are compared instead of counts, so a failure names the modules. An id lands in
  // `secondCopies` if the global under the module's first legacy name is a different object from
  // the registered `api`.
  expect(found).toEqual({ isInCharge: true, secondCopies: [], missing: [] });
});

test('once the page is ready, every facade has been lent all that it needs', async ({ page, isMobile }) => {
  test.skip(isMobile, 'the size of the screen is beside the point');
  // The listener has to be in place before the page's own scripts run. The attribute it leaves
  // behind can still be found if the event fired long before the wait begins.
  await page.addInitScript(() => {
    document.addEventListener('vesk-runtime-ready', () => document.body.setAttribute('data-ready', ''));
  });
  await openWheel(page);
  await page.locator('body[data-ready]').waitFor({ state: 'attached' });
  const needs = await page.evaluate(() =>
    Object.entries<{ missingDependencies?(): string[] }>(globalThis as never)
      .filter(([name, facade]) => name.startsWith('Vesk') && facade.missingDependencies)
      .map(([, facade]) => facade.missingDependencies?.()),
  );
  // Without this count the next check would pass even if no facade had been found: nine empty
  // lists flatten to an empty list, but so does no list at all.
  expect(needs).toHaveLength(9);
  expect(needs.flat()).toEqual([]);
});
