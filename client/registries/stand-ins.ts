// Namespaces whose code has not arrived yet. Each has its name, its lists and its operations from the beginning; an
// operation passes the call on to the real namespace, which takes the name over when it comes.
import { isRecord } from '../../game/base/json.ts';
import { lookUpByText } from '../../game/registry/namespaces.ts';

export interface Outline {
  operations: readonly string[];
  /** Whatever else it holds, as far as it is short. */
  values: Readonly<Record<string, unknown>>;
}

/** What was published before stays. */
export function publishStandIns(outlines: Readonly<Record<string, Outline>>): void {
  for (const [namespace, outline] of Object.entries(outlines))
    if (!lookUpByText(namespace)) Reflect.set(globalThis, namespace, createStandIn(namespace, outline));
}

export function createStandIn(namespace: string, { operations, values }: Outline): Record<string, unknown> {
  const { metadata, expectedExports, expectedDependencies } = values;
  const standIn: Record<string, unknown> = { ...values };
  for (const name of operations)
    standIn[name] = (...given: unknown[]): unknown => {
      const real = lookUpByText(namespace);
      const operation = isRecord(real) && real !== standIn ? real[name] : undefined;
      if (typeof operation === 'function') return operation.apply(real, given);
      throw new Error(`${namespace}.${name} 还在载入，请稍后再试。`);
    };
  if (metadata)
    Object.assign(standIn, {
      getMetadata: () => ({
        name: namespace,
        ...Object(metadata),
        expectedExports,
        expectedDependencies,
        boundExports: [],
        boundDependencies: [],
      }),
      getExpectedExports: () => expectedExports,
      getExpectedDependencies: () => expectedDependencies,
    });
  return standIn;
}
