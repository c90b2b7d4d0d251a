// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import { deployment } from '../../../client/platform/deployment.ts';
import {
  buildUsageCounterTimeMeta,
  parseHitsCounterUsageResponse,
} from '../../../client/usage/site-counter.ts';
import {
  connectUsageStats,
  createDefaultUsageStats,
  incrementUsageStat,
  readUsageStats,
  syncGlobalUsageCounter,
} from '../../../client/usage/usage-stats.ts';
import { state } from '../../../game/state/state.ts';

const KEY = 'vesk-wheel-usage-stats-v1';
/**
 * Reads what was really saved, not the copy in memory, and gives null when nothing is there.
 */
const stored = () => JSON.parse(localStorage.getItem(KEY) ?? 'null');

// The shared state outlives a test, so the counts in memory have to go together with the saved
// ones.
beforeEach(() => {
  localStorage.clear();
  state.usageStats = null;
});

// null and 7 are valid JSON but no records. In the last case toString is not a function, so
// turning the object into a number or text throws. That must not escape from reading either.
test.each([
  [
    '{"local":{"pageLoads":3,"competitionRunToGrade":2}}',
    { pageLoads: 3, draws: 0, competitionRunToGrade: 2 },
  ],
  ['{"local":{"pageLoads":"many"},"global":7}', { pageLoads: 0 }],
  ['null', { draws: 0 }],
  ['7', { draws: 0 }],
  ['{broken', { draws: 0 }],
  ['{"global":{"todayCount":{"toString":1}}}', { draws: 0 }],
])('the stored text %s reads as a whole record', (text, local) => {
  localStorage.setItem(KEY, text);
  const stats = readUsageStats();
  expect(stats.local).toMatchObject(local);
  expect(stats.global).toEqual(createDefaultUsageStats().global);
});

test('every count is kept and shown at once, also of a kind that is new', () => {
  const show = vi.fn();
  connectUsageStats({ renderUsageStats: show });
  incrementUsageStat('draws');
  incrementUsageStat('draws');
  incrementUsageStat('competitionRunToGrade');
  expect(stored().local).toMatchObject({ draws: 2, competitionRunToGrade: 1 });
  // Date.parse gives NaN for text that is no date, and NaN is not greater than 0, so this also
  // checks the format.
  expect(Date.parse(stored().local.lastUsedAt)).toBeGreaterThan(0);
  expect(show).toHaveBeenCalledTimes(3);
});

// 16:00 UTC is midnight at UTC+8, so half an hour later the key already names the next calendar
// day.
test('the day of the counters changes at 16:00 UTC', () => {
  expect(buildUsageCounterTimeMeta(new Date('2026-02-03T15:59:59Z')).dayKey).toBe('2026-02-03');
  expect(buildUsageCounterTimeMeta(new Date('2026-02-03T16:30:00Z')).dayKey).toBe('2026-02-04');
});

/** Lets the game server give these answers, one after the other. */
function answerWith(...answers: (Response | Error)[]) {
  // An Error in the list is thrown, as by a failed connection. Once the list is used up, shift
  // gives undefined and the request rejects with that, so an unexpected extra call cannot succeed.
  const request = vi.fn(async (_address: string, _options: RequestInit) => {
    const answer = answers.shift();
    if (answer instanceof Response) return answer;
    throw answer;
  });
  vi.stubGlobal('fetch', request);
  return request;
}

test('an opening of the official site is counted by the game server', async () => {
  const request = answerWith(Response.json({ ok: true, totalCount: 1234, todayCount: 5 }));
  // The promise is held back at first, because the status has to change before the answer arrives.
  const sync = syncGlobalUsageCounter({ increment: true });
  expect(state.usageStats?.global.status).toBe('同步中');
  await sync;
  const [address = '', options] = request.mock.calls[0] ?? [];
  expect(new URL(address).pathname).toBe('/api/usage-stats');
  // Spreading the keys also fixes their order in the address.
  expect([...new URL(address).searchParams.keys()]).toEqual([
    'site',
    'timezone',
    'utcOffsetMinutes',
    'dayKey',
  ]);
  expect(JSON.parse(String(options?.body))).toMatchObject({
    site: deployment.siteId,
    label: 'open',
    increment: true,
  });
  expect(stored().global).toMatchObject({ totalCount: 1234, todayCount: 5, status: '已同步', error: '' });
});

