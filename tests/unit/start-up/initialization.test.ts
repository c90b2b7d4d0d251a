// @vitest-environment happy-dom
import { beforeEach, describe, expect, test, vi } from 'vitest';
import type { RuntimeServices } from '../../../client/start-up/runtime/initialization.ts';
import { lookUp, publish } from '../../../game/registry/namespaces.ts';

/**
 * The events of the start in the order they came. The listeners are bound once for the whole file,
 * so the list has to be emptied before each test; it is emptied in place because they hold on to
 * this very array.
 */
const heard: { name: string; detail: Record<string, unknown> }[] = [];
for (const name of [
  'vesk-runtime-entry-ready',
  'vesk-runtime-ready',
  'vesk-duel-character-pool-changed',
  'vesk-runtime-bootstrap-error',
])
  document.addEventListener(name, (event) => {
    if (event instanceof CustomEvent) heard.push({ name, detail: event.detail });
  });

/**
 * What the server has, by file name. Two wheels share an id on purpose, and the one character
 * appears in two documents that have to be joined by its id.
 */
const documents: Record<string, object> = {
  'wheels.json': {
    wheels: [
      { dbId: 7, title: '第一版' },
      { dbId: 7, title: '第二版' },
    ],
  },
  'flow-v1-candidate.json': {},
  'strength-v0.2-candidate.json': {},
  'runtime-foundation.json': { schema: 'vesk-runtime-foundation-v1', mechanisms: ['m'] },
  'runtime-bundle.json': {
    schema: 'vesk-character-runtime-bundle-v1',
    characters: [{ card: { characterId: 'lan' } }],
  },
  'characters.json': {
    schema: 'vesk-battle-characters-direct-v1',
    characters: [{ id: 'lan', name: '岚' }],
  },
};

/** A page whose subjects note what they are asked, in order; `answers` says what they do instead. */
async function openPage(answers: Partial<RuntimeServices> = {}, missing: string[] = []) {
  // Has to come before the imports below: they then share one fresh set of modules, and the state
  // returned is the one the sequence fills.
  vi.resetModules();
  heard.length = 0;
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.stubGlobal('fetch', async (address: string) => {
    // The name is taken from between the last slash and the version mark. An address without that
    // mark gives no name and is answered with 404.
    const file = /([\w.-]+)\?v=/.exec(address)?.[1] ?? '';
    return documents[file] && !missing.includes(file)
      ? new Response(JSON.stringify(documents[file]))
      : new Response('', { status: 404 });
  });
  const { keepDuelDocuments } = await import('../../../game/duel/documents/loading.ts');
  // This one service does its real work, so that documents reach the state; a test may still
  // replace it, since its own answers come last.
  const doings: Partial<RuntimeServices> = { keepDuelDocuments, ...answers };
  const calls: string[] = [];
  // Whatever service is asked for, the proxy hands out a function that notes the name and then
  // runs the answer, if there is one. The others return undefined, so a test names just the
  // services it cares about.
  const services = new Proxy({} as RuntimeServices, {
    get:
      (_services, name: keyof RuntimeServices) =>
      (...values: never[]) => {
        calls.push(name);
        return (doings[name] as ((...values: never[]) => unknown) | undefined)?.(...values);
      },
  });
  const { init } = await import('../../../client/start-up/runtime/initialization.ts');
  const { state } = await import('../../../game/state/state.ts');
  return { init: () => init(services), calls, state };
}

