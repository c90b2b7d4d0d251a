// A card's file becomes the session: it is read, shown to the server, signed if need be, and saved.
import { messageOf } from '../../../game/base/errors.ts';
import { getPointsEligibilityInfo } from '../../../game/login-card/competition.ts';
import { hasNews, isUnsent, mergeAuthoritativeLoginCardData } from '../../../game/login-card/merge.ts';
import { writeName } from '../../../game/login-card/name.ts';
import { normalizeLoginCardServerAccount } from '../../../game/login-card/payload.ts';
import { extractLoginPayloadFromPng, faceOf } from '../../../game/login-card/png.ts';
import type { LoginCardPayload, PointsCompetitionInfo } from '../../../game/login-card/types.ts';
import { sessionStore } from '../../platform/storage.ts';
import { persistCurrentLoginCard } from '../card/persist.ts';
import { ensureLoginCardServerAccount } from '../server/account.ts';
import { isSilence } from '../server/transport.ts';
import { fitFace } from '../session/fit-face.ts';
import { dispatchCharactersImported } from '../session/news.ts';
import { saveQuietly } from '../session/save.ts';
import {
  beginCardSession,
  hasEntered,
  isLoaded,
  loadedCard,
  returnToSession,
  session,
} from '../session/session.ts';
import { isKeptOn, shelfOf, takeOlderBack, takeUnsentBack } from '../session/unsent.ts';
import { setManagerStatus } from '../status-lines.ts';
import { tellAtGate } from './controls.ts';
import { mayProceed } from './gate.ts';
import { markCompetitionLiteDefaultIfNeeded } from './lite-mode.ts';
import { promptCompetitionProfileIfNeeded } from './profile.ts';

interface Reading {
  /** From the card manager: the gate stays away. */
  manager?: boolean;
  /** Where the phone's library keeps the file. */
  contentUri?: string;
}

/**
 * The server gives an old card its token only once, and the file lacks it until it is exported. So the tab keeps
 * it for the next reading of that file, which knows the account only as it began.
 */
const grantKeyOf = ({ ownerId }: LoginCardPayload): string => `vesk-login-card-grant-v1:${ownerId}`;

const READING = '正在读取登录卡，请稍候……';
const EXPORT_REMINDER = '旧登录卡已建立服务器档案；请在进入后重新导出一次登录卡。';

/** Never fails: it tells the player, and the session stays as it was. */
export async function handleLoginFile(file: File | undefined, reading: Reading = {}): Promise<void> {
  if (!file) return;
  if (reading.manager && loadedCard()?.competition) {
    setManagerStatus('比赛模式下不能在对战设置中读取其他登录卡。', true);
    return;
  }
  if (!mayProceed()) return;
  tellAtGate(READING, 'login-card-status-loading');
  if (reading.manager) setManagerStatus(READING);
  try {
    const { nickname, reminder } = await loadCard(file, reading);
    if (reading.manager) setManagerStatus(`已读取登录卡：${nickname}。${reminder}`);
    else if (reminder) tellAtGate(reminder);
  } catch (error) {
    const message = messageOf(error, '登录卡读取失败。');
    tellAtGate(message, 'error-text');
    if (reading.manager) setManagerStatus(message, true);
    else if (hasEntered()) window.alert(message); // behind the file picker the gate may have gone
  }
}

/** Empties the picker, so that the same file can be chosen again. */
export function takePickedFile(picker: HTMLInputElement): File | undefined {
  const file = picker.files?.[0];
  picker.value = '';
  return file;
}

