// What a card tells its account: a login, its whole state, or one character. Every answer is merged into the
// payload that it was asked for, whichever card is loaded by then.
import { type JsonRecord, recordOf } from '../../../game/base/json.ts';
import { toNumber } from '../../../game/base/numbers.ts';
import { findCharacterEntry } from '../../../game/login-card/characters.ts';
import { getCompetitionGroup } from '../../../game/login-card/competition.ts';
import { wholeNumber } from '../../../game/login-card/fields.ts';
import {
  type Carried,
  hasNews,
  isAboutAnother,
  isPending,
  mergeAuthoritativeLoginCardData,
} from '../../../game/login-card/merge.ts';
import { isSignature } from '../../../game/login-card/name.ts';
import { raiseWinnings } from '../../../game/login-card/payload.ts';
import type { LoginCardCharacterEntry, LoginCardPayload } from '../../../game/login-card/types.ts';
import { announce } from '../../platform/page-events.ts';
import { pause } from '../../platform/pause.ts';
import { dispatchAuthChanged, tellOfNews } from '../session/news.ts';
import { inServerQueue } from '../session/queues.ts';
import { saveQuietly } from '../session/save.ts';
import { hasEntered, isLoaded, loadedCard, persistSession } from '../session/session.ts';
import { setAside, takeOlderBack } from '../session/unsent.ts';
import {
  type AccountAction,
  getLoginClientContext,
  type LoginClientContext,
  requestLoginCardServer,
} from './account-requests.ts';
import { forgetDeletions, unsentDeletions } from './deletions.ts';
import { isAway, type ServerResult, skipped } from './transport.ts';

const NO_ACCOUNT = skipped('legacy-card-without-server-account');

let recordedLogin: { key: string; result: Promise<ServerResult> } | undefined;

export function enqueueLoginCardServerSync(payload = loadedCard()): Promise<ServerResult> {
  return inServerQueue(async () => (payload ? syncLoginCardServerSnapshot(payload) : NO_ACCOUNT));
}

/**
 * He is sent as he stands on the card when his turn has come. The entry's own revision and hash say which version it
 * replaces.
 */
export function enqueueLoginCardServerCharacter(
  entry: LoginCardCharacterEntry,
  payload = loadedCard(),
): Promise<ServerResult> {
  return inServerQueue(async () =>
    payload?.serverAccount
      ? writeCharacter(findCharacterEntry(payload, entry.characterId) ?? entry, payload)
      : NO_ACCOUNT,
  );
}

/** Once for a card in the page's life, unless it fails. */
export async function recordCurrentLoginEntry(payload = loadedCard()): Promise<ServerResult> {
  if (!payload?.serverAccount) return NO_ACCOUNT;
  const context = getLoginClientContext();
  const key = `${payload.serverAccount.cardId}:${context.clientPlatform}`;
  if (recordedLogin?.key !== key) recordedLogin = { key, result: recordLogin(payload, context, key) };
  return recordedLogin.result;
}

/** Asks the account and merges its answer, without undoing what happened to the card in the meantime. */
export async function exchange(
  action: AccountAction,
  payload: LoginCardPayload,
  body?: Readonly<JsonRecord>,
  carried?: Carried,
): Promise<ServerResult> {
  const revisionOf = (): number => payload.serverAccount?.revision ?? 0;
  const before = { revision: revisionOf(), activities: payload.activities };
  const result = await requestLoginCardServer(action, payload, body);
  if (!result.ok) {
    if (isAway(result)) void sendOnceBack(payload);
    // Another device has filled the card: the player must see all of them to choose which one goes.
    if (result.reason === 'character-limit-reached') await exchange('read', payload);
    return result;
  }
  const answered = wholeNumber(recordOf(result.data.card).revision);
  const isOvertaken = revisionOf() > before.revision && revisionOf() > answered;
  if (isOvertaken) return result;
  const deleted = unsentDeletions(payload);
  const { activities } = payload;
  const characters = [...payload.characters];
  const waiting = characters.filter(isPending);
  if (isLoaded(payload)) takeOlderBack(payload);
  mergeAuthoritativeLoginCardData(payload, result.data, Date.now(), carried);
  // The server's data has been brought back from an older copy.
  const isBehind = revisionOf() < before.revision;
  if (activities && (isBehind || activities !== before.activities))
    payload.activities = { velin: raiseWinnings(activities.velin, payload.activities?.velin) };
  payload.characters = payload.characters.filter(({ characterId }) => !deleted.includes(characterId));
  tellOfNews(payload, characters);
  const lost = payload.characters.filter((entry) => isPending(entry) && !waiting.includes(entry));
  if (isBehind || lost.length > 0) void sendAgain(payload, lost);
  return result;
}

