// The one maker of facades. Many modules publish the same ring of operations around their own functions:
// a ring of bindings (functions that the runtime lends the module under agreed names) and a ring of
// dependencies (what the module needs from outside). A module declares its lists and spreads the rings in.

// biome-ignore lint/suspicious/noExplicitAny: a binding may take and return anything; its caller knows its type.
export type AnyFunction = (...args: any[]) => any;

export interface BindingRing<Self> {
  bind(name: string, implementation: unknown): Self;
  register(implementations?: Readonly<Record<string, unknown>> | null): Self;
  /** Without a name: whether every expected export is bound. */
  hasBinding(name?: string): boolean;
  get(name: string): AnyFunction;
  getBinding(name: string): AnyFunction;
  listBindings(): Record<string, boolean>;
  clearBindings(): Self;
}

export interface BindingOptions<Self> {
  namespace: string;
  expectedExports: readonly string[];
  /** The module object, which the chaining operations answer. */
  self: () => Self;
}

export function createBindingRing<Self>(options: BindingOptions<Self>): BindingRing<Self> {
  const { namespace, expectedExports, self } = options;
  const bindings = new Map<string, AnyFunction>();

  function refuseUnexpected(name: string): void {
    if (!expectedExports.includes(name))
      throw new Error(`${namespace} cannot bind unexpected export: ${name}`);
  }

  const ring: BindingRing<Self> = {
    bind(name, implementation) {
      refuseUnexpected(name);
      if (typeof implementation !== 'function') throw new Error(`${namespace}.${name} must be a function.`);
      bindings.set(name, implementation as AnyFunction);
      return self();
    },
    register(implementations) {
      for (const [name, implementation] of Object.entries(implementations ?? {}))
        ring.bind(name, implementation);
      return self();
    },
    hasBinding(name) {
      if (name === undefined) return expectedExports.every((expected) => bindings.has(expected));
      refuseUnexpected(name);
      return bindings.has(name);
    },
    get(name) {
      refuseUnexpected(name);
      const found = bindings.get(name);
      if (!found) throw new Error(`${namespace}.${name} is not bound.`);
      return found;
    },
    getBinding: (name) => ring.get(name),
    listBindings: () => Object.fromEntries(expectedExports.map((name) => [name, bindings.has(name)])),
    clearBindings() {
      bindings.clear();
      return self();
    },
  };
  return ring;
}

export interface DependencyRing<Self> {
  registerDependencies(dependencies?: Readonly<Record<string, unknown>> | null): Self;
  configure(dependencies?: Readonly<Record<string, unknown>> | null): Self;
  hasDependency(name: string): boolean;
  listDependencies(): Record<string, boolean>;
  clearDependencies(): Self;
}

export interface DependencyOptions<Self> {
  namespace: string;
  expectedDependencyNames: readonly string[];
  self: () => Self;
  /** The registered values, readable by the module that owns the ring. */
  values: Map<string, unknown>;
  /** How the module words its refusal of a name that it does not know. */
  refuse?: (name: string) => string;
}

export function createDependencyRing<Self>(options: DependencyOptions<Self>): DependencyRing<Self> {
  const { namespace, expectedDependencyNames, self, values } = options;
  const refuse = options.refuse ?? ((name) => `${namespace} received unexpected dependency: ${name}`);
  const ring: DependencyRing<Self> = {
    registerDependencies(dependencies) {
      for (const [name, value] of Object.entries(dependencies ?? {})) {
        if (!expectedDependencyNames.includes(name)) throw new Error(refuse(name));
        values.set(name, value);
      }
      return self();
    },
    configure: (dependencies) => ring.registerDependencies(dependencies),
    hasDependency: (name) => values.has(name),
    listDependencies: () =>
      Object.fromEntries(expectedDependencyNames.map((name) => [name, values.has(name)])),
    clearDependencies() {
      values.clear();
      return self();
    },
  };
  return ring;
}

export interface ExportCheck {
  ok: boolean;
  missing: string[];
  checked: string[];
}

/** What a registry answers about the functions that it expects: of a source, else of those bound to it. */
export interface ExportContract {
  getExpectedExports(): string[];
  validateRequiredExports(source?: Readonly<Record<string, unknown>> | null): ExportCheck;
  assertRequiredExports(source?: Readonly<Record<string, unknown>> | null): true;
}

export function createExportContract(
  namespace: string,
  expectedExports: readonly string[],
  { hasBinding }: Pick<BindingRing<unknown>, 'hasBinding'>,
): ExportContract {
  const contract: ExportContract = {
    getExpectedExports: () => [...expectedExports],
    validateRequiredExports(source) {
      const missing = expectedExports.filter((name) =>
        source ? typeof source[name] !== 'function' : !hasBinding(name),
      );
      return { ok: missing.length === 0, missing, checked: [...expectedExports] };
    },
    assertRequiredExports(source) {
      const { missing } = contract.validateRequiredExports(source);
      if (missing.length > 0) throw new Error(`${namespace} missing required exports: ${missing.join(', ')}`);
      return true;
    },
  };
  return contract;
}
