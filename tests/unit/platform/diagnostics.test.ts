// @vitest-environment happy-dom
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { cleanAddress, cleanText, cleanValue } from '../../../client/platform/diagnostics/redaction.ts';
import { DiagnosticsModule as diagnostics } from '../../../client/platform/diagnostics.ts';

test.each([
  ['an AI key', 'key sk-abcdefGHIJ_12-34 end', 'key [redacted] end'],
  ['a key in an encoded address', 'key%3Dsk-abcdefGHIJ_12', 'key%3D[redacted]'],
  ['a key after an escaped line break', 'a\\nsk-abcdefGHIJ_12', 'a\\n[redacted]'],
  ['a short key-like word', 'sk-short', 'sk-short'],
  ["the game's own names", 'vesk-runtime-ready', 'vesk-runtime-ready'],
  ['a bearer credential', 'sent bearer abcdef.GHIJ-123_x now', 'sent [redacted] now'],
  ['a credential with padding', 'Bearer abc+def/ghij==', '[redacted]'],
  ['an authorization header', 'Authorization: Bearer abcdef.GHIJ-1234', '[redacted]'],
  ['a header with a short credential', 'Authorization: Bearer abc123', '[redacted]'],
  ['a basic authorization', 'authorization: Basic dXNlcjpwYXNz', '[redacted]'],
  ['a cookie header', 'Cookie: sid=abcdef; seen=1 end', '[redacted] end'],
  ['a password', 'login password=hunter22, then', 'login [redacted], then'],
  ['a password of three letters', 'password=abc', 'password=abc'],
  ['JSON text', '{"user":"a","password":"hunter22"}', '{"user":"a","[redacted]"}'],
  ['a quoted value', "api_key = 'abcdefgh'", "[redacted]'"],
  ['Chinese sentence marks', '请检查 token：abcd', '请检查 token：abcd'],
  ['a Chinese sentence after the value', 'token abcd1234。下一句', '[redacted]。下一句'],
  ['several secrets', 'secret: abcd token: efgh', '[redacted] [redacted]'],
  ['a secret on two lines', 'password:\n  hunter22', '[redacted]'],
  ['plain text', '  转盘\n已经  停下 ', '转盘 已经 停下'],
  ['nothing', null, ''],
  ['an object that refuses to be text', Object.create(null), '[object Object]'],
])('%s in a text', (_name, text, expected) => {
  expect(cleanText(text)).toBe(expected);
});

test('a secret at the place where a text is cut does not survive in part', () => {
  expect(cleanText(`${'x'.repeat(75)} password=hunter22hunter22`, 80)).toBe(`${'x'.repeat(75)} [red...`);
});

test.each([
  ['https://user:pass@site.example:8443/a/b?token=1#c', 'https://site.example:8443/a/b'],
  ['./api/x?name=a', `${location.origin}/api/x`],
  ['data:text/plain,my%20story', 'data:'],
  ['http://[broken?x=1', 'http://[broken'],
])('the address %s is kept as %s', (address, expected) => {
  expect(cleanAddress(address)).toBe(expected);
});

test('a detail is kept three levels deep, without sensitive fields, in bounds', () => {
  const detail = {
    accessToken: 1,
    apiKey: 'x',
    prompt: { text: 'x' },
    messages: ['x'],
    installation_id: 'x',
    name: 'x',
    a: { b: { c: { d: 1 }, list: [1], number: 4, text: 'here' } },
    act: () => 1,
    failure: new Error('boom'),
  };
  expect(cleanValue(detail)).toEqual({
    accessToken: '[redacted]',
    apiKey: '[redacted]',
    prompt: '[redacted]',
    messages: '[redacted]',
    installation_id: '[redacted]',
    name: 'x',
    a: { b: { c: '[truncated]', list: '[truncated]', number: 4, text: 'here' } },
    act: '[function]',
    failure: 'Error: boom',
  });
  expect(cleanValue(Array.from({ length: 30 }))).toHaveLength(20);
  const wide = Object.fromEntries(Array.from({ length: 50 }, (_, index) => [`f${index}`, index]));
  expect(Object.keys(cleanValue(wide) as object)).toHaveLength(40);
});

const answerRequest = vi.fn<typeof fetch>();
const writeError = vi.fn();
const { fetch: pageFetch } = globalThis;
const { error: pageError } = console;

