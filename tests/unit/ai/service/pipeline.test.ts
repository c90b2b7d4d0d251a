/*
 * Sends whole requests from the page, through the game server or straight to the player's own
 * endpoint, and checks the text, the sentence told on failure and what is counted, charged and
 * noted. Replies are scripted before the question is asked: those given to `answer` are used up in
 * order, and `always` serves the requests after them. Connection checks have their own script.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { describe, expect, test, vi } from 'vitest';
import { dayInChina } from '../../../../game/base/time.ts';
import { answersJson, DONE, delta, type Reply, refuses, says, sends } from '../../../scripted-endpoint.ts';
import { card, change, login, OWN_KEY, openAiPage, ours, page, theirs, useOwnEndpoint } from './ai-page.ts';

openAiPage();

const USAGE = 'vesk-ai-daily-usage-v1';
/**
 * Two calls with the same text are the same question, which matters where requests are shared.
 * Another action text makes a different one.
 */
const ask = (options = {}, actionText = '绕到背后') =>
  page.requestAiGoverned('ai_assist', { actionText }, options);
const callsToday = (): number => JSON.parse(localStorage.getItem(USAGE) ?? '{"count":0}').count;
/**
 * The day is the one in China, and `now` lets a test store a count that belongs to an earlier day.
 */
const setCalls = (count: number, now = Date.now()) =>
  localStorage.setItem(USAGE, JSON.stringify({ date: dayInChina(now), count }));
/**
 * Success and failure both end as a string, so one pattern can check either. Without
 * throwOnRemoteFailure a failure would come back as a local text. The limit of 1000 ms is what the
 * messages about 1 second refer to.
 */
const outcome = (): Promise<string> =>
  ask({ throwOnRemoteFailure: true, timeoutMs: 1000 }).then(
    ({ text }) => text,
    page.formatAiProviderFailureMessage,
  );

const whole = Buffer.from(delta('雨夜') + delta('', 'stop') + DONE);
/**
 * The index counts bytes in the buffer. 雨 takes three bytes in UTF-8, so one byte further the cut
 * falls inside it, and decoding each piece by itself would spoil the character.
 */
const insideRain = whole.indexOf('雨') + 1;

/**
 * The opening mark is split over two events and so is the draft, so neither can be recognised
 * within a single piece.
 */
const thoughts = [delta('<thi'), delta('nk>写一段 {"a"'), delta(':1}。</think>雨夜', 'stop'), DONE];

/**
 * An indent of line breaks puts blank lines all through the JSON. A blank line ends an event in a
 * stream, so a reader that trusts the content type alone would tear this body apart.
 */
const SPACED = `\n${JSON.stringify({ choices: [{ message: { content: '雨夜' } }] }, null, '\n\n')}`;

const page200 =
  (type: string, body: string): Reply =>
  (response) =>
    response.writeHead(200, { 'Content-Type': type }).end(body);

