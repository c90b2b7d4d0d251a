// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import { publish } from '../../../game/registry/namespaces.ts';

const line = (): string => document.getElementById('loginCardStatus')?.textContent ?? '';
const element = (id: string): HTMLElement => document.getElementById(id) ?? document.body;
/**
 * A zero-delay timer fires after the promise callbacks already queued, so awaiting this lets a
 * chain of resolved promises run to its end before the test looks at the page.
 */
const settle = (): Promise<unknown> => new Promise((resolve) => setTimeout(resolve));

/** A gate whose login module loads, or not, when the test says so. */
async function openGate() {
  // Fresh module copies give the test a login module without the loading state of the previous
  // test. The published name and the markup outlive a module reset, so they are replaced by hand.
  vi.resetModules();
  Reflect.deleteProperty(globalThis, 'VeskLoginCard');
  document.body.innerHTML = `<p id="loginCardStatus"></p><button id="loginCardGuestBtn"></button>
    <button id="competitionCardAcquireBtn"></button><button id="loginCardUseBtn"></button>
    <input type="file" id="loginCardFileInput">`;
  vi.stubGlobal('fetch', async () => new Response('{"admitted":true}'));
  const { siteModules } = await import('../../../client/start-up/code/site-files.ts');
  const handled: string[] = [];
  // Keeps the two ends of each requested load, in request order, so that a test can settle
  // loads[0] and later loads[1] itself.
  const loads: { resolve: (module: unknown) => void; reject: (error: Error) => void }[] = [];
  // The spy must sit on this copy of siteModules before the entry module is wired below; both
  // imports come after the reset and so share one copy.
  vi.spyOn(siteModules, 'load').mockImplementation(
    () => new Promise((resolve, reject) => loads.push({ resolve: resolve as never, reject })),
  );
  const module = {
    LoginCardModule: {
      // Plays the real module's part: it publishes the card and records the events that reach the
      // body from then on. Anything in handled before a test's own second tap must therefore have
      // been replayed by the code under test.
      initialize() {
        publish('VeskLoginCard', { version: 'V3.0' });
        for (const event of ['click', 'change'])
          document.body.addEventListener(event, ({ target }) => {
            if (target instanceof HTMLElement && target.isConnected) handled.push(`${event} ${target.id}`);
          });
      },
    },
  };
  (await import('../../../client/start-up/entry/login-module.ts')).wireLoginCardAdmission();
  return { handled, loads, module };
}

beforeEach(() => sessionStorage.clear());

test('impatient taps are carried out once, when the module has loaded', async () => {
  const { handled, loads, module } = await openGate();
  element('competitionCardAcquireBtn').click();
  element('competitionCardAcquireBtn').click();
  await settle();
  expect(line()).toBe('正在加载登录模块，请稍候……');
  // Two taps, but one load and nothing carried out yet; after the load the button appears in
  // handled once, not twice.
  expect([handled, loads.length]).toEqual([[], 1]);
  loads[0]?.resolve(module);
  await settle();
  expect(handled).toEqual(['click competitionCardAcquireBtn']);
  // With the module in place a tap arrives directly, without a wait, and is not doubled by a
  // replay.
  element('loginCardGuestBtn').click();
  expect(handled).toEqual(['click competitionCardAcquireBtn', 'click loginCardGuestBtn']);
});

test('a failed load says so, and the next tap loads again', async () => {
  const { handled, loads, module } = await openGate();
  element('loginCardGuestBtn').click();
  await settle();
  loads[0]?.reject(new Error('断网。'));
  await settle();
  expect(line()).toBe('登录模块加载失败：断网。请点击重试。');
  expect(element('loginCardStatus').className).toBe('error-text');
  element('loginCardGuestBtn').click();
  await settle();
  // The second tap has asked for a second load, hence index 1. The tap that met the failure is
  // dropped: handled ends with one click, not two.
  loads[1]?.resolve(module);
  await settle();
  expect(handled).toEqual(['click loginCardGuestBtn']);
});

test('the card file can be chosen while the module still loads', async () => {
  const { handled, loads, module } = await openGate();
  // The picker is opened synchronously within the tap, before any load has settled; the mock keeps
  // the click from reaching the body's listeners.
  const opened = vi.spyOn(element('loginCardFileInput'), 'click').mockImplementation(() => {});
  element('loginCardUseBtn').click();
  expect(opened).toHaveBeenCalledTimes(1);
  element('loginCardFileInput').dispatchEvent(new Event('change', { bubbles: true }));
  await settle();
  expect(line()).toBe('正在读取登录卡，请稍候……');
  loads[0]?.resolve(module);
  await settle();
  expect(handled).toEqual(['change loginCardFileInput']);
});
