// The UI registry `VESKUI`: which UI modules there are, and a report of them. It holds no behaviour of its own.
import { copyPlain, emptyRecord, isRecord, type JsonRecord } from '../../game/base/json.ts';
import { toSafeText } from '../../game/base/text.ts';
import { lookUpByText, publish } from '../../game/registry/namespaces.ts';
import { warn } from '../platform/console.ts';
import { components } from './ui/components.ts';
import { mobile } from './ui/mobile.ts';
import { panels } from './ui/panels.ts';
import { renderHelpers } from './ui/render-helpers.ts';

/**
 * Keeps a table of UI modules by id and reports which of the expected child modules are published.
 * While loading, it publishes itself and the children and then refreshes, which enters the found
 * children in the table. Entries are added through registerModule, whether the call comes from a
 * caller, from a refresh or from initialize. The table, the call counter and the last report
 * belong to the module, so all callers share them; clearing the registry empties only the table.
 */
const namespace = 'VESKUI';

export interface ChildModule {
  id: string;
  namespace: string;
  file: string;
  layer: string;
  optional: boolean;
}

export interface RegistrationOptions {
  id?: string;
  namespace?: string;
  layer?: string;
  owner?: string;
  status?: string;
  required?: boolean;
  initialized?: boolean;
}

interface PublicEntry extends Required<RegistrationOptions> {
  registeredAt: string;
  metadata: JsonRecord;
  expectedDependencies: string[];
  expectedExports: string[];
  available: boolean;
}

/**
 * Keeps the live module in api. Reports replace it with the available flag, so they hold plain
 * data only.
 */
type Entry = Omit<PublicEntry, 'available'> & { api: object | null };

interface ChildReport {
  discovered: string[];
  missing: string[];
  descriptors: ChildModule[];
}

export interface InitializeReport {
  namespace: string;
  initialized: true;
  initializeCount: number;
  registry: Record<string, PublicEntry>;
  childModules: ChildReport;
  warnings: string[];
}

const childModules: readonly ChildModule[] = [
  child('renderHelpers', 'VESKUIRenderHelpers', 'ui-render-helpers'),
  child('components', 'VESKUIComponents', 'ui-components'),
  child('mobile', 'VESKUIMobile', 'ui-mobile'),
  child('panels', 'VESKUIPanels', 'ui-panels'),
];

const entries: Record<string, Entry> = emptyRecord();
let initializeCount = 0;
let lastReport: InitializeReport | null = null;

/**
 * The registry field is the live table itself, while getRegistry builds a new object with an
 * availability flag for each entry.
 */
