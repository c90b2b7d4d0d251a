// An administrator's card. Its flag counts only while the server has confirmed his session to this page.
import { messageOf } from '../../../game/base/errors.ts';
import { isoTime } from '../../../game/login-card/fields.ts';
import { normalizeAdminCharacterLimit, settleLegacyRoster } from '../../../game/login-card/limits.ts';
import { dispatchAuthChanged } from '../session/news.ts';
import { saveQuietly } from '../session/save.ts';
import { characterLimit, isAdmin, isLoaded, loadedCard, persistSession } from '../session/session.ts';
import { setManagerStatus } from '../status-lines.ts';
import { hasAuthenticatedAdminSession } from './admin-session.ts';
import { persistCurrentLoginCard } from './persist.ts';

/**
 * The reason is a fixed code for callers to branch on; the message is the text for the player.
 */
type Refusal = { ok: false; reason: string; message: string };
type LimitResult = { ok: true; limit: number; message: string } | Refusal;

/**
 * The card is checked before and after the question to the server, and is written to only when
 * both checks pass. Refusals are returned, but a failed save rejects the promise before the
 * success message is set.
 */
export async function unlockAdminMode(): Promise<{ ok: true; admin: true; message: string } | Refusal> {
  const payload = loadedCard();
  const noCard = refuse('login-required', '请先用登录卡 PNG 登录，再开启管理员模式。');
  if (!payload) return noCard;
  const { ok, reason = 'admin-login-required' } = await hasAuthenticatedAdminSession();
  if (!ok) return refuse(reason, '请先在监控器使用管理员账号登录。');
  // The player may have changed or closed his card during the wait. The flag would then land on a
  // card that is no longer loaded, so this answers as if there were no card.
  if (!isLoaded(payload)) return noCard;
  payload.admin = true;
  payload.adminAt = isoTime(Date.now());
  await persistCurrentLoginCard({ message: false });
  const message = '管理员模式已写入并自动覆写当前登录卡。';
  setManagerStatus(message);
  return { ok: true, admin: true, message };
}

/** A limit never drops below the characters that the card holds. Before `tell`, the save redraws the manager's line. */
export function setAdminCharacterLimit(
  value: number | string,
  tell = (_message: string): void => {},
): LimitResult {
  const payload = loadedCard();
  if (!payload) return refuse('login-required', '请先用登录卡 PNG 登录。');
  if (!isAdmin()) return refuse('admin-required', '请先开启管理员模式。');
  const wanted = normalizeAdminCharacterLimit(value);
  // Zero and every other falsy result count as an invalid limit.
  if (!wanted) return refuse('bad-limit', '角色限额必须是 1 到 99 的整数。');
  // Asking for 5 on a card with 12 characters gives 12. The message and the returned limit carry
  // this raised figure, not the one asked for.
  const limit = Math.max(wanted, payload.characters.length);
  payload.adminCharacterLimit = limit;
  settleLegacyRoster(payload, true);
  persistSession();
  const message = `管理员角色限额已设为 ${limit}。`;
  // Not awaited: the ok below means that the limit is set on the loaded card, not that the save
  // has succeeded. A failed save shows up only later, as an error in the manager's line, and tell
  // is then not called.
  saveQuietly().then(
    () => tell(message),
    (error: unknown) => setManagerStatus(messageOf(error, '角色限额自动保存失败。'), true),
  );
  dispatchAuthChanged();
  return { ok: true, limit, message };
}

export function runAdminLoginCardMaintenance(): LimitResult | { ok: true; unchanged: true } {
  const payload = loadedCard();
  if (!payload) return alertOf(refuse('login-required', '请先用登录卡 PNG 登录，再维护登录卡。'));
  if (!isAdmin()) return alertOf(refuse('admin-required', '请先用管理员密码开启管理员模式。'));
  // Read before the prompt, so the field opens with the limit now in force.
  const limit = characterLimit();
  const answer = window.prompt(
    `管理员登录卡维护\n当前角色：${payload.characters.length}/${limit}\n请输入当前登录卡角色上限（1-99）：`,
    String(limit),
  );
  // Null means that the prompt was cancelled, which counts as success without a change. An emptied
  // field is a string and goes on to be checked as a limit.
  if (answer === null) {
    setManagerStatus('管理员模式已开启；未修改登录卡限额。');
    return { ok: true, unchanged: true };
  }
  // The longer message is passed as tell so that it appears after the save has redrawn the line. A
  // refusal is shown at once in an alert.
  const result = setAdminCharacterLimit(answer, (message) =>
    setManagerStatus(`${message} 角色管理器已允许完整编辑当前登录卡。`),
  );
  return result.ok ? result : alertOf(result);
}

const refuse = (reason: string, message: string): Refusal => ({ ok: false, reason, message });

/**
 * Hands back the same refusal, so callers can show and return it in one expression.
 */
function alertOf(refusal: Refusal): Refusal {
  window.alert(refusal.message);
  return refusal;
}
