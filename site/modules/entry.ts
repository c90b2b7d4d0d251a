import { startEntry } from '../../client/start-up/entry.ts';

export { loadCriticalModules } from '../../client/start-up/critical-modules.ts';
export { requestRuntimeBootstrap, VeskEntry, VeskEntry as default } from '../../client/start-up/entry.ts';
export { createEntryAdmissionQueue } from '../../client/start-up/entry-queue.ts';
export { loadRuntimeChunks } from '../../client/start-up/entry-runtime.ts';
export { loadLoginCardModule } from '../../client/start-up/login-module.ts';

void startEntry();
