// The application's entry: turns the page into a working login gate and loads everything else on demand.
import { ENTRY_BUILD_VERSION } from '../../../game/base/build.ts';
import { publish } from '../../../game/registry/namespaces.ts';
import { setEntryLoginStatus } from '../../login-card/status-lines.ts';
import { AppShell } from '../../platform/app-shell.ts';
import { DiagnosticsModule } from '../../platform/diagnostics.ts';
import { announce } from '../../platform/page-events.ts';
import { loadCriticalModules } from '../code/critical-modules.ts';
import {
  fetchApplication,
  fetchRuntime,
  loadFullApplication,
  loadRuntimeChunks,
} from '../code/entry-runtime.ts';
import { insist } from '../code/insist.ts';
import { placePages } from '../code/later-pages.ts';
import { requireOwnBuild } from '../code/renew-page.ts';
import { fetchCode } from '../code/site-files.ts';
import { loadCriticalRuntimeData } from '../documents/runtime-documents.ts';
import { completeBootstrapAdmission, ensureBootstrapAdmission } from './admission.ts';
import { createEntryAdmissionQueue } from './entry-queue.ts';
import { GATE_TRIES, loadLoginCardModule, wireLoginCardAdmission } from './login-module.ts';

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
    const documents = loadDocuments();
    documents.catch(() => {}); // told by the initialization, which needs them
    await insist(
      async () => {
        await Promise.all([fetchRuntime(), placePages(), requireOwnBuild()]);
        await loadCriticalModules();
      },
      { tries: GATE_TRIES, onLoss: () => setEntryLoginStatus('网络不稳，正在重新载入网站代码……') },
    );
    // From here on the line is free, and the rest begins to arrive. Whoever waits for any of it asks again.
    documents.then(fetchApplication).catch(() => {});
    const result = await loadRuntimeChunks();
    await completeBootstrapAdmission();
    return result;
  });
}

/** They are of use as soon as they arrive, so they let pass what must still be laid out or compiled. */
const loadDocuments = () => placePages().then(loadCriticalRuntimeData);

export const VeskEntry = Object.freeze({
  namespace: 'VeskEntry',
  version: ENTRY_BUILD_VERSION,
  requestRuntimeBootstrap,
  startRuntimeBootstrap: requestRuntimeBootstrap,
  loadFullApplication,
});

export async function startEntry(): Promise<void> {
  // It comes while the server is asked for admission, and runs only after that. What is lost is asked for again.
  const gateCode = fetchCode('login').catch(() => {});
  publish('__VESK_LOAD_OPTIONAL_MODULES__', loadFullApplication);
  publish('VeskEntry', VeskEntry);
  publish('VeskMain', VeskEntry);
  DiagnosticsModule.initialize();
  await AppShell.initialize();
  wireLoginCardAdmission();
  // What lies between the gate and the first wheel arrives while the player still reads the gate, the largest first.
  Promise.all([gateCode, ensureBootstrapAdmission()])
    .then(() => Promise.all([placePages(), fetchCode('runtime')]))
    .catch(() => {});
  await loadLoginCardModule()
    .then(() => Promise.all([placePages(), fetchRuntime(), loadDocuments()]))
    .catch(() => {}); // told in the gate's status line; and whoever needs the rest asks again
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
