// The application's entry: turns the page into a working login gate and loads everything else on demand.
import { ENTRY_BUILD_VERSION } from '../../../game/base/build.ts';
import { publish } from '../../../game/registry/namespaces.ts';
import { AppShell } from '../../platform/app-shell.ts';
import { DiagnosticsModule } from '../../platform/diagnostics.ts';
import { announce } from '../../platform/page-events.ts';
import { loadCriticalModules } from '../code/critical-modules.ts';
import { fetchRuntimeAhead, loadFullApplication, loadRuntimeChunks } from '../code/entry-runtime.ts';
import { loadCriticalRuntimeData } from '../documents/runtime-documents.ts';
import { completeBootstrapAdmission, ensureBootstrapAdmission } from './admission.ts';
import { createEntryAdmissionQueue } from './entry-queue.ts';
import { loadLoginCardModule, wireLoginCardAdmission } from './login-module.ts';

const enqueue = createEntryAdmissionQueue();

/** Starts the runtime; after a success, a repeated request passes through at once. */
export function requestRuntimeBootstrap({
  reason = 'critical-entry',
}: {
  reason?: string;
} = {}): Promise<unknown> {
  return enqueue(async () => {
    announce('vesk-runtime-bootstrap-start', { buildVersion: ENTRY_BUILD_VERSION, reason });
    await ensureBootstrapAdmission();
    fetchAhead();
    await loadCriticalModules();
    const result = await loadRuntimeChunks();
    await completeBootstrapAdmission();
    return result;
  });
}

export const VeskEntry = Object.freeze({
  namespace: 'VeskEntry',
  version: ENTRY_BUILD_VERSION,
  requestRuntimeBootstrap,
  startRuntimeBootstrap: requestRuntimeBootstrap,
  loadFullApplication,
});

export async function startEntry(): Promise<void> {
  publish('__VESK_LOAD_OPTIONAL_MODULES__', loadFullApplication);
  publish('VeskEntry', VeskEntry);
  publish('VeskMain', VeskEntry);
  DiagnosticsModule.initialize();
  await AppShell.initialize();
  wireLoginCardAdmission();
  await loadLoginCardModule().then(
    fetchAhead, // while the player still reads the gate
    () => {}, // told in the gate's status line
  );
}

/** Fetches what lies between the gate and the first wheel, all at once; those who need it find it there. */
function fetchAhead(): void {
  fetchRuntimeAhead();
  loadCriticalRuntimeData().catch(() => {}); // whoever waits for the documents asks again
}

declare module '../../../game/registry/namespaces.ts' {
  interface Namespaces {
    VeskEntry: typeof VeskEntry;
    /** The entry's bridge at first, the full application from then on. */
    VeskMain: {
      requestRuntimeBootstrap(options?: { reason?: string }): Promise<unknown>;
      startRuntimeBootstrap(options?: { reason?: string }): Promise<unknown>;
      initializeSite?(options?: { silent?: boolean }): unknown;
    };
  }
}