// Both modes get the same replies. In default mode the game server stands between and words some
// failures itself: a 500 from the model reaches the page as 502, while the player's own endpoint
// is reported with its real status.
describe.each(['default', 'custom'] as const)('in %s mode', (mode) => {
  // The fourth column is what is told of the player's own endpoint, and it falls back to the
  // third. In the slow case the five pieces lie 350 ms apart, at least 1400 ms in all, which is
  // over the limit of 1000 ms: silence is measured, not the whole length.
  test.each<[string, Reply, RegExp, RegExp?]>([
    ['cut inside a character', sends([whole.subarray(0, insideRain), whole.subarray(insideRain)]), /^雨夜$/],
    [
      'with CR LF, cut between the two',
      sends(
        String(whole)
          .replaceAll('\n', '\r\n')
          .split(/(?<=\r)/),
      ),
      /^雨夜$/,
    ],
    ['with comments and no last blank line', sends([': wait\n\n', delta('雨夜', 'stop').trim()]), /^雨夜$/],
    [
      'slow but alive',
      sends([...'雨夜很长'].map((word) => delta(word)).concat(DONE), { pauseMs: 350 }),
      /^雨夜很长$/,
    ],
    ['with a draft among its thoughts', sends(thoughts), /^雨夜$/],
    ['whose thoughts have lost their first mark', says('{"a":1}？不。\n</think>\n雨夜'), /^\s*雨夜$/],
    [
      'with other marks',
      says('[THINK]一[/THINK]<thinking>二</thinking >雨<Thought>三</thought>夜'),
      /^雨夜$/,
    ],
    ['that is nothing but thoughts', says('<think>先想想'), /^$/],
    [
      'in one piece',
      answersJson(200, { choices: [{ message: { content: [{ text: '雨' }, '夜'] } }] }),
      /^雨夜$/,
    ],
    ['that is called a text', page200('text/plain', String(whole)), /^雨夜$/],
    ['that is whole, with blank lines in it', page200('application/json', SPACED), /^雨夜$/],
    ['that is whole, and called a stream', page200('text/event-stream', SPACED), /^雨夜$/],
    [
      'stalled',
      sends([delta('雨')], { ending: 'stall' }),
      /请求 ID：ai-.*连续 1 秒没有任何新数据/,
      /连续 1 秒/,
    ],
    ['that never begins', () => {}, /连续 1 秒没有任何新数据/],
    ['broken off', sends([delta('雨')], { ending: 'break', pauseMs: 50 }), /连接失败或中断/, /^AI请求失败/],
    ['with wrong JSON', sends([delta('雨'), 'data: {oops\n\n']), /无法读取的内容/, /invalid SSE JSON event/],
    ['that is an error under status 200', refuses(200, 'busy'), /返回 502.*busy/],
    ['with an error event', sends(['event: error\ndata: {"message":"busy"}\n\n']), /返回 502.*busy/],
    ['401', refuses(401), /服务器代理 Key 无效或已过期/, /：Key 无效、权限不足/],
    ['429', refuses(429), /不是登录卡黑名单/, /触发限流或额度不足/],
    ['500', refuses(500), /服务器返回 502/, /服务器返回 500/],
  ])('a reply %s', async (_what, reply, told, toldOfOwn = told) => {
    if (mode === 'custom') useOwnEndpoint();
    (mode === 'custom' ? theirs : ours).answer(reply);
    expect(await outcome()).toMatch(mode === 'custom' ? toldOfOwn : told);
  });
});

// An unfinished reply still delivers its text, and the reason is given beside it. A complete one
// has to carry an empty string there, since the matcher does not accept undefined. An error field
// next to a usable choice does not count as a failure.
test.each<[string, Reply, RegExp]>([
  ['just stops', sends([delta('雨')]), /连接中途断开/],
  ['is cut by its length', says('雨', { finishReason: 'length' }), /长度上限/],
  ['is stopped by a filter', says('雨', { finishReason: 'content_filter' }), /内容审核/],
  ['is whole', says('雨'), /^$/],
  [
    'is whole beside an error',
    answersJson(200, { error: 'slow', choices: [{ message: { content: '雨' } }] }),
    /^$/,
  ],
])("a reply of the player's own endpoint that %s says so", async (_what, reply, reason) => {
  useOwnEndpoint();
  theirs.answer(reply);
  expect(await ask()).toMatchObject({ text: '雨', incompleteReason: expect.stringMatching(reason) });
});

test.each<[string, Reply]>([
  ['an HTML page', page200('text/html', '<!doctype html><title>Welcome</title>')],
  ['nothing at all', page200('application/json', '')],
  ['an empty stream', page200('text/event-stream', '')],
  ['another JSON', answersJson(200, { message: 'hello' })],
])('an address that answers with %s is no model', async (_what, reply) => {
  useOwnEndpoint();
  // The connection check gets this reply, so the question itself is not sent, and the endpoint
  // sees a single request.
  theirs.answerPings(reply);
  expect(await outcome()).toMatch(/连通性预检.*请检查 Base URL 和模型名.*不是模型的回复/);
  expect(theirs.received).toHaveLength(1);
});

test('an own endpoint may take its time: in one piece, and without streams at all', async () => {
  useOwnEndpoint();
  // The handler puts the real reply in here once the second request arrives, so the test decides
  // how long the model takes.
  let answer = (): void => {};
  theirs.answer(refuses(400, '不支持流式输出'));
  theirs.always(() => (response, request) => {
    answer = () => void says('好')(response, request);
  });
  // Only the two timeout functions are faked, so the network traffic goes on for real.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const asked = ask({ preflight: false, throwOnRemoteFailure: true });
  await vi.waitFor(() => expect(theirs.received).toHaveLength(2));
  // 140 seconds is more than the 90 that a stream may stay silent, so this shows that the stream's
  // limit does not apply to an answer in one piece.
  await vi.advanceTimersByTimeAsync(140_000);
  answer();
  expect((await asked).text).toBe('好');
  expect(theirs.received.map(({ body }) => body.stream)).toEqual([true, undefined]);
});

