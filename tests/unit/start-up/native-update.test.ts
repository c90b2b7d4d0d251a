// @vitest-environment happy-dom
import { beforeEach, describe, expect, test, vi } from 'vitest';
import type { NativeUpdatePlugin, WebViewPlugin } from '../../../client/platform/native-bridges.ts';

const strip = (): HTMLElement | null => document.querySelector('.vesk-native-update-status');
const shown = (): string => strip()?.querySelector('span')?.textContent ?? '';
/**
 * One mock for the whole file, placed over the page's reload, so the tests can count reloads
 * without leaving the page; it is reset before each test.
 */
const reload = vi.fn();

/**
 * Builds a native shell with just the plugins a test hands in. The globals are stubbed before the
 * import, so they are there even for code that reads them while the module is evaluated.
 */
async function openPhoneApp(plugins: { NativeUpdate?: NativeUpdatePlugin; WebView?: WebViewPlugin }) {
  vi.resetModules();
  vi.stubGlobal('Capacitor', { isNativePlatform: () => true, Plugins: plugins });
  vi.stubGlobal('fetch', async () => new Response('{"webPackageHash":"abc"}'));
  return import('../../../client/start-up/native-update/native-update.ts');
}

beforeEach(() => {
  vi.useFakeTimers();
  document.body.innerHTML = '';
  reload.mockReset();
  vi.spyOn(window.location, 'reload').mockImplementation(reload);
  // Vitest runs a function returned from beforeEach as the cleanup after the test.
  return () => void vi.useRealTimers();
});

test('in a browser there is nothing to do and nothing to see', async () => {
  vi.resetModules();
  const { sync } = await import('../../../client/start-up/native-update/native-update.ts');
  expect(await sync()).toEqual({ ok: true, skipped: true, runtime: 'web' });
  expect(strip()).toBeNull();
});

// The last column is the number of reloads. An unchanged package needs none, unless the base path
// has changed; an answer without the unchanged flag counts as an installed update and reloads
// once.
test.each([
  [{ unchanged: true }, '已是最新版本。', 0],
  [{ unchanged: true, basePathChanged: true }, '已是最新版本。', 1],
  [{}, '更新已完成，正在重新载入。', 1],
])('after the answer %o the page says "%s" and reloads %i times', async (answer, text, reloads) => {
  const syncWebPackage = vi.fn(async () => answer);
  const { sync } = await openPhoneApp({ NativeUpdate: { syncWebPackage } });
  // Two calls at the same time share one run, so the plugin is asked once.
  await Promise.all([sync(), sync()]);
  expect(syncWebPackage).toHaveBeenCalledTimes(1);
  expect(syncWebPackage).toHaveBeenCalledWith(
    expect.objectContaining({
      manifestUrl: expect.stringMatching(/\/releases\/formal\/latest\.json\?build=.+&checkedAt=\d+$/),
      bundledWebPackageHash: 'abc',
      bundledGeneratedAt: '',
    }),
  );
  expect(shown()).toBe(text);
  // Two seconds are enough for the strip to hide itself and for a delayed reload to happen, so the
  // count below is final.
  vi.advanceTimersByTime(2000);
  expect(strip()?.hidden).toBe(true);
  expect(reload).toHaveBeenCalledTimes(reloads);
});

test('progress fills the bar; a failure offers the retry', async () => {
  // Filled in by addListener when the code under test subscribes; the plugin mock then uses it to
  // send progress from inside the running sync.
  let report: (status: Record<string, unknown>) => void = () => {};
  const addListener: NativeUpdatePlugin['addListener'] = (_event, listener) => {
    report = listener;
  };
  // The first sync reports progress and fails, later ones find nothing new, which lets the retry
  // button end in success.
  const syncWebPackage = vi
    .fn<() => Promise<Record<string, unknown>>>()
    .mockImplementationOnce(async () => {
      // The text rounds, 42.6 to 43%, while the event checked further down carries the unrounded
      // 42.6.
      report({ phase: 'downloading', percent: 42.6 });
      expect(shown()).toBe('正在下载更新 43%');
      // A percentage beyond the range leaves the bar at its full 100.
      report({ phase: 'verifying', percent: 140 });
      expect(strip()?.querySelector('progress')?.value).toBe(100);
      return { ok: false };
    })
    .mockResolvedValue({ unchanged: true });
  const { sync } = await openPhoneApp({ NativeUpdate: { syncWebPackage, addListener } });
  const told = vi.fn();
  window.addEventListener('vesk-native-update', (event) => told((event as CustomEvent).detail));
  // An answer of ok: false without a reason still gets an error text, and sync resolves with it
  // instead of rejecting.
  expect(await sync()).toMatchObject({ ok: false, error: '原生更新组件未能安装更新包' });
  expect(shown()).toBe('自动更新失败：原生更新组件未能安装更新包');
  expect(told).toHaveBeenCalledWith(expect.objectContaining({ phase: 'downloading', percent: 42.6 }));
  const button = strip()?.querySelector('button');
  expect(button?.hidden).toBe(false);
  button?.click();
  // The retry is started by the click and returns no promise to the test; advancing by zero lets
  // its promise chain finish.
  await vi.advanceTimersByTimeAsync(0);
  expect([shown(), button?.hidden]).toEqual(['已是最新版本。', true]);
});

describe('the downloaded package', () => {
  // The path has to end in native-web-cache/current. Backslashes and a trailing separator are
  // accepted, but a folder below current is not, and neither are the assets shipped with the app.
  test.each([
    ['/data/native-web-cache/current', true],
    ['C:\\app\\native-web-cache\\current\\', true],
    ['/data/native-web-cache/current/old', false],
    ['/android_asset/public', false],
  ])('served from %s, it is kept: %s', async (path, isKept) => {
    const persistServerBasePath = vi.fn(async () => {});
    const markWebPackageHealthy = vi.fn(async () => {});
    const { startNativeUpdate } = await openPhoneApp({
      NativeUpdate: { syncWebPackage: async () => ({ unchanged: true }), markWebPackageHealthy },
      WebView: { getServerBasePath: async () => ({ path }), persistServerBasePath },
    });
    startNativeUpdate();
    window.dispatchEvent(new Event('vesk-application-ready'));
    await vi.advanceTimersByTimeAsync(0);
    const wereCalled = [persistServerBasePath, markWebPackageHealthy].map(
      ({ mock }) => mock.calls.length > 0,
    );
    // Both calls go together: a downloaded package is persisted and marked healthy after the
    // application reports ready, and for another path neither happens.
    expect(wereCalled).toEqual([isKept, isKept]);
  });
});
