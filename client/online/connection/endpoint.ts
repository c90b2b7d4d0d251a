// Where the rooms are: beside this page, on the official server, or wherever the player has said.
import { recordOf } from '../../../game/base/json.ts';
import { ONLINE_ROOM_PATH } from '../../../game/online/constants.ts';
import { deployment } from '../../platform/deployment.ts';
import { isDedicatedServerNativeRuntime, LOOPBACK_HOSTS } from '../../platform/game-server.ts';
import { fetchWithin } from '../../platform/http.ts';
import { ONLINE_RULES_PATH, REMOTE_OPERATION_TIMEOUT_MS } from '../constants.ts';
import { buildBackendUrl, normalizeEndpoint, type OnlineBackendSettings } from '../requests.ts';

/** All that the page reads of the shipped rules. */
export interface OnlineRoomRules {
  backend: { officialEndpoint: { url: string } };
}

let rules: Promise<OnlineRoomRules> | undefined;

/** Empty when there is nobody to ask. */
export async function resolveEndpoint({ backendMode, endpoint }: OnlineBackendSettings): Promise<string> {
  return backendMode === 'official_endpoint' ? getOfficialEndpoint() : endpoint;
}

export async function getOfficialEndpoint(): Promise<string> {
  if (isDedicatedServerNativeRuntime()) return fixedOfficialEndpoint();
  return getSameOriginOfficialEndpoint() || (await getRules()).backend.officialEndpoint.url;
}

/** Empty unless the server that has served this page keeps rooms too. */
export function getSameOriginOfficialEndpoint(): string {
  const { origin, hostname, protocol } = window.location;
  const isOfficial = protocol === 'https:' && origin === deployment.officialOrigin;
  if (isDedicatedServerNativeRuntime() || !(isOfficial || LOOPBACK_HOSTS.includes(hostname))) return '';
  return normalizeEndpoint(origin + buildBackendUrl(ONLINE_ROOM_PATH));
}

/** Asked for once, also when that fails. */
export function getRules({ forceReload = false } = {}): Promise<OnlineRoomRules> {
  if (!rules || forceReload)
    rules = fetchOfficialUrl()
      .catch(fixedOfficialEndpoint)
      .then((url) => ({ backend: { officialEndpoint: { url } } }));
  return rules;
}

async function fetchOfficialUrl(): Promise<string> {
  const response = await fetchWithin(ONLINE_RULES_PATH, { timeoutMs: REMOTE_OPERATION_TIMEOUT_MS });
  const { backend } = recordOf(response.ok && (await response.json()));
  if (backend === undefined) return fixedOfficialEndpoint();
  return normalizeEndpoint(recordOf(recordOf(backend).officialEndpoint).url);
}

function fixedOfficialEndpoint(): string {
  return normalizeEndpoint(deployment.officialOrigin + ONLINE_ROOM_PATH);
}
