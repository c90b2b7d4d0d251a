// This installation's proof towards the game server. Before a request to the AI service it signs a one-time
// challenge together with the request, and gets a short-lived assertion that travels along.
import { encodeBase64Url } from '../../game/base/base64.ts';
import type { JsonRecord } from '../../game/base/json.ts';
import { publish } from '../../game/registry/namespaces.ts';
import { askDeviceServer, DeviceIdentityError } from './device-identity/server.ts';
import {
  cryptography,
  getOrCreateWebIdentity,
  randomText,
  signAsWeb,
} from './device-identity/web-identity.ts';
import { isNativeCapacitorRuntime, type KeystorePlugin, phonePlugins } from './native-bridges.ts';
import { announce } from './page-events.ts';
import { persistentStore } from './storage.ts';

/**
 * Proves one AI request to the game server in three calls that build on each other: register the
 * public key, fetch a challenge, send back a signature over request and challenge.
 * authorizeAiRequest fills in defaults, hashes the body and hands over to signRequest, which
 * registers anew for every proof. Two signers, browser and phone, stand behind one interface, and
 * the runtime decides between them. The module-wide state keeps what getSummary reports;
 * initialize only sets platform and status and announces them once.
 */
export interface DeviceIdentitySummary {
  platform: 'unknown' | DevicePlatform;
  /**
   * Becomes "registered" only after the server has accepted the key; a later request that fails
   * leaves it as it is.
   */
  status: 'idle' | 'local-ready' | 'registered';
  installationPrefix: string;
  reasonCode: string;
  nativeBridgeAvailable: boolean;
}

/** The proof of one AI request. */
export interface DeviceAiAssertion {
  requestId: string;
  /**
   * SHA-256 over the UTF-8 bytes of the body, in base64url. It is part of the signed text, so the
   * proof fits only a body of exactly these bytes.
   */
  bodyHash: string;
  assertion: string;
  /**
   * 0 when the reply names no usable number.
   */
  assertionExpiresAt: number;
  installationPrefix: string;
}

type DevicePlatform = 'android' | 'web';

/** Whoever signs: the browser's key or the one in the phone's keystore. */
interface Signer {
  installationId: string;
  publicKeyJwk: JsonWebKey;
  sign(text: string): Promise<string>;
}

const state: Pick<DeviceIdentitySummary, 'platform' | 'status' | 'installationPrefix'> = {
  platform: 'unknown',
  status: 'idle',
  installationPrefix: '',
};

const choosePlatform = (): DevicePlatform => (isNativeCapacitorRuntime() ? 'android' : 'web');

/**
 * Both methods or nothing: a bridge that has only one of them counts as absent. They are bound
 * because they are called apart from the plugin and would otherwise lose their `this`.
 */
function keystore(): Required<KeystorePlugin> | undefined {
  const plugin = phonePlugins().VeskDeviceIdentity;
  if (!plugin?.getOrCreateIdentity || !plugin.sign) return undefined;
  return {
    getOrCreateIdentity: plugin.getOrCreateIdentity.bind(plugin),
    sign: plugin.sign.bind(plugin),
  };
}

function getSummary(): DeviceIdentitySummary {
  // The spread copies the state, so a summary already handed out does not change with later
  // registrations. The bridge is looked for anew at every call.
  return { ...state, reasonCode: '', nativeBridgeAvailable: keystore() !== undefined };
}

async function getWebSigner(): Promise<Signer> {
  const identity = await getOrCreateWebIdentity();
  // The spread also brings along the private CryptoKey, which the Signer type does not show.
  return { ...identity, sign: (text) => signAsWeb(identity, text) };
}

async function getPhoneSigner(): Promise<Signer> {
  const plugin = keystore();
  if (!plugin)
    throw new DeviceIdentityError(
      'Android 安装包尚未提供 VeskDeviceIdentity Keystore 桥。',
      'native-bridge-unavailable',
    );
  // A bridge that answers nothing becomes an empty record and fails the check below instead of the
  // destructuring.
  const { installationId, publicKeyJwk } = (await plugin.getOrCreateIdentity()) ?? {};
  if (!installationId || publicKeyJwk?.crv !== 'P-256')
    throw new Error('Android Keystore 桥返回了无效身份。');
  const sign = async (payload: string): Promise<string> => {
    const answer = await plugin.sign({ payload });
    if (!answer?.signature) throw new Error('Android Keystore 桥未返回签名。');
    return answer.signature;
  };
  return { installationId, publicKeyJwk, sign };
}

async function register(platform: DevicePlatform): Promise<Signer> {
  const signer = await (platform === 'android' ? getPhoneSigner() : getWebSigner());
  // Picked one by one, because the signer may hold more than the server should get.
  const { installationId, publicKeyJwk } = signer;
  const reply = await askDeviceServer('register', { installationId, platform, publicKeyJwk });
  // Written only after the server's reply: a refusal throws before this and leaves the earlier
  // state standing.
  state.platform = platform;
  state.status = 'registered';
  state.installationPrefix = String(reply.installationPrefix ?? '');
  persistentStore.write('vesk-device-identity-version', '1');
  return signer;
}

