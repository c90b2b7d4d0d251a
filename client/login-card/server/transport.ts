// How a card's requests reach the game server: its origins in turn, each once and within a time limit. Any answer
// is final; only silence leads on to the next origin.
import { type JsonRecord, parseJson, recordOf } from '../../../game/base/json.ts';
import { distinct } from '../../../game/base/lists.ts';
import { firstText } from '../../../game/login-card/fields.ts';
import { lookUp } from '../../../game/registry/namespaces.ts';
import { deployment } from '../../platform/deployment.ts';
import { isDedicatedServerNativeRuntime, LOOPBACK_HOSTS } from '../../platform/game-server.ts';
import { withinTime } from '../../platform/http.ts';
import { isNativeCapacitorRuntime } from '../../platform/native-bridges.ts';
import type {} from '../../start-up/inline/before-modules.ts'; // declares the base path

export const LOGIN_CARD_SERVER_TIMEOUT_MS = 15_000;
export const TOKEN_HEADER = 'X-VESK-Login-Card-Token';

export type ServerResult = ServerSuccess | ServerFailure;

export interface ServerSuccess {
  ok: true;
  /** As it came. The merges are its door. */
  data: Readonly<JsonRecord>;
}

export interface ServerFailure {
  ok: false;
  reason: string;
  /** Empty when there is nothing to tell the player. */
  message: string;
  /** Nothing was sent, since the card has no business there. */
  skipped?: true;
  /** These two when the server answered. */
  status?: number;
  data?: Readonly<JsonRecord>;
  /** What went wrong at the last origin, when none answered. */
  error?: unknown;
}

export interface ServerRequest {
  path: string;
  /** A request without one is a GET. */
  body?: object | undefined;
  token?: string | undefined;
  headers?: Record<string, string>;
  credentials?: RequestCredentials;
  /** At the root of the page's own origin, where the administrator's session lives. */
  isAdminRequest?: boolean;
}

/** What each client says when the server has said nothing itself. */
export interface FailureTexts {
  refused(status: number): string;
  unavailable(error: unknown): string;
}

export async function askServer(request: ServerRequest, texts: FailureTexts): Promise<ServerResult> {
  let error: unknown;
  for (const address of addressesOf(request)) {
    try {
      const { status, isOk, data } = await askAt(address, request);
      if (isOk && data.ok !== false) return { ok: true, data };
      const reason = firstText(data.reason, 'server-rejected');
      return { ok: false, status, reason, message: firstText(data.error) || texts.refused(status), data };
    } catch (caught) {
      error = caught;
    }
  }
  return { ok: false, reason: 'server-unavailable', message: texts.unavailable(error), error };
}

/** No server has answered, so the next request would wait in vain too. */
export const isSilence = (result: ServerResult): boolean =>
  !result.ok && result.reason === 'server-unavailable';

/** Also where only a proxy has answered. */
export const isAway = (result: ServerResult): boolean =>
  isSilence(result) || (!result.ok && (result.status ?? 0) >= 500);

export const failure = (reason: string, message: string): ServerFailure => ({ ok: false, reason, message });
export const skipped = (reason: string): ServerFailure => ({ ...failure(reason, ''), skipped: true });

export function getPointsCompetitionApiOrigins(): string[] {
  return distinct(listOrigins().filter(Boolean));
}

export function buildLoginCardBackendUrl(origin: string, path: string): string {
  const basePath = origin === window.location.origin ? (lookUp('__VESK_BACKEND_BASE_PATH__') ?? '') : '';
  return new URL(basePath + path, origin).href;
}

function listOrigins(): string[] {
  const { secure, plain } = deployment.pointsOrigins;
  const { hostname, protocol, origin } = window.location;
  // The phone app's own origin only serves its package.
  if (isNativeCapacitorRuntime() || isDedicatedServerNativeRuntime()) return [secure, plain];
  if (LOOPBACK_HOSTS.includes(hostname) && /^https?:$/.test(protocol)) return [origin, secure];
  return protocol === 'http:' ? [secure, plain] : [secure];
}

function addressesOf({ path, isAdminRequest }: ServerRequest): string[] {
  if (isAdminRequest) return [window.location.origin + path];
  return getPointsCompetitionApiOrigins().map((origin) => buildLoginCardBackendUrl(origin, path));
}

/** The time limit covers the body too, and a body that breaks off is no answer. */
function askAt(address: string, { body, token, headers, credentials = 'same-origin' }: ServerRequest) {
  return withinTime(LOGIN_CARD_SERVER_TIMEOUT_MS, async (signal) => {
    const response = await fetch(address, {
      ...(body && { method: 'POST', body: JSON.stringify(body) }),
      headers: {
        Accept: 'application/json',
        ...(body && { 'Content-Type': 'application/json' }),
        ...(token && { [TOKEN_HEADER]: token }),
        ...headers,
      },
      credentials,
      cache: 'no-store',
      signal,
    });
    return { status: response.status, isOk: response.ok, data: recordOf(parseJson(await response.text())) };
  });
}
