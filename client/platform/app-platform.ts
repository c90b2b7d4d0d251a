// Which shell runs the page, where the game server stands for it, and the display settings of the app.

import { PLATFORM_BUILD_VERSION } from '../../game/base/build.ts';
import { isRecord, type JsonRecord, parseJson } from '../../game/base/json.ts';
import { toSafeText } from '../../game/base/text.ts';
import { publish } from '../../game/registry/namespaces.ts';
import { deployment } from './deployment.ts';
import {
  hasDesktopBridge,
  isNativeCapacitorRuntime,
  type PreferencesPlugin,
  phoneBridge,
  phonePlugins,
  reportsNativePlatform,
} from './native-bridges.ts';
import { announce } from './page-events.ts';
import { persistentStore } from './storage.ts';

export type RuntimeId = 'electron' | 'capacitor' | 'capacitor-web' | 'web';

const ANIMATION_LEVELS = ['full', 'balanced', 'lite'] as const;
export type AnimationLevel = (typeof ANIMATION_LEVELS)[number];

/** Whether the phone layout keeps out of the camera's cutout or fills the whole screen. */
export type DisplayCutoutMode = 'safe' | 'full';

export interface AppSettings {
  /** Kept as it was stored; a level that is not known applies as "lite". */
  animationLevel: string;
  /** True applies "lite" whatever the level says. */
  lowPerformanceMode: boolean;
  /** Stable text rendering inside the shells. */
  forceNativeStableRendering: boolean;
  displayCutoutMode: DisplayCutoutMode;
  /** What a caller wrote beyond these travels along. */
  [member: string]: unknown;
}

export interface AppEnvironment {
  runtime: RuntimeId;
  localFirst: true;
  userAgent: string;
}

export interface PlatformState {
  environment: AppEnvironment;
  settings: AppSettings;
}

export const OFFICIAL_API_ORIGIN = deployment.officialOrigin;
export const RELEASE_MANIFEST_URL = `${OFFICIAL_API_ORIGIN}/releases/formal/latest.json`;
const SETTINGS_STORAGE_KEY = 'vesk-app-settings-v1';
const PLATFORM_STORAGE_KEY = 'vesk-app-platform-storage-v1';

export function detectRuntime(): RuntimeId {
  if (hasDesktopBridge()) return 'electron';
  if (reportsNativePlatform()) return 'capacitor';
  return phoneBridge() ? 'capacitor-web' : 'web';
}

export function isNativeWrapperRuntime(runtime: string = detectRuntime()): boolean {
  return runtime === 'electron' || runtime === 'capacitor';
}

