// How the lobby asks the server: as nobody for its lists, as the viewer for one character, as a card to write.
import { isRecord } from '../../../game/base/json.ts';
import { getCurrentServerIdentity } from '../../login-card/server/identity.ts';
import { createRequester, isSignedIn, uuidOr } from '../request.ts';

const requestJson = createRequester((status) => `OC 对战厅请求失败（HTTP ${status}）`);

/** path`/api/oc-characters/${ocId}`: every value is encoded. */
export const path = (pieces: TemplateStringsArray, ...values: string[]): string =>
  String.raw(pieces, ...values.map(encodeURIComponent));

export const readPublic = (address: string) => requestJson(address, isRecord);

export const readAsViewer = (address: string) =>
  requestJson(address, isRecord, { identity: getCurrentServerIdentity() });

/** Without a card nothing is sent, and the failure says why. */
export async function write(method: 'POST' | 'PUT' | 'DELETE', address: string, body?: unknown) {
  requireCard();
  const requestId = uuidOr(() => `oc-${Date.now()}-${Math.random().toString(16).slice(2)}`);
  return requestJson(address, isRecord, { method, identity: getCurrentServerIdentity(), requestId, body });
}

export function requireCard(): void {
  if (!isSignedIn()) throw new Error('请先使用服务器登录卡登录。');
}
