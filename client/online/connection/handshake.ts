// Before a server is played with, it must say that it settles battles as this page expects.
import { recordOf } from '../../../game/base/json.ts';
import { firstText } from '../../../game/login-card/fields.ts';
import { ONLINE_PROTOCOL, REQUIRED_SERVER_BUILD_VERSION } from '../../../game/online/constants.ts';
import {
  type OnlineServerPing,
  RANKED_CAPABILITIES,
  REQUIRED_CAPABILITIES,
  SERIALIZATION_CAPABILITIES,
} from '../../../game/online/protocol.ts';
import { REMOTE_CAPABILITY_CACHE_TTL_MS } from '../constants.ts';
import type { OnlineBackendSettings, OperationOptions } from '../requests.ts';
import { resolveEndpoint } from './endpoint.ts';
import { buildEnvelope, exchange, type Reply } from './exchange.ts';
import { getBackendSettings } from './settings.ts';

/**
 * Finds the server's address, pings it and lets it through only if its protocol and capabilities
 * fit. A ping is reduced to plain flags and texts first, so the judgement works on known fields.
 * Checks that pass are remembered per endpoint for a limited time, and a failed one throws.
 */
const CAPABILITIES = [...REQUIRED_CAPABILITIES, ...SERIALIZATION_CAPABILITIES, ...RANKED_CAPABILITIES];

/** By endpoint. Only a check that was passed is kept. */
export const remoteCapabilityCache = new Map<string, { checkedAt: number; result: OnlineServerPing }>();

/** Asks anew, and judges nothing. */
export async function pingServer(options: OperationOptions = {}): Promise<OnlineServerPing> {
  const server = await findServer(getBackendSettings(options));
  // It goes straight to the exchange and does not pass the compatibility check, which itself
  // depends on this ping.
  return readPing(await exchange(buildEnvelope('ping', {}, options), server, options.timeoutMs));
}

/** The settings with the endpoint that they come to. */
export async function findServer(settings: OnlineBackendSettings): Promise<OnlineBackendSettings> {
  const endpoint = await resolveEndpoint(settings);
  // An empty address would make fetch post to the page's own URL, so it ends here.
  if (!endpoint) throw new Error('新版联机服务器尚未配置；请使用本地 mock 或填写新版自定义 Endpoint。');
  return { ...settings, endpoint };
}

export async function ensureRemoteServerCompatibility(
  settings: OnlineBackendSettings,
  endpoint = settings.endpoint,
): Promise<OnlineServerPing> {
  // Without an endpoint the backend mode is the key, so such a check is not mixed up with those of
  // named servers.
  const key = endpoint || settings.backendMode;
  const known = remoteCapabilityCache.get(key);
  if (known && Date.now() - known.checkedAt < REMOTE_CAPABILITY_CACHE_TTL_MS) return known.result;
  // The assertion throws before the cache is written, so a server that failed is asked again on
  // the next call.
  const result = assertCompatibleServerPing(await pingServer({ ...settings, endpoint }), endpoint);
  remoteCapabilityCache.set(key, { checkedAt: Date.now(), result });
  return result;
}

/**
 * Every required capability must be there, but one of the serialization ones is enough. The ranked
 * ones are read from the ping and not judged here.
 */
export function isCompatibleServerPing({ protocol, capabilities }: OnlineServerPing): boolean {
  return (
    protocol === ONLINE_PROTOCOL &&
    REQUIRED_CAPABILITIES.every((name) => capabilities[name]) &&
    SERIALIZATION_CAPABILITIES.some((name) => capabilities[name])
  );
}

export function assertCompatibleServerPing(ping: OnlineServerPing, endpoint = ''): OnlineServerPing {
  if (isCompatibleServerPing(ping)) return ping;
  throw new Error(
    `联机服务器版本不兼容（当前 ${ping.workerBuildVersion || '未知构建'}，需要 ${REQUIRED_SERVER_BUILD_VERSION} 或同等权威结算能力）。` +
      `为避免双方闪避与结算再次分叉，已阻止连接；请先更新服务器${endpoint && `：${endpoint}`}。`,
  );
}

/**
 * Only a literal true counts as a capability: a missing flag, 1 or 'true' all become false. The ok
 * can be fixed because the exchange has already thrown on a refusal.
 */
function readPing(reply: Reply): OnlineServerPing {
  const flags = recordOf(reply.capabilities);
  return {
    ok: true,
    protocol: firstText(reply.protocol),
    workerBuildVersion: firstText(reply.workerBuildVersion),
    capabilities: Object.fromEntries(CAPABILITIES.map((name) => [name, flags[name] === true])),
    aiConfigured: reply.aiConfigured === true,
    aiModel: firstText(reply.aiModel),
  };
}
