// A phone whose card library lives in memory.
import { vi } from 'vitest';
import type { CardStoragePlugin } from '../../../client/platform/native-bridges.ts';

/**
 * Installs the phone as the global `Capacitor` and returns its live file map. With `pickedBase64`
 * the picker yields that card; without it, or with an empty string, it reports a cancelled choice.
 */
export function standInPhone(pickedBase64?: string) {
  const files = new Map<string, { filename: string; bytesBase64: string }>();
  const LoginCardStorage: CardStoragePlugin = {
    async saveCard({ filename, contentUri: earlier, bytesBase64 }) {
      // A known address is overwritten in place. Otherwise the new address counts up from the
      // map's size, which cannot collide because nothing is removed here.
      const overwritten = files.has(earlier);
      const contentUri = overwritten ? earlier : `content://cards/${files.size + 1}`;
      files.set(contentUri, { filename, bytesBase64 });
      return { filename, contentUri, overwritten };
    },
    // An unknown address gives back just the address, without name or bytes.
    readCard: async ({ contentUri }) => ({ ...files.get(contentUri), contentUri }),
    listCards: async () => ({
      cards: [...files].map(([contentUri, { filename, bytesBase64 }]) => ({
        filename,
        contentUri,
        bytes: atob(bytesBase64).length,
        modifiedAt: Date.now(),
      })),
    }),
    pickCard: async () => (pickedBase64 ? { bytesBase64: pickedBase64 } : { cancelled: true }),
  };
  vi.stubGlobal('Capacitor', { isNativePlatform: () => true, Plugins: { LoginCardStorage } });
  return files;
}
