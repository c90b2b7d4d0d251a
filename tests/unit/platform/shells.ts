// Stand-ins for the shells that can carry the page.
import { vi } from 'vitest';
import type { PhoneBridge, PhonePlugins } from '../../../client/platform/native-bridges.ts';

/** The page stands inside the phone app, with these plugins. */
export function enterPhoneApp(plugins: PhonePlugins = {}, bridge: PhoneBridge = {}): void {
  vi.stubGlobal('Capacitor', {
    isNativePlatform: () => true,
    getPlatform: () => 'android',
    Plugins: plugins,
    ...bridge,
  });
}

/** The phone's preferences, and what they hold. */
export function phonePreferences(): PhonePlugins & { kept: Map<string, string> } {
  const kept = new Map<string, string>();
  return {
    kept,
    Preferences: {
      get: async ({ key }) => ({ value: kept.get(key) ?? null }),
      set: async ({ key, value }) => {
        kept.set(key, value);
      },
    },
  };
}