/** The address at which this shell reaches the game server's path. Absolute addresses stay as they are. */
export function resolveOfficialApiUrl(path = '/'): string {
  const address = String(path || '/');
  if (/^https?:\/\//i.test(address)) return address;
  if (isNativeCapacitorRuntime()) return new URL(address, OFFICIAL_API_ORIGIN).href;
  const { __VESK_BACKEND_BASE_PATH__: basePath } = globalThis as { __VESK_BACKEND_BASE_PATH__?: string };
  return `${String(basePath ?? '').replace(/\/+$/, '')}${address.startsWith('/') ? '' : '/'}${address}`;
}

const preferences = (): PreferencesPlugin | undefined => phonePlugins().Preferences ?? phonePlugins().Storage;

/** The JSON value kept under the key: by the phone's preferences where they exist, else by the web view. */
export async function readPersistentJson(key: string, fallback: unknown = null): Promise<unknown> {
  const plugin = preferences();
  if (plugin) {
    try {
      const answer = await plugin.get({ key });
      const text = isRecord(answer) ? answer.value : undefined;
      return text ? JSON.parse(String(text)) : fallback;
    } catch {
      // The web view's own store stands in for preferences that fail.
    }
  }
  const store = readFallbackStore();
  return Object.hasOwn(store, key) ? store[key] : fallback;
}

export async function writePersistentJson(
  key: string,
  value: unknown,
): Promise<{ ok: true; backend: 'phone-preferences' | 'web-storage' }> {
  const kept = value ?? null;
  const plugin = preferences();
  if (plugin) {
    try {
      await plugin.set({ key, value: JSON.stringify(kept) });
      return { ok: true, backend: 'phone-preferences' };
    } catch {
      // As for reading.
    }
  }
  persistentStore.writeJson(PLATFORM_STORAGE_KEY, { ...readFallbackStore(), [key]: kept });
  return { ok: true, backend: 'web-storage' };
}

function readFallbackStore(): JsonRecord {
  const store = persistentStore.readJson(PLATFORM_STORAGE_KEY);
  return isRecord(store) ? store : {};
}

export async function readSettings(): Promise<AppSettings> {
  const defaultLevel: AnimationLevel = isNativeWrapperRuntime() ? 'lite' : 'full';
  const found = await readPersistentJson(SETTINGS_STORAGE_KEY, {});
  const stored = isRecord(found) ? found : {};
  return {
    ...stored,
    animationLevel: toSafeText(stored.animationLevel, defaultLevel),
    lowPerformanceMode: stored.lowPerformanceMode === true,
    forceNativeStableRendering: stored.forceNativeStableRendering !== false,
    displayCutoutMode: readCutoutMode(stored.displayCutoutMode),
  };
}

/** Keeps the changed settings, puts them into force and tells the page. */
export async function writeSettings(patch: Partial<AppSettings> = {}): Promise<AppSettings> {
  const merged = { ...(await readSettings()), ...patch };
  const saved = { ...merged, displayCutoutMode: readCutoutMode(merged.displayCutoutMode) };
  await writePersistentJson(SETTINGS_STORAGE_KEY, saved);
  applySettings(saved);
  announce('vesk-app-settings-changed', saved);
  return saved;
}

const readCutoutMode = (value: unknown): DisplayCutoutMode => (value === 'full' ? 'full' : 'safe');

/** Marks the page by the settings; answers the two that may apply otherwise than they are stored. */
function applySettings(settings: AppSettings): Pick<AppSettings, 'displayCutoutMode' | 'animationLevel'> {
  applyNativeStableRendering(settings.forceNativeStableRendering !== false);
  return {
    displayCutoutMode: applyDisplayCutoutMode(settings.displayCutoutMode),
    animationLevel: applyAnimationLevel(
      settings.lowPerformanceMode === true ? 'lite' : settings.animationLevel,
    ),
  };
}

export function applyDisplayCutoutMode(value: unknown): DisplayCutoutMode {
  const mode = readCutoutMode(value);
  mark('data-vesk-display-cutout', mode, 'vesk-display-cutout-full', mode === 'full');
  return mode;
}

export function applyAnimationLevel(value: unknown): AnimationLevel {
  const level = ANIMATION_LEVELS.find((known) => known === value) ?? 'lite';
  mark('data-vesk-animation-level', level, 'duel-lite-mode', level === 'lite');
  return level;
}

export function applyNativeStableRendering(enabled: boolean, runtime: string = detectRuntime()): boolean {
  const isActive = enabled && isNativeWrapperRuntime(runtime);
  mark('data-vesk-native-stable', String(isActive), 'vesk-native-stable-render', isActive);
  return isActive;
}

/** The root element carries the value, the body its class; the body may not be there yet. */
function mark(attribute: string, value: string, bodyClass: string, isOn: boolean): void {
  document.documentElement.setAttribute(attribute, value);
  document.body?.classList.toggle(bodyClass, isOn);
}

/** The version manifest that stands beside the page; null when it cannot be read. */
export const loadManifest = (): Promise<JsonRecord | null> => loadJson('version.json', {});

/** The server's manifest of the newest web package; null when it cannot be read. */
export const loadRemoteReleaseManifest = (): Promise<JsonRecord | null> =>
  loadJson(RELEASE_MANIFEST_URL, { mode: 'cors' });

async function loadJson(address: string, options: RequestInit): Promise<JsonRecord | null> {
  try {
    const response = await fetch(address, { cache: 'no-store', ...options });
    const document = response.ok ? parseJson(await response.text()) : null;
    return isRecord(document) ? document : null;
  } catch {
    return null;
  }
}

export async function getEnvironment(): Promise<AppEnvironment> {
  return { runtime: detectRuntime(), localFirst: true, userAgent: navigator.userAgent ?? '' };
}

export interface SyncMetadata {
  appRuntime: RuntimeId;
  clientVersion: string;
  appVersion: string;
  localFirst: true;
  timestamp: number;
}

export async function getSyncMetadata(): Promise<SyncMetadata> {
  const [manifest, environment] = await Promise.all([loadManifest(), getEnvironment()]);
  return {
    appRuntime: environment.runtime,
    clientVersion: String(manifest?.buildVersion || PLATFORM_BUILD_VERSION),
    appVersion: String(manifest?.appVersion || '26.7.35'),
    localFirst: true,
    timestamp: Date.now(),
  };
}

let initialized: Promise<PlatformState> | undefined;

/** Marks the page and puts the stored settings into force; every call answers the first one's result. */
export function initialize(): Promise<PlatformState> {
  initialized ??= start();
  return initialized;
}

async function start(): Promise<PlatformState> {
  const root = document.documentElement;
  root.setAttribute('data-vesk-app-runtime', detectRuntime());
  root.setAttribute('data-vesk-local-first', 'true');
  const stored = await readSettings();
  const settings = { ...stored, ...applySettings(stored) };
  const state = { environment: await getEnvironment(), settings };
  announce('vesk-app-platform-ready', state);
  return state;
}

export const AppPlatform = {
  namespace: 'VeskAppPlatform',
  version: '26.7-android-current-r3',
  detectRuntime,
  isNativeWrapperRuntime,
  isNativeCapacitorRuntime,
  resolveOfficialApiUrl,
  readPersistentJson,
  writePersistentJson,
  readSettings,
  writeSettings,
  loadManifest,
  loadRemoteReleaseManifest,
  getEnvironment,
  getSyncMetadata,
  applyDisplayCutoutMode,
  applyAnimationLevel,
  applyNativeStableRendering,
  initialize,
};
publish('VeskAppPlatform', AppPlatform);

declare module '../../game/registry/namespaces.ts' {
  interface Namespaces {
    VeskAppPlatform: typeof AppPlatform;
  }
}

declare module './page-events.ts' {
  interface PageEvents {
    'vesk-app-settings-changed': AppSettings;
    'vesk-app-platform-ready': PlatformState;
  }
}
