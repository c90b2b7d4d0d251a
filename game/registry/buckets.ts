// The one maker of bucket registries. `VeskApi`, `VeskTool` and `VeskDebug` are three of them: shelves with
// named buckets in which submodules, and whoever else wants to, leave things under a key.
import { emptyRecord, isRecord } from '../base/json.ts';
import type { AnyFunction } from './facade.ts';
import { lookUpByText } from './namespaces.ts';

/**
 * The registry checks only that a bucket is a record; what stands under its keys is for the reader
 * to test.
 */
export type Bucket = Record<string, unknown>;

/** A submodule that the registry expects, and the bucket in which it stands. */
export interface SubmoduleEntry {
  /**
   * Short name, accepted wherever the full namespace is; it is also the key under which the
   * submodule stands in the plan's directory.
   */
  key: string;
  namespace: string;
  file: string;
  /**
   * Bucket that holds the submodule under the fixed key 'api'. Two entries naming the same bucket
   * would overwrite each other there.
   */
  registry: string;
}

export interface InitializeOptions {
  /** Buckets that replace those of their names. */
  registries?: Readonly<Record<string, unknown>>;
  /**
   * Whatever else is passed is kept and can be read back through getInitializeOptions.
   */
  [option: string]: unknown;
}

export interface BucketRegistryPlan {
  namespace: string;
  /** What the registry calls its submodules in messages: "unknown api submodule ...". */
  kind: string;
  /**
   * Spread over namespace, version, moduleFormat and ownsBehavior, so it can replace those four;
   * defaultRegistries, expectedSubmodules and workerPermissionBoundary are set after it and win.
   */
  metadata: Readonly<Record<string, unknown>>;
  /**
   * Created by initialize. In a closed registry these are also the only names that
   * registerRegistry accepts.
   */
  defaultRegistries: readonly string[];
  submodules: readonly SubmoduleEntry[];
  /** The bucket in which every submodule stands a second time, under its own key. */
  directory?: string;
  /** Only the default buckets may exist; this is said to who wants another. */
  closed?: string;
  /** Puts into the buckets what belongs there at every start. */
  prepare?: (registry: Record<string, Bucket>, options: InitializeOptions) => void;
}

export interface BucketRegistry {
  readonly metadata: Readonly<Record<string, unknown>>;
  /** The live buckets by name. */
  readonly registry: Record<string, Bucket>;
  initialize(options?: InitializeOptions): this;
  isInitialized(): boolean;
  getInitializeOptions(): Record<string, unknown>;
  assert(condition: unknown, message?: string): true;
  getRegistry(): Record<string, Bucket>;
  getRegistry(name: string): Bucket | null;
  assertRegistry(name: string): Bucket;
  hasRegistry(name: unknown): boolean;
  registerRegistry(name: string, bucket?: unknown): this;
  listRegistries(): string[];
  register(registryName: string, key: string, value: unknown): this;
  get(registryName: string, key: string): unknown;
  registerSubmodule(keyOrNamespace: string, module?: unknown): this;
  getSubmodule(keyOrNamespace: string): unknown;
  listSubmodules(): (SubmoduleEntry & { registered: boolean })[];
}

