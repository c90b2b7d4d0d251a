// @vitest-environment happy-dom
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import {
  bootBehindSplash,
  fixBackendBasePath,
  offerOnlineCharacterCards,
} from '../../../client/start-up/inline/before-modules.ts';
import { leaveMirror } from '../../../client/start-up/inline/mirror-redirect.ts';
import { lookUp } from '../../../game/registry/namespaces.ts';

describe('the back end’s base path', () => {
  // The base path is recognised as a whole first segment: a file behind it is dropped, and
  // /previews/ merely begins with the same letters and gets none.
  test.each([
    ['/preview', '/preview'],
    ['/preview/index.html', '/preview'],
    ['/previews/', ''],
    ['/', ''],
  ])('%s answers under "%s"', (path, expected) => {
    fixBackendBasePath(path);
    expect(lookUp('__VESK_BACKEND_BASE_PATH__')).toBe(expected);
  });
});

describe('the splash of the native shells', () => {
  const root = document.documentElement;
  beforeEach(() => void vi.useFakeTimers());
  // The root element outlives each test, so the marks of one splash would be found by the next,
  // above all by the test that expects no attributes.
  afterEach(() => {
    vi.useRealTimers();
    root.className = '';
    for (const name of root.getAttributeNames()) root.removeAttribute(name);
  });

  test('a plain web page never hides', () => {
    bootBehindSplash();
    // Longer than the 5200 ms after which a splash lifts by itself, so a late change would show as
    // well.
    vi.advanceTimersByTime(6000);
    expect(root.getAttributeNames()).toEqual([]);
  });

  // Each row names an event and how long after it the splash still stays. The last row has no
  // event and waits for the time limit.
  test.each([
    ['the shell is ready', () => document.dispatchEvent(new Event('vesk-app-shell-ready')), 80],
    ['the start failed', () => document.dispatchEvent(new Event('vesk-runtime-bootstrap-error')), 0],
    ['the page has loaded', () => window.dispatchEvent(new Event('load')), 900],
    ['nothing was heard', () => {}, 5200],
  ])('it lifts when %s', (_reason, happen, afterMs) => {
    // The mere presence of the object is enough to be taken for a native shell.
    vi.stubGlobal('Capacitor', {});
    bootBehindSplash();
    expect(root.dataset).toMatchObject({ veskAppRuntimeHint: 'capacitor', veskAppBooting: 'true' });
    happen();
    // With a delay of 0 there is nothing to advance, and the splash must still be up right after
    // the event, until the next frame.
    if (afterMs > 0) vi.advanceTimersByTime(afterMs - 1);
    expect(root.dataset.veskAppBooting).toBe('true');
    // For the row with 80 ms the clock stood at 79 and now reaches 100: one millisecond ends the
    // delay, the others leave room for the frame.
    vi.advanceTimersByTime(1 + 20); // and a frame
    expect(root.dataset.veskAppBooting).toBe('false');
    expect(root.classList).toContain('vesk-app-booted');
  });
});

describe('the early roster', () => {
  test('is requested once, also when it failed', async () => {
    const request = vi.fn(async () => new Response('', { status: 404 }));
    vi.stubGlobal('fetch', request);
    offerOnlineCharacterCards();
    // Offering just publishes the loader; the request waits for the first caller.
    expect(request).not.toHaveBeenCalled();
    const load = lookUp('__VESK_LOAD_ONLINE_CHARACTER_CARDS__');
    // The 404 becomes null, and that result is kept: the later calls get it without another
    // request.
    expect([await load?.(), await load?.(), await load?.()]).toEqual([null, null, null]);
    expect(request).toHaveBeenCalledTimes(1);
  });
});

describe('the public mirror', () => {
  const settings = {
    officialOrigin: 'https://game.example',
    officialHosts: [],
    siteId: '',
    mirror: { host: 'mirror.example', pathSegment: 'vesk' },
    countryLookups: [
      { url: 'https://one.example', kind: 'json' },
      { url: 'https://two.example', kind: 'trace' },
    ],
    hitCounter: { provider: '', url: '' },
    androidPackage: '',
    scoreOrigins: { secure: '', plain: '' },
    pointsOrigins: { secure: '', plain: '' },
    collidingLegacyCardIds: [],
    ipEchoService: '',
    paymentPicture: '',
    aiPlaceholderToken: '',
  } as const;

  // Opens the address on a page of its own and reports where it was sent and how many services
  // were asked. The answers are keyed by the service's address; a service without one replies with
  // status 500.
  async function visit(address: string, isChinese: boolean, answers: Record<string, string> = {}) {
    const request = vi.fn(async (url: string) => {
      const answer = answers[url];
      return answer === undefined ? new Response('', { status: 500 }) : new Response(answer);
    });
    vi.stubGlobal('fetch', request);
    // A URL has the parts that are read from a location; the added replace records the target
    // instead of leaving the page.
    const location = Object.assign(new URL(address), { replace: vi.fn() });
    await leaveMirror({
      settings,
      location: location as unknown as Location,
      hasMainlandLocale: () => isChinese,
    });
    // Stays undefined if the page was not sent anywhere.
    return { movedTo: location.replace.mock.calls[0]?.[0], lookups: request.mock.calls.length };
  }

  // The decision is kept in sessionStorage and would otherwise answer for the next test.
  beforeEach(() => sessionStorage.clear());

  // The mirror's own segment is cut off as a whole, so /vesker/x keeps its path, while query and
  // hash travel along. The locale alone decides here, without a lookup.
  test.each([
    ['https://mirror.example/vesk/page?a=1#b', 'https://game.example/page?a=1#b'],
    ['https://mirror.example/vesk', 'https://game.example/'],
    ['https://mirror.example/vesker/x', 'https://game.example/vesker/x'],
  ])('%s leads to %s', async (address, expected) => {
    expect(await visit(address, true)).toEqual({ movedTo: expected, lookups: 0 });
  });

  test('asks one service after the other and remembers the decision', async () => {
    // The first service has no answer and fails, so the second is asked, whose plain text names
    // the country in its loc line.
    const answers = { 'https://two.example': 'ip=1.2.3.4\nloc=CN\n' };
    expect(await visit('https://mirror.example/', false, answers)).toEqual({
      movedTo: 'https://game.example/',
      lookups: 2,
    });
    // No service would answer now, and none is asked: the decision comes from the session.
    expect(await visit('https://mirror.example/', false)).toMatchObject({ lookups: 0 });
  });

  test('a country in small letters counts, another country stays for the session', async () => {
    const { movedTo } = await visit('https://mirror.example/', false, {
      'https://one.example': '{"country_code":"cn"}',
    });
    expect(movedTo).toBeDefined();
    // Forgets the first decision, so that the second country is really looked up.
    sessionStorage.clear();
    await visit('https://mirror.example/', false, { 'https://one.example': '{"country":"FR"}' });
    // The decision to stay is remembered just as well as the one to leave.
    expect(await visit('https://mirror.example/', false)).toEqual({ movedTo: undefined, lookups: 0 });
  });

  test('elsewhere nothing calls out', async () => {
    // The path and the locale would both fit; the host alone keeps the page where it is.
    expect(await visit('https://game.example/vesk/', true)).toEqual({ movedTo: undefined, lookups: 0 });
  });
});
