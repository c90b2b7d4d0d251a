// Who the loaded card is to the game server, for every other client of that server.
import type { LoginCardPayload } from '../../../game/login-card/types.ts';
import { saveQuietly } from '../session/save.ts';
import { isLoaded, loadedCard } from '../session/session.ts';
import { ensureLoginCardServerAccount } from './account.ts';
import { TOKEN_HEADER } from './transport.ts';

export interface ServerIdentity {
  readonly cardId: string;
  readonly accessToken: string;
  readonly nickname: string;
}

export class ServerIdentityError extends Error {
  readonly status: number;
  readonly reason: string;
  constructor(status: number, reason: string, message: string) {
    super(message);
    this.status = status;
    this.reason = reason;
  }
}

let ensuring: Promise<ServerIdentity> | undefined;

export function getCurrentServerIdentity(): ServerIdentity | null {
  const card = loadedCard();
  if (!card?.serverAccount) return null;
  const { cardId, accessToken } = card.serverAccount;
  return { cardId, accessToken, nickname: card.nickname };
}

/** The two headers by which a request is a card's, or none: one without the other names nobody. */
export function cardHeaders(identity = getCurrentServerIdentity()): Record<string, string> {
  const { cardId, accessToken } = identity ?? {};
  return cardId && accessToken ? { 'X-VESK-Login-Card-ID': cardId, [TOKEN_HEADER]: accessToken } : {};
}

export const getRankedAccessToken = (payload = loadedCard()): string =>
  payload?.serverAccount?.accessToken ?? '';

/** Gives an old card its account first. Fails with a `ServerIdentityError`. */
export async function ensureCurrentServerIdentity(): Promise<ServerIdentity> {
  const identity = getCurrentServerIdentity();
  if (identity) return identity;
  const payload = loadedCard();
  if (!payload) throw new ServerIdentityError(403, 'login-card-required', '请先使用登录卡登录。');
  ensuring ??= openAccount(payload).finally(() => {
    ensuring = undefined;
  });
  return ensuring;
}

async function openAccount(payload: LoginCardPayload): Promise<ServerIdentity> {
  const result = await ensureLoginCardServerAccount(payload);
  if (!result.ok) throw new ServerIdentityError(result.status ?? 503, result.reason, result.message);
  if (isLoaded(payload)) await saveQuietly();
  const identity = isLoaded(payload) && getCurrentServerIdentity();
  if (!identity) throw new ServerIdentityError(409, 'login-card-changed', '登录卡已切换，请重新提交。');
  return identity;
}
