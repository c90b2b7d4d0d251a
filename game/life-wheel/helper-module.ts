// The five helper namespaces of the life wheel publish the same frame around their own functions.
import type { AnyFunction } from '../registry/facade.ts';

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
