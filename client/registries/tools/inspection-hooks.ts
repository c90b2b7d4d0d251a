// Inspection hooks: named functions that code of the page registers and that run on demand with a context.
// They stay inert until somebody switches them on.

import { describeError } from '../../../game/base/errors.ts';
import { emptyRecord } from '../../../game/base/json.ts';
import { toSafeText } from '../../../game/base/text.ts';
import { createSubmodule, type Submodule } from '../../../game/registry/buckets.ts';

/**
 * May return a promise; `runHook` waits for it.
 */
type HookFunction = (context: unknown) => unknown;

export interface HookListing {
  name: string;
  label: string;
  registeredAt: string;
}

interface Hook extends HookListing {
  fn: HookFunction;
}

/**
 * `skipped` tells whether the function ran at all. A hook held back because hooks are off still
 * counts as `ok`, whereas an unknown name does not.
 */
export type HookResult = { name: string } & (
  | { ok: false; skipped: true; reason: 'missing-hook' }
  | { ok: true; skipped: true; reason: 'hooks-disabled' }
  | { ok: true; skipped: false; result: unknown }
  | { ok: false; skipped: false; error: string }
);

/**
 * Spelled out because the operations return `inspectionHooks`, whose type cannot be inferred from
 * itself.
 */
interface HookOperations {
  setEnabled(value: unknown): Submodule<HookOperations>;
  isEnabled(): boolean;
  registerHook(name: unknown, fn: unknown, options?: { label?: string }): Submodule<HookOperations>;
  unregisterHook(name: unknown): Submodule<HookOperations>;
  runHook(name: unknown, context?: unknown, options?: { force?: boolean }): Promise<HookResult>;
  runHooks(
    context?: unknown,
    options?: { names?: readonly unknown[]; force?: boolean },
  ): Promise<{ ok: boolean; results: HookResult[] }>;
  listHooks(): HookListing[];
  clearHooks(): Submodule<HookOperations>;
  createSnapshot(extra?: unknown): Record<string, unknown>;
}

const namespace = 'VeskTestHooks';
/**
 * Only builds the error; the caller has to throw it.
 */
const problem = (text: string): Error => new Error(`${namespace}: ${text}`);

let hooks: Record<string, Hook> = emptyRecord();
let enabled = false;

const operations = {
  setEnabled(value) {
    enabled = value === true;
    return inspectionHooks;
  },
  isEnabled: () => enabled,
  // Works while hooks are off too. A second registration under the same name replaces the first
  // but keeps its place in the running order. Bad names and functions throw before anything is
  // changed.
  registerHook(name, fn, options = {}) {
    const key = readName(name);
    if (typeof fn !== 'function') throw problem('hook must be a function');
    hooks[key] = {
      name: key,
      // The wrapper keeps the function from receiving the hook record as `this` when `runHook`
      // calls `hook.fn`.
      fn: (context) => fn(context),
      label: options.label || key,
      registeredAt: new Date().toISOString(),
    };
    return inspectionHooks;
  },
  unregisterHook(name) {
    // Removing a name that is not registered does nothing, but a blank name throws.
    delete hooks[readName(name)];
    return inspectionHooks;
  },
  runHook,
  async runHooks(context, options = {}) {
    // The names are fixed before the first hook runs: hooks added meanwhile wait for the next run,
    // and removed ones are reported as missing. An empty list of names runs nothing and gives `ok:
    // true`.
    const names = Array.isArray(options.names) ? [...options.names] : Object.keys(hooks);
    const results: HookResult[] = [];
    // One after another, each finished before the next starts. A failing hook does not stop the
    // rest, but a blank name in the list rejects the whole run.
    for (const name of names) results.push(await runHook(name, context, options));
    // With hooks off, `['a', 'b']` where only `a` is registered gives false: `a` is skipped as ok,
    // `b` is missing.
    return { ok: results.every((result) => result.ok), results };
  },
  listHooks,
  clearHooks() {
    hooks = emptyRecord();
    return inspectionHooks;
  },
  createSnapshot: (extra) => ({
    schema: 'vesk-test-hooks-snapshot',
    version: 1,
    enabled,
    hookCount: Object.keys(hooks).length,
    hooks: listHooks(),
    extra: extra ?? null,
    createdAt: new Date().toISOString(),
  }),
} satisfies HookOperations;

export const inspectionHooks: Submodule<HookOperations> = createSubmodule(
  namespace,
  { layer: 'tool-test-hooks', behavior: 'inert-test-hooks', defaultEnabled: false },
  operations,
);

async function runHook(
  name: unknown,
  context?: unknown,
  options: { force?: boolean } = {},
): Promise<HookResult> {
  const key = readName(name);
  const hook = hooks[key];
  // Looked up before the switch is checked, so an unknown name is reported even while hooks are
  // off.
  if (!hook) return { name: key, ok: false, skipped: true, reason: 'missing-hook' };
  if (!enabled && options.force !== true)
    return { name: key, ok: true, skipped: true, reason: 'hooks-disabled' };
  try {
    // The `await` has to stay inside the try: it turns a rejected promise into an error result,
    // just like a direct throw.
    return { name: key, ok: true, skipped: false, result: await hook.fn(context) };
  } catch (failure) {
    return { name: key, ok: false, skipped: false, error: describeError(failure, 'hook failed') };
  }
}

/**
 * Leaves out the functions, so listings and snapshots hold only text about the hooks.
 */
function listHooks(): HookListing[] {
  return Object.values(hooks).map(({ name, label, registeredAt }) => ({ name, label, registeredAt }));
}

/**
 * Registering, removing and running all go through here, so ` a ` and `a` mean the same hook. In
 * `runHook`, which is async, the error arrives as a rejected promise.
 */
function readName(name: unknown): string {
  const key = toSafeText(name).trim();
  if (key === '') throw problem('hook name is required');
  return key;
}