export function createBucketRegistry(plan: BucketRegistryPlan): BucketRegistry {
  // Shared by reference: the registry field, getRegistry() and the plan's prepare all hold this
  // very object, so it has to be changed in place and never exchanged for another.
  const buckets: Record<string, Bucket> = emptyRecord();
  let initialized = false;
  let initializeOptions: Readonly<Record<string, unknown>> = {};

  const problem = (text: string): Error => new Error(`${plan.namespace}: ${text}`);
  const isText = (value: unknown): value is string => typeof value === 'string' && value !== '';
  // Takes either the key or the full namespace; the first entry in plan order wins.
  const findSubmodule = (keyOrNamespace: string): SubmoduleEntry | undefined =>
    plan.submodules.find((entry) => entry.key === keyOrNamespace || entry.namespace === keyOrNamespace);

  function getRegistry(): Record<string, Bucket>;
  function getRegistry(name: string): Bucket | null;
  function getRegistry(name?: string): Record<string, Bucket> | Bucket | null {
    // Only a left-out name yields the whole shelf; an empty string is refused below, and an
    // unknown name answers null instead of throwing.
    if (name === undefined) return buckets;
    if (!isText(name)) throw problem('registry name must be a non-empty string');
    return buckets[name] ?? null;
  }

  /** The bucket, once it is sure that the key can stand in it. */
  function bucketFor(registryName: string, key: string): Bucket {
    // The bucket is tested before the key, so a call with both wrong reports the missing bucket.
    const bucket = registry.assertRegistry(registryName);
    if (!isText(key)) throw problem('registry key must be a non-empty string');
    return bucket;
  }

  const registry: BucketRegistry = {
    metadata: Object.freeze({
      namespace: plan.namespace,
      version: REGISTRY_VERSION,
      moduleFormat: MODULE_FORMAT,
      ownsBehavior: false,
      ...plan.metadata,
      defaultRegistries: [...plan.defaultRegistries],
      expectedSubmodules: Object.freeze(plan.submodules.map((entry) => Object.freeze({ ...entry }))),
      workerPermissionBoundary: 'not-owned',
    }),
    registry: buckets,

    // The order decides who wins: the defaults come first so that prepare finds its buckets, and
    // the caller's registries come last so that they replace what prepare filled. A refused bucket
    // throws before the new options are stored, but the steps before it stay done.
    initialize(options = {}) {
      // A bucket that already exists keeps its contents, so a second initialize does not empty the
      // shelves.
      for (const name of plan.defaultRegistries) buckets[name] ??= emptyRecord();
      plan.prepare?.(buckets, options);
      // The buckets are taken out here, so getInitializeOptions returns the remaining options
      // only.
      const { registries, ...others } = options;
      for (const [name, bucket] of Object.entries(registries ?? {})) registry.registerRegistry(name, bucket);
      initializeOptions = Object.freeze(others);
      initialized = true;
      return registry;
    },
    isInitialized: () => initialized,
    getInitializeOptions: () => ({ ...initializeOptions }),
    assert(condition, message = 'assertion failed') {
      if (!condition) throw problem(message);
      return true;
    },

    getRegistry,
    assertRegistry(name) {
      // A name that is no text ends in the same "missing registry" error as an unknown one.
      const bucket = isText(name) ? buckets[name] : undefined;
      if (!bucket) throw problem(`missing registry '${name}'`);
      return bucket;
    },
    hasRegistry: (name) => isText(name) && name in buckets,
    registerRegistry(name, bucket = emptyRecord()) {
      // Tested before the name's form, so in a closed registry a malformed name gets the plan's
      // own message.
      if (plan.closed !== undefined && !plan.defaultRegistries.includes(name)) throw problem(plan.closed);
      if (!isText(name)) throw problem('registry name must be a non-empty string');
      if (!isRecord(bucket)) throw problem(`registry '${name}' must be an object`);
      // Stored without copying: later changes to the caller's object show in the registry, and the
      // former bucket's entries are no longer reachable by this name.
      buckets[name] = bucket;
      return registry;
    },
    listRegistries: () => Object.keys(buckets),

    register(registryName, key, value) {
      // An existing value under the key is overwritten without notice.
      bucketFor(registryName, key)[key] = value;
      return registry;
    },
    get(registryName, key) {
      const bucket = bucketFor(registryName, key);
      // Only own keys count, so a name like 'toString' cannot bring up something inherited. A
      // missing key gives null, while a missing bucket throws.
      return Object.hasOwn(bucket, key) ? bucket[key] : null;
    },

    registerSubmodule(keyOrNamespace, module) {
      const entry = findSubmodule(keyOrNamespace);
      if (!entry) throw problem(`unknown ${plan.kind} submodule '${keyOrNamespace}'`);
      // Without a module, the object published under the entry's global name is taken at this
      // moment, so it must have been published before.
      const found = module ?? lookUpByText(entry.namespace);
      if (!isRecord(found)) throw problem(`${plan.kind} submodule '${entry.key}' must be an object`);
      // Both buckets must exist already, which for default buckets means after initialize. If the
      // directory is missing, the call throws although the 'api' entry has been written.
      registry.register(entry.registry, 'api', found);
      if (plan.directory !== undefined) registry.register(plan.directory, entry.key, found);
      return registry;
    },
    getSubmodule(keyOrNamespace) {
      const entry = findSubmodule(keyOrNamespace);
      if (!entry) return null;
      const published = lookUpByText(entry.namespace);
      // The registered object goes before the published one. The optional access lets this work
      // before initialize, when the bucket may not exist.
      return buckets[entry.registry]?.api ?? (isRecord(published) ? published : null);
    },
    // Counts a submodule as registered as soon as getSubmodule finds it, be it in its bucket or
    // only under its global name.
    listSubmodules: () =>
      plan.submodules.map((entry) => ({ ...entry, registered: registry.getSubmodule(entry.key) !== null })),
  };
  return registry;
}

const REGISTRY_VERSION = '0.1.0-candidate';
const MODULE_FORMAT = 'module';

/** What every submodule tells of itself, followed by its operations. */
export type Submodule<Operations> = Operations & {
  namespace: string;
  version: string;
  metadata: Readonly<Record<string, unknown>>;
  expectedExports: readonly string[];
  getExpectedExports(): string[];
};

/**
 * The expected exports are the keys of the operations: { open, close } gives ['open', 'close'].
 * Operations are spread last, so one called 'version' would displace the field of that name;
 * likewise the given metadata overrides the defaults before it.
 */
export function createSubmodule<Operations extends Record<string, AnyFunction>>(
  namespace: string,
  metadata: Readonly<Record<string, unknown>>,
  operations: Operations,
): Submodule<Operations> {
  const expectedExports = Object.freeze(Object.keys(operations));
  return {
    namespace,
    version: REGISTRY_VERSION,
    metadata: Object.freeze({
      namespace,
      version: REGISTRY_VERSION,
      moduleFormat: MODULE_FORMAT,
      scriptType: 'classic',
      ownsBehavior: false,
      domBehavior: 'none',
      status: 'CANDIDATE',
      ...metadata,
    }),
    expectedExports,
    // Hands out a fresh array, which the caller may change; the shared list is frozen.
    getExpectedExports: () => [...expectedExports],
    ...operations,
  };
}
