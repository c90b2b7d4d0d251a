// Which card is asking. A card's id is no secret, so only its token counts.
import { timingSafeEqual } from 'node:crypto';
import { type Call, headerOf, Refusal } from '../http.ts';
import { type Account, digestOf, findAccount } from './store.ts';

type Asked = Pick<Call, 'request'>;

/** Undefined for a missing or a wrong pair. The id is the header's, unless a path or a body names the card. */
export function askingCard(
  call: Asked,
  cardId = headerOf(call, 'x-vesk-login-card-id'),
): Account | undefined {
  const account = findAccount(cardId);
  if (!account) return undefined;
  const [given, kept] = [Buffer.from(digestOf(tokenOf(call))), Buffer.from(account.tokenHash)];
  return given.length === kept.length && timingSafeEqual(given, kept) ? account : undefined;
}

export function requireCard(call: Asked, cardId?: string): Account {
  const account = askingCard(call, cardId);
  if (!account) throw new Refusal(401, 'login-card-required', '登录卡凭据无效，请重新读取登录卡。');
  return account;
}

/** For the card's own routes, whose client tells a card that is not known from one that is refused. */
export function requireKnownCard(call: Asked, cardId: string | undefined = ''): Account {
  if (!hasAccount(cardId)) throw new Refusal(404, 'card-not-found', '服务器上没有这张登录卡的档案。');
  return requireCard(call, cardId);
}

export const hasAccount = (cardId: string): boolean => findAccount(cardId) !== undefined;

export const tokenOf = (call: Asked): string => headerOf(call, 'x-vesk-login-card-token');
