// The administrator's session. Started with ADMIN_NAME, the server prints an address that opens one: the only
// way in, since this small server keeps no passwords.
import { randomBytes, timingSafeEqual } from 'node:crypto';
import { type Call, cookieOf, Refusal, type Route } from './http.ts';
import { settings } from './settings.ts';

const COOKIE = 'vesk_admin_session';
const session = randomBytes(32).toString('base64url');
let entryCode = settings.adminName ? randomBytes(24).toString('base64url') : '';

/** The address that opens the session, once; empty when the server offers none. */
export const adminEntryPath = (): string => (entryCode ? `/api/admin/enter?code=${entryCode}` : '');

export const enterAsAdmin: Route = ({ url }) => {
  if (!entryCode || !isSame(url.searchParams.get('code') ?? '', entryCode))
    throw new Refusal(403, 'admin-entry-refused', '管理员入口无效或已使用。');
  entryCode = '';
  return {
    status: 303,
    headers: {
      Location: '/',
      'Set-Cookie': `${COOKIE}=${session}; Path=/; HttpOnly; SameSite=Strict`,
      'Cache-Control': 'no-store',
    },
  };
};

export const readAdminSession: Route = (call) => {
  requireAdminSession(call);
  return { body: { ok: true, username: settings.adminName } };
};

export const hasAdminSession = (call: Call): boolean => isSame(cookieOf(call, COOKIE), session);

export function requireAdminSession(call: Call): void {
  if (!hasAdminSession(call)) throw new Refusal(401, 'admin-login-required', '请先在监控器登录管理员账号。');
}

function isSame(given: string, expected: string): boolean {
  const [left, right] = [Buffer.from(given), Buffer.from(expected)];
  return left.length === right.length && timingSafeEqual(left, right);
}
