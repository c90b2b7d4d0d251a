// The one maker of the duel's facades. Around its operations each offers two rings: bindings, which change what
// `get` answers and never the members themselves, and dependencies, which the wiring lends by name. The rules
// import each other, and never ask for what is lent.
import { isGiven, recordOf } from '../../base/json.ts';
import type { AnyFunction } from '../../registry/facade.ts';
import { state } from '../../state/state.ts';
import type { DuelBattle } from '../types.ts';

export interface DuelFacadePlan<Namespace, Exports, Helpers, Dependency> {
  namespace: Namespace;
  /** `namespace`, `moduleFormat` and `scriptType` join by themselves. */
  metadata: { readonly version: string } & Readonly<Record<string, unknown>>;
  /** The members that can be bound, in their order. */
  exports: Exports;
  /** The members that cannot. */
  helpers: Helpers;
  dependencies: readonly Dependency[];
  /**
   * A strict facade refuses a record with a name that it does not know, takes any value as a dependency, and
   * counts only overrides as bindings. A lenient one skips such names and empty values, wants functions, and
   * counts whatever `get` answers.
   */
  manner: 'strict' | 'lenient';
  /** What `register` does with its record; it binds exports unless this says otherwise. */
  register?: 'dependencies' | 'both';
  /** Its own operations are bound from the start. */
  startsBound?: boolean;
  /** These answer null for an export that is not bound; otherwise they answer the facade's own operation. */
  boundOnly?: readonly ('get' | 'getBinding')[];
  /** `hasDependency` without a name answers false; otherwise it tells whether all are lent. */
  lendsByName?: boolean;
  /** How a value that is no function is taken in under that name; `state` is always taken as it is. */
  values?: Readonly<Record<string, (value: unknown) => unknown>>;
}

export interface DuelFacadeRings<Namespace extends string = string, Dependency extends string = string> {
  readonly namespace: Namespace;
  readonly version: string;
  readonly metadata: Readonly<Record<string, unknown>>;
  /** With both lists, and what is bound and lent at the moment. */
  getMetadata(): Record<string, unknown>;
  readonly expectedExports: readonly string[];
  getExpectedExports(): string[];
  readonly expectedDependencies: readonly Dependency[];
  getExpectedDependencies(): Dependency[];

  bind(name: string, value: unknown): this;
  register(record?: unknown): this;
  /** Without a name: whether all are. */
  hasBinding(name?: string): boolean;
  get(name: string): unknown;
  getBinding(name: string): unknown;
  listBindings(): Record<string, boolean>;
  clearBindings(): this;
  useOwnedImplementations(): this;

  bindDependency(name: string, value: unknown): this;
  registerDependencies(record?: unknown): this;
  configure(record?: unknown): this;
  hasDependency(name?: string): boolean;
  getDependency(name: string): unknown;
  listDependencies(): Record<string, boolean>;
  missingDependencies(names?: readonly string[]): string[];
  clearDependencies(): this;
}

export function createDuelFacade<
  const Namespace extends string,
  Exports extends object,
  Helpers extends object,
  const Dependency extends string = never,