// After a refusal of the stream the question is sent again without one. If the first refusal names
// a cause of its own, such as an empty balance, it is told whatever the second attempt brings,
// even silence. If it speaks of streams or says nothing, the second failure is told.
test.each<[string, string, Reply?]>([
  ['余额不足', '余额不足'],
  ['余额不足', '余额不足', () => {}],
  ['不支持流式输出', '触发限流'],
  ['', '触发限流'],
])(
  'an own endpoint that refuses with "%s" is asked without a stream once, and %s is told',
  async (first, told, second = refuses(429)) => {
    useOwnEndpoint();
    theirs.answer(refuses(400, first), second);
    expect(await outcome()).toContain(told);
    // One connection check, then the question twice. A third attempt would show up here.
    expect(theirs.received.map(({ isPing }) => isPing)).toEqual([true, false, false]);
  },
);

test('of a silent model our server tells before the page gives up, and names the request', async () => {
  ours.answer(() => {});
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const asked = ask({ throwOnRemoteFailure: true }).catch(page.formatAiProviderFailureMessage);
  await vi.waitFor(() => expect(ours.received).toHaveLength(1));
  // 80 seconds stays under the page's own limit of 90, so the message has to come from the server.
  await vi.advanceTimersByTimeAsync(80_000);
  expect(await asked).toMatch(/请求 ID：ai-.*没有任何新数据/);
});

test('our own server may not be silent for longer than a stream', async () => {
  // A fetch that never settles shows that the time before any response counts as silence too.
  vi.stubGlobal('fetch', () => new Promise(() => {}));
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const asked = ask({ throwOnRemoteFailure: true }).catch(page.formatAiProviderFailureMessage);
  await vi.advanceTimersByTimeAsync(90_000);
  expect(await asked).toContain('连续 90 秒没有任何新数据');
});

test('a player is told to raise his limit only where that would help', async () => {
  useOwnEndpoint();
  change('aiOutputTokenInput', '2000');
  const cutAfter = (written: number) =>
    answersJson(200, {
      choices: [{ message: { content: '雨' }, finish_reason: 'length' }],
      usage: { completion_tokens: written },
    });
  // The first reply used up the player's 2000 tokens, so a higher limit helps. The second was cut
  // at 900, below his limit. The third had the task's 5000, which is already more than the 2000 he
  // could raise.
  theirs.answer(cutAfter(2000), cutAfter(900), cutAfter(5000));
  const told: boolean[] = [];
  for (const options of [{}, {}, { maxOutputTokens: 5000 }])
    told.push((await ask(options)).incompleteReason?.includes('调高') === true);
  expect(told).toEqual([true, false, false]);
});

test('a question that nobody waits for any more is dropped, and costs nothing', async () => {
  ours.answer(sends([delta('{"analysis"')], { ending: 'stall' }));
  const stop = new AbortController();
  const asked = ask({ signal: stop.signal, throwOnRemoteFailure: true });
  await vi.waitFor(() => expect(ours.received).toHaveLength(1));
  stop.abort();
  await expect(asked).rejects.toThrow();
  // The server has to leave the model as well, not just the page the server. Then all ten credits
  // are still there and nothing is noted.
  await vi.waitFor(() => expect(ours.received[0]?.wasLeft).toBe(true));
  expect([await page.refreshAiCredits(), page.readLocalAiDiagnostics()]).toEqual([{ credits: 10 }, []]);
});

test.each(['default', 'custom'])('in %s mode, whoever presses twice gets his answer once', async (mode) => {
  if (mode === 'custom') useOwnEndpoint();
  for (const endpoint of [ours, theirs]) endpoint.always(() => says('{"a":1}', { pauseMs: 100 }));
  // With 0 the question is dropped almost as soon as it is asked, with 60 while the reply, due
  // after 100 ms, is still awaited. The same question asked again must not be tied to the dropped
  // request.
  for (const pauseMs of [0, 60]) {
    const stop = new AbortController();
    const dropped = ask({ signal: stop.signal, throwOnRemoteFailure: true }).catch(() => 'dropped');
    await wait(pauseMs);
    stop.abort();
    expect((await ask({ throwOnRemoteFailure: true })).text).toBe('{"a":1}');
    expect(await dropped).toBe('dropped');
  }
  // Two rounds cost one credit each, 10 - 2 = 8, so the dropped questions are free. The player's
  // own endpoint takes no credits.
  expect(await page.refreshAiCredits()).toEqual({ credits: mode === 'custom' ? 10 : 8 });
});

