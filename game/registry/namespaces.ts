// The published objects of the game. Rooms that may not import each other meet here: one publishes an
// object under its global name, the other looks it up at the moment of the call and copes without it.

/**
 * What stands under which global name. Each subject adds its own where it publishes it:
 *
 *     declare module '../registry/namespaces.ts' {
 *       interface Namespaces { VeskExportUtils: typeof exportUtils }
 *     }
 */
// biome-ignore lint/suspicious/noEmptyInterface: the subjects fill it by declaration merging.
export interface Namespaces {}

const shelf = globalThis as unknown as Record<string, unknown>;

export function publish<Name extends keyof Namespaces, Value extends Namespaces[Name]>(
  name: Name,
  value: Value,
): Value {
  shelf[name] = value;
  return value;
}

export function lookUp<Name extends keyof Namespaces>(name: Name): Namespaces[Name] | undefined {
  return shelf[name] as Namespaces[Name] | undefined;
}

/** For callers that only know a name as text: whatever stands under it. */
export function lookUpByText(name: string): unknown {
  return shelf[name];
}
