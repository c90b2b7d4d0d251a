// The line under the page's title.
import type { NightStore } from '../../../game/expedition/ports.ts';
import { els } from '../../page/elements.ts';
import { persistentStore } from '../../platform/storage.ts';

let isProgressUnsaved = false;

/** The device's storage. The line remembers a refusal until something has been kept again. */
export const watchedStore: NightStore = {
  read: (key) => persistentStore.read(key),
  write(key, value) {
    isProgressUnsaved = !persistentStore.write(key, value);
    return !isProgressUnsaved;
  },
};

export function showStatus(message: string, isError = false): void {
  const line = els.velinAccessStatus;
  if (!line) return;
  line.textContent = message;
  line.classList.toggle('error', isError);
}

/** What the line says when nothing is the matter. It never covers the news of a refused save. */
export function showRestingStatus(message: string): void {
  if (!isProgressUnsaved) showStatus(message);
}
