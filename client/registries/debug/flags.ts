// Debug flags: a record that holds what was switched on. Without `enabled`, nothing is.
import { createSubmodule } from '../../../game/registry/buckets.ts';

export interface DebugFlags {
  enabled: boolean;
  verbose: boolean;
  panel: boolean;
  source: string;
  updatedAt: string;
}

/**
 * The fields are unknown because callers may pass anything; `createFlags` turns them into proper
 * booleans and text.
 */
type FlagOptions = { readonly [Field in keyof DebugFlags]?: unknown };

/**
 * The record in force. It is replaced and not edited, and callers get copies, so changing a
 * returned record has no effect here.
 */
let flags = createFlags();

export const debugFlags = createSubmodule(
  'VeskDebugFlags',
  { layer: 'debug-flags', behavior: 'inert-debug-flags', defaultEnabled: false },
  {
    initialize(options?: FlagOptions): DebugFlags {
      flags = createFlags(options);
      return { ...flags };
    },
    createFlags,
    getFlags: (): DebugFlags => ({ ...flags }),
    updateFlags,
    // `enabled` follows the spread so that the explicit value beats one inside the options.
    setEnabled: (value: unknown, options: FlagOptions = {}): DebugFlags =>
      updateFlags({ ...options, enabled: value === true }),
    // The default is evaluated at each call, so it sees the current record even after a
    // replacement.
    isEnabled: (record: { readonly enabled?: unknown } = flags): boolean => record.enabled === true,
    reset(): DebugFlags {
      flags = createFlags();
      return { ...flags };
    },
  },
);

function createFlags(options: FlagOptions = {}): DebugFlags {
  // Verbose and panel can be true only together with `enabled`. Switching off therefore clears
  // both, and switching on again does not bring them back.
  const enabled = options.enabled === true;
  return {
    enabled,
    verbose: enabled && options.verbose === true,
    panel: enabled && options.panel === true,
    source: String(options.source || ''),
    updatedAt: String(options.updatedAt || ''),
  };
}

/** The time of the first change stays until the flags are created anew. */
function updateFlags(patch: FlagOptions = {}): DebugFlags {
  // Fields absent from the patch keep their value, but one given as undefined overwrites it and
  // falls back to its default.
  const merged = { ...flags, ...patch };
  flags = createFlags({ ...merged, updatedAt: merged.updatedAt || new Date().toISOString() });
  return { ...flags };
}
