// The fight registry `VeskFight`: which of the duel's nine modules are there.
import { isRecord, type JsonRecord } from '../../game/base/json.ts';
import { lookUp, lookUpByText, publish } from '../../game/registry/namespaces.ts';
import { warn } from '../platform/console.ts';

export interface FightModuleDescriptor {
  key: string;
  namespace: string;
  label: string;
  optional: boolean;
}

export interface FightModuleEntry extends FightModuleDescriptor {
  present: boolean;
  module: unknown;
  metadata: unknown;
  expectedExports: unknown[];
  expectedDependencies: unknown[];
}

type FightRegistry = Record<string, FightModuleEntry>;

/**
 * `ok` depends on `missing` alone; absent optional modules are listed but do not make it false.
 * The registry part leaves out the module objects themselves.
 */
export interface DuelModuleAssertion {
  ok: boolean;
  missing: string[];
  optionalMissing: string[];
  present: string[];
  registry: Record<string, Omit<FightModuleEntry, 'module'>>;
}

export interface WarningOptions {
  warnOnMissing?: boolean;
  includeOptionalWarnings?: boolean;
}

const namespace = 'VeskFight';

/**
 * The order here is the order of names in assertions and warnings. Only the last entry is
 * optional.
 */
const descriptors: readonly FightModuleDescriptor[] = [
  descriptor('resource', 'VeskDuelResource', 'duel-resource'),
  descriptor('actions', 'VeskDuelActions', 'duel-actions'),
  descriptor('domainResponse', 'VeskDuelDomainResponse', 'duel-domain-response'),
  descriptor('domainProfile', 'VeskDuelDomainProfile', 'duel-domain-profile'),
  descriptor('ruleSubphase', 'VeskDuelRuleSubphase', 'duel-rule-subphase'),
  descriptor('hand', 'VeskDuelHand', 'duel-hand'),
  descriptor('cardTemplate', 'VeskDuelCardTemplate', 'duel-card-template'),
  descriptor('feedback', 'VeskDuelFeedback', 'duel-feedback'),
  { ...descriptor('endCondition', 'VeskDuelEndCondition', 'duel-end-condition'), optional: true },
];

/**
 * One object for the whole lifetime, filled in place, because `fightRegistry.registry` refers to
 * it. Assigning a new object instead would leave that property showing old entries.
 */
const registry: FightRegistry = {};
let initialized = false;
let lastAssertion: DuelModuleAssertion | null = null;

export const fightRegistry = {
  namespace,
  version: '1.387H-fight-facade',
  metadata: Object.freeze({
    namespace,
    version: '1.387H-fight-facade',
    layer: 'fight-facade',
    moduleFormat: 'module',
    scriptType: 'classic',
    behavior: 'facade',
    ownsBehavior: false,
    changesDuelNumbers: false,
  }),
  moduleDescriptors: descriptors.map((entry) => ({ ...entry })),
  /** Always shows the latest refresh. */
  registry,

  // Missing modules are only warned about, so the facade counts as initialized even then. Calling
  // it again repeats the check and its warnings.
  initialize(options: WarningOptions = {}) {
    initialized = true;
    // Called through the constant and not `this`, so `initialize` still works when passed around
    // on its own.
    fightRegistry.assertRequiredDuelModules(options);
    return fightRegistry;
  },
  isInitialized: (): boolean => initialized,
  getLastAssertion: (): DuelModuleAssertion | null => lastAssertion,

  assertRequiredDuelModules(options: WarningOptions = {}): DuelModuleAssertion {
    // Looks the modules up afresh, so the result reflects what is published now. If only
    // `VeskDuelHand` and `VeskDuelEndCondition` are absent, `missing` holds the first,
    // `optionalMissing` the second, `present` seven names, and `ok` is false.
    const entries = Object.values(refreshRegistry());
    const namesOf = (chosen: FightModuleEntry[]): string[] => chosen.map((entry) => entry.namespace);
    const absent = entries.filter((entry) => !entry.present);
    const missing = namesOf(absent.filter((entry) => !entry.optional));
    const optionalMissing = namesOf(absent.filter((entry) => entry.optional));
    // Both kinds of warning are on by default. `warnOnMissing: false` silences both, while
    // `includeOptionalWarnings: false` silences only the optional ones.
    if (options.warnOnMissing !== false) {
      for (const name of missing) tell(`Missing duel module: ${name}`);
      if (options.includeOptionalWarnings !== false)
        for (const name of optionalMissing) tell(`Optional duel module is not present: ${name}`);
    }
    // Kept for `getLastAssertion`. The registry is copied without another refresh, which would
    // call the getters of every module again and could repeat their warnings.
    lastAssertion = {
      ok: missing.length === 0,
      missing,
      optionalMissing,
      present: namesOf(entries.filter((entry) => entry.present)),
      registry: fightRegistry.getFightModuleRegistry({ refresh: false }),
    };
    return lastAssertion;
  },

  getFightModuleRegistry(
    options: { includeModules?: boolean; refresh?: boolean } = {},
  ): Record<string, Omit<FightModuleEntry, 'module'> & { module?: unknown }> {
    if (options.refresh !== false) refreshRegistry();
    // Gives new entries with their own lists, so callers cannot alter the held ones; `metadata` is
    // still the same object. The module is taken out here and put back only on request.
    return Object.fromEntries(
      Object.entries(registry).map(([key, { module, ...entry }]) => [
        key,
        {
          ...entry,
          expectedExports: [...entry.expectedExports],
          expectedDependencies: [...entry.expectedDependencies],
          ...(options.includeModules === true && { module }),
        },
      ]),
    );
  },
  refreshRegistry,
  // Takes the short key or the namespace, so `hand` and `VeskDuelHand` find the same module. Each
  // question refreshes the registry, so modules published later are found without a new
  // `initialize`.
  hasModule: (keyOrNamespace: unknown): boolean => findModule(keyOrNamespace)?.present ?? false,
  // Null stands for both an unknown name and a known module that is absent.
  getModule: (keyOrNamespace: unknown): unknown => findModule(keyOrNamespace)?.module ?? null,
};