export interface SignedRequest {
  method?: string;
  path?: string;
  requestId?: string;
  bodyHash?: string;
}

/** What is signed: one line each, none after the last. */
function buildCanonicalText(request: SignedRequest, challenge: JsonRecord): string {
  // These defaults keep a missing part as an empty line, so the parts after it stay in their
  // places. Without a request id, the third of the six lines is empty and the body hash is still
  // the fourth.
  const { method, path = '', requestId = '', bodyHash = '' } = request;
  return [
    (method || 'POST').trim().toUpperCase(),
    path.trim(),
    requestId.trim(),
    bodyHash.trim(),
    String(challenge.nonce ?? ''),
    String(challenge.issuedAt ?? ''),
  ].join('\n');
}

/** Registers, has a challenge set, signs it with the request and answers what the server makes of that. */
async function signRequest(request: SignedRequest): Promise<JsonRecord> {
  // Chosen once, so that registration and challenge name the same platform.
  const platform = choosePlatform();
  const { installationId, sign } = await register(platform);
  const challenge = await askDeviceServer('challenge', { installationId, platform });
  const { challengeId, nonce, issuedAt } = challenge;
  const { method, path, requestId, bodyHash } = request;
  // The signature is awaited while the body is being put together, so nothing is sent if signing
  // fails. The nonce and the time of issue go back as they came; the signed text holds them as
  // strings.
  return askDeviceServer('verify', {
    installationId,
    challengeId,
    nonce,
    issuedAt,
    method: (method || 'POST').toUpperCase(),
    path,
    requestId,
    bodyHash,
    signature: await sign(buildCanonicalText(request, challenge)),
  });
}

async function authorizeAiRequest(
  request: { method?: string; path?: string; requestId?: string; body?: string } = {},
): Promise<DeviceAiAssertion> {
  const requestId = request.requestId || createRequestId();
  // A request without a body gets the hash of the empty text, not an empty hash.
  const bodyHash = await hashBody(request.body ?? '');
  const reply = await signRequest({
    method: (request.method || 'POST').toUpperCase(),
    path: request.path || '/api/ai-provider/chat/completions',
    requestId,
    bodyHash,
  });
  // Without this check, String would turn a missing assertion into the word "undefined" and pass
  // it on as proof.
  if (!reply.requestAssertion) throw new Error('设备身份服务未返回请求断言。');
  return {
    requestId,
    bodyHash,
    assertion: String(reply.requestAssertion),
    assertionExpiresAt: Number(reply.assertionExpiresAt) || 0,
    installationPrefix: String(reply.installationPrefix ?? ''),
  };
}

/** Pages that were not loaded securely have no UUIDs. */
function createRequestId(): string {
  const unique = crypto.randomUUID?.() ?? `${Date.now().toString(36)}-${randomText()}`;
  return `device-ai-${unique}`;
}

async function hashBody(body: string): Promise<string> {
  // Throws on a page without web cryptography, so no assertion can be made there, not even with
  // the phone's signer.
  const hash = await cryptography().digest('SHA-256', new TextEncoder().encode(body));
  return encodeBase64Url(new Uint8Array(hash));
}

/**
 * Keeps the promise, not only its result: overlapping and later calls share one start, and the
 * event goes out once. Its summary is that of the first start; getSummary has the present one.
 */
let initialized: Promise<DeviceIdentitySummary> | undefined;

/** Neither makes a key nor asks the server: both wait for the first request that needs a proof. */
function initialize(): Promise<DeviceIdentitySummary> {
  initialized ??= start();
  return initialized;
}

async function start(): Promise<DeviceIdentitySummary> {
  state.platform = choosePlatform();
  state.status = 'local-ready';
  await Promise.resolve(); // the caller has its answer before the page hears of it
  const summary = getSummary();
  announce('vesk-device-identity-ready', summary);
  return summary;
}

export const DeviceIdentityModule = {
  namespace: 'VeskDeviceIdentity',
  version: 'V26.7-r94-device-identity-20260802-r2',
  status: 'LOCAL_FIRST_SLICE',
  initialize,
  signRequest,
  authorizeAiRequest,
  getSummary,
};
// Happens on loading, so the module can be looked up before initialize has run; its summary then
// says "unknown" and "idle".
publish('VeskDeviceIdentity', DeviceIdentityModule);

declare module '../../game/registry/namespaces.ts' {
  interface Namespaces {
    VeskDeviceIdentity: typeof DeviceIdentityModule;
  }
}

declare module './page-events.ts' {
  interface PageEvents {
    'vesk-device-identity-ready': DeviceIdentitySummary;
  }
}
