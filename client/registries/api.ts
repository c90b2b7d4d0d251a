// The api registry `VeskApi` with its submodules: storage, clipboard, feedback files and the AI service's two.
import { createBucketRegistry } from '../../game/registry/buckets.ts';
import { publish } from '../../game/registry/namespaces.ts';
import { clipboardApi } from './api/clipboard.ts';
import { feedbackExportApi } from './api/feedback-export.ts';
import { storageApi } from './api/storage.ts';

export const apiRegistry = createBucketRegistry({
  namespace: 'VeskApi',
  kind: 'api',
  metadata: { layer: 'api-boundary' },
  defaultRegistries: [
    'clients',
    'endpoints',
    'requests',
    'responses',
    'storage',
    'clipboard',
    'feedbackExport',
    'aiWorker',
    'aiPromptBuilder',
  ],
  directory: 'clients',
  submodules: [
    entry('storage', 'VeskStorageApi', 'storage-api'),
    entry('clipboard', 'VeskClipboardApi', 'clipboard-api'),
    entry('feedbackExport', 'VeskFeedbackExportApi', 'feedback-export-api'),
    entry('aiWorker', 'VeskAiWorkerClient', 'ai-worker-client'),
    entry('aiPromptBuilder', 'VeskAiPromptBuilder', 'ai-prompt-builder'),
  ],
});

// The registry is published and initialized first, then the submodules are published, and the loop
// comes last. By then the three namespaces that it registers are in place. The two AI entries are
// declared above but neither published nor registered here.
publish('VeskApi', apiRegistry).initialize();
publish('VeskStorageApi', storageApi);
publish('VeskClipboardApi', clipboardApi);
publish('VeskFeedbackExportApi', feedbackExportApi);
for (const key of ['storage', 'clipboard', 'feedbackExport']) apiRegistry.registerSubmodule(key);

/**
 * A function declaration, so it can be called above, while the registry is built. The key doubles
 * as the name of the registry: 'storage' with 'storage-api' gives the file
 * 'modules/api/storage-api' and the registry 'storage', which is among the default registries.
 */
function entry(key: string, namespace: string, file: string) {
  return { key, namespace, file: `modules/api/${file}`, registry: key };
}

/**
 * Gives each published name the type of its object; a new namespace needs its line here too.
 */
declare module '../../game/registry/namespaces.ts' {
  interface Namespaces {
    VeskApi: typeof apiRegistry;
    VeskStorageApi: typeof storageApi;
    VeskClipboardApi: typeof clipboardApi;
    VeskFeedbackExportApi: typeof feedbackExportApi;
  }
}
