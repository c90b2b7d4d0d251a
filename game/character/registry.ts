// `VeskCharacter`, the one object through which the rest of the game reaches the character model. It lends out
// the functions that the runtime binds, and gathers the pure helpers of this room under their own names.
import { isRecord, type JsonRecord } from '../base/json.ts';
import { toSafeText } from '../base/text.ts';
import {
  type AnyFunction,
  type BindingRing,
  createBindingRing,
  createExportContract,
  type ExportContract,
} from '../registry/facade.ts';

const NAMESPACE = 'VeskCharacter';
const VERSION = '0.2.0-helper-boundary-candidate';

/** Of the duel's character pool, and of the import of combat-power codes. */
const EXPECTED_EXPORTS = Object.freeze([
  'getDuelCharacterCards',
  'evaluateDuelCharacterCard',
  'renderDuelCharacterCard',
  'buildCustomDuelCard',
  'readCustomDuelForm',
  'addCustomDuelCharacter',
  'editCustomDuelCharacter',
  'removeCustomDuelCharacter',
  'clearCustomDuelCharacters',
  'importLoginCardCharacters',
  'removeLoginCardCharactersFromPool',
  'importCombatPowerCodeToDuel',
  'applyCombatPowerImportToDuelForm',
] as const);

/**
 * These ids are only reported. `registerHelperModule` accepts any other id and does not check that
 * these arrive.
 */
const HELPER_EXPORT_NAMES = Object.freeze([
  'character-profile',
  'character-strength',
  'character-export-import',
] as const);

/**
 * Handed out as this same frozen object by `getMetadata` and in snapshots, so callers can compare
 * it but not change it.
 */
const metadata = Object.freeze({
  namespace: NAMESPACE,
  version: VERSION,
  layer: 'character-index',
  moduleFormat: 'esm',
  scriptType: 'module',
  behavior: 'boundary-plus-pure-helpers',
  ownsBehavior: false,
  status: 'CANDIDATE',
});

/** What this module may do; reported, never enforced. */
const description = Object.freeze({
  namespace: NAMESPACE,
  layer: 'character',
  ownedFiles: ['character-index', 'special-hand-tag-registry', ...HELPER_EXPORT_NAMES].map(
    (file) => `modules/character/${file}.js`,
  ),
  forbiddenFiles: ['app.js', 'index.html'],
  expectedExports: EXPECTED_EXPORTS,
  helperExportNames: HELPER_EXPORT_NAMES,
  ownership: {
    role: 'index-and-pure-helper-registry',
    mayBindExistingAppExports: true,
    mayCallBusinessLogic: false,
    ownsCharacterStrength: false,
    ownsWheelFlow: false,
    ownsWheelProbability: false,
    helperPurity: 'no DOM, no state, no fetch, no storage',
  },
  boundaries: {
    allowed: [
      NAMESPACE,
      'metadata registry',
      'export contract assertions',
      'future app-owned export binding',
      'pure profile normalization helpers',
      'pure rank and visible-grade helpers',
      'pure combat-power envelope codec helpers',
    ],
    forbidden: [
      'character strength formulas',
      'duel character evaluation changes',
      'custom character persistence changes',
      'wheel flow',
      'wheel probability',
    ],
  },
});

/** Helpers that load before the registry leave themselves here, on whatever stands under its name. */
const PENDING_HELPERS = '__pendingHelperModules';

type HelperTable = Readonly<Record<string, AnyFunction>>;

export interface HelperModuleInfo {
  id: string;
  namespace: string;
  layer: string;
  version: string;
  behavior: string;
  exports: readonly string[];
}

export interface CharacterRegistry extends BindingRing<CharacterRegistry>, ExportContract {
  namespace: string;
  version: string;
  metadata: typeof metadata;
  getMetadata(): typeof metadata;
  registry: typeof description;
  expectedExports: readonly string[];
  helperExportNames: readonly string[];
  /**
   * May be called again: each call registers the exports that it is given and returns a fresh
   * snapshot.
   */
  initialize(options?: { exports?: unknown }): RegistrySnapshot;
  getRegistry(): RegistrySnapshot;
  /** Of two functions with one name, the first stays a member of the namespace. */
  registerHelperModule(moduleId: unknown, helpers: unknown, info?: unknown): CharacterRegistry;
  registerHelpers(moduleId: unknown, helpers: unknown, info?: unknown): CharacterRegistry;
  hasHelper(name: string): boolean;
  /**
   * Throws for an unknown name, whereas `getHelperModule` answers null for an unknown id.
   */
  getHelper(name: string): AnyFunction;
  getHelperModule(moduleId: unknown): HelperTable | null;
  listHelperModules(): HelperModuleInfo[];
}

/**
 * The outer lists of names are copies, so changing them leaves the registry alone. `initialized`
 * and `bindings` show the moment of the call and do not follow later changes.
 */
export interface RegistrySnapshot {
  metadata: typeof metadata;
  registry: typeof description;
  expectedExports: string[];
  helperExportNames: string[];
  initialized: boolean;
  bindings: Record<string, boolean>;
  helperModules: HelperModuleInfo[];
}