test('a preview asks nobody', async () => {
  const request = answerWith();
  // The host name decides whether this is the official site. The reason is still saved as the
  // status, so the panel has something to show.
  vi.spyOn(window.location, 'hostname', 'get').mockReturnValue('preview.example');
  await syncGlobalUsageCounter();
  expect(request).not.toHaveBeenCalled();
  expect(stored().global.status).toBe('本地预览不写入全站统计');
});

test('numbers of an earlier sync stay on show while no counter answers', async () => {
  answerWith(new Response('', { status: 500 }));
  await syncGlobalUsageCounter();
  expect(stored().global).toMatchObject({
    status: '全站统计暂不可用（不影响抽取）',
    error: 'Worker: Worker HTTP 500；备用统计: 统计接口不可用',
  });

  // The first sync saves 9. The second gets a total that is no number, so it counts as failed and
  // the 9 stays, with a status that says it is an earlier value.
  answerWith(Response.json({ totalCount: 9, todayCount: 1 }), Response.json({ totalCount: 'many' }));
  await syncGlobalUsageCounter();
  await syncGlobalUsageCounter();
  expect(stored().global).toMatchObject({ totalCount: 9, status: '外部统计暂不可用（显示上次缓存）' });
  expect(stored().global.error).toContain('Worker 统计接口返回格式异常');
});

test('a server that stays silent is given up after twelve seconds', async () => {
  vi.useFakeTimers();
  // This request ends only through its signal. If the sync did not pass one on, or did not abort
  // it, the test would hang.
  vi.stubGlobal('fetch', (_address: string, { signal }: { signal: AbortSignal }) => {
    return new Promise((_resolve, reject) => {
      signal.addEventListener('abort', () => reject(signal.reason));
    });
  });
  const sync = syncGlobalUsageCounter();
  // The async form lets promise callbacks run between timers, so the abort can travel through the
  // sync before it is awaited.
  await vi.advanceTimersByTimeAsync(12_000);
  await sync;
  vi.useRealTimers();
  expect(stored().global.error).toContain('统计请求超时');
});

test('the public hit counter steps in, and the panel learns why', async () => {
  // After the reset both modules are loaded anew and share one deployment object. The hit counter
  // set on it is therefore seen by the sync, but not by the tests that use the modules imported at
  // the top.
  vi.resetModules();
  const { deployment: settings } = await import('../../../client/platform/deployment.ts');
  settings.hitCounter = { provider: 'hits', url: 'https://hits.example/api/hit' };
  const usage = await import('../../../client/usage/usage-stats.ts');
  // The title holds today's count before the total. The tag is in capitals and the total has a
  // thousands separator, so 12 and 1234 have to come out of it.
  const title = '<html><TITLE>open: 12 / 1,234</TITLE></html>';
  // The order matters: the failure goes to the game server, and the page with the title to the
  // counter asked after it.
  const request = answerWith(new Response('', { status: 500 }), new Response(title));
  await usage.syncGlobalUsageCounter({ increment: true });
  expect(request.mock.calls[1]?.[0]).toBe(
    `https://hits.example/api/hit?url=${encodeURIComponent(`${location.origin}/`)}&label=open`,
  );
  expect(stored().global).toMatchObject({
    provider: 'hits',
    totalCount: 1234,
    todayCount: 12,
    dashboardUrl: 'https://hits.example/',
    status: '已同步（备用统计）',
    error: 'Worker 统计不可用，已显示备用统计：Worker HTTP 500',
  });
});

// A title with a single number and JSON without a total are both a wrong format, while a failed
// request is reported by its HTTP status.
test.each([
  [new Response('<title>open: 1234</title>'), '统计接口返回格式异常'],
  [Response.json({ todayCount: 1 }), '统计接口返回格式异常'],
  [new Response('', { status: 404 }), 'HTTP 404'],
])('a hit counter that answers otherwise is refused', async (response, message) => {
  await expect(parseHitsCounterUsageResponse(response)).rejects.toThrow(message);
});
