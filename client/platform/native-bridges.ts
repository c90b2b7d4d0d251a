// The two shells that can carry the page, as far as the page relies on them: the phone app's bridge with its
// plugins, and the desktop shell's mark. They are looked up at each call, since a shell may set them late, and
// a test sets its own. Everything here comes from outside: any member may be missing and any call may fail.

/** A plugin's key-value store; `get` answers `{ value }`. */
export interface PreferencesPlugin {
  get(request: { key: string }): Promise<unknown>;
  set(request: { key: string; value: string }): Promise<unknown>;
}

export interface AppPlugin {
  /** "backButton" is the phone's back gesture; the listener's answer tells whether the page consumed it. */
  addListener?(event: 'backButton' | 'resume', listener: () => unknown): unknown;
}

/** Which directory the web view serves: the app's own files or a web package downloaded later. */
export interface WebViewPlugin {
  getServerBasePath?(): Promise<{ path?: string } | undefined>;
  /** The current base path stays in force after the app restarts. */
  persistServerBasePath?(): Promise<unknown>;
}

export interface WebPackageRequest {
  manifestUrl: string;
  bundledWebPackageHash: string;
  bundledGeneratedAt: string;
  bundledBuildVersion: string;
}

/** Downloads, verifies and installs a newer web package. */
export interface NativeUpdatePlugin {
  syncWebPackage?(request: WebPackageRequest): Promise<Record<string, unknown> | undefined>;
  addListener?(event: 'progress', listener: (status: Record<string, unknown> | undefined) => void): unknown;
  markWebPackageHealthy?(): Promise<unknown>;
}

/** The installation's signing key inside the phone's keystore, which it never leaves. */
export interface KeystorePlugin {
  getOrCreateIdentity?(): Promise<{ installationId?: string; publicKeyJwk?: JsonWebKey } | undefined>;
  sign?(request: { payload: string }): Promise<{ signature?: string } | undefined>;
}

/** Keeps login cards among the phone's pictures; older apps have only `saveLoginCard`. */
export interface CardStoragePlugin {
  saveCard?(request: {
    filename: string;
    ownerId: string;
    contentUri: string;
    bytesBase64: string;
  }): Promise<unknown>;
  readCard?(request: { contentUri: string }): Promise<unknown>;
  listCards?(): Promise<unknown>;
  pickCard?(): Promise<unknown>;
  saveLoginCard?(request: { fileName: string; mimeType: string; base64Data: string }): Promise<unknown>;
}

export interface PhonePlugins {
  LoginCardStorage?: CardStoragePlugin;
  App?: AppPlugin;
  Preferences?: PreferencesPlugin;
  /** The older name of `Preferences`. */
  Storage?: PreferencesPlugin;
  WebView?: WebViewPlugin;
  NativeUpdate?: NativeUpdatePlugin;
  VeskDeviceIdentity?: KeystorePlugin;
}

export interface PhoneBridge {
  isNativePlatform?(): boolean;
  getPlatform?(): string;
  Plugins?: PhonePlugins;
  registerPlugin?(name: 'LoginCardStorage'): CardStoragePlugin | undefined;
}

interface Shells {
  Capacitor?: PhoneBridge;
  VeskDesktopBridge?: unknown;
}

const shells = globalThis as Shells;

export const phoneBridge = (): PhoneBridge | undefined => shells.Capacitor;

export const phonePlugins = (): PhonePlugins => phoneBridge()?.Plugins ?? {};

export const hasDesktopBridge = (): boolean => Boolean(shells.VeskDesktopBridge);

/** Whether the bridge itself says that it runs on a phone. */
export function reportsNativePlatform(bridge = phoneBridge()): boolean {
  try {
    return bridge?.isNativePlatform?.() === true;
  } catch {
    return false;
  }
}

/** Whether the page runs inside the phone app; a bridge that only names its platform counts too. */
export function isNativeCapacitorRuntime(bridge = phoneBridge()): boolean {
  try {
    if (bridge?.isNativePlatform?.() === true) return true;
    const platform = String(bridge?.getPlatform?.() ?? '').toLowerCase();
    return platform !== '' && platform !== 'web';
  } catch {
    return false;
  }
}