beforeAll(() => {
  globalThis.fetch = answerRequest;
  console.error = writeError;
  diagnostics.initialize();
  diagnostics.initialize();
});
afterAll(() => {
  globalThis.fetch = pageFetch;
  console.error = pageError;
});
afterEach(() => {
  document.body.replaceChildren();
});

const newest = () => {
  const { events, requests, errors } = diagnostics.getBuffers();
  return { event: events.at(-1), request: requests.at(-1), error: errors.at(-1) };
};

test('starting twice listens once', async () => {
  const kinds = diagnostics.getBuffers().events.map(({ kind }) => kind);
  expect(kinds.filter((kind) => kind === 'diagnostic.initialized')).toHaveLength(1);
  answerRequest.mockResolvedValueOnce(new Response('{}'));
  await fetch('/api/once');
  const paths = diagnostics.getBuffers().requests.map(({ path }) => path);
  expect(paths.filter((path) => path.endsWith('/api/once'))).toHaveLength(1);
});

test('a request is recorded by its outcome and reaches its caller untouched', async () => {
  const response = new Response('body', { status: 503, headers: { 'x-vesk-request-id': 'r1' } });
  answerRequest.mockResolvedValueOnce(response);
  expect(await fetch('/api/x?secret=1', { method: 'post', body: 'story' })).toBe(response);
  expect(response.bodyUsed).toBe(false);
  expect(newest().request).toMatchObject({
    path: `${location.origin}/api/x`,
    method: 'POST',
    status: 503,
    ok: false,
    requestId: 'r1',
  });

  const failure = new TypeError('line dropped, token=abcdefg');
  answerRequest.mockRejectedValueOnce(failure);
  await expect(fetch(new URL('https://site.example/y?z'))).rejects.toBe(failure);
  const { at, durationMs, ...failed } = newest().request ?? {};
  expect(failed).toEqual({
    path: 'https://site.example/y',
    method: 'GET',
    status: 'network-error',
    ok: false,
    errorText: 'line dropped, [redacted]',
  });
});

test('errors of the page are recorded, and the console still gets its own', () => {
  // biome-ignore lint/suspicious/noConsole: this write is what the test is about.
  console.error('failed', new Error('with password=hunter22'));
  expect(newest().error).toMatchObject({
    kind: 'console.error',
    detail: { errorText: 'failed | Error: with [redacted]' },
  });
  expect(writeError).toHaveBeenLastCalledWith('failed', expect.any(Error));

  const report = { message: 'boom', filename: 'https://a.example/b.js?v=1', lineno: 3, colno: 7 };
  window.dispatchEvent(Object.assign(new Event('error'), report));
  expect(newest().error).toMatchObject({
    kind: 'runtime.error',
    detail: { errorText: 'boom', source: 'https://a.example/b.js', line: 3, column: 7 },
  });
});

test('a tap names the control around it, also when the control keeps the event to itself; typed text is never read', () => {
  document.body.innerHTML =
    '<button id="go" data-choice="2"><b>继续</b></button><input value="my story" aria-label="名字">';
  document.querySelector('button')?.addEventListener('click', (event) => event.stopImmediatePropagation());
  document.querySelector('b')?.click();
  expect(newest().event).toMatchObject({
    kind: 'ui.click',
    detail: { tag: 'BUTTON', id: 'go', dataChoice: '2', label: '继续' },
  });
  document.querySelector('input')?.dispatchEvent(new Event('change', { bubbles: true }));
  expect(newest().event).toMatchObject({
    kind: 'ui.change',
    detail: { ariaLabel: '名字', label: '[input-value-excluded]' },
  });
  expect(JSON.stringify(diagnostics.getBuffers())).not.toContain('my story');
});

test.each([
  ['a paragraph', '<p id="tapped">正文</p>', ''],
  ['the label of a filled field', '<label id="tapped">故事<textarea>正文</textarea></label>', ''],
  [
    'the button of a post',
    '<button class="index-card"><small>剧情</small> <b>末班车</b> <i id="tapped">正文</i></button>',
    '剧情',
  ],
  ['one of several answers', '<button id="tapped"><small>临场应对</small> <b>贴墙</b> 正文</button>', '贴墙'],
  ['a fold', '<details><summary>房间状态 <b id="tapped">正文</b></summary></details>', '房间状态'],
  ['a button that is all text', `<button id="tapped">${'正文'.repeat(61)}</button>`, ''],
  ['own names to choose from', '<select id="tapped"><option>正文</select>', '[input-value-excluded]'],
])('a tap on %s keeps what is written there out of the report', (_name, markup, label) => {
  document.body.innerHTML = markup;
  const { length } = diagnostics.getBuffers().events;
  document.getElementById('tapped')?.click(); // a label hands the click on to its field
  expect(diagnostics.getBuffers().events[length]).toMatchObject({ kind: 'ui.click', detail: { label } });
});

