// Whether this browser holds an administrator's session on the game server.
import { firstText } from '../../../game/login-card/fields.ts';
import { readJsonRecord } from '../../platform/http.ts';
import type { AdminSessionAnswer } from '../port.ts';
import { noteAdminSession } from '../session/session.ts';

/** Asks the page's own server; every failure is an answer, not an exception. */
export async function hasAuthenticatedAdminSession(): Promise<AdminSessionAnswer> {
  // A failure is noted as well as a success, so a later failed check replaces an earlier
  // confirmation.
  const answer = await askServer();
  noteAdminSession(answer.ok);
  return answer;
}

async function askServer(): Promise<AdminSessionAnswer> {
  // typeof does not throw where fetch is undeclared; calling it would.
  if (typeof fetch !== 'function') return unavailable('当前环境无法验证后台管理员会话。');
  try {
    // no-store keeps an answer from before a login or logout from being reused. The session cookie
    // goes along because the address is on the page's own origin.
    const reply = await fetch('/api/admin/auth', {
      headers: { accept: 'application/json' },
      credentials: 'same-origin',
      cache: 'no-store',
    });
    const { ok, username, error } = await readJsonRecord(reply);
    // Both the HTTP status and a literal true in the body are required.
    if (reply.ok && ok === true) return { ok: true, username: firstText(username, 'admin') };
    const message = firstText(error, '请先在监控器登录管理员账号。');
    return { ok: false, reason: 'admin-login-required', message };
  } catch {
    // The reason differs from a plain refusal: here the server could not be asked or its reply
    // could not be read.
    return unavailable('后台管理员会话不可用，请先打开监控器登录。');
  }
}

const unavailable = (message: string): AdminSessionAnswer => ({
  ok: false,
  reason: 'admin-session-unavailable',
  message,
});