describe('the start-up sequence', () => {
  test('lets the player in before the rest arrives, and ends with everything in place', async () => {
    const { init, calls, state } = await openPage({
      // These checks run in the middle of the start: the player is already in, while the duel
      // characters have not arrived yet. If one fails, the start itself rejects.
      loadFullApplication: async () => {
        expect(heard.map(({ name }) => name)).toEqual(['vesk-runtime-entry-ready']);
        expect(state.duelCharacterV2).toBeNull();
      },
    });
    await init();
    const comesFirst = (one: string, other: string): boolean => calls.indexOf(one) < calls.indexOf(other);
    expect(comesFirst('readWheelSettings', 'bindEvents')).toBe(true);
    expect(comesFirst('bindEvents', 'restart')).toBe(true);
    expect(comesFirst('loadFullApplication', 'registerDuelModuleBoundaries')).toBe(true);
    expect(heard.map(({ name }) => name)).toEqual([
      'vesk-runtime-entry-ready',
      'vesk-runtime-ready',
      'vesk-duel-character-pool-changed',
    ]);
    expect(heard.at(-1)?.detail).toEqual({ source: 'runtime-ready', officialCount: 1, customCount: 0 });

    // The wheels are keyed by text although the id is a number, and of two with the same id the
    // later one stays.
    expect(state.wheelMap.get('7')?.title).toBe('第二版');
    expect(state.mechanisms).toEqual(['m']);
    // The name comes from characters.json, the card from the runtime bundle; both know the
    // character as lan.
    expect(state.characterCards).toMatchObject({ cards: [{ battleCharacterName: '岚' }] });
    // The same object under two names, not an equal copy, so a change through one is seen through
    // the other.
    expect(state.battleCards).toBe(state.duelSpecialCards);
    expect(state.battleCharacters).toBe(state.duelCharacterV2);
    expect(state.specialAbilities).toBe(state.battleSpecialAbilities);
    expect(state.duelDomainProfiles).toEqual({ ...state.battleDomains, profiles: [] });
  });

  test('a restored life is shown instead of a new one', async () => {
    const { init, calls } = await openPage({ restoreLifeWheelRunDraft: () => true });
    await init();
    expect([calls.includes('renderAll'), calls.includes('restart')]).toEqual([true, false]);
  });

  test('a missing critical document stops it before anything is bound', async () => {
    const { init, calls } = await openPage({}, ['wheels.json']);
    await expect(init()).rejects.toThrow(/wheels\.json.* 404/);
    // The notice opens even though the start fails. No other service has been asked by then, so
    // nothing is half bound.
    expect(calls).toEqual(['openUpdateNotice']);
  });

  test('a failure after the player is in leaves the life alone when the start is tried again', async () => {
    let isBroken = true;
    const { init, calls } = await openPage({
      loadFullApplication: async () => {
        if (isBroken) throw new Error('断网');
      },
    });
    await expect(init()).rejects.toThrow('断网');
    isBroken = false;
    // The second try runs on the same page and goes on after the point the first had reached.
    // Binding or restarting again would double the listeners or throw away the life the player has
    // already begun.
    await init();
    const count = (name: string): number => calls.filter((call) => call === name).length;
    expect([count('bindEvents'), count('restart'), count('renderDuelMode')]).toEqual([1, 1, 1]);
    expect(heard.filter(({ name }) => name === 'vesk-runtime-entry-ready')).toHaveLength(1);
  });

  test('a failure before that begins again, but binds the page only once', async () => {
    // Fails the first time and returns undefined from then on.
    const restart = vi.fn().mockImplementationOnce(() => {
      throw new Error('没有转盘');
    });
    const { init, calls } = await openPage({ restart });
    await expect(init()).rejects.toThrow('没有转盘');
    await init();
    // The page was bound before the restart failed. That step is remembered across tries, whereas
    // the restart, which did not succeed, is done again.
    expect(calls.filter((call) => call === 'bindEvents')).toHaveLength(1);
    expect(restart).toHaveBeenCalledTimes(2);
  });
});

describe('the runtime initializer', () => {
  const start = async (wasBooted: boolean, init: () => Promise<void>) => {
    vi.resetModules();
    const { startRuntime } = await import('../../../client/start-up/runtime/runtime-bootstrap.ts');
    startRuntime({ wasBooted, init, registerSiteModuleBoundaries: () => {} });
    return lookUp('__VESK_RUN_RUNTIME_INIT__') ?? (() => Promise.reject(new Error('missing')));
  };
  beforeEach(() => {
    heard.length = 0;
    // Set as if the start were under way, so that the failure below can be seen to take it back.
    publish('__VESK_SITE_RUNTIME_BOOTSTRAP_STARTED__', true);
  });

  test('starts one run, whoever asks', async () => {
    const init = vi.fn(async () => {});
    const initialize = await start(false, init);
    // Both calls are made before the run has ended; they share it and get the same result.
    expect(await Promise.all([initialize(), initialize()])).toEqual(
      Array(2).fill({ ok: true, reason: 'runtime ready' }),
    );
    expect(init).toHaveBeenCalledTimes(1);
  });

  test('a page that has booted before starts nothing', async () => {
    const warning = vi.spyOn(console, 'warn').mockImplementation(() => {});
    const init = vi.fn(async () => {});
    const initialize = await start(true, init);
    // A second start is not an error: the caller gets a result that says it was skipped, and the
    // console one warning.
    expect(await initialize()).toEqual({ skipped: true, reason: 'runtime already imported' });
    expect([init.mock.calls.length, warning.mock.calls.length]).toEqual([0, 1]);
  });

  test('a failure is announced, frees the start and can be tried again', async () => {
    // Just the first run is rejected; the next falls back to the function that succeeds.
    const init = vi.fn(async () => {}).mockRejectedValueOnce(new Error('./data/wheels.json 404'));
    const initialize = await start(false, init);
    await expect(initialize()).rejects.toThrow('404');
    // Exactly one event, with the message of the error that the caller gets as well.
    expect(heard).toEqual([
      {
        name: 'vesk-runtime-bootstrap-error',
        detail: { reason: 'runtime-initialization', error: './data/wheels.json 404' },
      },
    ]);
    // The mark has to be down again, as it tells others that a start is under way.
    expect(lookUp('__VESK_SITE_RUNTIME_BOOTSTRAP_STARTED__')).toBe(false);
    expect(await initialize()).toEqual({ ok: true, reason: 'runtime ready' });
  });
});
