/*
 * Tests the AI proxy and the credits over HTTP, against a real server whose provider is a scripted
 * endpoint. The endpoint starts first, because its environment tells the server where to send
 * orders; then comes a card, whose headers go along with each question. A test queues replies,
 * asks, reads the stream to its end and then looks at the balance. A new card holds 10 credits, so
 * most expectations are 10 less the price of what was served. ask, credits and win read the shared
 * variables when called, so replacing server or card redirects them.
 */
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { buildOcSourceDocument } from '../../../game/authoring/interpretation/source-document.ts';
import { seededRandom } from '../../../game/base/random.ts';
import { interpret } from '../../scripted-answers.ts';
import {
  DONE,
  delta,
  type Reply,
  refuses,
  type ScriptedEndpoint,
  SERVER_KEY,
  says,
  sends,
  startScriptedEndpoint,
} from '../../scripted-endpoint.ts';
import { soundDraft } from '../authoring/drafts/sound-draft.ts';
import { damageJson } from '../damage.ts';
import { makeAccount, type TestAccount } from './accounts-fixture.ts';
import { startServer, type TestServer } from './server-fixture.ts';

let ai: ScriptedEndpoint;
let server: TestServer;
let card: TestAccount;

beforeEach(async () => {
  ai = await startScriptedEndpoint();
  server = await startServer(ai.environment);
  card = await makeAccount(server);
});
afterEach(async () => {
  // Done here and not in the test that fakes the clock, so that it also happens when that test
  // fails.
  vi.useRealTimers();
  await Promise.all([server.stop(), ai.stop()]);
});

const ORDER = { model: 'deepseek-v4-flash', messages: [{ role: 'user', content: '秘密的问题' }] };

/**
 * Both spreads put the caller last: a row can replace the card's token by a header of the same
 * name, or the whole list of messages, which is not merged.
 */
const ask = (order: object = {}, headers: Record<string, string> = {}, signal: AbortSignal | null = null) =>
  fetch(`${server.origin}/api/ai-provider/chat/completions`, {
    method: 'POST',
    headers: { ...card.headers, ...headers },
    body: JSON.stringify({ ...ORDER, ...order }),
    signal,
  });
const credits = async () => (await server.ask('/api/ai-credits', undefined, card)).body.credits;
const win = async (kind: string, battleId: string) =>
  (await server.ask(`/api/ai-credits/${kind}-complete`, { battleId }, card)).body;

