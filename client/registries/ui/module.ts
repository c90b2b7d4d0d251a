// What every UI module tells of itself, followed by its operations.
import type { AnyFunction } from '../../../game/registry/facade.ts';

/**
 * Wraps a set of operations in the shape shared by the UI modules: frozen metadata, a frozen list
 * of operation names and getters for both. The names are read from the operations object, so
 * fields a module adds afterwards are not listed.
 */
export type UiModule<Operations> = Operations & {
  metadata: Readonly<Record<string, unknown>>;
  expectedExports: readonly string[];
  getExpectedExports(): string[];
  getMetadata(): Readonly<Record<string, unknown>>;
};

export function createUiModule<Operations extends Record<string, AnyFunction>>(
  about: Readonly<{ namespace: string; layer: string; behavior: string; [field: string]: unknown }>,
  operations: Operations,
): UiModule<Operations> {
  const expectedExports = Object.freeze(Object.keys(operations));
  // The given description is spread last, so it can override these defaults.
  const metadata = Object.freeze({
    version: '0.1.0-ui-helper-candidate',
    moduleFormat: 'module',
    scriptType: 'classic',
    ownsBehavior: false,
    migratesRenderer: false,
    ...about,
  });
  return {
    metadata,
    expectedExports,
    // Returns a new array, since the stored list is frozen and callers may want to sort or extend
    // theirs.
    getExpectedExports: () => [...expectedExports],
    getMetadata: () => metadata,
    ...operations,
  };
}
