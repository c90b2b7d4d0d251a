// How the session makes itself known: gate and manager redraw, the rest of the page hears events.
import { getPayloadCharacterCards } from '../../../game/login-card/characters.ts';
import { getCompetitionInfo } from '../../../game/login-card/competition.ts';
import { isCompetitionRosterComplete } from '../../../game/login-card/limits.ts';
import type { LoginCardCharacterEntry, LoginCardPayload } from '../../../game/login-card/types.ts';
import { isSameVersion } from '../../../game/login-card/versions.ts';
import { announce } from '../../platform/page-events.ts';
import { getNickname, hasAdminSession, hasLogin, isAdmin, isLoaded, session } from './session.ts';

const views = new Set<() => void>();
/** The card of the last news. */
let toldOf: LoginCardPayload | null = null;
let hasCardGone = false;

/** For those who are loaded too late to have heard that a card has made way for somebody else. */
export const hasFormerCard = (): boolean => hasCardGone;

export function onSessionChange(redraw: () => void): void {
  views.add(redraw);
}

export function redrawSession(): void {
  for (const redraw of views) redraw();
}

/** The views come first: those who hear the event may ask the body's classes. */
export function dispatchAuthChanged(): void {
  redrawSession();
  const { payload, mode } = session;
  const former = toldOf;
  toldOf = payload;
  if (former?.ownerId !== payload?.ownerId) {
    hasCardGone ||= former !== null;
    announce('vesk-login-card-changed', { hadCard: former !== null });
  }
  announce('vesk-login-card-auth-changed', {
    loggedIn: hasLogin(),
    mode,
    nickname: getNickname(),
    ownerId: ownerId(),
    characterCount: payload?.characters.length ?? 0,
    admin: isAdmin(),
    isAdmin: isAdmin(),
    competition: getCompetitionInfo(payload),
    competitionComplete: isCompetitionRosterComplete(payload, hasAdminSession()),
  });
}

export function dispatchCharactersImported(): void {
  const characters = getPayloadCharacterCards(session.payload);
  announce('vesk-login-card-characters-imported', { source: 'login-card', ownerId: ownerId(), characters });
}

/** After an answer that may have brought another device's characters, or its versions of those that were there before. */
export function tellOfNews(payload: LoginCardPayload, before: readonly LoginCardCharacterEntry[]): void {
  const isNews = (entry: LoginCardCharacterEntry): boolean =>
    !before.some((known) => known.characterId === entry.characterId && isSameVersion(known, entry));
  if (isLoaded(payload) && payload.characters.some(isNews)) dispatchCharactersImported();
}

export function dispatchCharactersRemoved(characterIds: readonly string[]): void {
  announce('vesk-login-card-characters-removed', { source: 'login-card', ownerId: ownerId(), characterIds });
}

const ownerId = (): string => session.payload?.ownerId ?? '';

declare module '../../platform/page-events.ts' {
  interface PageEvents {
    /** Somebody else is here. What a guest had begun goes on; what was begun with another card does not. */
    'vesk-login-card-changed': { hadCard: boolean };
  }
}
