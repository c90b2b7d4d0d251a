// The face of the life wheel towards the rest of the game: fifteen functions that the runtime lends it, and the
// five helpers that know its data, state, results, flow and chance. It decides nothing itself.
import { type BindingRing, createBindingRing, createExportContract } from '../registry/facade.ts';
import { lookUpByText } from '../registry/namespaces.ts';

/**
 * Builds the registry object from fixed tables and two pieces of private state: a map of helpers
 * and an initialized flag. Runtime functions are bound through a ring from the facade, helpers go
 * into the map. Every query about helpers first looks them up again under their global names, so
 * load order does not matter as long as a helper stands there when somebody asks.
 */
const NAMESPACE = 'VeskLifeWheel';

const EXPECTED_EXPORTS = Object.freeze([
  'getWheel',
  'getTaskWheel',
  'taskFromNode',
  'expandTask',
  'selectDynamicWheel',
  'renderCurrentTask',
  'buildWheelMarkup',
  'spinWheel',
  'drawOne',
  'drawMultiple',
  'getWeightedOptions',
  'getAdjustedWeight',
  'applyOptionEffects',
  'getAutoResultForTask',
  'advanceToNextTask',
]);

/**
 * The table can call `helper` above its declaration because function declarations are hoisted; an
 * arrow function in a `const` further down would throw while the module loads.
 */
const HELPERS = Object.freeze([
  helper('data', 'VeskLifeWheelData', 'wheel-data', 'lookup/snapshot/metadata helper'),
  helper('state', 'VeskLifeWheelState', 'wheel-state', 'state snapshot/metadata helper'),
  helper('result', 'VeskLifeWheelResult', 'wheel-result', 'result snapshot/metadata helper'),
  helper('flow', 'VeskLifeWheelFlow', 'wheel-flow', 'flow transition descriptor helper'),
  helper('random', 'VeskLifeWheelRandom', 'wheel-random', 'weight/random/no-repeat helper'),
]);

/**
 * The short file name becomes a full path: 'wheel-data' gives 'modules/life_wheel/wheel-data.js'.
 */
function helper(key: string, namespace: string, file: string, role: string) {
  return Object.freeze({ key, namespace, file: `modules/life_wheel/${file}.js`, role });
}

const metadata = Object.freeze({
  namespace: NAMESPACE,
  version: '0.1.0-boundary-candidate',
  layer: 'life-wheel-index',
  moduleFormat: 'esm',
  scriptType: 'module',
  behavior: 'boundary-only',
  ownsBehavior: false,
  helperBehavior: 'lookup-state-result-flow-random-helpers',
  status: 'CANDIDATE',
});

/** What this module may do; reported, never enforced. */
const description = Object.freeze({
  namespace: NAMESPACE,
  layer: 'life_wheel',
  ownedFiles: ['modules/life_wheel/life-wheel-index.js', ...HELPERS.map(({ file }) => file)],
  forbiddenFiles: ['app.js', 'index.html'],
  expectedExports: EXPECTED_EXPORTS,
  ownership: {
    role: 'index-only',
    mayBindExistingAppExports: true,
    mayRegisterHelpers: true,
    mayCallBusinessLogic: false,
    ownsCharacterStrength: false,
    ownsWheelFlow: false,
    ownsWheelProbability: false,
    ownsWheelRandomHelpers: true,
  },
  boundaries: {
    allowed: [
      NAMESPACE,
      'metadata registry',
      'export contract assertions',
      'future app-owned export binding',
      'lookup/snapshot/metadata helper registry',
      'flow transition descriptors',
      'weight/random/no-repeat helper registry',
    ],
    forbidden: [
      'wheel flow rewrites',
      'wheel probability rewrites',
      'weighted option changes',
      'spin timing changes',
      'arrow animation changes',
      'sound behavior changes',
      'character strength formulas',
    ],
  },
});

/**
 * Each call makes its own map, flag and ring; two registries share only the tables above and the
 * global helpers.
 */
