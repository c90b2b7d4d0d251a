// The application object `VeskSite`: it knows the coarse modules, starts them, and starts the runtime for
// whoever asks before the entry has.
import { ENTRY_BUILD_VERSION } from '../../game/base/build.ts';
import { publish } from '../../game/registry/namespaces.ts';
import { breathe } from '../platform/pause.ts';
import { APPLICATION_MODULE, RUNTIME_CHUNKS } from '../start-up/code/fixed-files.ts';
import type { SiteRuntime } from '../start-up/code/site-runtime.ts';
import type {} from '../start-up/entry/entry.ts'; // declares `VeskMain`
import { siteChecker } from './namespace-checker.ts';
import {
  describeSiteModules,
  type ModuleRecord,
  type SiteModule,
  type SiteModuleId,
  type SiteModuleObjects,
} from './site-modules.ts';

/**
 * Builds the VeskSite object around the module objects and the runtime. Each registry is made
 * afresh from describeSiteModules, and assertRequiredModules throws when an object is absent.
 * initializeSite is the full start: it publishes the site, awaits the shell, checks and
 * initializes the modules one by one, then the AI credits, and requests the runtime only when told
 * to. initializeModules does just the check and the module calls, without pauses. The methods
 * share the parts given to createSite and the single site object.
 */
export interface SiteModuleRegistry {
  version: string;
  moduleFormat: string;
  entry: string;
  runtimeChunks: string[];
  legacyAppEntry: null;
  modules: Record<SiteModuleId, ModuleRecord>;
}

export interface SiteParts {
  modules: SiteModuleObjects;
  /** Started with the modules, but not one of them. */
  aiCredits: SiteModule;
  runtime: SiteRuntime;
  initializeShell(): Promise<unknown>;
  maybeShowEasterEgg(): unknown;
}

export type Site = ReturnType<typeof createSite>;

export function createSite({ modules, aiCredits, runtime, initializeShell, maybeShowEasterEgg }: SiteParts) {
  // Both are kept off site.modules, yet they remain in the registry, are required and get
  // initialized.
  const { storyPlatform: _story, tutorialSystem: _tutorial, ...publicModules } = modules;

  function getSiteModuleRegistry(): SiteModuleRegistry {
    // Object.fromEntries keeps the order of these ids, and both initializing loops follow it.
    const records = describeSiteModules(modules).map((record) => [record.id, record]);
    return {
      version: ENTRY_BUILD_VERSION,
      moduleFormat: 'module',
      entry: APPLICATION_MODULE,
      runtimeChunks: RUNTIME_CHUNKS.map((chunk) => chunk.path),
      legacyAppEntry: null,
      modules: Object.fromEntries(records),
    };
  }

  function assertRequiredModules(): SiteModuleRegistry {
    const registry = getSiteModuleRegistry();
    const missing = Object.values(registry.modules).filter((record) => !record.present);
    if (missing.length === 0) return registry;
    throw new Error(`VeskSite missing coarse modules: ${missing.map((record) => record.id).join(', ')}`);
  }

  /** Each module starts once; a repeated call does nothing further. Nobody waits for what takes longer. */
  function initializeModules(): SiteModuleRegistry {
    const registry = assertRequiredModules();
    for (const { api } of Object.values(registry.modules)) api?.initialize?.();
    return registry;
  }

  function setupLegacyBridge(): SiteModuleRegistry {
    // site is assigned further down, so this can run only after createSite has reached that point.
    // VeskSite and VeskMain name the same object.
    publish('VeskSite', site);
    publish('VeskLegacyMain', siteChecker);
    publish('VeskMain', site);
    return getSiteModuleRegistry();
  }

  async function initializeSite(
    options: { startRuntime?: boolean; startLegacyApp?: boolean; silent?: boolean } = {},
  ): Promise<SiteModuleRegistry> {
    setupLegacyBridge();
    await initializeShell();
    // Checked before the first initialize, so an absent module stops the start before any module
    // runs.
    const registry = assertRequiredModules();
    for (const { api } of Object.values(registry.modules)) {
      await breathe(); // the player may be at the wheel already
      // A returned promise is not awaited, but a synchronous throw ends the loop and rejects the
      // start.
      api?.initialize?.();
    }
    aiCredits.initialize?.();
    // Either option has the same effect and must be exactly true; startApplication passes neither.
    if (options.startRuntime === true || options.startLegacyApp === true)
      await runtime.requestRuntimeBootstrap({ reason: 'explicit-initialize' });
    maybeShowEasterEgg();
    return registry;
  }

  // The runtime's members are spread after the site's own, so a runtime member of the same name
  // would win.
  const site = {
    namespace: 'VeskSite',
    version: ENTRY_BUILD_VERSION,
    moduleFormat: 'application-module',
    modules: publicModules,
    legacyMain: siteChecker,
    initializeSite,
    initializeModules,
    setupLegacyBridge,
    getSiteModuleRegistry,
    assertRequiredModules,
    assertRequiredSiteModules: assertRequiredModules,
    ...runtime,
    startLegacyAppBootstrap: runtime.startRuntimeBootstrap,
  };
  return site;
}

declare module '../../game/registry/namespaces.ts' {
  interface Namespaces {
    VeskSite: Site;
    VeskLegacyMain: typeof siteChecker;
  }
}
