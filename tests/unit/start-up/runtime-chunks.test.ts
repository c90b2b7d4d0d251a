// @vitest-environment happy-dom
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { lookUp, publish } from '../../../game/registry/namespaces.ts';

/** How each chunk's next load ends; "loads" when nothing is said. The last chunk registers the initializer. */
let endings: Record<string, 'fails' | 'hangs'> = {};
/**
 * The chunk ids in the order their script elements were appended, including those that then fail;
 * tests empty it to look at a retry alone.
 */
let inserted: string[] = [];
const initialize = vi.fn(async () => ({ ok: true, reason: 'runtime ready' }) as const);
const failures: string[] = [];
// Registered once for the file, because the document outlives the module resets; failures is
// therefore emptied before each test.
document.addEventListener('vesk-runtime-bootstrap-error', (event) => {
  if (event instanceof CustomEvent) failures.push(event.detail.error);
});

beforeEach(() => {
  vi.resetModules();
  vi.useFakeTimers();
  endings = {};
  inserted = [];
  failures.length = 0;
  // The reset also discards a rejection queued by an earlier test, and takes the implementation
  // with it, so the normal answer is set again.
  initialize.mockReset().mockResolvedValue({ ok: true, reason: 'runtime ready' });
  // These two names live on the global object and survive vi.resetModules. A started flag left
  // over would make the next loader believe a start is under way.
  publish('__VESK_SITE_RUNTIME_BOOTSTRAP_STARTED__', false);
  Reflect.deleteProperty(globalThis, '__VESK_RUN_RUNTIME_INIT__');
  document.head.replaceChildren();
  // Stands between the loaders and the page: a script is recorded, inserted without its address
  // and answered by a timer. It inserts with appendChild, since append is the mocked method and
  // would call itself.
  vi.spyOn(document.head, 'append').mockImplementation((script) => {
    if (!(script instanceof HTMLScriptElement)) return;
    const id = script.dataset.veskRuntimeChunk ?? '';
    inserted.push(id);
    script.removeAttribute('src'); // nothing is fetched here
    document.head.appendChild(script);
    const ending = endings[id];
    // An ending counts for one load, so a retry of the same chunk succeeds without the test
    // changing anything.
    delete endings[id];
    if (ending === 'hangs') return;
    setTimeout(() => {
      // The initializer appears just before the last chunk's load event, so a loader that
      // initializes earlier finds nothing to call.
      if (!ending && id === 'wheel-bootstrap') publish('__VESK_RUN_RUNTIME_INIT__', initialize);
      script.dispatchEvent(new Event(ending ? 'error' : 'load'));
    }, 5);
  });
  return () => void vi.useRealTimers();
});

/**
 * The catch is attached before the clock moves, so a rejection during the wait is already handled;
 * a failure comes back as its message.
 */
const outcomeOf = async <Result>(work: Promise<Result>, waitMs = 1000): Promise<Result | string> => {
  const outcome = work.catch((error: Error) => error.message);
  await vi.advanceTimersByTimeAsync(waitMs);
  return outcome;
};
const openEntry = () => import('../../../client/start-up/code/entry-runtime.ts');
const order = [
  'wheel-core',
  'api-runtime',
  'ui-runtime',
  'tool-fight',
  'wheel-flow',
  'tool-runtime',
  'wheel-bootstrap',
];

