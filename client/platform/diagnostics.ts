// The problem report that a player can download: a short memory of the page without secrets or stories.
// Nothing is sent anywhere; it leaves the page only as the file that the player saves.
import { PLATFORM_BUILD_VERSION } from '../../game/base/build.ts';
import { publish } from '../../game/registry/namespaces.ts';
import {
  type EventEntry,
  errors,
  events,
  recordError,
  recordEvent,
  requests,
} from './diagnostics/buffers.ts';
import { installCapture } from './diagnostics/capture.ts';
import { buildReport, type DiagnosticReport, REPORT_SCHEMA, REPORT_VERSION } from './diagnostics/report.ts';
import { offerDownload } from './download.ts';

let isInitialized = false;

/** Begins to listen, once; a download button that has joined the page since is bound at every call. */
function initialize(): typeof DiagnosticsModule {
  if (!isInitialized) {
    isInitialized = true;
    installCapture();
    recordEvent('diagnostic.initialized', { buildVersion: PLATFORM_BUILD_VERSION });
  }
  bindDownloadButton();
  return DiagnosticsModule;
}

function bindDownloadButton(): void {
  const button = document.getElementById('diagnosticReportBtn');
  if (!button || button.dataset.veskDiagnosticsBound) return;
  button.dataset.veskDiagnosticsBound = 'true';
  button.addEventListener('click', downloadReport);
}

function downloadReport(): DiagnosticReport {
  recordEvent('diagnostic.download', { schema: REPORT_SCHEMA });
  const report = buildReport();
  const second = new Date().toISOString().replace(/\D/g, '').slice(0, 14);
  offerDownload(`vesk-diagnostic-report-${second}.json`, JSON.stringify(report, null, 2));
  return report;
}

export const DiagnosticsModule = {
  namespace: 'VeskDiagnostics',
  version: REPORT_VERSION,
  initialize,
  record: recordEvent,
  buildReport,
  downloadReport,
  captureSyntheticError: (errorText = 'Synthetic diagnostic error'): EventEntry =>
    recordError('synthetic', { errorText }),
  getBuffers: () => ({ events: [...events], requests: [...requests], errors: [...errors] }),
};
publish('VeskDiagnostics', DiagnosticsModule);

declare module '../../game/registry/namespaces.ts' {
  interface Namespaces {
    VeskDiagnostics: typeof DiagnosticsModule;
  }
}
