// Who is here: somebody who has not chosen yet, a guest, or the holder of a card. The browser's tab remembers
// it, so a reload does not ask again.
import { getLoginCardCharacterLimit } from '../../../game/login-card/limits.ts';
import type { LoginCardCharacterEntry, LoginCardPayload } from '../../../game/login-card/types.ts';
import { readStoredSession, writeStoredSession } from './stored-session.ts';
import { isSetAside, renewUnsent, setAside } from './unsent.ts';

export interface LoginCardSession {
  mode: 'login' | 'login-card' | 'guest';
  /** There exactly in the mode "login-card". */
  payload: LoginCardPayload | null;
  /** The card's picture. A payload inside may be an older one: only whoever writes a file embeds it anew. */
  pngBytes: Uint8Array | null;
  /** Under this name the card was opened or last saved. */
  fileName: string;
  /** Where the phone's library keeps the file, and under which name. */
  contentUri: string;
  managedFilename: string;
  /** The player has passed the gate. */
  gateDismissed: boolean;
}

const newcomer = (): LoginCardSession => ({
  mode: 'login',
  payload: null,
  pngBytes: null,
  fileName: '',
  contentUri: '',
  managedFilename: '',
  gateDismissed: false,
});

export let session = newcomer();
let isAdminSessionConfirmed = false;
/** The tab's copy still lacks a character. */
let isStoredLater = false;

export const loadedCard = (): LoginCardPayload | null => session.payload;
/** Whoever has waited for something asks this before he goes on: another card may have been loaded meanwhile. */
export const isLoaded = (payload: LoginCardPayload): boolean => session.payload === payload;
export const hasLogin = (): boolean => session.payload !== null;
export const getNickname = (): string => session.payload?.nickname ?? '';
export const hasEntered = (): boolean => session.mode === 'guest' || session.gateDismissed;

/** Whether the server has confirmed an administrator's session to this page. It is never stored. */
export const hasAdminSession = (): boolean => isAdminSessionConfirmed;
export const isAdmin = (): boolean => isAdminSessionConfirmed && session.payload?.admin === true;
export const characterLimit = (): number => getLoginCardCharacterLimit(session.payload, hasAdminSession());

export function noteAdminSession(isConfirmed: boolean): void {
  isAdminSessionConfirmed = isConfirmed;
}

/** The caller saves the card next, which also stores the session. */
export function beginCardSession(
  payload: LoginCardPayload,
  pngBytes: Uint8Array | null,
  { fileName = '', contentUri = '', gateDismissed = false } = {},
): void {
  const managedFilename = fileName;
  session = { mode: 'login-card', payload, pngBytes, fileName, contentUri, managedFilename, gateDismissed };
}

export function beginGuestSession(): void {
  session = { ...newcomer(), mode: 'guest', gateDismissed: true };
  persistSession();
}

/** The card that was to replace this session could not be saved. */
export function returnToSession(earlier: LoginCardSession): void {
  session = earlier;
}

export function passGate(): void {
  session.gateDismissed = true;
  persistSession();
}

/** A guest has to choose again; a card stays loaded. */
export function returnToGate(): void {
  if (session.mode === 'guest') session = newcomer();
  session.gateDismissed = false;
  persistSession();
}

export function restoreSession(): void {
  session = readStoredSession() ?? newcomer();
  if (session.payload) renewUnsent(session.payload);
}

/**
 * A full card is much to write, and its next save follows the server's answer. Until then the character alone is enough,
 * where the browser has room for it.
 */
export function keepCharacter(entry: LoginCardCharacterEntry): void {
  const { payload } = session;
  if (payload) setAside(payload, entry);
  isStoredLater = payload !== null && isSetAside(payload, entry);
  if (!isStoredLater) persistSession();
}

/** The page goes, perhaps before the server has answered. */
export function persistWhatWaits(): void {
  if (isStoredLater) persistSession();
}

export function persistSession(): void {
  isStoredLater = false;
  writeStoredSession(session);
  if (session.payload) renewUnsent(session.payload);
}
