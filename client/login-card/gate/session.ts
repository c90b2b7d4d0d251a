// Who stands at the gate: somebody who has not chosen yet, or a guest. The browser's tab remembers it, so a
// reload does not ask again.
import { isRecord } from '../../../game/base/json.ts';
import { sessionStore } from '../../platform/storage.ts';

const LOGIN_CARD_SESSION_KEY = 'vesk-login-card-session-v1';

export interface LoginCardSession {
  mode: 'login' | 'guest';
  /** The player has passed the gate. */
  gateDismissed: boolean;
}

const newcomer: LoginCardSession = { mode: 'login', gateDismissed: false };

export let session: LoginCardSession = newcomer;

export function beginGuestSession(): void {
  session = { mode: 'guest', gateDismissed: true };
  persistSession();
}

export function endGuestSession(): void {
  session = newcomer;
  persistSession();
}

export function restoreSession(): void {
  const stored = sessionStore.readJson(LOGIN_CARD_SESSION_KEY);
  if (isRecord(stored) && stored.mode === 'guest')
    session = { mode: 'guest', gateDismissed: stored.gateDismissed === true };
}

export const hasEntered = (): boolean => session.mode === 'guest' || session.gateDismissed;

/** The stored form has room for a card: its data, its picture and where its file lies. */
function persistSession(): void {
  sessionStore.writeJson(LOGIN_CARD_SESSION_KEY, {
    mode: session.mode,
    payload: null,
    fileName: '',
    contentUri: '',
    managedFilename: '',
    gateDismissed: session.gateDismissed,
    pngDataUrl: '',
  });
}