// Must come after the constants above, which the refresh reads. The lookup in the next line has to
// precede `publish`, or it would find this facade itself.
refreshRegistry();
if (lookUp(namespace)) tell(`Replacing existing ${namespace} facade.`);
publish(namespace, fightRegistry);

function refreshRegistry(): FightRegistry {
  for (const entry of descriptors) {
    const module = lookUpByText(entry.namespace);
    // Every refresh puts in a new entry, so an entry object taken earlier keeps showing the old
    // state.
    registry[entry.key] = {
      ...entry,
      present: Boolean(module),
      module: module || null,
      metadata: isRecord(module)
        ? (read(module, 'metadata', 'getMetadata', 'metadata from duel module') ?? null)
        : null,
      expectedExports: readList(module, 'expectedExports', 'getExpectedExports'),
      expectedDependencies: readList(module, 'expectedDependencies', 'getExpectedDependencies'),
    };
  }
  return registry;
}

function findModule(keyOrNamespace: unknown): FightModuleEntry | undefined {
  // Null and undefined become an empty name, which matches no entry. The comparison is exact,
  // including upper and lower case.
  const name = String(keyOrNamespace ?? '');
  return Object.values(refreshRegistry()).find((entry) => entry.key === name || entry.namespace === name);
}

function readList(module: unknown, property: string, getter: string): unknown[] {
  const list = isRecord(module) ? read(module, property, getter, `${property} from duel module`) : [];
  // An answer that is not a list counts as an empty one. The copy keeps the registry apart from
  // the module's own array.
  return Array.isArray(list) ? [...list] : [];
}

/** What the module's getter answers, else its property, which may be a function too. */
function read(module: JsonRecord, property: string, getter: string, what: string): unknown {
  // This runs the module's own code, which may throw. The failure is warned about and becomes
  // undefined, which the callers turn into null or an empty list, so one failing module does not
  // stop the refresh of the others.
  try {
    const offered = typeof module[getter] === 'function' ? module[getter] : module[property];
    // `call` keeps the module as `this`, which a getter taken off its object would otherwise lose.
    return typeof offered === 'function' ? offered.call(module) : offered;
  } catch (failure) {
    tell(`Unable to read ${what}.`, failure);
    return undefined;
  }
}

function tell(message: string, ...details: unknown[]): void {
  warn(`[${namespace}] ${message}`, ...details);
}

/**
 * Modules are required by default; the end condition overrides that by spreading this result.
 */
function descriptor(key: string, name: string, label: string): FightModuleDescriptor {
  return { key, namespace: name, label, optional: false };
}

declare module '../../game/registry/namespaces.ts' {
  interface Namespaces {
    VeskFight: typeof fightRegistry;
  }
}
