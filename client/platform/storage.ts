// The web view's two key-value stores, made safe: storage may be missing, full or refused. Then a read
// gives nothing, a write is dropped, and the page goes on with what it holds.
import { parseJson } from '../../game/base/json.ts';

export interface KeyValueStore {
  read(key: string): string | null;
  /** Whether the value was kept. */
  write(key: string, value: string): boolean;
  remove(key: string): void;
  keys(): string[];
  /** The stored JSON value, undefined when there is none or it is damaged. */
  readJson(key: string): unknown;
  writeJson(key: string, value: unknown): boolean;
}

/** Kept until the player clears it. */
export const persistentStore = createStore(() => window.localStorage);
/** Kept for this browser session. */
export const sessionStore = createStore(() => window.sessionStorage);

function createStore(reach: () => Storage): KeyValueStore {
  function attempt<Result>(work: (storage: Storage) => Result, otherwise: Result): Result {
    try {
      return work(reach());
    } catch {
      return otherwise;
    }
  }
  const store: KeyValueStore = {
    read: (key) => attempt((storage) => storage.getItem(key), null),
    write: (key, value) =>
      attempt((storage) => {
        storage.setItem(key, value);
        return true;
      }, false),
    remove: (key) => attempt((storage) => storage.removeItem(key), undefined),
    keys: () => attempt(Object.keys, []),
    readJson: (key) => parseJson(store.read(key)),
    writeJson: (key, value) => store.write(key, JSON.stringify(value)),
  };
  return store;
}
