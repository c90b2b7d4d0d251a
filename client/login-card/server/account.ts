// Every card gets an account. One that has it reads the server's copy; an old one is given it here.
import { type JsonRecord, recordOf } from '../../../game/base/json.ts';
import { getCompetitionGroup } from '../../../game/login-card/competition.ts';
import { firstText, isoTime } from '../../../game/login-card/fields.ts';
import { mergeAuthoritativeLoginCardData } from '../../../game/login-card/merge.ts';
import { normalizeLoginCardServerAccount } from '../../../game/login-card/payload.ts';
import type { LoginCardPayload, LoginCardServerAccount } from '../../../game/login-card/types.ts';
import { deployment } from '../../platform/deployment.ts';
import { randomText } from '../../platform/device-identity/web-identity.ts';
import { persistentStore } from '../../platform/storage.ts';
import { getLoginClientContext, requestLoginCardServer } from './account-requests.ts';
import { exchange } from './sync.ts';
import { failure, type ServerFailure, type ServerSuccess } from './transport.ts';

export type EnsuredAccount = (ServerSuccess & { migrated?: true; collisionReissued?: true }) | ServerFailure;

/** Changes the payload in place; after a failure it is as it was read. */
export function ensureLoginCardServerAccount(payload: LoginCardPayload): Promise<EnsuredAccount> {
  if (isKnownCollidingLegacyLoginCardIdentity(payload)) return reissue(payload);
  return payload.serverAccount ? exchange('read', payload) : migrate(payload);
}

function isKnownCollidingLegacyLoginCardIdentity(payload: LoginCardPayload): boolean {
  const ids = [payload.ownerId, payload.ipDerivedId, payload.serverAccount?.cardId ?? ''];
  return ids.some((id) => deployment.collidingLegacyCardIds.includes(id.trim().toLowerCase()));
}

/** What the answer to `create` grants; null when it lacks the token or an id. */
export function accountFromAnswer(
  data: Readonly<JsonRecord>,
  fallbackCardId = '',
): LoginCardServerAccount | null {
  const { cardId, revision, updatedAt, schema } = recordOf(data.card);
  const lastSyncedAt = firstText(updatedAt, isoTime(Date.now()));
  const granted = { cardId, accessToken: data.cardSecret, revision, lastSyncedAt, serverSchema: schema };
  return normalizeLoginCardServerAccount(granted, fallbackCardId);
}

async function migrate(payload: LoginCardPayload): Promise<EnsuredAccount> {
  const cardId = payload.ownerId;
  if (!cardId) return failure('missing-card-id', '旧登录卡缺少可迁移的卡号。');
  const result = await requestLoginCardServer('create', null, {
    cardId,
    ownerId: cardId,
    requestKey: requestKeyOf(cardId),
    group: getCompetitionGroup(payload),
    ...describeOldCard(payload, 'vesk-login-card-v1'),
  });
  if (!result.ok) return result;
  const account = accountFromAnswer(result.data, cardId);
  if (!account) return failure('missing-card-token', '服务器迁移旧登录卡时未返回凭据。');
  // An account that it has found again may have deleted characters that are still in the old file.
  payload.serverAccount = { ...account, revision: 1 };
  mergeAuthoritativeLoginCardData(payload, result.data, Date.now());
  return { ...result, migrated: true };
}

const requestKeyName = (cardId: string): string => `vesk-login-card-request-v1:${cardId}`;

/** By it the server knows who asks again, where its first answer with the token was lost, or went with the tab. */
export function requestKeyOf(cardId: string): string {
  const name = requestKeyName(cardId);
  const key = persistentStore.read(name) ?? randomText();
  persistentStore.write(name, key);
  return key;
}

/** The card's file holds the token by now. Answers whether the key was still kept. */
export function forgetRequestKey(cardId: string): boolean {
  const name = requestKeyName(cardId);
  const wasKept = persistentStore.read(name) !== null;
  persistentStore.remove(name);
  return wasKept;
}

/** Its id was given to more than one player, so the card starts anew under one that the server picks. */
async function reissue(payload: LoginCardPayload): Promise<EnsuredAccount> {
  const body = describeOldCard(payload, 'colliding-legacy-card-reissue');
  const result = await requestLoginCardServer('create', null, body);
  if (!result.ok) return result;
  const account = accountFromAnswer(result.data);
  if (!account) return failure('missing-card-token', '服务器重新签发登录卡时未返回完整凭据。');
  payload.serverAccount = account;
  payload.ownerId = account.cardId;
  payload.ipDerivedId = account.cardId;
  // Under the old id the competition would refuse the new token.
  for (const record of [payload.competition, payload.pointsProfile])
    if (record?.cardType === 'pointsCompetition') record.cardId = account.cardId;
  return { ...result, migrated: true, collisionReissued: true };
}

function describeOldCard(payload: LoginCardPayload, migrationSource: string): JsonRecord {
  const { nickname, characters, activities = {}, creationIp, createdAt } = payload;
  const { clientVersion } = getLoginClientContext();
  return { nickname, characters, activities, creationIp, createdAt, migrationSource, clientVersion };
}
