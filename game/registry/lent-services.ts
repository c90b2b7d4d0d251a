// What a module needs from rooms above it: functions that the start-up lends it by name, else those of the
// published namespace that owns them, looked up at every call.
import { isRecord } from '../base/json.ts';
import type { AnyFunction } from './facade.ts';
import { lookUpByText } from './namespaces.ts';

/** A namespace that offers the function, and the operation that it is asked through. */
export interface ServiceOwner {
  namespace: string;
  through: 'get' | 'getBinding';
}

export interface LentServices<Services> {
  find<Name extends keyof Services & string>(name: Name): Services[Name] | undefined;
  /** Fails with the name of what is missing. */
  need<Name extends keyof Services & string>(name: Name): Services[Name];
  /** The operations that a facade offers around its dependencies; each answers the facade's own object. */
  ring<Self>(self: () => Self): ServiceRing<Self>;
}

export interface ServiceRing<Self> {
  bindDependency(name: string, value: unknown): Self;
  registerDependencies(services?: unknown): Self;
  register(services?: unknown): Self;
  configure(services?: unknown): Self;
  /** Without a name: whether all are there. */
  hasDependency(name?: string): boolean;
  getDependency(name: string): AnyFunction | undefined;
  listDependencies(): Record<string, boolean>;
  missingDependencies(names?: readonly string[]): string[];
  clearDependencies(): Self;
}

/** The names in their order, each with the namespace that stands in, if there is one. */
export function createLentServices<Services extends object>(
  namespace: string,
  owners: Readonly<Record<keyof Services & string, ServiceOwner | null>>,
): LentServices<Services> {
  const sources = new Map<string, ServiceOwner | null>(Object.entries(owners));
  const lent = new Map<string, AnyFunction>();

  function find(name: string): AnyFunction | undefined {
    const owner = sources.get(name);
    return lent.get(name) ?? (owner ? askNamespace(owner, name) : undefined);
  }
  function refuseUnexpected(name: string): void {
    if (!sources.has(name)) throw new Error(`${namespace}: unexpected dependency '${name}'`);
  }
  function bind(name: string, value: unknown): void {
    refuseUnexpected(name);
    lent.set(name, assertFunction(namespace, name, value));
  }

  return {
    find: (name) => find(name) as Services[typeof name] | undefined,
    need(name) {
      const service = find(name);
      if (!service) throw new Error(`${namespace}: missing dependency '${name}'`);
      return service as Services[typeof name];
    },
    ring<Self>(self: () => Self): ServiceRing<Self> {
      const names = [...sources.keys()];
      const registerDependencies = (services?: unknown): Self => {
        if (isRecord(services))
          for (const name of names) if (services[name] != null) bind(name, services[name]);
        return self();
      };
      return {
        bindDependency(name, value) {
          bind(name, value);
          return self();
        },
        registerDependencies,
        register: registerDependencies,
        configure: registerDependencies,
        hasDependency: (name) => (name === undefined ? names : [name]).every((wanted) => find(wanted)),
        getDependency(name) {
          refuseUnexpected(name);
          return find(name);
        },
        listDependencies: () => Object.fromEntries(names.map((name) => [name, find(name) !== undefined])),
        missingDependencies: (wanted = names) => wanted.filter((name) => sources.has(name) && !find(name)),
        clearDependencies() {
          lent.clear();
          return self();
        },
      };
    },
  };
}

export function assertFunction(namespace: string, name: string, value: unknown): AnyFunction {
  if (typeof value !== 'function') throw new TypeError(`${namespace}: binding '${name}' must be a function`);
  return value as AnyFunction;
}

/** What the namespace has bound under the name, else its own member of that name. */
function askNamespace({ namespace, through }: ServiceOwner, name: string): AnyFunction | undefined {
  const module = lookUpByText(namespace);
  if (!isRecord(module)) return undefined;
  let found: unknown;
  try {
    const ask = module[through];
    found = typeof ask === 'function' ? ask.call(module, name) : undefined;
  } catch {
    // It refuses names that it cannot bind; the member may still be there.
  }
  const service = typeof found === 'function' ? found : module[name];
  return typeof service === 'function' ? (service as AnyFunction) : undefined;
}
