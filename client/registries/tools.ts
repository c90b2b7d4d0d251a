// The tool registry `VeskTool` with its submodules: versions, schemas, exports and inspection hooks.
import { createBucketRegistry } from '../../game/registry/buckets.ts';
import { publish } from '../../game/registry/namespaces.ts';
import { exportUtils } from './tools/export-utils.ts';
import { inspectionHooks } from './tools/inspection-hooks.ts';
import { schemaHelpers } from './tools/schema-helpers.ts';
import { versionUtils } from './tools/version-utils.ts';

/**
 * Every submodule key also appears in `defaultRegistries`, and `entry` uses it as the bucket name.
 * Keep the two lists in step when adding or renaming a submodule.
 */
export const toolRegistry = createBucketRegistry({
  namespace: 'VeskTool',
  kind: 'tool',
  metadata: { layer: 'tool-boundary' },
  defaultRegistries: [
    'actions',
    'adapters',
    'formatters',
    'validators',
    'version',
    'schema',
    'export',
    'testHooks',
  ],
  directory: 'adapters',
  submodules: [
    entry('version', 'VeskVersionUtils', 'version-utils'),
    entry('schema', 'VeskSchemaHelpers', 'schema-helpers'),
    entry('export', 'VeskExportUtils', 'export-utils'),
    entry('testHooks', 'VeskTestHooks', 'test-hooks'),
  ],
});

// The registry is published and initialized first, then the four submodules are published, and
// only then does the loop register them. A new submodule needs its own `publish` line before the
// loop.
publish('VeskTool', toolRegistry).initialize();
publish('VeskVersionUtils', versionUtils);
publish('VeskSchemaHelpers', schemaHelpers);
publish('VeskExportUtils', exportUtils);
publish('VeskTestHooks', inspectionHooks);
for (const { key } of toolRegistry.listSubmodules()) toolRegistry.registerSubmodule(key);

/**
 * The file is given separately because it can differ from the key: `testHooks` belongs to
 * `modules/tool/test-hooks`. Being a function declaration, it can be used in the definition above.
 */
function entry(key: string, namespace: string, file: string) {
  return { key, namespace, file: `modules/tool/${file}`, registry: key };
}

/**
 * Types only, with no effect at run time: it ties each published name to the type of its module.
 */
declare module '../../game/registry/namespaces.ts' {
  interface Namespaces {
    VeskTool: typeof toolRegistry;
    VeskVersionUtils: typeof versionUtils;
    VeskSchemaHelpers: typeof schemaHelpers;
    VeskExportUtils: typeof exportUtils;
    VeskTestHooks: typeof inspectionHooks;
  }
}
