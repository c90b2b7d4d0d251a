// The five helper namespaces of the life wheel publish the same frame around their own functions.
import type { AnyFunction } from '../registry/facade.ts';
import { lookUp } from '../registry/namespaces.ts';

export interface HelperDescription {
  namespace: string;
  version: string;
  layer: string;
  behavior: string;
}

/** A helper answers questions about a life; none of them decides or changes it. */
export function describeHelper(description: HelperDescription) {
  return Object.freeze({
    ...description,
    moduleFormat: 'esm',
    scriptType: 'module',
    ownsBehavior: false,
    ownsWheelFlow: false,
    ownsWheelProbability: false,
    changesRunState: false,
    status: 'CANDIDATE',
  });
}

export function createHelper<Functions extends Readonly<Record<string, AnyFunction>>>(
  description: HelperDescription,
  functions: Functions,
) {
  const metadata = describeHelper(description);
  const expectedExports: readonly string[] = Object.freeze(Object.keys(functions));
  return {
    namespace: description.namespace,
    version: description.version,
    metadata,
    expectedExports,
    getMetadata: () => metadata,
    getExpectedExports: () => [...expectedExports],
    ...functions,
  };
}

export type HelperKey = 'data' | 'state' | 'result' | 'flow' | 'random';

/** Whichever loads first, the registry and its helpers find each other. */
export function joinLifeWheelRegistry(key: HelperKey, helper: object): void {
  lookUp('VeskLifeWheel')?.registerHelper(key, helper);
}

declare module '../registry/namespaces.ts' {
  interface Namespaces {
    VeskLifeWheel: { registerHelper(key: string, helper: unknown): unknown };
  }
}