describe('the proxy', () => {
  test('hands on the question alone, under its own key, and keeps nothing of it', async () => {
    ai.answer(says('秘密的回答'));
    // 咒 takes three bytes in UTF-8, so this is a question of about 300,000 bytes that must pass
    // whole. The 530,000 of padding further down must not.
    const long = [{ role: 'system', content: '咒'.repeat(100_000) }, ...ORDER.messages];
    // The model is to be translated, max_tokens cut to 8000, and n and metadata dropped. The exact
    // comparison of the body below would show any field that slipped through.
    const order = {
      model: 'deepseek-v4-pro',
      messages: long,
      max_tokens: 1e6,
      n: 9,
      metadata: { budget: {} },
    };
    expect(await (await ask(order, { Authorization: 'Bearer server-proxy' })).text()).toContain(DONE);

    // The default runs only when nothing was received, and then fails with a clear message instead
    // of an error about undefined.
    const [{ headers, body, path } = expect.unreachable()] = ai.received;
    expect(path).toBe('/v1/chat/completions');
    expect(body).toEqual({
      model: 'large',
      messages: long,
      max_tokens: 8000,
      temperature: 0.4,
      stream: true,
    });
    expect(headers.authorization).toBe(`Bearer ${SERVER_KEY}`);
    // The card's own headers have VESK in their names, so this shows that none of them went on to
    // the provider.
    expect(JSON.stringify(headers)).not.toMatch(/vesk/i);
    // This model costs 2 credits; the one in ORDER costs 1.
    expect(await credits()).toBe(8);
    // The question and the reply both contain 秘密, so one pattern finds either of them in whatever
    // JSON the server wrote.
    const files = readdirSync(server.dataFolder, { recursive: true })
      .map(String)
      .filter((name) => name.endsWith('.json'));
    expect(files.map((name) => readFileSync(join(server.dataFolder, name), 'utf8')).join()).not.toMatch(
      /秘密|4711/,
    );
  });

  test.each<[string, object, Record<string, string>, number, string]>([
    ['the placeholder alone', {}, { 'X-VESK-Login-Card-Token': 'server-proxy' }, 401, 'login-card-required'],
    ['another model', { model: 'large' }, {}, 400, 'model-not-available'],
    ['no messages', { messages: [] }, {}, 400, 'invalid-field'],
    [
      'a forged proof',
      {},
      { 'X-VESK-Device-Assertion': `device-1.${2e12}.x` },
      400,
      'invalid-device-assertion',
    ],
    ['too much', { padding: 'x'.repeat(530_000) }, {}, 413, 'ai-request-body-too-large'],
  ])('refuses %s', async (_what, order, headers, status, reasonCode) => {
    const response = await ask(order, headers);
    expect([response.status, (await response.json()).reasonCode]).toEqual([status, reasonCode]);
    // A refusal has to come before the endpoint is asked and before anything is charged, so both
    // are checked in every row.
    expect([ai.received, await credits()]).toEqual([[], 10]);
  });

  test('without an endpoint it says so', async () => {
    await server.stop();
    server = await startServer();
    card = await makeAccount(server);
    expect(await (await ask()).json()).toMatchObject({ status: 503, reasonCode: 'missing-server-ai-key' });
  });

  // The status alone does not settle the reason: a 403 that speaks of the model is told apart from
  // a bare one, and so is a 400 that speaks of the context length. In the rows that begin with 半
  // part of the answer is already out, so the failure must be told within the running stream. Some
  // reasons occur twice, hence the row number in the title.
  test.each<[string, Reply]>([
    ['provider-auth-invalid', refuses(401, 'key ...4711 is wrong')],
    ['model-forbidden', refuses(403, 'no access to this model')],
    ['provider-forbidden', refuses(403)],
    ['model-not-available', refuses(404)],
    ['provider-prompt-too-large', refuses(400, 'maximum context length exceeded')],
    ['provider-bad-request', refuses(400)],
    ['provider-rate-limit', refuses(429)],
    ['provider-timeout', refuses(504)],
    ['provider-server', refuses(500, `failed for ${SERVER_KEY}`)],
    ['provider-server', sends([delta('半')], { ending: 'break', pauseMs: 50 })],
    ['provider-stream-error', sends([delta('半')])],
    ['provider-stream-error', sends([delta('半'), `event: error\ndata: {"message":"${SERVER_KEY}"}\n\n`])],
    ['invalid-provider-stream-event', sends([delta('半'), 'data: {oops\n\n'])],
  ])('tells %s, and gives the credit back (%#)', (reasonCode, reply) => expectFailure(reasonCode, reply));

  test('does not wait for ever for an endpoint that has fallen silent', async () => {
    await server.stop();
    // The idle limit is lowered to 200 ms, so that the stalled stream is given up within the time
    // of a test.
    server = await startServer({ ...ai.environment, AI_IDLE_MS: '200' });
    card = await makeAccount(server);
    await expectFailure('provider-stream-idle-timeout', sends([delta('半')], { ending: 'stall' }));
  });

  async function expectFailure(reasonCode: string, reply: Reply): Promise<void> {
    ai.answer(reply);
    const told = await (await ask()).text();
    expect(told).toContain(`"reasonCode":"${reasonCode}"`);
    // A failed stream must not end in [DONE], which would make half an answer look complete, and
    // must not repeat what the provider said about the key.
    expect(told).not.toMatch(/\[DONE\]|4711\b/);
    // The balance is whole again, whether the endpoint refused at once or broke off in the middle.
    expect(await credits()).toBe(10);
  }

  const JSON_ORDER = { response_format: { type: 'json_object' } };

  // None of these replies is an error for the proxy: the stream ends in [DONE] every time, and
  // only the balance shows whether it counted as an answer. With JSON_ORDER the text must contain
  // a complete object; talk and a code fence around it do no harm.
  test.each<[string, Reply, object, number]>([
    ['without a word', says(' '), {}, 10],
    ['of thoughts alone', says('<think>先想想'), {}, 10],
    ['cut by its length', says('他走到', { finishReason: 'length' }), {}, 10],
    ['stopped by a filter', says('他走到', { finishReason: 'content_filter' }), {}, 10],
    ['that talks where an object was asked for', says('好的，我来解析。'), JSON_ORDER, 10],
    ['with half an object', says('{"tags":[{"key":'), JSON_ORDER, 10],
    ['with the object among talk', says('好的：```json\n{"tags":[]}\n```'), JSON_ORDER, 9],
  ])('is paid only for an answer: a reply %s', async (_what, reply, order, left) => {
    ai.answer(reply);
    expect(await (await ask(order)).text()).toContain(DONE);
    expect(await credits()).toBe(left);
  });

  // Gives the reply and the order that belongs to it as a pair to be spread into a row. The
  // template's name and its context travel as JSON inside the user message, so the server has to
  // read them from there to know which rules apply.
  const told = (templateId: string, dynamicContext: object, answer: object) => {
    const messages = [{ role: 'user', content: JSON.stringify({ templateId, dynamicContext }) }];
    return [says(JSON.stringify(answer)), { ...JSON_ORDER, messages }] as const;
  };
  const sourceDocument = buildOcSourceDocument('他用烟打人。');
  const traced = interpret(sourceDocument, () => ({ disposition: 'descriptive' }));
  // adjust_resource is the only tool this fragment allows, which makes the same patch with
  // end_delegation unacceptable though its form is right.
  const fragments = [{ unresolvedId: 'u1', text: '找回咒力', candidateTools: ['adjust_resource'] }];
  const patch = (tool: string) => {
    const node = {
      type: 'tool',
      tool,
      trigger: 'post-damage',
      target: 'self',
      params: { resource: 'ce', amount: 10 },
    };
    const resolutions = [{ unresolvedId: 'u1', action: 'replace', nodes: [node] }];
    return { schema: 'vesk.atomic-effect-resolution-patch.v1', resolutions };
  };

  // All replies here are complete JSON objects, so the rule of the table above would pay for each.
  // The rows at 10 therefore show a closer check: a design without cards, a reading whose
  // sourceHash belongs to another text, and a tool that was not offered.
  test.each([
    [
      'a sound design',
      9,
      ...told('duel_character_assist', { sourceDocument }, soundDraft({}, { sourceInterpretation: traced })),
    ],
    [
      'a design without cards',
      10,
      ...told('duel_character_assist', { sourceDocument }, soundDraft({ cards: [] })),
    ],
    ['a sound reading', 9, ...told('duel_oc_effect_interpretation', { sourceDocument }, traced)],
    [
      'a reading of another text',
      10,
      ...told('duel_oc_effect_interpretation', { sourceDocument }, { ...traced, sourceHash: 'x' }),
    ],
    ['a sound patch', 9, ...told('duel_atomic_effect_resolution', { fragments }, patch('adjust_resource'))],
    [
      'a patch with another tool',
      10,
      ...told('duel_atomic_effect_resolution', { fragments }, patch('end_delegation')),
    ],
  ])('is paid by the rules by which the page takes an answer: %s', async (_what, left, reply, order) => {
    ai.answer(reply);
    expect(await (await ask(order)).text()).toContain(DONE);
    expect(await credits()).toBe(left);
  });

  test('a repeated request waits for the first; who leaves stops the endpoint and owes nothing', async () => {
    // The first reply hangs after one comment line. The second stays in the queue and is used up
    // by the last request, because the repeated one in between never reaches the endpoint.
    ai.answer(sends([': still thinking\n\n'], { ending: 'stall' }), says('好'));
    const [key, leave] = [{ 'X-VESK-AI-Request-Key': 'same' }, new AbortController()];
    const first = await ask({}, key, leave.signal);
    // The provider's comment arrives without its words, as a bare sign of life. Reading it also
    // makes sure that the first request is under way before the second is sent.
    expect(new TextDecoder().decode((await first.body?.getReader().read())?.value)).toBe(':\n\n');
    // The same key while the first is still running is answered with 409 at once.
    expect((await ask({}, key)).status).toBe(409);
    leave.abort();
    // The abort has to travel through the server to the endpoint, which takes a moment, so this
    // polls.
    await vi.waitFor(() => expect(ai.received[0]?.wasLeft).toBe(true));
    expect(await (await ask({}, key)).text()).toContain(DONE);
    // Three requests, one credit: the abandoned one and the refused one cost nothing.
    expect(await credits()).toBe(9);
  });
});

