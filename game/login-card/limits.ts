// How many characters a card holds. A limit refuses new characters; only the reading of a payload cuts.
import { readNumber } from '../base/numbers.ts';
import type { LoginCardPayload } from './types.ts';

export const LOGIN_CARD_MAX_CHARACTERS = 15;
export const COMPETITION_CARD_MAX_CHARACTERS = 5;
export const ADMIN_MAX_CHARACTERS = 99;

type Limited = Pick<LoginCardPayload, 'competition' | 'admin' | 'adminCharacterLimit'>;

export function getLoginCardCharacterLimit(payload: Limited | null, hasAdminSession: boolean): number {
  if (hasAdminSession && payload?.admin && payload.adminCharacterLimit) return payload.adminCharacterLimit;
  return payload?.competition ? COMPETITION_CARD_MAX_CHARACTERS : LOGIN_CARD_MAX_CHARACTERS;
}

export function isCompetitionRosterComplete(
  payload: LoginCardPayload | null,
  hasAdminSession: boolean,
): boolean {
  if (!payload?.competition) return false;
  return payload.characters.length >= getLoginCardCharacterLimit(payload, hasAdminSession);
}

/** There are too many only when another device has filled the card while a character waited here for the server. */
export const countSurplusCharacters = (payload: LoginCardPayload): number =>
  Math.max(0, payload.characters.length - getLoginCardCharacterLimit(payload, true));

/** A legacy competition card says of itself whether its roster is full: call this when the roster has changed. */
export function settleLegacyRoster(payload: LoginCardPayload, hasAdminSession: boolean): void {
  if (payload.competition?.cardType !== 'competition') return;
  payload.competition.maxCharacters = getLoginCardCharacterLimit(payload, hasAdminSession);
  payload.competition.status = isCompetitionRosterComplete(payload, hasAdminSession) ? 'completed' : 'draft';
}

/** From 1 to 99; nothing for a value that is no limit. */
export function normalizeAdminCharacterLimit(value: unknown): number | undefined {
  const limit = Math.floor(readNumber(value));
  return Number.isFinite(limit) && limit > 0 ? Math.min(limit, ADMIN_MAX_CHARACTERS) : undefined;
}