test("of two limits, the task's and the player's, the longer one is sent", async () => {
  useOwnEndpoint();
  change('aiOutputTokenInput', '4000');
  theirs.always(() => says('好'));
  // 5000 is above the player's 4000 and is sent as it is; 3000 is below it, so 4000 is sent. The
  // connection check is skipped to keep its small limit out of the list.
  for (const maxOutputTokens of [5000, 3000]) await ask({ maxOutputTokens, preflight: false });
  expect(theirs.received.map(({ body }) => body.max_tokens)).toEqual([5000, 4000]);
});

test("the player's key goes only to his endpoint, the card's token only to our server, and neither is noted", async () => {
  useOwnEndpoint();
  // The endpoint sends the key back both as an error text and as a request id, the two ways by
  // which it could reach the message and the stored notes.
  theirs.answer(sends([`data: {"error":"bad ${OWN_KEY}","requestId":"${OWN_KEY}"}\n\n`]));
  expect(await outcome()).toContain('bad [redacted-key]');
  // The number of body fields is pinned along with the limits, so a new field sent to a foreign
  // endpoint has to be added here on purpose.
  expect(
    theirs.received.map(({ isPing, body }) => [isPing, body.max_tokens, Object.keys(body).length]),
  ).toEqual([
    [true, 64, 5],
    [false, 1800, 6],
  ]);
  expect(theirs.received[1]?.headers).toMatchObject({
    authorization: `Bearer ${OWN_KEY}`,
    'x-vesk-ai-kind': 'ai_free_analysis',
  });
  expect(Object.keys(theirs.received[1]?.headers ?? {}).join()).not.toMatch(/login-card|character-id/);
  expect(localStorage.getItem('vesk-ai-diagnostics-v1')).not.toContain(OWN_KEY);

  change('aiProviderMode', 'default');
  ours.answer(says('好'));
  expect(await ask()).toMatchObject({ text: '好', provider: 'deepseek_server', finishReason: 'stop' });
  expect(JSON.stringify(ours.received)).not.toContain(OWN_KEY);
  // What `ours` receives has already passed through the game server, so this shows that the server
  // does not hand the card's token on to the model.
  expect(JSON.stringify([ours.received, theirs.received])).not.toContain(card.token);
  // The connection check counts as a call: check and question at the player's endpoint, then one
  // question through the server.
  expect(callsToday()).toBe(3);
});

test('the same question twice at once is asked, counted and noted once', async () => {
  ours.always(() => says('好'));
  // The first two are equal and share one request and one result object; the third differs. Hence
  // two of everything.
  const [first, second] = await Promise.all([ask(), ask(), ask({}, '绕到面前')]);
  expect(second).toBe(first);
  expect([ours.received.length, callsToday(), page.readLocalAiDiagnostics().length]).toEqual([2, 2, 2]);
  // Sharing ends with the reply: the same question asked later is sent anew.
  expect(await ask()).not.toBe(first);
});

test('what cannot be asked is answered here, with its reason', async () => {
  const reason = async () => (await ask()).fallbackReason;
  ours.answer(refuses(500));
  // Without throwOnRemoteFailure a failure resolves with the given local text, and the reason
  // stands beside it.
  expect(await ask({ localFallbackText: '本地' })).toMatchObject({
    text: '本地',
    fallbackReason: 'HTTP 502',
  });
  change('aiProviderMode', 'off');
  expect(await ask()).toMatchObject({
    provider: 'off',
    fallbackReason: 'mode:off',
    text: expect.stringContaining('AI 未调用'),
  });
  // The key is checked before the address and the model, so the reason changes once a key is
  // entered. None of these questions is sent, which leaves the count at 1.
  change('aiProviderMode', 'custom');
  expect(await reason()).toBe('missing-byok-key');
  change('aiByokKeyInput', OWN_KEY);
  expect(await reason()).toBe('missing-compatible-provider-config');
  expect(callsToday()).toBe(1);
  useOwnEndpoint();
  theirs.answerPings(refuses(401));
  expect(await outcome()).toContain('（连通性预检，Provider：openai_compatible，模型：own-model）');
  login.hasLogin = false;
  // The login is required even with the player's own endpoint, and it rejects although this call
  // did not ask for errors to be thrown.
  await expect(ask()).rejects.toMatchObject({ reasonCode: 'login-card-required' });
});

