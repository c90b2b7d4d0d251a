// The game server lets players in by groups. The client asks with its ticket, waits in line as long as the
// server says, and reports when its start-up is complete.
import { describeError, messageOf } from '../../../game/base/errors.ts';
import type { JsonRecord } from '../../../game/base/json.ts';
import { clamp, toNumber } from '../../../game/base/numbers.ts';
import { setEntryLoginStatus } from '../../login-card/status-lines.ts';
import { resolveOfficialApiUrl } from '../../platform/app-platform.ts';
import { fetchWithin, jsonPost, readJsonRecord, withinTime } from '../../platform/http.ts';
import { isNativeCapacitorRuntime } from '../../platform/native-bridges.ts';
import { announce } from '../../platform/page-events.ts';
import { pause } from '../../platform/pause.ts';
import { sessionStore } from '../../platform/storage.ts';
import { once } from '../once.ts';

const BOOTSTRAP_ADMISSION_MAX_WAIT_MS = 120_000;
const BOOTSTRAP_REQUEST_TIMEOUT_MS = 12_000;
const TIMEOUT_REASON = 'bootstrap-admission-timeout';
const FAILED_ATTEMPT_WAIT_MS = 1500;
/** So many failures in a row without any reply, and the phone app goes on without the server. */
const NATIVE_NETWORK_FAILURE_BYPASS_COUNT = 3;
const TICKET_KEY = 'vesk.bootstrap-admission-id.v1';

/** The server's own reply, with the ticket filled in. */
export type AdmissionLease = JsonRecord & { admitted: true; ticket: string };
/** Entry without a place in the server's line. */
export interface AdmissionBypass {
  admitted: true;
  bypass: string;
  networkError?: string;
}
export type BootstrapAdmissionLease = AdmissionLease | AdmissionBypass;

/** One admission for the whole page; a failed one is asked for again with the same ticket. */
export const ensureBootstrapAdmission = once(requestBootstrapAdmission);

let lease: AdmissionLease | undefined;
let isCompleted = false;
/** Kept here too, for web views that refuse to store it. */
let ticketOfPage = '';

async function requestBootstrapAdmission(): Promise<BootstrapAdmissionLease> {
  const isPhoneApp = isNativeCapacitorRuntime();
  if (!isPhoneApp && !/^https?:$/.test(window.location.protocol))
    return { admitted: true, bypass: 'non-http' };

  const start = Date.now();
  const ticket = readTicket();
  let failures = 0;
  while (Date.now() - start < BOOTSTRAP_ADMISSION_MAX_WAIT_MS) {
    try {
      const { status, ok, reply } = await askServer(ticket);
      if (ok && reply.admitted === true) {
        lease = { ...reply, admitted: true, ticket: String(reply.ticket || ticket) };
        return lease;
      }
      failures = 0;
      if (status === 404 || status === 405) return { admitted: true, bypass: `legacy-status-${status}` };
      if (status !== 202 && status !== 429 && status !== 503)
        throw new Error(String(reply.error || `入口队列返回 HTTP ${status}`));
      setEntryLoginStatus(
        reply.queuePosition
          ? `当前访问人数较多，正在按组进入；前方约 ${reply.queuePosition} 人……`
          : '当前访问人数较多，服务器正在分组放行……',
      );
      await pause(clamp(toNumber(reply.pollAfterMs) || 1000, 300, 5000));
    } catch (error) {
      failures += 1;
      if (isPhoneApp && failures >= NATIVE_NETWORK_FAILURE_BYPASS_COUNT) return enterWithoutServer(error);
      const bound = isPhoneApp ? NATIVE_NETWORK_FAILURE_BYPASS_COUNT : '重试';
      setEntryLoginStatus(`正在连接正式服务器入口（${failures}/${bound}）：${messageOf(error, '网络异常')}`);
      await pause(FAILED_ATTEMPT_WAIT_MS);
    }
  }
  throw new Error('启动队列等待超时，请稍候重试。');
}

/** Tells the server, once per page, that the place in the start-up group is free again. */
export async function completeBootstrapAdmission(): Promise<boolean> {
  if (isCompleted || !lease) return false;
  isCompleted = true;
  const { ticket, groupId } = lease;
  try {
    await fetchWithin(resolveOfficialApiUrl('/api/bootstrap-admission'), {
      ...jsonPost({ complete: true, ticket, groupId: groupId ?? '' }),
      cache: 'no-store',
      keepalive: true,
      timeoutMs: BOOTSTRAP_REQUEST_TIMEOUT_MS,
      timeoutReason: TIMEOUT_REASON,
    });
    return true;
  } catch (error) {
    announce('vesk-bootstrap-admission-complete-error', { error: messageOf(error, '入口完成回执失败') });
    return false;
  }
}

function askServer(ticket: string): Promise<{ status: number; ok: boolean; reply: JsonRecord }> {
  const address = resolveOfficialApiUrl(`/api/bootstrap-admission?ticket=${encodeURIComponent(ticket)}`);
  return withinTime(
    BOOTSTRAP_REQUEST_TIMEOUT_MS,
    async (signal) => {
      const response = await fetch(address, { cache: 'no-store', signal });
      return { status: response.status, ok: response.ok, reply: await readJsonRecord(response) };
    },
    TIMEOUT_REASON,
  );
}

function enterWithoutServer(error: unknown): AdmissionBypass {
  const bypass = {
    admitted: true,
    bypass: 'native-network-degraded',
    networkError: describeError(error, '网络异常'),
  } as const;
  setEntryLoginStatus('服务器入口暂时不可达，已进入离线登录模式；联网功能将在网络恢复后重试。');
  announce('vesk-bootstrap-admission-degraded', bypass);
  return bypass;
}

/** The same ticket for the whole browser session, also after a reload. */
function readTicket(): string {
  const known = sessionStore.read(TICKET_KEY) || ticketOfPage;
  // A damaged one would be refused for the rest of the session.
  if (/^bootstrap-[\w-]+$/.test(known)) return known;
  const random =
    typeof crypto.randomUUID === 'function' // absent on pages that are not served securely
      ? crypto.randomUUID()
      : `${Date.now().toString(36)}-${Math.random().toString(36).slice(2)}`;
  ticketOfPage = `bootstrap-${random}`;
  sessionStore.write(TICKET_KEY, ticketOfPage);
  return ticketOfPage;
}

declare module '../../platform/page-events.ts' {
  interface PageEvents {
    'vesk-bootstrap-admission-degraded': AdmissionBypass;
    'vesk-bootstrap-admission-complete-error': { error: string };
  }
}
