// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import { enterPhoneApp, phonePreferences } from './shells.ts';

const root = document.documentElement;

/** A page that has just been opened. */
async function openPage() {
  // Without this the import would return the same module again, with everything an earlier test
  // had initialised in it.
  vi.resetModules();
  return (await import('../../../client/platform/app-platform.ts')).AppPlatform;
}

// Storage and body classes belong to the document's environment, so resetting the modules does not
// clear them.
beforeEach(() => {
  localStorage.clear();
  document.body.className = '';
});

// One platform object is asked throughout while the globals change beneath it, so a remembered
// answer would fail. With both bridges present the desktop one wins over the phone.
test('the shell that carries the page is recognised afresh at every call', async () => {
  const platform = await openPage();
  expect(platform.detectRuntime()).toBe('web');
  vi.stubGlobal('Capacitor', { isNativePlatform: () => false });
  expect(platform.detectRuntime()).toBe('capacitor-web');
  enterPhoneApp();
  expect(platform.detectRuntime()).toBe('capacitor');
  vi.stubGlobal('VeskDesktopBridge', {});
  expect(platform.detectRuntime()).toBe('electron');
});

// A platform name of Android is enough even when isNativePlatform says no, and the capital letter
// does not matter.
test.each([
  ['a native bridge', { isNativePlatform: () => true }, true],
  [
    'a bridge that only names its platform',
    { isNativePlatform: () => false, getPlatform: () => 'Android' },
    true,
  ],
  ['a bridge in a browser', { isNativePlatform: () => false, getPlatform: () => 'web' }, false],
  [
    'a broken bridge',
    {
      // A bridge that throws counts as not native; the error must not reach the caller.
      isNativePlatform: () => {
        throw new Error('gone');
      },
    },
    false,
  ],
])('inside the phone app: %s', async (_name, bridge, expected) => {
  expect((await openPage()).isNativeCapacitorRuntime(bridge)).toBe(expected);
});

test('a server path leads to the server from wherever the page runs', async () => {
  const platform = await openPage();
  // The function is taken off its object and called alone, so it must not depend on this.
  const { resolveOfficialApiUrl } = platform;
  expect(resolveOfficialApiUrl('HTTPS://elsewhere.example/x')).toBe('HTTPS://elsewhere.example/x');
  expect(resolveOfficialApiUrl('api/x')).toBe('/api/x');
  expect(resolveOfficialApiUrl('')).toBe('/');
  // The base path ends in a slash and the server path begins with one; the result has just one
  // between them.
  vi.stubGlobal('__VESK_BACKEND_BASE_PATH__', '/preview/');
  expect(resolveOfficialApiUrl('/api/x')).toBe('/preview/api/x');
  enterPhoneApp();
  // Inside the phone app the address becomes absolute, and the base path set above is not added.
  expect(resolveOfficialApiUrl('api/x')).toBe(`${location.origin}/api/x`);
});

test('a browser without stored settings moves fully, the phone app moves lightly', async () => {
  const inBrowser = await (await openPage()).initialize();
  expect(inBrowser.settings).toMatchObject({
    animationLevel: 'full',
    lowPerformanceMode: false,
    forceNativeStableRendering: true,
    displayCutoutMode: 'safe',
  });
  // The setting forceNativeStableRendering is on by default, but outside the phone app it has no
  // effect.
  expect(root.getAttribute('data-vesk-native-stable')).toBe('false');
  expect(document.body.className).toBe('');

  enterPhoneApp();
  // The platform comes up only once per module, so a second page is needed to see the defaults of
  // the phone app.
  await (await openPage()).initialize();
  expect(root.getAttribute('data-vesk-app-runtime')).toBe('capacitor');
  expect([...document.body.classList].sort()).toEqual(['duel-lite-mode', 'vesk-native-stable-render']);
});