describe('the entry’s loader', () => {
  test('inserts each chunk after the one before it has run, then initializes; later requests share it', async () => {
    const { loadRuntimeChunks } = await openEntry();
    const outcome = loadRuntimeChunks();
    // A load takes 5 ms, so after 4 ms the first chunk is still running and the second must not
    // have been inserted.
    await vi.advanceTimersByTimeAsync(4);
    expect(inserted).toEqual(['wheel-core']);
    expect(await outcomeOf(outcome)).toEqual({ ok: true, reason: 'runtime ready' });
    expect(await loadRuntimeChunks()).toEqual({ ok: true, reason: 'runtime ready' });
    expect(inserted).toEqual(order);
    expect(initialize).toHaveBeenCalledTimes(1);
  });

  // A failing chunk shows within 100 ms. A hanging one is inserted after three loads, at 15 ms,
  // and must be given up by 90,100 ms.
  test.each([
    ['fails', 100, '核心资源加载失败：tool-fight。请检查网络后重试。'],
    ['hangs', 90_100, '核心资源加载超时：tool-fight。请检查网络后重试。'],
  ] as const)('a chunk that %s is named, and the retry goes on from it', async (ending, waitMs, message) => {
    endings = { 'tool-fight': ending };
    const { loadRuntimeChunks } = await openEntry();
    expect(await outcomeOf(loadRuntimeChunks(), waitMs)).toBe(message);
    expect(failures).toEqual([message]);
    // The flag is lowered after a failure, otherwise the retry would be taken for a second start
    // and skipped.
    expect(lookUp('__VESK_SITE_RUNTIME_BOOTSTRAP_STARTED__')).toBe(false);

    inserted = [];
    expect(await outcomeOf(loadRuntimeChunks())).toEqual({ ok: true, reason: 'runtime ready' });
    // The three chunks before tool-fight have run and are not repeated; slice(3) leaves tool-fight
    // and the three after it.
    expect(inserted).toEqual(order.slice(3));
    // Eight scripts were inserted over both attempts, 4 and then 4. Seven remain, so the failed
    // element has been taken out.
    expect(document.querySelectorAll('script')).toHaveLength(7);
  });

  test('a failed initialization is tried again without loading anything', async () => {
    initialize.mockRejectedValueOnce(new Error('./data/wheels.json 404'));
    const { loadRuntimeChunks } = await openEntry();
    expect(await outcomeOf(loadRuntimeChunks())).toBe('./data/wheels.json 404');
    inserted = [];
    expect(await outcomeOf(loadRuntimeChunks())).toEqual({ ok: true, reason: 'runtime ready' });
    expect(inserted).toEqual([]);
  });
});

describe('the full application’s loader', () => {
  const openSite = async () => {
    const { createSiteRuntime } = await import('../../../client/start-up/code/site-runtime.ts');
    const afterStart = vi.fn();
    return { ...createSiteRuntime(afterStart), afterStart };
  };

  test('inserts the first six at once and the last one only after them', async () => {
    const { startRuntimeBootstrap, afterStart } = await openSite();
    const outcome = startRuntimeBootstrap();
    // Checked before any timer runs: six insertions happen in the call itself, while
    // wheel-bootstrap waits for their load events.
    expect(inserted).toEqual(order.slice(0, 6));
    const result = await outcomeOf(outcome);
    expect(inserted).toEqual(order);
    expect(result).toMatchObject({ skipped: false, loaded: order.map((id) => ({ id, skipped: false })) });
    expect(afterStart).toHaveBeenCalledTimes(1);
  });

  test('leaves a start under way alone, and after a failed one only initializes again', async () => {
    // The rejection is used up by the entry's start, which loads all seven chunks and then fails
    // at initialization; the later request gets the normal answer.
    initialize.mockRejectedValueOnce(new Error('坏了'));
    const { loadRuntimeChunks } = await openEntry();
    const { startRuntimeBootstrap, requestRuntimeBootstrap } = await openSite();
    const entry = loadRuntimeChunks();
    // Answered at once, without moving the clock: the started flag raised by the entry's loader is
    // enough for a skip.
    expect(await startRuntimeBootstrap()).toEqual({
      skipped: true,
      reason: 'runtime bootstrap already started',
    });
    await outcomeOf(entry);
    inserted = [];
    // Each chunk is reported as skipped because its script has already run, whichever loader
    // inserted it, so just the initializer is called again.
    expect(await outcomeOf(requestRuntimeBootstrap({ reason: 'velin-incident' }))).toMatchObject({
      loaded: order.map((id) => ({ id, skipped: true })),
    });
    expect(inserted).toEqual([]);
  });
});