export const uiRegistry = {
  metadata: Object.freeze({
    namespace,
    version: '0.1.0',
    layer: 'ui-index',
    moduleFormat: 'module',
    scriptType: 'classic',
    ownsBehavior: false,
    behavior: 'metadata-registry',
    childModules: copyPlain(childModules),
    notes: 'Holds metadata and helpers only; the page itself owns what the player sees.',
  }),
  registry: entries,
  childModuleDescriptors: copyPlain(childModules),

  // May be called repeatedly; each call raises the count and registers again. The caller's modules
  // go in before the children, so a published child replaces a caller's module of the same id, for
  // example "panels".
  initialize(options: { modules?: unknown; registerMissingChildren?: boolean } = {}): InitializeReport {
    initializeCount += 1;
    uiRegistry.register(options.modules);
    uiRegistry.refreshChildModules({ registerMissing: options.registerMissingChildren ?? false });
    // If the registry already has an entry for itself, only the flag changes and registeredAt
    // stays; otherwise, as after clearRegistry, a full entry is made.
    const itself = entries[namespace];
    if (itself) itself.initialized = true;
    else
      uiRegistry.registerModule(namespace, uiRegistry, {
        layer: 'ui-index',
        owner: namespace,
        initialized: true,
      });
    // The registry snapshot is taken before the second refresh, which runs without
    // registerMissing. Placeholders written by the first refresh therefore stay as they are.
    lastReport = {
      namespace,
      initialized: true,
      initializeCount,
      registry: uiRegistry.getRegistry(),
      childModules: uiRegistry.refreshChildModules(),
      warnings: [],
    };
    return copyPlain(lastReport);
  },
  getInitializeReport: (): InitializeReport | null => copyPlain(lastReport),

  register(modules: unknown) {
    if (isRecord(modules))
      for (const [id, module] of Object.entries(modules)) uiRegistry.registerModule(id, module);
    return uiRegistry;
  },
  /** With an id alone, the module is what is published under that name. */
  registerModule(id: unknown, module?: unknown, options: RegistrationOptions = {}) {
    const given = toSafeText(id).trim();
    // Only undefined starts a lookup by name. Null means the module is known to be absent, which
    // is how refreshChildModules enters a missing child.
    const found = module === undefined ? lookUpByText(given) : module;
    const api = isRecord(found) ? found : null;
    const metadata = isRecord(api?.metadata) ? api.metadata : {};
    // The first name that is not blank becomes the key: a blank id with the panels module gives
    // "VESKUIPanels", taken from its metadata. Without this order, an explicit id could lose to
    // the module's own name.
    const key = [given, options.id, metadata.namespace, metadata.layer]
      .map((name) => toSafeText(name).trim())
      .find((name) => name !== '');
    if (key === undefined) throw new Error(`${namespace}: registry id is required`);
    // A second registration under the same key replaces the whole entry, including its status and
    // registeredAt.
    entries[key] = {
      id: key,
      namespace: toSafeText(options.namespace || metadata.namespace || key),
      layer: toSafeText(options.layer || metadata.layer || 'ui'),
      owner: toSafeText(options.owner || metadata.owner),
      status: options.status || 'registered',
      required: options.required ?? false,
      initialized: options.initialized ?? false,
      registeredAt: new Date().toISOString(),
      metadata: copyPlain(metadata),
      expectedDependencies: listOf(api?.expectedDependencies),
      expectedExports: listOf(api?.expectedExports),
      api,
    };
    return uiRegistry;
  },
  unregisterModule(id: unknown) {
    // Ids are trimmed here and in getModule just as in registerModule, otherwise a padded id would
    // miss its entry.
    delete entries[toSafeText(id).trim()];
    return uiRegistry;
  },
  hasModule: (id: unknown): boolean => uiRegistry.getModule(id) !== null,
  // Null stands both for an unknown id and for an entry without a module, so hasModule is false
  // for a placeholder that listModules still names.
  getModule: (id: unknown): object | null => entries[toSafeText(id).trim()]?.api ?? null,
  listModules: (): string[] => Object.keys(entries),
  // Takes api out of each entry before copying, so the copy never has to deal with a live module.
  getRegistry(): Record<string, PublicEntry> {
    return Object.fromEntries(
      Object.entries(entries).map(([id, { api, ...entry }]) => [
        id,
        { ...copyPlain(entry), available: api !== null },
      ]),
    );
  },
  clearRegistry() {
    // Keys are deleted one by one because uiRegistry.registry refers to this same object; a new
    // object would leave that reference on the old table.
    for (const id of Object.keys(entries)) delete entries[id];
    return uiRegistry;
  },

  // Looks up each expected child by its published name and enters it under its short id. Found
  // children are registered again on every call, whereas a missing one is entered only with
  // registerMissing and otherwise leaves any earlier entry untouched.
  refreshChildModules(options: { registerMissing?: boolean } = {}): ChildReport {
    const report: ChildReport = { discovered: [], missing: [], descriptors: copyPlain([...childModules]) };
    for (const expected of childModules) {
      const module = lookUpByText(expected.namespace);
      const found = isRecord(module);
      (found ? report.discovered : report.missing).push(expected.namespace);
      if (!found && !options.registerMissing) continue;
      // Initialized becomes true only when a found module has an isInitialized function that
      // returns exactly true.
      uiRegistry.registerModule(expected.id, found ? module : null, {
        namespace: expected.namespace,
        layer: expected.layer,
        owner: expected.namespace,
        status: found ? 'candidate' : 'missing',
        required: !expected.optional,
        initialized: found && typeof module.isInitialized === 'function' && module.isInitialized() === true,
      });
    }
    return report;
  },
  getKnownChildModules: (): ChildModule[] => copyPlain([...childModules]),
  getMissingExpectedChildModules(options: { includeOptional?: boolean } = {}): string[] {
    // Asking for the missing names also refreshes the table, so the entries of found children are
    // rewritten by this query.
    const { missing } = uiRegistry.refreshChildModules();
    // The child helper marks every descriptor optional, so without includeOptional the result is
    // currently an empty list.
    return options.includeOptional ? missing : missing.filter((name) => !isOptional(name));
  },
  // Returns its verdict and does not throw for a missing child. Warnings are on unless
  // warnOnMissing is exactly false.
  assertExpectedChildModules(options: { includeOptional?: boolean; warnOnMissing?: boolean } = {}) {
    const missing = uiRegistry.getMissingExpectedChildModules(options);
    if (options.warnOnMissing !== false)
      for (const name of missing) warn(`${namespace}: missing child module ${name}`);
    const optionalOnly = uiRegistry.getMissingExpectedChildModules({ includeOptional: true }).length === 0;
    return { ok: missing.length === 0, missing, optionalOnly };
  },
};

publish(namespace, uiRegistry);
publish('VESKUIRenderHelpers', renderHelpers);
publish('VESKUIComponents', components);
publish('VESKUIMobile', mobile);
publish('VESKUIPanels', panels);
// Has to follow the publish calls above, since the refresh finds children by their published
// names.
uiRegistry.refreshChildModules();

/**
 * A function declaration is hoisted, which lets the childModules list near the top call it while
 * the module is still loading.
 */
function child(id: string, name: string, layer: string): ChildModule {
  return { id, namespace: name, file: `modules/ui/${layer}`, layer, optional: true };
}

function isOptional(name: string): boolean {
  return childModules.some((expected) => expected.namespace === name && expected.optional);
}

function listOf(value: unknown): string[] {
  return Array.isArray(value) ? [...value] : [];
}

/**
 * Adds the published names to the shared Namespaces type. The keys have to match the names passed
 * to publish above.
 */
declare module '../../game/registry/namespaces.ts' {
  interface Namespaces {
    VESKUI: typeof uiRegistry;
    VESKUIRenderHelpers: typeof renderHelpers;
    VESKUIComponents: typeof components;
    VESKUIMobile: typeof mobile;
    VESKUIPanels: typeof panels;
  }
}
