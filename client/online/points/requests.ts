// The queue is asked beside the chosen room endpoint; boards and season at the points server.
import type { JsonRecord } from '../../../game/base/json.ts';
import { firstText, isoTime } from '../../../game/login-card/fields.ts';
import {
  type RankedAction,
  type RankedMatchmakingReply,
  readMatchmakingReply,
} from '../../../game/online/points/match.ts';
import { isFrostrendSeason2Identity } from '../../../game/online/room/kinds.ts';
import { TOKEN_HEADER } from '../../login-card/server/transport.ts';
import { deployment } from '../../platform/deployment.ts';
import { isDedicatedServerNativeRuntime, LOOPBACK_HOSTS } from '../../platform/game-server.ts';
import { jsonPost, readJsonRecord, withinTime } from '../../platform/http.ts';
import { getRankedLoginCardAccessToken } from '../card.ts';
import { getCompetitionIdentity } from '../connection/competition-identity.ts';
import { resolveEndpoint } from '../connection/endpoint.ts';
import { ensureRemoteServerCompatibility } from '../connection/handshake.ts';
import { getBackendSettings } from '../connection/settings.ts';
import { debugDetailOf, enrichError } from '../errors.ts';
import { getBackendBasePath, type OperationOptions } from '../requests.ts';

const QUEUE_TIMEOUT_MS = 20_000;

export function getPointsApiOrigin(): string {
  const { hostname, protocol, origin } = window.location;
  const isOwnServer =
    LOOPBACK_HOSTS.includes(hostname) && /^https?:$/.test(protocol) && !isDedicatedServerNativeRuntime();
  return isOwnServer ? origin + getBackendBasePath() : deployment.officialOrigin.replace(/\/+$/, '');
}

export const fetchPoints = (path: string, request: RequestInit = {}): Promise<Response> =>
  fetch(getPointsApiOrigin() + path, request);

export const cardPath = (cardId: string): string => `/api/competition-cards/${encodeURIComponent(cardId)}`;

/** Throws a refusal with the server's own words, else with these. */
async function readReply(response: Response, refused: string): Promise<Readonly<JsonRecord>> {
  const reply = await readJsonRecord(response);
  if (!response.ok || reply.ok === false)
    throw enrichError(firstText(reply.error, refused), { status: response.status });
  return reply;
}

/** Such a refusal reads "{what}读取失败：{status}". */
export const readPoints = (response: Response, what: string): Promise<Readonly<JsonRecord>> =>
  readReply(response, `${what}读取失败：${response.status}`);

export async function rankedMatchmakingRequest(
  action: RankedAction,
  body: JsonRecord,
  options: OperationOptions,
): Promise<RankedMatchmakingReply> {
  const token = getRankedLoginCardAccessToken();
  if (!token) throw new Error('当前登录卡缺少服务器参赛凭据，请重新导入或同步登录卡。');
  const address = await getRankedMatchmakingEndpoint(action, options);
  const ask = async (signal: AbortSignal): Promise<RankedMatchmakingReply> => {
    const askedAt = Date.now();
    const response = await fetch(address, {
      ...jsonPost(body, { [TOKEN_HEADER]: token }),
      cache: 'no-store',
      signal,
    });
    const reply = await readReply(response, `匹配请求失败（HTTP ${response.status}）。`);
    signal.throwIfAborted();
    const { match, ...rest } = readMatchmakingReply(reply);
    if (!match) return rest;
    const acceptanceDeadline = onOwnClock(match.acceptanceDeadline, response, askedAt);
    return { ...rest, match: { ...match, acceptanceDeadline } };
  };
  return withinTime(QUEUE_TIMEOUT_MS, ask, new Error('积分赛匹配请求超时，请检查网络后重试。'));
}

/**
 * A moment of the server's clock on this device's, which may be wrong by minutes. Rather too early than too late: the
 * answer's `Date` drops what is less than a second, and the answer may have been long on its way.
 */
function onOwnClock(moment: string, { headers }: Response, askedAt: number): string {
  const answeredAt = Date.parse(headers.get('Date') ?? '') + 1000;
  const ownMoment = askedAt + Date.parse(moment) - answeredAt;
  return Number.isNaN(ownMoment) ? moment : isoTime(ownMoment);
}

/** The server holds no such ticket: its match was not accepted in time, or the server has started anew. */
export const isTicketGoneError = (error: unknown): boolean => debugDetailOf(error).status === 410;

export async function getRankedMatchmakingEndpoint(
  action: RankedAction,
  options: OperationOptions,
): Promise<string> {
  const settings = getBackendSettings(options);
  if (settings.backendMode === 'local_mock_backend')
    throw new Error('智能匹配需要服务器权威战力评估，不能使用本地 mock。');
  const endpoint = await resolveEndpoint(settings);
  if (!endpoint) throw new Error('积分赛匹配服务器尚未配置。');
  const { capabilities } = await ensureRemoteServerCompatibility(settings, endpoint);
  const needsCpu = !isFrostrendSeason2Identity(getCompetitionIdentity());
  if (!capabilities.rankedMatchmaking || (needsCpu && !capabilities.rankedCpuPlanner))
    throw new Error('当前联机服务器尚未启用新版积分赛匹配与战术人机，请先更新服务器。');
  const { origin, pathname } = new URL(endpoint, window.location.href);
  const base = pathname.replace(/\/online-room\/?$/i, '').replace(/\/+$/, '');
  return `${origin}${base}/api/ranked-matchmaking/${action}`;
}
