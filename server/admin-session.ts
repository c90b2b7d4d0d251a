// The administrator's session. Started with ADMIN_NAME, the server prints an address that opens one, once. Whoever
// also gave it a password opens the session with that as often as he likes: a browser forgets it when it is closed.
import { createHash, randomBytes, timingSafeEqual } from 'node:crypto';
import { type Answer, type Call, cookieOf, Refusal, type Route, textOf } from './http.ts';
import { settings } from './settings.ts';

const COOKIE = 'vesk_admin_session';
const PAUSE_AFTER_WRONG_PASSWORD_MS = 3000;

const session = randomBytes(32).toString('base64url');
let entryCode = settings.adminName ? randomBytes(24).toString('base64url') : '';
let nextTryAt = 0;

/** The address that opens the session, once; empty when the server offers none. */
export const adminEntryPath = (): string => (entryCode ? `/api/admin/enter?code=${entryCode}` : '');

/** A browser shows what it gets here, so a used address leads to the page that says what to do. */
export const enterAsAdmin: Route = (call) => {
  if (hasAdminSession(call)) return leadTo('/');
  const code = call.url.searchParams.get('code') ?? '';
  if (!entryCode || !isSame(code, entryCode)) return leadTo('/monitor.html#used');
  entryCode = '';
  return leadTo('/', newSession);
};

export const enterWithPassword: Route = async (call) => {
  const password = textOf(await call.readBody(), 'password');
  if (!settings.adminPassword)
    throw new Refusal(403, 'admin-password-unset', '启动服务器时没有设管理员密码。');
  if (Date.now() < nextTryAt) throw new Refusal(429, 'admin-login-too-soon', '请隔几秒再试。');
  if (!isSame(password, settings.adminPassword)) {
    nextTryAt = Date.now() + PAUSE_AFTER_WRONG_PASSWORD_MS;
    throw new Refusal(403, 'admin-password-wrong', '密码不对，请隔几秒再试。');
  }
  return { headers: newSession, body: { ok: true } };
};

const newSession = { 'Set-Cookie': `${COOKIE}=${session}; Path=/; HttpOnly; SameSite=Strict` };

const leadTo = (Location: string, headers = {}): Answer => ({
  status: 303,
  headers: { Location, 'Cache-Control': 'no-store', ...headers },
});

export const readAdminSession: Route = (call) => {
  requireAdminSession(call);
  return { body: { ok: true, username: settings.adminName } };
};

export const hasAdminSession = (call: Call): boolean => isSame(cookieOf(call, COOKIE), session);

export function requireAdminSession(call: Call): void {
  if (!hasAdminSession(call)) throw new Refusal(401, 'admin-login-required', '请先在监控器登录管理员账号。');
}

function isSame(given: string, expected: string): boolean {
  const [left, right] = [given, expected].map((secret) => createHash('sha256').update(secret).digest());
  return left !== undefined && right !== undefined && timingSafeEqual(left, right);
}
