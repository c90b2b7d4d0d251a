// @vitest-environment happy-dom
import { gzipSync } from 'node:zlib';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { APP_BUILD_VERSION } from '../../../game/base/build.ts';

type Answer = unknown | (() => unknown);

/** What the server holds by path; a number is the status of a refusal, a function answers anew each time. */
let shipped: Record<string, Answer> = {};
/**
 * The paths requested, in order and with their leading "./" but without the build; a repeated
 * request appears again, which is how retries are counted.
 */
let asked: string[] = [];
let warnings: string[] = [];

beforeEach(() => {
  vi.resetModules();
  vi.useFakeTimers();
  shipped = {};
  asked = [];
  warnings = [];
  vi.spyOn(console, 'warn').mockImplementation((text) => void warnings.push(text));
  // Answers from shipped and checks on the way that each address carries the current build after
  // "?v=". For "./a.json?v=…" the path is "./a.json", and slice(2) turns it into the key "a.json".
  vi.stubGlobal('fetch', async (address: string) => {
    const [path = '', build] = address.split('?v=');
    expect(build).toBe(APP_BUILD_VERSION);
    asked.push(path);
    // A path that shipped does not hold is answered with 404, so a test lists just the documents
    // that exist.
    const held = shipped[path.slice(2)] ?? 404;
    const answer = typeof held === 'function' ? held() : held;
    if (typeof answer === 'number') return new Response('', { status: answer });
    // A string goes out as it is, which allows a body that is not JSON; other values are
    // serialized.
    return new Response(typeof answer === 'string' ? answer : JSON.stringify(answer));
  });
});
afterEach(() => void vi.useRealTimers());

const outcomeOf = async <Result>(work: Promise<Result>): Promise<Result | string> => {
  const outcome = work.catch((error: Error) => error.message);
  // Twenty-five simulated seconds give retry pauses and time limits room to pass, so the outcome
  // is settled without real waiting.
  await vi.advanceTimersByTimeAsync(25_000);
  return outcome;
};
/** Answers these one after the other. */
const inTurn =
  (...answers: unknown[]) =>
  () =>
    answers.shift();

describe('the load queue', () => {
  const open = () => import('../../../client/start-up/documents/load-queue.ts');

  // Six run and 192 wait, which makes 198 places; the next request is rejected at once with its
  // label in the message and leaves the counts as they were.
  test('runs six, lets 192 wait, refuses the next until a place is free', async () => {
    const { enqueueRuntimeLoad, VeskRuntimeLoadQueue } = await open();
    const finish: (() => void)[] = [];
    const work = (): Promise<void> => new Promise((resolve) => void finish.push(resolve));
    for (let count = 0; count < 198; count += 1) void enqueueRuntimeLoad(work);
    expect(VeskRuntimeLoadQueue.snapshot()).toMatchObject({ active: 6, pending: 192 });
    await expect(enqueueRuntimeLoad(work, './x.json')).rejects.toThrow('运行时资源队列已满：./x.json');
    // Lets the started loads run up to the point where their resolvers are in finish; before that
    // finish[0] could be undefined.
    await vi.advanceTimersByTimeAsync(0);
    finish[0]?.();
    await vi.advanceTimersByTimeAsync(0);
    // The freed place is taken by the first in waiting, so six are still active and 191 are left.
    expect(VeskRuntimeLoadQueue.snapshot()).toMatchObject({ active: 6, pending: 191 });
  });

  test.each([
    ['a busy server', [503, { ok: 1 }], { ok: 1 }, 2],
    ['an unreadable body', ['<html>', { ok: 1 }], { ok: 1 }, 2],
    ['a server that stays busy', [503, 503], `./a.json?v=${APP_BUILD_VERSION} 503`, 2],
    ['a missing document', [404, { ok: 1 }], `./a.json?v=${APP_BUILD_VERSION} 404`, 1],
  ])('%s', async (_case, answers, expected, attempts) => {
    // The answers are used up one per request. In the last case the good second answer stays
    // unused, because a 404 is final, whereas a 503 or unreadable JSON gets one more attempt.
    shipped['a.json'] = inTurn(...answers);
    const { documentAddress, fetchRuntimeJson } = await open();
    expect(await outcomeOf(fetchRuntimeJson(documentAddress('a.json')))).toEqual(expected);
    expect(asked).toHaveLength(attempts);
  });

  test('a document that hangs is given up once, after fifteen seconds', async () => {
    // Settles on an abort and in no other way, so the test passes only if the code under test
    // passes a signal and aborts it.
    const hangs = vi.fn(
      (_address: string, { signal }: RequestInit) =>
        new Promise((_resolve, reject) => signal?.addEventListener('abort', () => reject(signal.reason))),
    );
    vi.stubGlobal('fetch', hangs);
    const { fetchRuntimeJson } = await open();
    const failure = fetchRuntimeJson('./a.json').catch((error: unknown) => error);
    await vi.advanceTimersByTimeAsync(15_000);
    expect(await failure).toMatchObject({ message: '运行时资源加载超时：./a.json', status: 408 });
    // The time limit is reported with status 408 and, unlike a 503, does not lead to a second
    // request.
    expect(hangs).toHaveBeenCalledTimes(1);
  });
});

