// The web view's object store, as small as the device identity needs it. Its records keep keys as they are.
import { vi } from 'vitest';

/** Answers the records by their id; they last until the next call. */
export function useObjectStore(): Map<string, { id: string }> {
  const records = new Map<string, { id: string }>();
  const later = (work: () => void): void => queueMicrotask(work);

  const store = {
    get: (id: string) => ({ result: records.get(id) }),
    put: (record: { id: string }) => {
      records.set(record.id, record);
      return { result: record.id };
    },
  };
  const database = {
    objectStoreNames: { contains: () => true },
    close: vi.fn(),
    transaction: () => {
      const transaction = { objectStore: () => store, oncomplete: () => {} };
      later(() => transaction.oncomplete());
      return transaction;
    },
  };
  vi.stubGlobal('indexedDB', {
    open: () => {
      const request = { result: database, onsuccess: () => {} };
      later(() => request.onsuccess());
      return request;
    },
  });
  return records;
}
