// The storage wrapper: reads and writes that answer instead of failing, over any storage handed to them.
import { emptyRecord, isRecord, parseJson } from '../../../game/base/json.ts';
import { toSafeText } from '../../../game/base/text.ts';
import { createSubmodule } from '../../../game/registry/buckets.ts';
import { createDependencyRing } from '../../../game/registry/facade.ts';

type StorageLike = Pick<Storage, 'getItem' | 'setItem' | 'removeItem'>;

export interface StorageOptions {
  storage?: unknown;
  /** "session" ends with the browser session; everything else is kept. */
  type?: string;
}

export interface MemoryStorage extends Storage {
  snapshot(): Record<string, string>;
}

const namespace = 'VeskStorageApi';
/**
 * The availability check writes and then deletes this key, so nothing else may be kept under it.
 */
const PROBE_KEY = '__vesk_storage_probe__';
const registered = new Map<string, unknown>();

const operations = {
  // The removal runs only after a successful write, and both must succeed for the answer to be
  // true.
  isStorageAvailable(options?: StorageOptions): boolean {
    return writeText(PROBE_KEY, '1', options) && remove(PROBE_KEY, options);
  },
  readText,
  writeText,
  remove,
  readJson,
  writeJson,
  // Returns the new value only if it was stored, otherwise the one read before. An updater should
  // build a new value: if it changes `current` in place, the result looks the same whether or not
  // the write worked. Errors thrown by the updater reach the caller.
  updateJson(
    key: unknown,
    updater: ((current: unknown) => unknown) | undefined,
    fallback?: unknown,
    options?: StorageOptions,
  ): unknown {
    const current = readJson(key, fallback, options);
    const next = typeof updater === 'function' ? updater(current) : current;
    return writeJson(key, next, options) ? next : current;
  },
  safeJsonParse,
  createMemoryStorage,
};

export const storageApi = Object.assign(
  createSubmodule(namespace, { layer: 'api-storage-helper', behavior: 'storage-wrapper' }, operations),
  createDependencyRing({
    namespace,
    expectedDependencyNames: ['storage', 'persistentStorage', 'perSessionStorage'],
    // A function, because `storageApi` has no value yet while this object is being built; reading
    // it directly here would throw.
    self: (): unknown => storageApi,
    values: registered,
    refuse: (name) => `${namespace}: unexpected dependency '${name}'`,
  }),
);

function readText(key: unknown, options: StorageOptions & { fallback?: unknown } = {}): unknown {
  const found = attempt(key, options, (storage, name) => storage.getItem(name));
  // A missing entry and a failed read both end in the fallback, while a stored empty text is
  // returned as it is.
  return found ?? ('fallback' in options ? options.fallback : null);
}

function writeText(key: unknown, value: unknown, options?: StorageOptions): boolean {
  const done = attempt(key, options, (storage, name) => {
    storage.setItem(name, toSafeText(value));
    return true;
  });
  return done ?? false;
}

function remove(key: unknown, options?: StorageOptions): boolean {
  const done = attempt(key, options, (storage, name) => {
    storage.removeItem(name);
    return true;
  });
  return done ?? false;
}

function readJson(key: unknown, fallback?: unknown, options?: StorageOptions): unknown {
  // `fallback: null` comes after the spread so that a fallback carried in `options` cannot reach
  // the parser as if it were stored text. The caller's fallback is applied after parsing.
  return safeJsonParse(readText(key, { ...options, fallback: null }), fallback);
}

function writeJson(key: unknown, value: unknown, options?: StorageOptions): boolean {
  // `JSON.stringify` runs before `writeText` is entered, so the catch in `attempt` does not cover
  // it. Cyclic values and BigInts throw here.
  try {
    return writeText(key, JSON.stringify(value), options);
  } catch {
    return false; // a value that cannot be written as JSON
  }
}

function safeJsonParse(value: unknown, fallback?: unknown): unknown {
  const parsed = parseJson(value);
  // Only undefined counts as a failed parse; a parsed null, false or 0 is returned and does not
  // give way to the fallback.
  return parsed === undefined ? fallback : parsed;
}

/** Does the work on the storage that the call means; undefined when there is none or it refuses. */
function attempt<Result>(
  key: unknown,
  options: StorageOptions | undefined,
  work: (storage: StorageLike, name: string) => Result,
): Result | undefined {
  // Keys are trimmed, so ` a ` and `a` name the same entry. A blank key is refused before any
  // storage is touched.
  const name = toSafeText(key).trim();
  if (name === '') return undefined;
  // Finding the storage belongs inside the try too, since merely reading `window.localStorage` can
  // throw when the browser denies access. A full storage throws from `setItem` and ends here as
  // well.
  try {
    const storage = resolveStorage(options);
    return storage && work(storage, name);
  } catch {
    return undefined;
  }
}

function resolveStorage({ storage, type }: StorageOptions = {}): StorageLike | undefined {
  const perSession = type === 'session';
  // The first candidate with all three methods wins: the call's own storage, then the registered
  // general one, then the one for the wanted lifetime. While a general one is registered, `type`
  // therefore makes no difference. Unfit candidates are passed over silently.
  const offered = [
    storage,
    registered.get('storage'),
    registered.get(perSession ? 'perSessionStorage' : 'persistentStorage'),
  ].find(isStorage);
  // `window` is read only when nothing was offered, so the wrapper also works without a browser if
  // a storage is given.
  return offered ?? (perSession ? window.sessionStorage : window.localStorage);
}

function isStorage(value: unknown): value is StorageLike {
  return (
    isRecord(value) &&
    [value.getItem, value.setItem, value.removeItem].every((operation) => typeof operation === 'function')
  );
}

function createMemoryStorage(seed: Readonly<Record<string, unknown>> = {}): MemoryStorage {
  let entries: Record<string, string> = emptyRecord();
  const storage: MemoryStorage = {
    get length() {
      return Object.keys(entries).length;
    },
    // Positions follow object key order, which puts whole-number keys first: after storing `b`,
    // `2`, `1` the order is `1`, `2`, `b`. A position outside the list gives null.
    key: (position) => Object.keys(entries)[position] ?? null,
    getItem: (key) => entries[String(key)] ?? null,
    setItem(key, value) {
      entries[String(key)] = String(value);
    },
    removeItem(key) {
      delete entries[String(key)];
    },
    clear() {
      entries = emptyRecord();
    },
    // A copy, so later writes do not show in a snapshot taken earlier.
    snapshot: () => ({ ...entries }),
  };
  // Seeds become plain text: an object turns into `[object Object]`, so structured values must be
  // given as JSON text.
  for (const [key, value] of Object.entries(seed)) storage.setItem(key, String(value));
  return storage;
}
