// The six requests to a card's account, and what the page says of itself in them.
import type { JsonRecord } from '../../../game/base/json.ts';
import { firstText, isoTime } from '../../../game/login-card/fields.ts';
import type { LoginCardPayload } from '../../../game/login-card/types.ts';
import { lookUp } from '../../../game/registry/namespaces.ts';
import { isDedicatedServerNativeRuntime } from '../../platform/game-server.ts';
import { askServer, type FailureTexts, type ServerResult } from './transport.ts';

export type AccountAction = keyof typeof PATHS;

export type LoginClientContext = {
  /**
   * Taken when the context is built; a snapshot that reports a login sends it as both
   * `lastLoginAt` and `lastSeenAt`.
   */
  loginAt: string;
  clientPlatform: 'android-app' | 'web-browser';
  clientRuntime: 'capacitor' | 'web';
  clientVersion: string;
  locale: string;
  /**
   * Holds the same text as `clientPlatform`, so it tells kinds of client apart and not single
   * devices.
   */
  deviceId: string;
};

/**
 * Both segments must arrive encoded, since they are joined as they are: card `a/b` and character
 * `c 1` give `a%2Fb/characters/c%201/assess`, while a raw slash would shift the route.
 */
const PATHS = {
  create: () => 'create',
  read: (card: string) => card,
  sync: (card: string) => `${card}/sync`,
  recordLogin: (card: string) => `${card}/login`,
  upsertCharacter: (card: string, character: string) => `${card}/characters/${character}`,
  assess: (card: string, character: string) => `${card}/characters/${character}/assess`,
};

const TEXTS: FailureTexts = {
  refused: (status) => `登录卡服务器返回 HTTP ${status}。`,
  unavailable: () => '登录卡服务器暂时不可用。',
};

/** `create` is asked for no card. */
export function requestLoginCardServer(
  action: AccountAction,
  payload: LoginCardPayload | null,
  body: Readonly<JsonRecord> = {},
): Promise<ServerResult> {
  const account = payload?.serverAccount;
  // The account's own id is offered before `ownerId`, which serves a card that has no account yet.
  const card = pathSegment(firstText(account?.cardId, payload?.ownerId));
  // The character's place in the path is filled from the body, so `upsertCharacter` and `assess`
  // need `characterId` there.
  const path = `/api/login-cards/${PATHS[action](card, pathSegment(firstText(body.characterId)))}`;
  // `read` drops even a body that was passed; the other actions send theirs, an empty object by
  // default.
  return askServer({ path, body: action === 'read' ? undefined : body, token: account?.accessToken }, TEXTS);
}

/** An edited card may hold half a surrogate pair, which cannot be encoded. */
export const pathSegment = (id: string): string =>
  encodeURIComponent(id.replace(/\p{Surrogate}/gu, '\ufffd'));

export function getLoginClientContext(): LoginClientContext {
  // One check settles platform, runtime and device id, so they cannot contradict each other.
  const isApp = isDedicatedServerNativeRuntime();
  const clientPlatform = isApp ? 'android-app' : 'web-browser';
  return {
    loginAt: isoTime(Date.now()),
    clientPlatform,
    clientRuntime: isApp ? 'capacitor' : 'web',
    clientVersion: lookUp('__VESK_APP_VERSION__') || document.documentElement.dataset.appVersion || '26.7',
    locale: navigator.language || 'zh-CN',
    deviceId: clientPlatform,
  };
}

declare module '../../../game/registry/namespaces.ts' {
  interface Namespaces {
    /** A shell around the page may say its version here. */
    __VESK_APP_VERSION__: string;
  }
}