/**
 * Has each key the check asks for. Null and empty values are accepted, as cost, effect and name
 * show; it is the absence of a key that is refused.
 */
const card = {
  id: 'a',
  name: '',
  type: '',
  summary: '',
  cost: null,
  effect: null,
  accuracy: 1,
  tags: [],
  contexts: [],
  requirements: [],
  weight: 1,
  risk: '',
};
const cardsDocument = (cards: object[]) => ({ schema: 'vesk-battle-cards-direct-v1', cards });
const wrap = (document: object) => ({
  schema: 'vesk-runtime-gzip-base64-v1',
  encoding: 'gzip-base64',
  payload: gzipSync(JSON.stringify(document)).toString('base64'),
});

describe('battle cards', () => {
  // Takes risk out, leaving a card that lacks exactly one required key.
  const { risk: _risk, ...unfinished } = card;
  // The columns are the wrapper, the source and the outcome. In the two refusals the source is a
  // 404, yet the expected message is about the card: a document that unpacks but breaks a rule is
  // refused with that reason, under the name of the source path.
  test.each([
    ['come out of the wrapper', wrap(cardsDocument([card])), 404, cardsDocument([card])],
    [
      'come from the source when the wrapper is of another kind',
      { encoding: 'zip' },
      cardsDocument([card]),
      cardsDocument([card]),
    ],
    [
      'are refused when a key is missing',
      wrap(cardsDocument([unfinished])),
      404,
      'data/battle/cards.json cards[0] missing risk',
    ],
    [
      'are refused when an id repeats',
      wrap(cardsDocument([card, card])),
      404,
      'data/battle/cards.json duplicate card id: a',
    ],
  ])('%s', async (_case, wrapper, source, expected) => {
    vi.useRealTimers(); // unpacking needs them
    shipped = { 'data/battle/cards.runtime.json': wrapper, 'data/battle/cards.json': source };
    const { loadDirectBattleCards } = await import('../../../client/start-up/documents/battle-documents.ts');
    expect(await loadDirectBattleCards().catch((error: Error) => error.message)).toEqual(expected);
  });
});

describe('the optional documents', () => {
  const open = () => import('../../../client/start-up/documents/runtime-documents.ts');

  test('without any of them the start goes on with nineteen empty ones, and says so', async () => {
    const degraded = vi.fn();
    // The event goes out during the load, so the listener has to be there first; once removes it
    // after that, as the document is shared with later tests.
    document.addEventListener('vesk-runtime-optional-degraded', degraded, { once: true });
    const { loadOptionalRuntimeData } = await open();
    const data = await outcomeOf(loadOptionalRuntimeData());
    const { failures } = degraded.mock.calls[0]?.[0].detail ?? {};
    expect(failures).toHaveLength(19);
    // The failures come in the same order as the keys of the result, although the documents are
    // loaded through a queue.
    expect(failures.map(({ key }: { key: string }) => key)).toEqual(Object.keys(data));
    // An absent document is replaced by a value of the right shape: an empty object for the rules,
    // a proper document with no cards for the special cards.
    expect(data).toMatchObject({ duelResourceRules: {}, duelSpecialCards: cardsDocument([]) });
  });

  test('a document of the wrong kind is replaced', async () => {
    // The rules arrive without a schema and the result has one, so the default took their place;
    // the prompt document is accepted as it came.
    shipped = { 'data/battle/rules.json': { hand: {} }, 'data/card_prompt.json': { lines: [] } };
    const { loadOptionalRuntimeData } = await open();
    expect(await outcomeOf(loadOptionalRuntimeData())).toMatchObject({
      battleRules: { schema: 'vesk-battle-rules-direct-v1' },
      cardPrompt: { lines: [] },
    });
  });
});

