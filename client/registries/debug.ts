// The debug registry `VeskDebug` with its flags, its log and its panel state. All of it is off until somebody
// switches it on, and holds data only.
import { createBucketRegistry } from '../../game/registry/buckets.ts';
import { publish } from '../../game/registry/namespaces.ts';
import { debugFlags } from './debug/flags.ts';
import { debugLog } from './debug/log.ts';
import { debugPanel } from './debug/panel.ts';

const registry = createBucketRegistry({
  namespace: 'VeskDebug',
  kind: 'debug',
  metadata: { layer: 'debug-boundary', defaultEnabled: false, domBehavior: 'none' },
  defaultRegistries: ['flags', 'log', 'panel'],
  closed: 'debug registry must be flags, log, or panel',
  submodules: [
    entry('flags', 'VeskDebugFlags'),
    entry('log', 'VeskDebugLog'),
    entry('panel', 'VeskDebugPanel'),
  ],
  // Puts the three buckets into their starting state. Verbose and panel need `enabled` as well: `{
  // panel: true }` alone leaves everything off. Only a real `true` counts, not 1 or `'true'`.
  prepare({ flags, log, panel }, options) {
    const enabled = options.enabled === true;
    const withPanel = enabled && options.panel === true;
    Object.assign(flags ?? {}, { enabled, verbose: enabled && options.verbose === true, panel: withPanel });
    Object.assign(log ?? {}, { entries: [], channels: {} });
    Object.assign(panel ?? {}, { enabled: withPanel, mounted: false, target: null });
  },
});

export const debugRegistry = Object.assign(registry, {
  // Reads the registry's own flags bucket. `debugFlags` keeps a separate record in its module, and
  // its `setEnabled` writes only that one.
  isEnabled: (): boolean => registry.get('flags', 'enabled') === true,
});

// Initializing without options leaves debugging off. The three submodules are published next,
// before the loop registers them by key; keep that order.
publish('VeskDebug', debugRegistry).initialize();
publish('VeskDebugFlags', debugFlags);
publish('VeskDebugLog', debugLog);
publish('VeskDebugPanel', debugPanel);
for (const { key } of debugRegistry.listSubmodules()) debugRegistry.registerSubmodule(key);

/**
 * A function declaration, so it can be used in the registry definition above. `flags` gives the
 * file `modules/debug/debug-flags` and the bucket `flags`; the key must therefore equal a name in
 * `defaultRegistries`.
 */
function entry(key: string, namespace: string) {
  return { key, namespace, file: `modules/debug/debug-${key}`, registry: key };
}

declare module '../../game/registry/namespaces.ts' {
  interface Namespaces {
    VeskDebug: typeof debugRegistry;
    VeskDebugFlags: typeof debugFlags;
    VeskDebugLog: typeof debugLog;
    VeskDebugPanel: typeof debugPanel;
  }
}