async function sendAgain(payload: LoginCardPayload, lost: readonly LoginCardCharacterEntry[]): Promise<void> {
  await enqueueLoginCardServerSync(payload);
  if (!isLoaded(payload)) return;
  if (hasEntered()) for (const entry of lost) setAside(payload, entry);
  persistSession();
}

const LOOK_AGAIN_MS = 15_000;
const waitingCards = new WeakSet<LoginCardPayload>();

/** What waits for a server that is away follows by itself. */
async function sendOnceBack(payload: LoginCardPayload): Promise<void> {
  if (waitingCards.has(payload)) return;
  waitingCards.add(payload);
  const isWaiting = (): boolean => isLoaded(payload) && hasNews(payload);
  do await pause(LOOK_AGAIN_MS);
  while (
    isWaiting() &&
    (isAway(await exchange('read', payload)) || isAway(await enqueueLoginCardServerSync(payload)))
  );
  waitingCards.delete(payload);
  if (isLoaded(payload)) await saveQuietly();
}

/** A card that is behind takes in what its account has, and is sent once more. */
async function syncLoginCardServerSnapshot(
  payload: LoginCardPayload,
  login?: LoginClientContext,
): Promise<ServerResult> {
  if (!payload.serverAccount) return NO_ACCOUNT;
  const push = async () => {
    const snapshot = describeSnapshot(payload, login);
    const answer = await exchange('sync', payload, snapshot, snapshot);
    if (answer.ok) forgetDeletions(payload, snapshot.deletedCharacterIds);
    return answer;
  };
  const pushAfterRead = async () => {
    const current = await exchange('read', payload);
    return current.ok ? push() : current;
  };
  // Only the account knows whether a signature has a place to fill.
  if (payload.nameNews === 'signed') return pushAfterRead();
  const result = await push();
  const isConflict = !result.ok && result.reason === 'revision-conflict';
  return isConflict && !isAboutAnother(payload, recordOf(result.data?.card)) ? pushAfterRead() : result;
}

function describeSnapshot(payload: LoginCardPayload, login?: LoginClientContext) {
  const { serverAccount, nickname, characters, activities = {} } = payload;
  const { locale, clientVersion, deviceId } = login ?? getLoginClientContext();
  const group = getCompetitionGroup(payload);
  return {
    expectedRevision: serverAccount?.revision,
    ...(isSignature(nickname) && { nickname }),
    ...(group && { group }),
    characters: [...characters],
    deletedCharacterIds: unsentDeletions(payload),
    activities,
    locale,
    clientVersion,
    deviceId,
    ...(login && { lastLoginAt: login.loginAt, lastSeenAt: login.loginAt }),
  };
}

async function writeCharacter(
  entry: LoginCardCharacterEntry,
  payload: LoginCardPayload,
): Promise<ServerResult> {
  const { characterId, characterRevision = 0, snapshotHash = '' } = entry;
  const { clientVersion, deviceId } = getLoginClientContext();
  const body = {
    characterId,
    entry,
    expectedCharacterRevision: characterRevision,
    expectedSnapshotHash: snapshotHash,
    clientVersion,
    deviceId,
  };
  const result = await exchange('upsertCharacter', payload, body, { characters: [entry] });
  const own = findCharacterEntry(payload, characterId);
  if (!result.ok) {
    if (own) own.syncStatus = result.status === 409 ? 'conflict' : 'pending';
    return result;
  }
  // The server is there again: those that have waited for it follow.
  const others = payload.characters.filter((other) => other !== own);
  if (hasNews({ ...payload, characters: others })) await syncLoginCardServerSnapshot(payload);
  return result;
}

async function recordLogin(
  payload: LoginCardPayload,
  context: LoginClientContext,
  key: string,
): Promise<ServerResult> {
  const result = await exchange('recordLogin', payload, context);
  if (!result.ok) {
    // An older server has no such route, and takes the login with a snapshot.
    if (result.status === 404) return syncLoginCardServerSnapshot(payload, context);
    if (recordedLogin?.key === key) recordedLogin = undefined;
    return result;
  }
  if (hasNews(payload)) await enqueueLoginCardServerSync(payload);
  if (isLoaded(payload)) {
    persistSession();
    dispatchAuthChanged();
    const { totalLogins } = recordOf(recordOf(result.data.card).access);
    announce('vesk-login-recorded', { totalLogins: Math.trunc(toNumber(totalLogins)) });
  }
  return result;
}

declare module '../../platform/page-events.ts' {
  interface PageEvents {
    /** The server has counted a login of the loaded card. */
    'vesk-login-recorded': { totalLogins: number };
  }
}
