// Whose word counts for a card's name. The account's does, unless a name that was given here has yet to reach it.
import { UNNAMED_OWNER } from './payload.ts';
import { COMPETITION_NONE_NICKNAME } from './points-terms.ts';
import type { LoginCardPayload, NameNews } from './types.ts';

export type CardName = Pick<LoginCardPayload, 'nickname' | 'nameNews'>;

interface ToldName {
  nickname: string;
  /** The name that the request has taken along. */
  sent?: string | undefined;
  /** The server's data has been brought back from an older copy. */
  isOlder?: boolean;
}

/** What stands on a card in place of a name is not one, also when a player confirms it. */
export const isSignature = (nickname: string): boolean =>
  !['', COMPETITION_NONE_NICKNAME, UNNAMED_OWNER].includes(nickname);

/** The card's name after an answer of its account. */
export function settleName(own: CardName, { nickname, sent, isOlder = false }: ToldName): CardName {
  if (!isSignature(nickname)) return own;
  if (!isSignature(own.nickname)) return { nickname };
  if (isOlder) return { nickname: own.nickname, nameNews: 'given' };
  // An answer to any other request may be older than the name, also when both are the same.
  const hasArrived = own.nickname === sent;
  return own.nameNews === 'given' && !hasArrived ? own : { nickname };
}

/** What is no name, or no other than the card has, changes nothing. */
export function nameCard(payload: LoginCardPayload, written: string, nameNews: NameNews): void {
  const nickname = written.trim();
  if (isSignature(nickname) && nickname !== payload.nickname) writeName(payload, { nickname, nameNews });
}

export function writeName(payload: LoginCardPayload, { nickname, nameNews }: CardName): void {
  payload.nickname = nickname;
  payload.ownerNickname = nickname;
  payload.nameNews = nameNews;
}
