// @vitest-environment happy-dom
import { beforeEach, describe, expect, test, vi } from 'vitest';

/**
 * What the server will say, in order. The last answer stays and is repeated for every further
 * request; with none at all the request fails as if there were no network.
 */
const answers: (Response | Error)[] = [];
const request = vi.fn<typeof fetch>(async () => {
  const answer = answers.length > 1 ? answers.shift() : answers[0];
  // A body can be read just once, and the last answer may be served many times, hence the copy.
  if (answer instanceof Response) return answer.clone();
  throw answer ?? new TypeError('Failed to fetch');
});
const reply = (status: number, body: object = {}): Response => new Response(JSON.stringify(body), { status });
const line = (): string => document.getElementById('loginCardStatus')?.textContent ?? '';

/** Each test meets a page on which nobody has asked for admission yet. */
async function openPage() {
  // Fresh modules forget what they held, while sessionStorage stays. Opening the page twice within
  // one test is therefore a reload.
  vi.resetModules();
  return import('../../../client/start-up/entry/admission.ts');
}

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('fetch', request);
  request.mockClear();
  answers.length = 0;
  sessionStorage.clear();
  document.body.innerHTML = '<p id="loginCardStatus"></p>';
  // Vitest runs the returned function after the test.
  return () => void vi.useRealTimers();
});

describe('admission', () => {
  test('the same ticket asks again after a reload, and completion is reported once', async () => {
    answers.push(reply(200, { admitted: true, groupId: 'g1' }));
    const first = await openPage();
    await first.ensureBootstrapAdmission();
    const page = await openPage();
    await page.ensureBootstrapAdmission();
    // The first call comes from the page before the reload, the second from the page after it.
    const [one, two] = request.mock.calls.map(([address]) => String(address));
    expect(one).toMatch(/\/api\/bootstrap-admission\?ticket=bootstrap-[\w-]+$/);
    expect(two).toBe(one);

    request.mockClear();
    expect(await page.completeBootstrapAdmission()).toBe(true);
    expect(await page.completeBootstrapAdmission()).toBe(false);
    expect(request).toHaveBeenCalledTimes(1);
    // The address carries the ticket percent-encoded, the body carries it plain. The group is the
    // one the server named when it let the page in.
    expect(JSON.parse(String(request.mock.calls[0]?.[1]?.body))).toEqual({
      complete: true,
      ticket: decodeURIComponent(one?.split('ticket=')[1] ?? ''),
      groupId: 'g1',
    });
  });

  // The server's wish is kept between 300 and 5000 ms: 10,000 becomes 5000, 100 becomes 300, and
  // without a wish it is 1000. The message names a position if the server gave one.
  test.each([
    [{ queuePosition: 37, pollAfterMs: 10_000 }, 5000, '当前访问人数较多，正在按组进入；前方约 37 人……'],
    [{ pollAfterMs: 100 }, 300, '当前访问人数较多，服务器正在分组放行……'],
    [{}, 1000, '当前访问人数较多，服务器正在分组放行……'],
  ])('a busy server sets the pace: %o', async (body, waitMs, message) => {
    answers.push(reply(202, body), reply(200, { admitted: true }));
    const { ensureBootstrapAdmission } = await openPage();
    const admission = ensureBootstrapAdmission();
    // One millisecond before the pause ends there is still a single request; the next millisecond
    // brings the second, which is let in.
    await vi.advanceTimersByTimeAsync(waitMs - 1);
    expect(line()).toBe(message);
    expect(request).toHaveBeenCalledTimes(1);
    await vi.advanceTimersByTimeAsync(1);
    expect(await admission).toMatchObject({ admitted: true });
  });

  test('a damaged ticket is replaced', async () => {
    // The brace and the space do not fit the form of a ticket, so what is stored cannot be used as
    // it is.
    sessionStorage.setItem('vesk.bootstrap-admission-id.v1', '{a b');
    answers.push(reply(200, { admitted: true }));
    await (await openPage()).ensureBootstrapAdmission();
    expect(String(request.mock.calls[0]?.[0])).toMatch(/\?ticket=bootstrap-[\w-]+$/);
  });

  test.each([404, 405])(
    'a server without the line (%i) lets in at once and hears of no completion',
    async (status) => {
      answers.push(reply(status));
      const { ensureBootstrapAdmission, completeBootstrapAdmission } = await openPage();
      expect(await ensureBootstrapAdmission()).toEqual({ admitted: true, bypass: `legacy-status-${status}` });
      expect(await completeBootstrapAdmission()).toBe(false);
    },
  );

  test('an absent server is asked for two minutes on a web page; the next request starts over', async () => {
    const { ensureBootstrapAdmission } = await openPage();
    // The handler is attached before the clock moves; otherwise the rejection would count as
    // unhandled while the timers run.
    const outcome = ensureBootstrapAdmission().catch((error: Error) => error.message);
    await vi.advanceTimersByTimeAsync(1000);
    expect(line()).toBe('正在连接正式服务器入口（1/重试）：Failed to fetch');
    // Together with the second before, this passes the limit of two minutes.
    await vi.advanceTimersByTimeAsync(120_000);
    expect(await outcome).toBe('启动队列等待超时，请稍候重试。');
    answers.push(reply(200, { admitted: true }));
    // The same page, not a new one: a failed wait must not be kept as the answer for later
    // callers.
    expect(await ensureBootstrapAdmission()).toMatchObject({ admitted: true });
  });

  test('the phone app enters without a server at the third silence, but never past a server that answers', async () => {
    vi.stubGlobal('Capacitor', { isNativePlatform: () => true });
    const degraded = vi.fn();
    document.addEventListener('vesk-bootstrap-admission-degraded', degraded, { once: true });
    const offline = (await openPage()).ensureBootstrapAdmission();
    // Long enough for three failed requests with the pauses between them.
    await vi.advanceTimersByTimeAsync(3000);
    expect(await offline).toMatchObject({
      bypass: 'native-network-degraded',
      networkError: 'Failed to fetch',
    });
    expect(degraded).toHaveBeenCalledTimes(1);

    // An error status is still an answer. The count of silences stays at 1/3 even after a minute,
    // and the app ends in the same timeout as a web page instead of entering on its own.
    answers.push(reply(500, { error: '维护中' }));
    const refused = (await openPage()).ensureBootstrapAdmission().catch((error: Error) => error.message);
    await vi.advanceTimersByTimeAsync(60_000);
    expect(line()).toBe('正在连接正式服务器入口（1/3）：维护中');
    await vi.advanceTimersByTimeAsync(70_000);
    expect(await refused).toBe('启动队列等待超时，请稍候重试。');
  });

  test('a request that hangs is given up after twelve seconds', async () => {
    // Like the real fetch, this one settles when its signal is aborted; without a signal it would
    // hang for good.
    request.mockImplementationOnce(
      (_address, options) =>
        new Promise((_resolve, reject) => {
          options?.signal?.addEventListener('abort', () => reject(options.signal?.reason));
        }),
    );
    answers.push(reply(200, { admitted: true }));
    const admission = (await openPage()).ensureBootstrapAdmission();
    await vi.advanceTimersByTimeAsync(12_000);
    // The player reads a general network message here, not the reason of the abort.
    expect(line()).toBe('正在连接正式服务器入口（1/重试）：网络异常');
    // Covers the pause before the second request, which falls back to the usual answers and is let
    // in.
    await vi.advanceTimersByTimeAsync(1500);
    expect(await admission).toMatchObject({ admitted: true });
  });
});