// An unknown level falls to lite, not to the browser's default full, and lowPerformanceMode
// overrides a stored full.
test.each([
  [{ animationLevel: 'frantic' }, 'lite'],
  [{ animationLevel: 'full', lowPerformanceMode: true }, 'lite'],
  [{ animationLevel: 'balanced' }, 'balanced'],
])('stored settings %j apply as %s and stay stored as they were', async (stored, applied) => {
  // The web storage is one JSON object under a single key, in which the settings are an entry of
  // their own.
  localStorage.setItem('vesk-app-platform-storage-v1', JSON.stringify({ 'vesk-app-settings-v1': stored }));
  const platform = await openPage();
  const { settings } = await platform.initialize();
  expect(settings.animationLevel).toBe(applied);
  expect(root.getAttribute('data-vesk-animation-level')).toBe(applied);
  // Reading gives back the stored values and not the applied ones: frantic stays frantic although
  // lite is in force.
  expect(await platform.readSettings()).toMatchObject(stored);
});

test('a changed setting is kept, put into force and announced; what it does not name stays', async () => {
  const platform = await openPage();
  const heard = vi.fn();
  document.addEventListener('vesk-app-settings-changed', (event) => heard((event as CustomEvent).detail));
  await platform.writeSettings({ displayCutoutMode: 'full', theme: 'night' });
  expect(document.body.classList.contains('vesk-display-cutout-full')).toBe(true);
  // The cast gets an unknown mode past the type checker. It is replaced by safe, not by the
  // previous full, while theme stays from the first call.
  const saved = await platform.writeSettings({ displayCutoutMode: 'round' as 'full' });
  expect(saved).toMatchObject({ displayCutoutMode: 'safe', theme: 'night', animationLevel: 'full' });
  // The event must carry the complete settings as saved, not just the part that was passed in.
  expect(heard).toHaveBeenLastCalledWith(saved);
  expect(await platform.readSettings()).toEqual(saved);
});

test('the phone keeps values in its preferences, and falls back to the web view when they fail', async () => {
  const phone = phonePreferences();
  enterPhoneApp(phone);
  localStorage.setItem('vesk-app-platform-storage-v1', '{"mark":"old"}');
  const platform = await openPage();
  // The web storage holds "old" for this key, but phone preferences that work and lack it give the
  // fallback; the web storage is not asked.
  expect(await platform.readPersistentJson('mark', 'none')).toBe('none');
  await platform.writePersistentJson('mark', { level: 2 });
  // The preferences hold text, so values are stored as JSON.
  expect(phone.kept.get('mark')).toBe('{"level":2}');
  expect(await platform.readPersistentJson('mark')).toEqual({ level: 2 });

  const refuse = (): Promise<never> => Promise.reject(new Error('full'));
  // Now reading and writing both fail, so the web storage takes over. That is why the old value
  // appears here.
  enterPhoneApp({ Storage: { get: refuse, set: refuse } });
  expect(await platform.readPersistentJson('mark')).toBe('old');
  await platform.writePersistentJson('mark', 'new');
  expect(await platform.readPersistentJson('mark')).toBe('new');
  // Every plain object inherits toString, so a lookup that did not check for own keys would return
  // a function instead of the fallback.
  expect(await platform.readPersistentJson('toString', 'none')).toBe('none');
});

test('the platform comes up once, however many ask for it', async () => {
  const platform = await openPage();
  const heard = vi.fn();
  document.addEventListener('vesk-app-platform-ready', heard);
  // Both calls are made before either has finished, so the second must share the work under way.
  // They resolve to the same object, and the ready event is sent once.
  const [first, second] = await Promise.all([platform.initialize(), platform.initialize()]);
  expect(second).toBe(first);
  expect(heard).toHaveBeenCalledTimes(1);
});

test('without a readable version manifest the built-in version is told', async () => {
  const platform = await openPage();
  // The manifest's buildVersion is returned as clientVersion.
  vi.stubGlobal('fetch', async () => new Response('{"buildVersion":"B7","appVersion":"26.7.1"}'));
  expect(await platform.getSyncMetadata()).toMatchObject({ clientVersion: 'B7', appVersion: '26.7.1' });
  // An error page is not JSON, so the answer falls back to the built-in number, which this
  // expectation repeats and which has to change along with it.
  vi.stubGlobal('fetch', async () => new Response('<html>', { status: 404 }));
  expect(await platform.getSyncMetadata()).toMatchObject({ appVersion: '26.7.35', appRuntime: 'web' });
});