test('page events of the start-up are recorded with their details', () => {
  const detail = { reason: 'guest-entry', sessionToken: 'x' };
  document.dispatchEvent(new CustomEvent('vesk-runtime-bootstrap-start', { detail }));
  expect(newest().event).toMatchObject({
    kind: 'vesk-runtime-bootstrap-start',
    detail: { reason: 'guest-entry', sessionToken: '[redacted]' },
  });
});

test('the report describes the page and its storage without any stored value', async () => {
  document.body.innerHTML = `
    <button class="tab active" data-tab="run"></button>
    <button id="diagnosticReportBtn"></button>
    <div id="wheelArea"><button data-choice="1" class="selected"></button><button data-choice="2" hidden></button>
      <button data-choice="3" disabled aria-pressed="true"></button></div>
    <button id="drawBtn" disabled></button>`;
  for (let index = 0; index < 120; index += 1) localStorage.setItem(`note-${index}`, 'valuable');
  sessionStorage.setItem('my-token-x', 'valuable');
  vi.useFakeTimers({ now: Date.UTC(2026, 1, 3, 4, 5, 6) });
  const files: { name: string; blob: Blob }[] = [];
  vi.spyOn(URL, 'createObjectURL').mockImplementation((blob) => {
    files.push({ name: '', blob: blob as Blob });
    return 'blob:report';
  });
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
    files.push({ name: this.download, blob: new Blob() });
  });
  const release = vi.spyOn(URL, 'revokeObjectURL');

  diagnostics.initialize(); // the button has joined the page since
  document.getElementById('diagnosticReportBtn')?.click();
  expect(files[1]?.name).toBe('vesk-diagnostic-report-20260203040506.json');
  expect(release).not.toHaveBeenCalled();
  vi.runAllTimers();
  expect(release).toHaveBeenCalledWith('blob:report');
  vi.useRealTimers();

  const text = (await files[0]?.blob.text()) ?? '';
  expect(text).not.toContain('valuable');
  const report = JSON.parse(text);
  expect(report.clientEvents.at(-1)).toMatchObject({ kind: 'diagnostic.download' });
  expect(report.stateSummary).toMatchObject({
    activeTab: 'run',
    battlePage: { activePage: '', localLocked: false },
    wheel: { visibleChoiceCount: 1, selectedChoiceCount: 2, resultVisible: false, drawDisabled: true },
    modules: { site: false },
  });
  expect(report.storage.localStorage).toMatchObject({ available: true, keyCount: 120 });
  expect(report.storage.localStorage.keys).toHaveLength(100);
  expect(report.storage.sessionStorage.keys).toEqual([
    { key: 'my-token-x', sensitive: true, valueLength: 8, valueIncluded: false },
  ]);
  expect(report.manifest.deviceIdentity).toBeNull();
});

test('storage that cannot be reached is reported as such', () => {
  vi.spyOn(window, 'localStorage', 'get').mockImplementation(() => {
    throw new Error('refused');
  });
  const { localStorage: summary } = diagnostics.buildReport().storage;
  expect(summary).toEqual({ available: false, keyCount: 0, keys: [] });
});

test('the newest entries push the oldest out', () => {
  const long = diagnostics.record('k'.repeat(100));
  expect(long.kind).toBe(`${'k'.repeat(80)}...`);
  for (let index = 0; index < 500; index += 1) diagnostics.record(`step ${index}`);
  for (let index = 0; index < 101; index += 1) diagnostics.captureSyntheticError(`error ${index}`);
  const { events, errors } = diagnostics.getBuffers();
  expect([events.length, events[0]?.kind]).toEqual([500, 'step 0']);
  expect([errors.length, errors[0]?.detail]).toEqual([100, { errorText: 'error 1' }]);
});
