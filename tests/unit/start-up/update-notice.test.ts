// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import { lookUp } from '../../../game/registry/namespaces.ts';

/**
 * Collects the details of the ready events. The listener stays for the whole file, so loadPage
 * empties the array in place.
 */
const news: Record<string, unknown>[] = [];
document.addEventListener('vesk-update-notice-ready', (event) => {
  if (event instanceof CustomEvent) news.push(event.detail);
});
const modal = (): HTMLElement | null => document.getElementById('v224UpdateModal');
/**
 * Open means both signs agree: the dialog is not hidden and the body carries its class. A state
 * with one of them counts as closed.
 */
const isOpen = (): boolean =>
  modal()?.hidden === false && document.body.classList.contains('update-modal-open');
const press = (key: string): boolean => document.dispatchEvent(new KeyboardEvent('keydown', { key }));

/** The page as it loads; the session's storage stays. */
async function loadPage(markup = true) {
  // A module reset plus new markup acts as a reload. Session storage is left alone on purpose,
  // since it is what has to carry the dismissal over.
  vi.resetModules();
  news.length = 0;
  document.body.className = '';
  document.body.innerHTML = markup
    ? `<section id="v224UpdateModal" hidden><div data-v224-update-close></div>
       <button id="v224UpdateModalClose"></button></section>`
    : '';
  (await import('../../../client/start-up/update-notice/page-half.ts')).openUpdateNotice();
}
/** The runtime core runs, and its initialization binds the notice. */
async function startRuntime() {
  // Imports without a reset, so the runtime half meets the page and the published notice as the
  // page half left them.
  const runtime = await import('../../../client/start-up/update-notice/runtime-half.ts');
  runtime.takeOverUpdateNotice();
  return runtime;
}

beforeEach(() => sessionStorage.clear());

test.each(['#v224UpdateModalClose', '[data-v224-update-close]'])(
  'closed with %s, it stays away for the session',
  async (control) => {
    await loadPage();
    expect(isOpen()).toBe(true);
    document.querySelector<HTMLElement>(control)?.click();
    expect(isOpen()).toBe(false);
    // One event on opening and one on closing; ready is true in both, so being seen is not a
    // condition for it.
    expect(news).toMatchObject([
      { ready: true, seen: false, visible: true, early: true },
      { ready: true, seen: true, visible: false, early: true },
    ]);
    await loadPage();
    expect(isOpen()).toBe(false);
    // Emptying the storage brings the notice back, which shows that the dismissal rests on the
    // session alone.
    sessionStorage.clear();
    await loadPage();
    expect(isOpen()).toBe(true);
  },
);

test('a page without the notice never blocks the gate', async () => {
  await loadPage(false);
  expect(lookUp('VeskUpdateNotice')?.isReady()).toBe(true);
  // Without the dialog show() reports false and no event is sent, yet isReady() is true, so code
  // waiting for the notice can go on.
  expect([lookUp('VeskUpdateNotice')?.show(), news]).toEqual([false, []]);
});

test('once the runtime runs, Escape closes it, and binding twice binds once', async () => {
  await loadPage();
  const { bindUpdateNoticeEvents } = await startRuntime();
  // The binding is requested again after the takeover; the calls must be harmless, and Escape
  // still closes the notice.
  bindUpdateNoticeEvents();
  bindUpdateNoticeEvents();
  const notice = lookUp('VeskUpdateNotice');
  press('Enter');
  expect([isOpen(), notice?.isSeen()]).toEqual([true, false]);
  press('Escape');
  expect([isOpen(), notice?.isSeen()]).toEqual([false, true]);
  expect(sessionStorage).toHaveLength(1); // the page half has heard nothing
});

test('without a page half the notice is ready from the runtime’s start on', async () => {
  await loadPage();
  // Removes the page half's published object while its open dialog stays, so the runtime half has
  // to publish its own.
  Reflect.deleteProperty(globalThis, 'VeskUpdateNotice');
  const { markUpdateNoticeReady, dispatchUpdateNoticeReady } = await startRuntime();
  // Here readiness comes from markUpdateNoticeReady and not from the takeover; the event is sent
  // after it and therefore says ready: true.
  expect(lookUp('VeskUpdateNotice')?.isReady()).toBe(false);
  markUpdateNoticeReady();
  dispatchUpdateNoticeReady();
  // An exact comparison: the runtime's event has no early flag, unlike those of the page half.
  expect(news.at(-1)).toEqual({
    buildVersion: lookUp('VeskUpdateNotice')?.buildVersion,
    ready: true,
    seen: false,
    visible: true,
  });
});