describe('credits', () => {
  test('of two requests at once on a balance of 1, one is served', async () => {
    ai.always(() => says('好'));
    // Nine orders at 1 credit, one after the other, bring the balance from 10 to 1.
    for (let spent = 0; spent < 9; spent++) await (await ask()).text();
    const both = await Promise.all([ask(), ask()]);
    // Either of the two may win, so the statuses are sorted before they are compared.
    expect(both.map(({ status }) => status).sort()).toEqual([200, 402]);
    for (const response of both) await response.text();
    // Ten received are the nine and the winner; the loser was turned away before the endpoint
    // heard of it.
    expect([ai.received.length, await credits()]).toEqual([10, 0]);
  });

  test('a victory counts once and twice a day, also over a restart; midnight tops up and takes nothing', async () => {
    // Only Date is faked, so that timers and the network go on as usual. The credit day turns at
    // 16:00 UTC, one minute from here, which is midnight at UTC+8.
    vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-01T15:59:00Z') });
    const other = await makeAccount(server);
    expect(await win('solo', 'a')).toMatchObject({ granted: 5, credits: 15 });
    server = await server.restart();
    // The battle is remembered over the restart and for both kinds of victory, so 'a' cannot be
    // claimed again as velin.
    expect(await win('velin', 'a')).toMatchObject({ ok: false, reason: 'already-rewarded' });
    await win('solo', 'b');
    expect(await win('solo', 'c')).toMatchObject({ ok: false, reason: 'daily-limit' });
    // The solo limit does not touch velin: 10 + 5 + 5 + 12 = 32.
    expect(await win('velin', 'd')).toMatchObject({ granted: 12, credits: 32 });
    ai.answer(says('好'));
    // The other card goes down to 9, so that there is something to top up at midnight.
    await (await ask({}, other.headers)).text();

    vi.setSystemTime(new Date('2026-03-01T16:00:00Z'));
    // A new day lifts the limit but does not free a battle that was already rewarded.
    expect(await win('solo', 'a')).toMatchObject({ reason: 'already-rewarded' });
    // 'c' was refused yesterday and so is still unused. 32 + 5 = 37 shows that a balance above 10
    // is neither topped up nor cut.
    expect(await win('solo', 'c')).toMatchObject({ credits: 37 });
    card = other;
    expect(await credits()).toBe(10);
  });

  test("a damaged purse stops neither its card nor takes from another's", async () => {
    await win('solo', 'a');
    const folder = join(server.dataFolder, 'ai-credits');
    // The file is picked before the second card exists, so the first entry is the purse of this
    // card.
    const file = join(folder, readdirSync(folder)[0] ?? '');
    // The fixed seed makes the damage the same in every run, so a failing case can be repeated.
    const [sound, random, other] = [readFileSync(file, 'utf8'), seededRandom(1), await makeAccount(server)];
    await server.ask('/api/ai-credits/velin-complete', { battleId: 'b' }, other);
    ai.always(() => says('好'));
    for (const json of [
      '',
      sound.slice(0, 60),
      ...Array.from({ length: 10 }, () => damageJson(sound, random).json),
    ]) {
      // Each round starts from a damaged copy of the same sound purse, in which 'c' was never won,
      // so the victory below can count every time.
      writeFileSync(file, json);
      server = await server.restart();
      // What is left of a damaged purse is not laid down, so the balance is measured first and
      // only the gain of 12 is checked.
      const before = Number(await credits());
      expect(await win('velin', 'c'), json).toMatchObject({ credits: before + 12 });
      expect(await (await ask()).text(), json).toContain(DONE);
    }
    // 10 + 12 = 22: nothing that happened to the first purse reached this one.
    expect((await server.ask('/api/ai-credits', undefined, other)).body.credits).toBe(22);
  });

  test('need the token, and are not for sale', async () => {
    // Without a card as third argument the request carries no token.
    expect((await server.ask('/api/ai-credits/solo-complete', { battleId: 'a' })).status).toBe(401);
    expect((await server.ask('/api/ai-credits/collection-tiers', undefined, card)).body.tiers).toEqual([]);
    expect((await server.ask('/api/ai-credits/collection-claims', { orderNo: '1' }, card)).status).toBe(403);
  });
});
