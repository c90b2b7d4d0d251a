// @vitest-environment happy-dom
import { afterEach, describe, expect, test, vi } from 'vitest';
import { clipboardApi } from '../../../client/registries/api/clipboard.ts';
import { feedbackExportApi } from '../../../client/registries/api/feedback-export.ts';
import { storageApi } from '../../../client/registries/api/storage.ts';
import { apiRegistry } from '../../../client/registries/api.ts';

// Submodules that have not registered are still listed, in a fixed order, with registered set to
// false.
test('the api registry knows its own submodules and waits for those of the AI service', () => {
  expect(apiRegistry.listSubmodules().map(({ key, registered }) => [key, registered])).toEqual([
    ['storage', true],
    ['clipboard', true],
    ['feedbackExport', true],
    ['aiWorker', false],
    ['aiPromptBuilder', false],
  ]);
  expect(apiRegistry.get('clients', 'storage')).toBe(storageApi);
});

describe('storage', () => {
  // Reads work but each write throws, as in a browser whose storage quota is used up.
  const full = {
    getItem: () => '{"coins":3}',
    setItem() {
      throw new Error('full');
    },
    removeItem() {},
  };
  // Registered dependencies live in the shared storageApi, so they would reach the next test if
  // they were not cleared.
  afterEach(() => storageApi.clearDependencies());

  test('every operation answers, whatever the storage does', () => {
    // Holds a text that isn't JSON, and a numeric key that is stored like a text key.
    const memory = storageApi.createMemoryStorage({ note: 'not json', 7: 'seven' });
    const cyclic: Record<string, unknown> = {};
    cyclic.self = cyclic;
    // The calls run in order while this list is built, all on one memory, so later entries see
    // earlier writes. Writing undefined succeeds and stores an empty text, while the cyclic value
    // is refused and leaves no key. With the full storage, updateJson answers the old purse of 3
    // because the new one of 4 could not be written. The final snapshot also shows that the
    // availability check leaves nothing behind.
    const cases: [unknown, unknown][] = [
      [storageApi.readText('absent', { storage: memory }), null],
      [storageApi.readText('absent', { storage: memory, fallback: '' }), ''],
      [storageApi.readText('  ', { storage: memory, fallback: 'x' }), 'x'],
      [storageApi.readText(' note ', { storage: memory }), 'not json'],
      [storageApi.readJson('note', 'fallback', { storage: memory }), 'fallback'],
      [storageApi.writeJson('cyclic', cyclic, { storage: memory }), false],
      [storageApi.writeJson('nothing', undefined, { storage: memory }), true],
      [storageApi.readText('nothing', { storage: memory }), ''],
      [storageApi.isStorageAvailable({ storage: memory }), true],
      [storageApi.isStorageAvailable({ storage: full }), false],
      [storageApi.updateJson('purse', () => ({ coins: 4 }), null, { storage: full }), { coins: 3 }],
      [storageApi.updateJson('purse', () => ({ coins: 4 }), null, { storage: memory }), { coins: 4 }],
      [memory.snapshot(), { 7: 'seven', note: 'not json', nothing: '', purse: '{"coins":4}' }],
    ];
    for (const [answer, expected] of cases) expect(answer).toEqual(expected);
  });

  test('a call finds its storage: its own, the registered ones, the browser', () => {
    const perSession = storageApi.createMemoryStorage({ where: 'registered' });
    sessionStorage.setItem('where', 'browser');
    expect(storageApi.readText('where', { type: 'session' })).toBe('browser');
    // The text given as storage is no usable storage and is passed over. The session storage is
    // accepted and from now on goes before the browser's, which answered one line earlier.
    storageApi.registerDependencies({ storage: 'no storage', perSessionStorage: perSession });
    expect(storageApi.readText('where', { type: 'session' })).toBe('registered');
    // Without a type the session storages are not asked, so neither value of 'where' is found.
    expect(storageApi.readText('where')).toBeNull();
    expect(() => storageApi.configure({ disk: perSession })).toThrow(
      "VeskStorageApi: unexpected dependency 'disk'",
    );
  });
});

describe('clipboard', () => {
  test('tells how the copy went', async () => {
    const written: string[] = [];
    // void discards the number that push returns, so the promise resolves to nothing, as the real
    // writeText does.
    const clipboard = { writeText: async (text: string) => void written.push(text) };
    const refusing = { writeText: () => Promise.reject(new Error('denied')) };
    const method = 'clipboard.writeText';

    expect(await clipboardApi.copyText('咒灵', { clipboard })).toEqual({
      ok: true,
      method,
      textLength: 2,
      error: '',
      reason: '',
    });
    expect(written).toEqual(['咒灵']);
    // A refusal doesn't reject the call. The message of the rejection arrives in error, and the
    // method shows that the copy was tried.
    expect(await clipboardApi.writeText('abc', { clipboardHost: { clipboard: refusing } })).toEqual({
      ok: false,
      method,
      textLength: 3,
      error: 'denied',
      reason: '',
    });
    // Nothing could be tried here, so method is 'none' and reason says why, while error stays
    // empty.
    expect(await clipboardApi.writeText('abc', { clipboardHost: {} })).toEqual({
      ok: false,
      method: 'none',
      textLength: 3,
      error: '',
      reason: 'clipboard-unavailable',
    });
  });
});

describe('feedback files', () => {
  // Schema, version and battle id are joined with hyphens, and characters unfit for a file name
  // become hyphens too: 'vesk duel', 2 and 'b/7' give 'vesk-duel-2-b-7'. A prefix or id with no
  // usable character gives way to the default, and the extra dot of '..txt' is dropped.
  test.each([
    ['an empty package', {}, {}, 'vesk-feedback-package-candidate.json'],
    [
      'a battle',
      { schema: 'vesk duel', version: 2, battleId: 'b/7' },
      {},
      'vesk-feedback-vesk-duel-2-b-7.json',
    ],
    [
      'options',
      { id: '战' },
      { prefix: ' 对局 ', extension: '..txt' },
      'vesk-feedback-package-candidate.txt',
    ],
  ])('%s gets its name', (_what, feedback, options, filename) => {
    expect(feedbackExportApi.getFeedbackFilename(feedback, options)).toBe(filename);
  });

  test('a field counts as present whatever it holds, and must match what is asked', () => {
    // The empty status is present, so only version is missing. schemaOk fails because 'duel' is
    // not the 'other' asked for, and statusOk holds because no status was asked for.
    const feedback = { schema: 'duel', status: '' };
    expect(feedbackExportApi.validateFeedbackPackage(feedback, { schema: 'other' })).toEqual({
      ok: false,
      missing: ['version'],
      schemaOk: false,
      statusOk: true,
      checked: ['schema', 'version', 'status'],
    });
    // An empty required list makes a package without a version acceptable. With no indentation the
    // text is exactly 29 characters long.
    const file = feedbackExportApi.buildFeedbackExportDescriptor(feedback, { required: [], spaces: 0 });
    expect(file).toMatchObject({ ok: true, text: '{"schema":"duel","status":""}', textLength: 29 });
  });
});

test('a clipboard that the browser offers is used without asking for it', () => {
  vi.stubGlobal('navigator', { clipboard: { writeText: async () => {} } });
  expect(clipboardApi.canWriteText()).toBe(true);
  clipboardApi.registerDependencies({ clipboardHost: {} }); // has none: the browser's is still there
  expect(clipboardApi.canWriteText()).toBe(true);
  // Takes the registered host out again, since clipboardApi is shared by the tests of this file.
  clipboardApi.clearDependencies();
});
