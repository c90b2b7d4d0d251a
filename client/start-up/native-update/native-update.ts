// In the phone app, keeps the page's own files up to date: the app's plugin downloads and installs a newer web
// package, this module shows how far it is and reloads into it. Elsewhere it does nothing.
import { PAGE_BUILD_VERSION } from '../../../game/base/build.ts';
import { describeError } from '../../../game/base/errors.ts';
import type { JsonRecord } from '../../../game/base/json.ts';
import { lookUp, publish } from '../../../game/registry/namespaces.ts';
import { RELEASE_MANIFEST_URL } from '../../platform/app-platform.ts';
import { readJsonRecord } from '../../platform/http.ts';
import { phonePlugins, reportsNativePlatform } from '../../platform/native-bridges.ts';
import { hideUpdateStatus, showUpdateStatus, type UpdateStatus } from './native-update-status.ts';

/** What the plugin answered, or why there was nothing to do or to be had. */
export type SyncResult = JsonRecord;

let running: Promise<SyncResult> | undefined;
let isCheckingHealth = false;
let isListening = false;
let isReloadScheduled = false;

/** Asks the plugin for the newest web package; calls that overlap share one exchange. It never rejects. */
export function sync(_options?: { retry?: boolean }): Promise<SyncResult> {
  running ??= exchange().finally(() => {
    running = undefined;
  });
  return running;
}

async function exchange(): Promise<SyncResult> {
  const updater = phonePlugins().NativeUpdate;
  if (!reportsNativePlatform() || !updater?.syncWebPackage)
    return { ok: true, skipped: true, runtime: 'web' };
  try {
    const bundled = await readBuildManifest();
    tell({ phase: 'checking' });
    if (!isListening) {
      isListening = true;
      updater.addListener?.('progress', (status) => tell(status ?? {}));
    }
    const answer =
      (await updater.syncWebPackage({
        manifestUrl: syncManifestUrl(),
        bundledWebPackageHash: String(bundled.webPackageHash ?? ''),
        bundledGeneratedAt: '', // so that only the same content counts as the same package
        bundledBuildVersion: String(bundled.buildVersion || PAGE_BUILD_VERSION),
      })) ?? {};
    if (answer.ok === false) throw new Error(String(answer.error || '原生更新组件未能安装更新包'));
    await persistBasePath(answer);
    tell({ phase: answer.unchanged ? 'current' : 'ready', ...answer });
    scheduleReload(answer);
    return answer;
  } catch (error) {
    const failure = { ok: false, error: describeError(error), buildVersion: PAGE_BUILD_VERSION };
    tell({ phase: 'error', ...failure });
    return failure;
  }
}

async function readBuildManifest(): Promise<JsonRecord> {
  try {
    const reply = await fetch('./mobile-build.json', { cache: 'no-store' });
    return reply.ok ? await readJsonRecord(reply) : {};
  } catch {
    return {};
  }
}

function syncManifestUrl(): string {
  return `${RELEASE_MANIFEST_URL}?build=${encodeURIComponent(PAGE_BUILD_VERSION)}&checkedAt=${Date.now()}`;
}

/** After a cold start the web view still serves the downloaded package. */
async function persistBasePath(answer: JsonRecord): Promise<void> {
  const webView = phonePlugins().WebView;
  if (!webView?.persistServerBasePath) return;
  const path = answer.basePath || (await webView.getServerBasePath?.())?.path;
  if (isCachePath(path)) await webView.persistServerBasePath();
}

/** The folder of downloaded packages; the app's own files are never made to last. */
function isCachePath(path: unknown): boolean {
  return /(^|[\\/])native-web-cache[\\/]current[\\/]?$/.test(String(path ?? ''));
}

function scheduleReload(answer: JsonRecord): void {
  if (isReloadScheduled || (answer.unchanged && !answer.basePathChanged)) return;
  isReloadScheduled = true;
  setTimeout(() => {
    hideUpdateStatus();
    try {
      window.location.reload();
    } catch {
      isReloadScheduled = false;
    }
  }, 120);
}

function tell(status: UpdateStatus): void {
  const detail = { ...status, buildVersion: PAGE_BUILD_VERSION };
  window.dispatchEvent(new CustomEvent('vesk-native-update', { detail }));
  showUpdateStatus(detail, () => void sync({ retry: true }));
}

/** A package from which the full application has loaded works: the plugin may keep it. */
async function markHealthy(): Promise<void> {
  if (isCheckingHealth) return;
  isCheckingHealth = true;
  await reportHealth().catch(() => {});
  isCheckingHealth = false;
}

async function reportHealth(): Promise<void> {
  const { NativeUpdate, WebView } = phonePlugins();
  if (!reportsNativePlatform() || !NativeUpdate?.markWebPackageHealthy) return;
  const served = await WebView?.getServerBasePath?.();
  if (isCachePath(served?.path)) await NativeUpdate.markWebPackageHealthy();
}

export const VeskNativeUpdate = Object.freeze({
  manifestUrl: RELEASE_MANIFEST_URL,
  buildVersion: PAGE_BUILD_VERSION,
  sync,
  retry: () => sync({ retry: true }),
});

export function startNativeUpdate(): void {
  publish('VeskNativeUpdate', VeskNativeUpdate);
  window.addEventListener('vesk-application-ready', () => void markHealthy());
  if (lookUp('__VESK_APPLICATION_READY__')) void markHealthy();
  if (document.readyState === 'loading')
    document.addEventListener('DOMContentLoaded', () => void sync(), { once: true });
  else void sync();
}

declare module '../../../game/registry/namespaces.ts' {
  interface Namespaces {
    VeskNativeUpdate: typeof VeskNativeUpdate;
  }
}