async function loadCard(file: File, { manager = false, contentUri = '' }: Reading) {
  const requireSameEntry = manager ? () => {} : watchEntry();
  const bytes = new Uint8Array(await file.arrayBuffer());
  const payload = extractLoginPayloadFromPng(bytes, Date.now());
  if (!payload) throw new Error('这张 PNG 内没有本站登录卡数据。');
  const writtenToken = payload.serverAccount?.accessToken;
  // Without a token it may be anybody's work, and must replace nothing that the account has.
  if (!writtenToken) for (const entry of payload.characters) entry.characterRevision = 0;
  const fileShelf = shelfOf(payload);
  const writtenStanding = getPointsEligibilityInfo(payload);
  const edited = writtenToken
    ? []
    : payload.characters.filter((entry) => !isUnsent(entry) && isKeptOn(fileShelf, entry));
  const { refusal, data, ...reception } = await showToServer(payload);
  if (reception.isTaken) takeOlderBack(payload);
  takeUnsentBack(payload, fileShelf);
  // The account has begun with the file's version, and so did an edit that was made without it.
  if (edited.length > 0) mergeAuthoritativeLoginCardData(payload, data, Date.now(), { characters: edited });
  takeNameOver(payload, fileShelf);
  requireSameEntry();
  await promptCompetitionProfileIfNeeded(payload, reception);
  const otherSeason = describeOtherSeason(writtenStanding, getPointsEligibilityInfo(payload));
  markCompetitionLiteDefaultIfNeeded(payload);

  // A face that cannot be drawn is no reason to refuse its card.
  const face = await fitFace(faceOf(bytes)).catch(() => bytes);
  requireSameEntry();
  const before = session;
  beginCardSession(payload, face, { fileName: file.name, contentUri, gateDismissed: manager });
  try {
    await saveQuietly();
  } catch (error) {
    if (isLoaded(payload)) returnToSession(before);
    throw error;
  }
  dispatchCharactersImported();
  // What still waits for the server follows now; the player need not.
  if (hasNews(payload)) persistCurrentLoginCard({ message: false }).catch(() => undefined);
  // The phone's library has overwritten its file by now. Any other would lose the token with the tab.
  const lacksToken = payload.serverAccount?.accessToken !== writtenToken && !session.contentUri;
  return { nickname: payload.nickname, reminder: (lacksToken ? EXPORT_REMINDER : refusal) + otherSeason };
}

/**
 * The loaded card may have been read once more, from an older file, before its account has heard of a new name. One that
 * has just been given its account had only its files until now, and of those the last counts.
 */
function takeNameOver(payload: LoginCardPayload, fileShelf: string): void {
  const former = loadedCard();
  if (former?.nameNews !== 'given') return;
  const isOlderFile = shelfOf(former) === fileShelf && payload.updatedAt <= former.updatedAt;
  if (isOlderFile || shelfOf(former) === shelfOf(payload)) writeName(payload, former);
}

/** In which season a card plays is the server's word. A file may still tell of an earlier one. */
function describeOtherSeason(
  written: PointsCompetitionInfo | null,
  now: PointsCompetitionInfo | null,
): string {
  if (!written || !now || written.competitionId === now.competitionId) return '';
  const before = `卡上记着“${written.competitionName}”的 ${written.points} 分，不带入本季。`;
  return `${before}这张卡现在参加“${now.competitionName}”，积分 ${now.points}。`;
}

/**
 * Whoever has tired of waiting and gone in another way keeps the life that he has begun there. A guest whom a reload lets
 * in again has not: he may have chosen his card while the page was loading.
 */
function watchEntry(): () => void {
  const earlier = hasEntered() ? session : null;
  return () => {
    if (hasEntered() && session !== earlier)
      throw new Error(
        '你已经用别的方式进入，刚才选择的登录卡没有载入。要用它，请点“登录卡”回登录页重新选择一次。',
      );
  };
}

/** `refusal` is what the player must know of a card that the server has not taken. */
async function showToServer(payload: LoginCardPayload) {
  const granted = normalizeLoginCardServerAccount(
    sessionStore.readJson(grantKeyOf(payload)),
    payload.ownerId,
  );
  if (granted) payload.serverAccount ??= granted;
  const result = await ensureLoginCardServerAccount(payload);
  if (!result.ok) {
    const refusal = result.message ? `${result.message} 当前仍可读取卡内数据，但不能参加积分赛。` : '';
    if (refusal) tellAtGate(refusal);
    return { isTaken: false, isSilent: isSilence(result), refusal, data: {} };
  }
  if (result.migrated) {
    sessionStore.writeJson(grantKeyOf(payload), { ...payload.serverAccount, revision: 1 });
    tellAtGate(EXPORT_REMINDER);
  }
  return { isTaken: true, isSilent: false, refusal: '', data: result.data };
}
