// A card's file becomes the session: it is read, shown to the server, signed if need be, and saved.
import { messageOf } from '../../../game/base/errors.ts';
import { extractLoginPayloadFromPng } from '../../../game/login-card/png.ts';
import type { LoginCardPayload, LoginCardServerAccount } from '../../../game/login-card/types.ts';
import { ensureLoginCardServerAccount } from '../server/account.ts';
import { dispatchCharactersImported } from '../session/news.ts';
import { saveQuietly } from '../session/save.ts';
import { beginCardSession, isLoaded, loadedCard, returnToSession, session } from '../session/session.ts';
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
 * The server gives an old card its token only once. When that reading is broken off, the file still lacks the
 * token, so the next reading takes it from here.
 */
const grantedAccounts = new Map<string, LoginCardServerAccount>();

/** Never fails: it tells the player, and the session stays as it was. */
export async function handleLoginFile(file: File | undefined, reading: Reading = {}): Promise<void> {
  if (!file) return;
  if (reading.manager && loadedCard()?.competition) {
    setManagerStatus('比赛模式下不能在对战设置中读取其他登录卡。', true);
    return;
  }
  if (!mayProceed()) return;
  tellAtGate('正在读取登录卡，请稍候……', 'login-card-status-loading');
  try {
    const { nickname } = await loadCard(file, reading);
    if (reading.manager) setManagerStatus(`已读取登录卡：${nickname}。`);
  } catch (error) {
    const message = messageOf(error, '登录卡读取失败。');
    tellAtGate(message, 'error-text');
    if (reading.manager) setManagerStatus(message, true);
  }
}

/** Empties the picker, so that the same file can be chosen again. */
export function takePickedFile(picker: HTMLInputElement): File | undefined {
  const file = picker.files?.[0];
  picker.value = '';
  return file;
}

async function loadCard(
  file: File,
  { manager = false, contentUri = '' }: Reading,
): Promise<LoginCardPayload> {
  const bytes = new Uint8Array(await file.arrayBuffer());
  const payload = extractLoginPayloadFromPng(bytes, Date.now());
  if (!payload) throw new Error('这张 PNG 内没有本站登录卡数据。');
  await showToServer(payload);
  await promptCompetitionProfileIfNeeded(payload);
  markCompetitionLiteDefaultIfNeeded(payload);

  const before = session;
  beginCardSession(payload, bytes, { fileName: file.name, contentUri, gateDismissed: manager });
  try {
    await saveQuietly();
  } catch (error) {
    if (isLoaded(payload)) returnToSession(before);
    throw error;
  }
  dispatchCharactersImported();
  return payload;
}

async function showToServer(payload: LoginCardPayload): Promise<void> {
  const granted = grantedAccounts.get(payload.ownerId);
  if (granted) payload.serverAccount ??= granted;
  const result = await ensureLoginCardServerAccount(payload);
  if (!result.ok) {
    if (result.message) tellAtGate(`${result.message} 当前仍可读取卡内数据，但不能参加积分赛。`);
  } else if (result.migrated && payload.serverAccount) {
    grantedAccounts.set(payload.ownerId, payload.serverAccount);
    tellAtGate('旧登录卡已建立服务器档案；请在进入后重新导出一次登录卡。');
  }
}