/** `earlier` is what stood under the name before: its members and its waiting helpers move in. */
export function createCharacterRegistry(earlier?: unknown): CharacterRegistry {
  // Keyed by the trimmed module id. Registering an id again replaces its table but keeps its place
  // in the order, which `findHelper` depends on.
  const helperModules = new Map<string, { table: HelperTable; info: HelperModuleInfo }>();
  // Only reported in snapshots; helpers can be registered before `initialize` is called.
  let initialized = false;

  const ring = createBindingRing<CharacterRegistry>({
    namespace: NAMESPACE,
    expectedExports: EXPECTED_EXPORTS,
    // A function, because `self` is created further down and spreads this ring into itself.
    // Reading `self` directly at this point would throw.
    self: () => self,
  });

  function registerHelperModule(moduleId: unknown, helpers: unknown, given?: unknown): CharacterRegistry {
    const id = toSafeText(moduleId).trim();
    if (!id) throw new Error(`${NAMESPACE} helper module id is required.`);
    // Values that are not functions are left out. Null or missing helpers give an empty table, and
    // the module is still listed, with no exports.
    const table = Object.freeze(Object.fromEntries(Object.entries(helpers ?? {}).filter(isFunctionMember)));
    const members = self as unknown as JsonRecord;
    // Names already present are passed over, so a helper cannot replace `initialize` or another
    // built-in member. `in` also sees inherited names: a helper called `toString` is not placed
    // here, but `getHelper` still finds it in its table.
    for (const [name, helper] of Object.entries(table))
      if (!(name in members) && name !== PENDING_HELPERS) members[name] = helper;
    const info = isRecord(given) ? given : {};
    // `exports` names every function of the table, also those that did not become members because
    // their name was taken. A missing layer is filled with the id.
    helperModules.set(id, {
      table,
      info: Object.freeze({
        id,
        namespace: NAMESPACE,
        layer: toSafeText(info.layer) || id,
        version: toSafeText(info.version),
        behavior: toSafeText(info.behavior) || 'pure-helper',
        exports: Object.freeze(Object.keys(table)),
      }),
    });
    return self;
  }

  function findHelper(name: string): AnyFunction | undefined {
    // The module registered first wins. If 'a' and 'b' both bring `clampScore`, `getHelper` gives
    // that of 'a', and the other is reached through `getHelperModule('b')`. `Object.hasOwn` keeps
    // inherited names such as `toString` from counting as helpers.
    for (const { table } of helperModules.values()) if (Object.hasOwn(table, name)) return table[name];
    return undefined;
  }

  function getRegistry(): RegistrySnapshot {
    return {
      metadata,
      registry: description,
      expectedExports: [...EXPECTED_EXPORTS],
      helperExportNames: [...HELPER_EXPORT_NAMES],
      initialized,
      bindings: ring.listBindings(),
      helperModules: self.listHelperModules(),
    };
  }

  // Later spreads win over earlier entries of the same name, so the order of the members matters
  // when the ring or the contract gains one.
  const self: CharacterRegistry = {
    namespace: NAMESPACE,
    version: VERSION,
    metadata,
    getMetadata: () => metadata,
    registry: description,
    expectedExports: EXPECTED_EXPORTS,
    helperExportNames: HELPER_EXPORT_NAMES,
    initialize(options = {}) {
      initialized = true;
      // Without a record of exports the call only sets the flag and reports.
      if (isRecord(options.exports)) ring.register(options.exports);
      return getRegistry();
    },
    getRegistry,
    ...ring,
    ...createExportContract(NAMESPACE, EXPECTED_EXPORTS, ring),
    registerHelperModule,
    registerHelpers: registerHelperModule,
    hasHelper: (name) => findHelper(name) !== undefined,
    getHelper(name) {
      const helper = findHelper(name);
      if (!helper) throw new Error(`${NAMESPACE} helper is not registered: ${name}`);
      return helper;
    },
    // The id is trimmed in the same way as at registration, so ' character-profile ' finds its
    // module.
    getHelperModule: (moduleId) => helperModules.get(toSafeText(moduleId).trim())?.table ?? null,
    listHelperModules: () => [...helperModules.values()].map(({ info }) => info),
  };

  // This has to come after `self` is built, because both the members and the waiting helpers are
  // written onto it.
  if (isRecord(earlier)) {
    // The waiting list is taken out first, so that it does not move in as an ordinary member.
    const { [PENDING_HELPERS]: pending, ...members } = earlier;
    // Members of the earlier object move in before its waiting helpers. One that shares a helper's
    // name therefore stays the member, and the helper is reached through `getHelper`.
    for (const [name, member] of Object.entries(members))
      if (!(name in self)) (self as unknown as JsonRecord)[name] = member;
    // Helpers are registered in the order in which they waited, which settles who wins a shared
    // name. An entry without an id makes `registerHelperModule` throw, and no registry is
    // returned.
    if (Array.isArray(pending))
      for (const entry of pending.filter(isRecord))
        registerHelperModule(entry.id, entry.exports, entry.metadata);
  }
  return self;
}

/**
 * Written as a type guard, so that the table built from the filtered entries is known to hold only
 * functions.
 */
function isFunctionMember(member: [string, unknown]): member is [string, AnyFunction] {
  return typeof member[1] === 'function';
}