describe('the critical documents', () => {
  const all = {
    'data/wheels.json': { wheels: [] },
    'data/flow-v1-candidate.json': {},
    'data/strength-v0.2-candidate.json': {},
    'data/runtime-foundation.json': { schema: 'vesk-runtime-foundation-v1' },
    'character/runtime-bundle.json': { schema: 'vesk-character-runtime-bundle-v1', characters: [] },
  };

  test('are loaded once, and again after a failure', async () => {
    // The first request for the wheels is refused and the second succeeds; the other documents are
    // good both times.
    shipped = { ...all, 'data/wheels.json': inTurn(404, { wheels: [1] }) };
    const { loadCriticalRuntimeData } = await import(
      '../../../client/start-up/documents/runtime-documents.ts'
    );
    // One refused document fails the whole critical load, with that document's address and status
    // as the message.
    expect(await outcomeOf(loadCriticalRuntimeData())).toBe(`./data/wheels.json?v=${APP_BUILD_VERSION} 404`);
    expect(await outcomeOf(loadCriticalRuntimeData())).toMatchObject({ wheels: { wheels: [1] } });
    asked = [];
    await outcomeOf(loadCriticalRuntimeData());
    // After a success the result is kept and nothing is requested again. A failure is not kept, or
    // the second call above would have repeated it.
    expect(asked).toEqual([]);
  });

  test('a foundation of another schema is refused', async () => {
    shipped = { ...all, 'data/runtime-foundation.json': { schema: 'v0' } };
    const { loadCriticalRuntimeData } = await import(
      '../../../client/start-up/documents/runtime-documents.ts'
    );
    expect(await outcomeOf(loadCriticalRuntimeData())).toBe('data/runtime-foundation.json schema mismatch');
  });
});

describe('the roster', () => {
  const open = () => import('../../../client/start-up/documents/character-cards.ts');
  // The name has a character outside ASCII and a full-width slash, so the request matches the
  // shipped key only if the name is encoded.
  const entry = { file: '岚／壮年.json', specialHandTags: ['a'], officialGrade: '一级' };
  const source = { displayName: '岚', specialHandTags: ['b', 'a'], officialGrade: '特级' };
  // The rules for merging an entry with its card: tags are united with the entry's first, so a
  // plus b, a gives a, b; the card's grade wins over the entry's; the name comes from displayName
  // and the file from the entry.
  const merged = { name: '岚', specialHandTags: ['a', 'b'], officialGrade: '特级', file: entry.file };

  test('comes from the bundle', async () => {
    shipped['character/runtime-bundle.json'] = {
      schema: 'vesk-character-runtime-bundle-v1',
      manifest: { version: 'r7' },
      characters: [{ entry, card: source }],
    };
    const { loadCharacterCards } = await open();
    expect(await outcomeOf(loadCharacterCards())).toMatchObject({
      schema: 'vesk-character-cards',
      version: 'r7',
      cards: [merged],
    });
  });

  test('else from the folder, whose file names are encoded', async () => {
    // The bundle has the right schema, but its characters are not a list, so it is rejected and
    // the folder is read.
    shipped = {
      'character/runtime-bundle.json': { schema: 'vesk-character-runtime-bundle-v1', characters: {} },
      'character/manifest.json': { schema: 'folder', characters: [entry, 'b.json', { name: '没有文件' }] },
      [`character/${encodeURIComponent(entry.file)}`]: source,
      'character/b.json': { characterId: 'b' },
    };
    const { loadCharacterCards } = await open();
    // The manifest has three entries and two cards come out: the one without a file is dropped. A
    // plain string is taken as a file name, and a card without a name is called by its
    // characterId.
    expect(await outcomeOf(loadCharacterCards())).toMatchObject({
      schema: 'folder',
      version: 'character-folder',
      cards: [merged, { name: 'b', displayName: 'b' }],
    });
  });

  test('else from the older document, unchanged; without that the start stops', async () => {
    // The bundle is a 404, and so is the one file the manifest names. A single unreadable card
    // thus gives up the folder, and the older document is used without merging.
    shipped = {
      'character/manifest.json': { characters: ['x.json'] },
      'data/character-cards-v0.1.json': { cards: [source] },
    };
    const { loadCharacterCards } = await open();
    expect(await outcomeOf(loadCharacterCards())).toEqual({ cards: [source] });
    expect(warnings).toEqual([
      'Character runtime bundle load failed; falling back to character folder.',
      'Character folder load failed; falling back to legacy character bundle.',
    ]);
    shipped = {};
    // The same module copy reads the documents anew, so the earlier success does not cover the
    // failure; the last source's error reaches the caller.
    expect(await outcomeOf(loadCharacterCards())).toContain('character-cards-v0.1.json');
  });
});
