// The player's own key. It lies in one of the two stores, beside the address that it is for; its field shows a mask in
// its place. What lies on the device is every tab's.
import { els } from '../../page/elements.ts';
import { persistentStore, sessionStore } from '../../platform/storage.ts';
import {
  AI_BASE_URL_STORAGE_KEY,
  AI_BYOK_LOCAL_KEY,
  AI_BYOK_SESSION_BASE_URL_KEY,
  AI_BYOK_SESSION_KEY,
} from '../../platform/storage-keys.ts';

export const AI_KEY_MASK = '••••••••••••';

export const readAiByokKey = (): string =>
  sessionStore.read(AI_BYOK_SESSION_KEY) || persistentStore.read(AI_BYOK_LOCAL_KEY) || '';

/** This tab's own key. Beside one of its session, another tab may keep its there. */
export const isAiByokKeyOnDevice = (): boolean =>
  !sessionStore.read(AI_BYOK_SESSION_KEY) && Boolean(persistentStore.read(AI_BYOK_LOCAL_KEY));

export const isDeviceKeyAnothers = (): boolean =>
  Boolean(sessionStore.read(AI_BYOK_SESSION_KEY) && persistentStore.read(AI_BYOK_LOCAL_KEY));

/** The address beside the key that counts. */
export const readAiBaseUrl = (): string =>
  sessionStore.read(AI_BYOK_SESSION_BASE_URL_KEY) ?? persistentStore.read(AI_BASE_URL_STORAGE_KEY) ?? '';

export function keepAiBaseUrlInSession(baseUrl: string): void {
  if (sessionStore.read(AI_BYOK_SESSION_KEY)) sessionStore.write(AI_BYOK_SESSION_BASE_URL_KEY, baseUrl);
}

/** A key that is only typed counts before the stored one. */
export const getCurrentAiByokKey = (): string => readKey(els.aiByokKeyInput?.value ?? '') || readAiByokKey();

/** Whether a key is stored afterwards. One that the device will not keep stays for the session at least. */
export function saveAiByokKey(rawValue: string, persistLocal: boolean): boolean {
  const key = readKey(rawValue);
  if (key) {
    forgetAiByokKey();
    const isOnDevice = persistLocal && persistentStore.write(AI_BYOK_LOCAL_KEY, key);
    if (!isOnDevice) sessionStore.write(AI_BYOK_SESSION_KEY, key);
  }
  return readAiByokKey() !== '';
}

export function forgetAiByokKey(): void {
  sessionStore.remove(AI_BYOK_SESSION_KEY);
  sessionStore.remove(AI_BYOK_SESSION_BASE_URL_KEY);
  persistentStore.remove(AI_BYOK_LOCAL_KEY);
}

/**
 * A new key is easily pasted behind the mask of the old one, or with an invisible space from a chat. No request could
 * carry either.
 */
const readKey = (typed: string): string => typed.replace(/[^ -~]/g, '').trim();