test('a card whose account the server has lost hears the server, and is not told to log in', async () => {
  // The page still regards the card as logged in; the token is refused on the server, so its
  // sentence is the one to pass on.
  card.token = 'lost';
  expect(await outcome()).toMatch(/^AI请求失败（.*）：登录卡凭据无效，请重新读取登录卡。$/);
});

test('the quota holds for a card that only says it is an administrator, until midnight in China', async () => {
  useOwnEndpoint();
  theirs.always(() => says('好'));
  // One call is left of the 2000. The connection check takes it, and the question after it is
  // refused without being sent.
  setCalls(1999);
  await expect(ask()).rejects.toMatchObject({ reasonCode: 'daily-quota-exceeded' });
  expect(theirs.received.map(({ isPing }) => isPing)).toEqual([true]);
  login.isAdmin = true;
  // An administrator gets through, and his calls leave the count where it was.
  expect([(await ask()).text, callsToday()]).toEqual(['好', 2000]);
  login.isAdmin = false;
  // 86 400 000 ms is one day, so the full count belongs to yesterday and a new one starts: check
  // and question make 2.
  setCalls(2000, Date.now() - 86_400_000);
  expect([(await ask()).text, callsToday()]).toEqual(['好', 2]);
});

test('the last twenty outcomes are kept, whatever was stored, and none becomes markup', () => {
  // The stored list is not taken at its word: the bare number is dropped, and fields of the wrong
  // type in the object get defaults.
  localStorage.setItem('vesk-ai-diagnostics-v1', '[7,{"task":{},"budget":[],"status":"x"}]');
  expect(page.readLocalAiDiagnostics()).toMatchObject([{ task: 'AI请求', status: 0 }]);
  // One stored entry and 21 new ones exceed the limit, so the oldest go. The newest, number 20, is
  // shown first.
  for (let count = 0; count < 21; count++) page.recordLocalAiDiagnostic({ at: 'now', task: `<i>${count}` });
  const entries = document.querySelectorAll('.ai-diagnostic-entry.is-error p');
  expect(entries).toHaveLength(20);
  // The tag shows up in the text content, which means it was written as text and did not become an
  // element.
  expect(entries[0]?.textContent).toBe('now｜<i>20｜失败｜HTTP -｜-｜-｜请求 ID -｜未返回预算');
});

test('the endpoint client tries the second address only when the first may be at fault', async () => {
  const { buildEndpointCandidates, requestWithFallback, postJson } = page.aiWorkerClient;
  const both = buildEndpointCandidates({ globalEndpoint: ours.baseUrl, cnEndpoint: theirs.baseUrl });
  const post = (timeoutMs = 0) =>
    requestWithFallback(both, ({ endpoint }) => postJson(endpoint, 'x', { messages: [] }, { timeoutMs }));
  // Three posts follow. 503 passes on to the second address. 400 blames the request itself and
  // ends there. The silent one runs into its 500 ms and passes on again, to meet the second
  // address's "down", which would already be used up if the 400 had been passed on.
  ours.answer(refuses(503), refuses(400), () => {});
  theirs.answer(answersJson(200, { fine: true }), answersJson(500, { error: 'down' }));
  expect(await post()).toMatchObject({ data: { fine: true }, failures: [{ status: 503 }] });
  expect(theirs.received[0]?.path).toBe('/v1/x');
  await expect(post()).rejects.toThrow(/^global: HTTP 400$/);
  await expect(post(500)).rejects.toThrow(/^global: .*abort.*; cn: down$/);
  // Once blanks, letter case of scheme and host, and closing slashes are evened out, both
  // addresses are the same, and the first candidate alone remains.
  expect(
    buildEndpointCandidates({ globalEndpoint: ' HTTP://A.cn/v1/// ', cnEndpoint: 'http://a.cn/v1' }),
  ).toEqual([{ id: 'global', label: 'global', endpoint: 'http://a.cn/v1' }]);
});
