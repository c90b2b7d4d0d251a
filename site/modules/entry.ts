/*
 * Starts the entry on loading, without waiting for it, and hands out the entry, its loaders and
 * its queue to whoever imports them.
 */
import { startEntry } from '../../client/start-up/entry/entry.ts';

export { loadCriticalModules } from '../../client/start-up/code/critical-modules.ts';
export { loadRuntimeChunks } from '../../client/start-up/code/entry-runtime.ts';
export {
  requestRuntimeBootstrap,
  VeskEntry,
  VeskEntry as default,
} from '../../client/start-up/entry/entry.ts';
export { createEntryAdmissionQueue } from '../../client/start-up/entry/entry-queue.ts';
export { loadLoginCardModule } from '../../client/start-up/entry/login-module.ts';

void startEntry();