>(
  plan: DuelFacadePlan<Namespace, Exports, Helpers, Dependency>,
): DuelFacadeRings<Namespace, Dependency> & Exports & Helpers {
  const { namespace } = plan;
  const lent = new Map<string, unknown>();
  const isStrict = plan.manner === 'strict';
  const refusals = isStrict ? STRICT_REFUSALS : LENIENT_REFUSALS;
  const own = new Map<string, unknown>(Object.entries(plan.exports));
  const bound = new Map(plan.startsBound ? own : []);
  const expectedExports = Object.freeze([...own.keys()]);
  const expectedDependencies = Object.freeze([...plan.dependencies]);
  const dependencyNames: readonly string[] = expectedDependencies;

  function checkExport(name: string): void {
    if (!own.has(name)) throw new Error(refusals.export(namespace, name));
  }
  function checkDependency(name: string): void {
    if (!dependencyNames.includes(name)) throw new Error(refusals.dependency(namespace, name));
  }
  function takeIn(name: string, value: unknown): unknown {
    const read = plan.values?.[name];
    if (read) return read(value);
    if (name === 'state' || typeof value === 'function') return value;
    throw new TypeError(refusals.noFunction(namespace, name));
  }
  function ask(operation: 'get' | 'getBinding', name: string): unknown {
    checkExport(name);
    return bound.get(name) ?? (plan.boundOnly?.includes(operation) ? null : own.get(name));
  }
  const isBound = (name: string): boolean =>
    isStrict ? bound.has(name) : own.has(name) && ask('get', name) !== null;
  const entriesFor = (names: readonly string[], record: unknown): [string, unknown][] =>
    Object.entries(recordOf(record)).filter(
      ([name, value]) => isStrict || (names.includes(name) && isGiven(value)),
    );

  const facade: DuelFacadeRings<Namespace, Dependency> = {
    namespace,
    version: plan.metadata.version,
    metadata: Object.freeze({ namespace, moduleFormat: 'module', scriptType: 'classic', ...plan.metadata }),
    getMetadata: () => ({
      name: namespace,
      ...facade.metadata,
      expectedExports: [...expectedExports],
      expectedDependencies: [...expectedDependencies],
      boundExports: [...bound.keys()],
      boundDependencies: [...lent.keys()],
    }),
    expectedExports,
    getExpectedExports: () => [...expectedExports],
    expectedDependencies,
    getExpectedDependencies: () => [...expectedDependencies],

    bind(name, value) {
      checkExport(name);
      bound.set(name, takeIn(name, value));
      return facade;
    },
    register(record) {
      if (plan.register) facade.registerDependencies(record);
      if (plan.register !== 'dependencies')
        for (const [name, value] of entriesFor(expectedExports, record)) facade.bind(name, value);
      return facade;
    },
    hasBinding: (name) => (name === undefined ? expectedExports.every(isBound) : isBound(name)),
    get: (name) => ask('get', name),
    getBinding: (name) => ask('getBinding', name),
    listBindings: () => Object.fromEntries(expectedExports.map((name) => [name, isBound(name)])),
    clearBindings() {
      bound.clear();
      return facade;
    },
    useOwnedImplementations() {
      for (const [name, operation] of own) bound.set(name, operation);
      return facade;
    },

    bindDependency(name, value) {
      checkDependency(name);
      lent.set(name, isStrict ? value : takeIn(name, value));
      return facade;
    },
    registerDependencies(record) {
      for (const [name, value] of entriesFor(dependencyNames, record)) facade.bindDependency(name, value);
      return facade;
    },
    configure: (record) => facade.registerDependencies(record),
    hasDependency: (name) =>
      name === undefined ? !plan.lendsByName && lent.size === dependencyNames.length : lent.has(name),
    getDependency(name) {
      checkDependency(name);
      return lent.get(name);
    },
    listDependencies: () => Object.fromEntries(dependencyNames.map((name) => [name, lent.has(name)])),
    missingDependencies: (names = dependencyNames) =>
      names.filter((name) => dependencyNames.includes(name) && !lent.has(name)),
    clearDependencies() {
      lent.clear();
      return facade;
    },
  };
  return Object.assign(facade, plan.exports, plan.helpers);
}

/**
 * A rule whose last parameter is the battle, as a foreign caller may call it: without a battle it means the one
 * that is running, and while none is, it gets the given answer.
 */
export function inCurrentBattle<Before extends unknown[], Result, Otherwise>(
  rule: (...values: [...Before, DuelBattle]) => Result,
  otherwise: Otherwise,
): (...values: [...Before, battle?: DuelBattle | null | undefined]) => Result | Otherwise {
  const call: AnyFunction = rule;
  const place = rule.length - 1;
  return (...values) => {
    const battle = values[place] ?? state.duelBattle;
    return battle ? call(...Array.from({ length: place }, (_, index) => values[index]), battle) : otherwise;
  };
}

type Refusals = Record<'export' | 'dependency' | 'noFunction', (namespace: string, name: string) => string>;

const STRICT_REFUSALS: Refusals = {
  export: (namespace, name) => `${namespace} cannot bind unexpected export: ${name}`,
  dependency: (namespace, name) => `${namespace} received unexpected dependency: ${name}`,
  noFunction: (namespace, name) => `${namespace}.${name} must be a function.`,
};

const LENIENT_REFUSALS: Refusals = {
  export: (namespace, name) => `${namespace}: unexpected export '${name}'`,
  dependency: (namespace, name) => `${namespace}: unexpected dependency '${name}'`,
  noFunction: (namespace, name) => `${namespace}: binding '${name}' must be a function`,
};
