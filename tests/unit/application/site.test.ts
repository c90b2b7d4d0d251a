// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { siteChecker } from '../../../client/application/namespace-checker.ts';
import { createSite, type SiteParts } from '../../../client/application/site.ts';
import type { SiteModule, SiteModuleObjects } from '../../../client/application/site-modules.ts';
import { lookUp } from '../../../game/registry/namespaces.ts';

/**
 * The order matters: it is the order in which modules are expected to start and to be listed in
 * the registry.
 */
const ids = [
  ...['tools', 'api', 'character', 'lifeWheel', 'fight', 'battlePage', 'characterArena', 'ocPlatform'],
  ...['debateForum', 'deviceIdentity', 'diagnostics', 'online', 'loginCard', 'storyPlatform'],
  ...['velinIncident', 'tutorialSystem', 'appPlatform', 'appShell', 'ui', 'debug'],
];

/** A site whose modules write down when they start. */
function openSite(changes: Partial<Record<string, SiteModule | undefined>> = {}) {
  const events: string[] = [];
  const noting = (event: string): SiteModule => ({ initialize: () => events.push(event) });
  const modules = Object.fromEntries(ids.map((id) => [id, noting(id)]));
  // An entry of changes that is explicitly undefined overwrites the noting module, which is how a
  // test makes a module missing.
  const parts: SiteParts = {
    modules: { ...modules, ...changes } as SiteModuleObjects,
    aiCredits: noting('credits'),
    runtime: {
      startRuntimeBootstrap: async () => ({ skipped: true, reason: 'runtime bootstrap already started' }),
      requestRuntimeBootstrap: async (options) => {
        events.push(`runtime for ${options?.reason}`);
        return { skipped: true, reason: 'runtime bootstrap already started' };
      },
    },
    initializeShell: async () => events.push('shell'),
    maybeShowEasterEgg: () => events.push('joke'),
  };
  return { site: createSite(parts), events };
}

test('the site starts its shell first, then every module in order, then the rest', async () => {
  const { site, events } = openSite();
  await site.initializeSite({ startRuntime: true });
  // One list covers the whole sequence. The runtime is asked for after the credits because
  // startRuntime is set, and the joke comes last.
  expect(events).toEqual(['shell', ...ids, 'credits', 'runtime for explicit-initialize', 'joke']);
  expect(lookUp('VeskMain')).toBe(site);
  expect(lookUp('VeskLegacyMain')).toBe(siteChecker);
});

test('the registry lists twenty modules, of which eighteen are handed out', () => {
  // Two modules are replaced to show where the registry finds a version: directly on the module
  // for online, in its metadata for ui.
  const { site } = openSite({
    online: { namespace: 'VeskOnline', version: 'r4' },
    ui: { metadata: { version: '0.1.0' } },
  });
  const { modules, runtimeChunks } = site.getSiteModuleRegistry();
  expect(Object.keys(modules)).toEqual(ids);
  // Two fewer than the registry lists, so a module can be registered without being reachable
  // through site.modules.
  expect(Object.keys(site.modules)).toHaveLength(18);
  expect(runtimeChunks).toHaveLength(7);
  expect(modules.online).toMatchObject({ present: true, namespace: 'VeskOnline', version: 'r4' });
  expect(modules.ui).toMatchObject({ namespace: 'UiModule', version: '0.1.0' });
  // A module that states no namespace gets one built from its id, tools giving ToolsModule, and an
  // empty version.
  expect(modules.tools).toMatchObject({ namespace: 'ToolsModule', version: '' });
});

test('a module that published nothing stops the start before any module has begun', async () => {
  const { site, events } = openSite({ api: undefined, loginCard: undefined });
  // All missing modules are named in one error, so the check goes through the whole list before it
  // throws.
  await expect(site.initializeSite()).rejects.toThrow('VeskSite missing coarse modules: api, loginCard');
  // The shell has already started by then, but no module has, not even tools, which precedes the
  // missing api.
  expect(events).toEqual(['shell']);
});