export function createLifeWheelRegistry() {
  const helpers = new Map<string, object>();
  let initialized = false;

  const ring: BindingRing<object> = createBindingRing<object>({
    namespace: NAMESPACE,
    expectedExports: EXPECTED_EXPORTS,
    // Passed as a function because `self` is declared further down and itself spreads the ring;
    // reading it here directly would throw.
    self: (): object => self,
  });

  function refuseUnexpectedHelper(key: string): void {
    if (!HELPERS.some((descriptor) => descriptor.key === key))
      throw new Error(`${NAMESPACE} cannot register unexpected helper: ${key}`);
  }

  /** Takes over the helpers that stand under their global names. */
  function refresh(): void {
    // A global helper replaces one registered by hand under the same key. Where the lookup yields
    // no object, the earlier entry stays, so a refresh adds or replaces but never removes.
    for (const { key, namespace } of HELPERS) {
      const helper = lookUpByText(namespace);
      if (typeof helper === 'object' && helper !== null) helpers.set(key, helper);
    }
  }

  function listHelpers() {
    refresh();
    return Object.fromEntries(
      HELPERS.map(({ key, ...details }) => [key, { ...details, present: helpers.has(key) }]),
    );
  }

  // Copies, so that a caller may change its list while the frozen table stays as it is.
  const getHelperDescriptors = () => HELPERS.map((descriptor) => ({ ...descriptor }));

  const getRegistry = () => ({
    metadata,
    registry: description,
    expectedExports: [...EXPECTED_EXPORTS],
    helperDescriptors: getHelperDescriptors(),
    initialized,
    bindings: ring.listBindings(),
    helpers: listHelpers(),
  });

  const self = {
    namespace: NAMESPACE,
    version: metadata.version,
    metadata,
    getMetadata: () => metadata,
    registry: description,
    expectedExports: EXPECTED_EXPORTS,
    helperDescriptors: HELPERS,
    initialize({ exports }: { exports?: Readonly<Record<string, unknown>> } = {}) {
      initialized = true;
      // Without exports only the flag is set, and functions can still be registered through the
      // ring's own members.
      if (exports) ring.register(exports);
      return getRegistry();
    },
    getRegistry,
    ...ring,
    ...createExportContract(NAMESPACE, EXPECTED_EXPORTS, ring),
    registerHelper(key: string, helper: unknown): object {
      refuseUnexpectedHelper(key);
      // Arrays pass this check, functions do not. The key was tested first, so an unknown key is
      // reported even when the helper is wrong too.
      if (typeof helper !== 'object' || helper === null)
        throw new Error(`${NAMESPACE}.${key} helper must be an object.`);
      helpers.set(key, helper);
      return self;
    },
    refreshHelpers(): object {
      refresh();
      return self;
    },
    /** Without a key: whether all five are there. */
    hasHelper(key?: string): boolean {
      refresh();
      // Comparing sizes is enough, since both ways into the map admit only keys from HELPERS.
      if (key === undefined) return helpers.size === HELPERS.length;
      refuseUnexpectedHelper(key);
      return helpers.has(key);
    },
    getHelper(key: string): object {
      refresh();
      refuseUnexpectedHelper(key);
      const helper = helpers.get(key);
      if (!helper) throw new Error(`${NAMESPACE}.${key} helper is not registered.`);
      return helper;
    },
    listHelpers,
    getHelperDescriptors,
    validateHelpers() {
      // Must come before `missing` is worked out, because listing refreshes the map. With only
      // data and state present, `missing` is result, flow and random, and `ok` is false.
      const listed = listHelpers();
      const missing = HELPERS.map(({ key }) => key).filter((key) => !helpers.has(key));
      return { ok: missing.length === 0, missing, helpers: listed };
    },
  };
  // Picks up the helpers that already stand under their global names; those that come later are
  // found by the next query.
  refresh();
  return self;
}

export type LifeWheelRegistry = ReturnType<typeof createLifeWheelRegistry>;
