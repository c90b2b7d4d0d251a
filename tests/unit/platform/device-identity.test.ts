// @vitest-environment happy-dom
// Played against the game server's own routes: what they accept here is what they accept from players.
import { createHash, createSign, generateKeyPairSync } from 'node:crypto';
import { beforeEach, expect, test, vi } from 'vitest';
import type { KeystorePlugin } from '../../../client/platform/native-bridges.ts';
import { challenge, isAsserted, register, verifyRequest } from '../../../server/device-installations.ts';
import { type Answer, type Call, refusalAnswer } from '../../../server/http.ts';
import { useObjectStore } from './object-store.ts';
import { enterPhoneApp } from './shells.ts';

const routes = { register, challenge, verify: verifyRequest };
/** What the page sent, step by step. */
let sent: { step: string; body: Record<string, string> }[] = [];

beforeEach(() => {
  sent = [];
  vi.stubGlobal('fetch', async (address: string, options: RequestInit) => {
    const step = address.replace(/^.*\/api\/device-installations\//, '') as keyof typeof routes;
    const body = JSON.parse(String(options.body));
    sent.push({ step, body });
    const call = { readBody: async () => body } as Call;
    const { status = 200, body: reply }: Answer = await Promise.resolve(call)
      .then(routes[step])
      .catch(refusalAnswer);
    return new Response(JSON.stringify(reply), { status });
  });
});

async function openPage() {
  vi.resetModules();
  return (await import('../../../client/platform/device-identity.ts')).DeviceIdentityModule;
}

const sha256 = (text: string): string => createHash('sha256').update(text).digest('base64url');

test('a browser proves an AI request with a key that cannot be read out', async () => {
  const records = useObjectStore();
  const identity = await openPage();
  const proof = await identity.authorizeAiRequest({ method: 'post', body: '{"model":"x"}' });

  expect(sent.map(({ step }) => step)).toEqual(['register', 'challenge', 'verify']);
  expect(proof.requestId).toMatch(/^device-ai-/);
  expect(proof.bodyHash).toBe(sha256('{"model":"x"}'));
  const installationId = sent[0]?.body.installationId ?? '';
  expect(installationId).toMatch(/^[\w-]{22}$/);
  const request = { method: 'POST', path: '/api/ai-provider/chat/completions' };
  expect(isAsserted(proof.assertion, { ...request, ...proof })).toBe(true);
  expect(identity.getSummary()).toMatchObject({
    status: 'registered',
    installationPrefix: installationId.slice(0, 8),
  });
  expect(localStorage.getItem('vesk-device-identity-version')).toBe('1');
  expect(records.get('primary')).toMatchObject({ privateKey: { extractable: false } });

  await (await openPage()).authorizeAiRequest();
  expect(sent[3]?.body.installationId).toBe(installationId);
  expect(sent[5]?.body.bodyHash).toBe(sha256(''));
});

test('a stored key that could be read out is replaced', async () => {
  const records = useObjectStore();
  const { privateKey, publicKey } = await crypto.subtle.generateKey(
    { name: 'ECDSA', namedCurve: 'P-256' },
    true,
    ['sign', 'verify'],
  );
  const publicKeyJwk = await crypto.subtle.exportKey('jwk', publicKey);
  const old = { id: 'primary', installationId: 'an-old-installation', privateKey, publicKeyJwk };
  records.set('primary', old);
  await (await openPage()).authorizeAiRequest();
  expect(sent[0]?.body.installationId).not.toBe('an-old-installation');
  expect(records.get('primary')).toMatchObject({ privateKey: { extractable: false } });
});

/** The phone's keystore: its key stays inside, signatures come out in the form that phones use. */
const keystore = makeKeystore();

function makeKeystore(): KeystorePlugin {
  const { privateKey, publicKey } = generateKeyPairSync('ec', { namedCurve: 'P-256' });
  const publicKeyJwk = publicKey.export({ format: 'jwk' }) as JsonWebKey;
  return {
    getOrCreateIdentity: async () => ({ installationId: 'phone-0001', publicKeyJwk }),
    sign: async ({ payload }) => ({
      signature: createSign('sha256').update(payload).sign(privateKey).toString('base64url'),
    }),
  };
}

test("the phone app signs with the phone's own keystore", async () => {
  enterPhoneApp({ VeskDeviceIdentity: keystore });
  const proof = await (await openPage()).authorizeAiRequest({ body: 'x', requestId: 'r-1' });
  expect(proof).toMatchObject({ requestId: 'r-1', installationPrefix: 'phone-00' });
  expect(sent[0]?.body).toMatchObject({ installationId: 'phone-0001', platform: 'android' });
});

test.each([
  ['no keystore', {}, 'Android 安装包尚未提供 VeskDeviceIdentity Keystore 桥。'],
  [
    'an unusable identity',
    { ...keystore, getOrCreateIdentity: async () => ({}) },
    'Android Keystore 桥返回了无效身份。',
  ],
  ['no signature', { ...keystore, sign: async () => ({}) }, 'Android Keystore 桥未返回签名。'],
] satisfies [string, KeystorePlugin, string][])('a phone with %s says so', async (_name, plugin, message) => {
  enterPhoneApp({ VeskDeviceIdentity: plugin });
  await expect((await openPage()).authorizeAiRequest()).rejects.toThrow(message);
});

test('coming up touches neither keys nor server, also where no key can be made', async () => {
  enterPhoneApp();
  const identity = await openPage();
  const heard = vi.fn();
  document.addEventListener('vesk-device-identity-ready', heard);
  const ready = identity.initialize();
  expect(heard).not.toHaveBeenCalled();
  expect(await ready).toMatchObject({
    platform: 'android',
    status: 'local-ready',
    nativeBridgeAvailable: false,
  });
  await identity.initialize();
  expect(heard).toHaveBeenCalledTimes(1);
  expect(sent).toEqual([]);
});

test.each([
  [
    200,
    '{"ok":false,"error":"已停用","reasonCode":"blocked"}',
    { message: '已停用', reasonCode: 'blocked', status: 200 },
  ],
  [
    502,
    '<html>',
    { message: '设备身份请求失败（HTTP 502）', reasonCode: 'device-identity-request-failed', status: 502 },
  ],
])('a server that answers %s %s refuses', async (status, reply, failure) => {
  useObjectStore();
  vi.stubGlobal('fetch', async () => new Response(reply, { status }));
  await expect((await openPage()).authorizeAiRequest()).rejects.toMatchObject(failure);
});

test('a verified request without an assertion is no proof', async () => {
  useObjectStore();
  vi.stubGlobal('fetch', async () => new Response('{"ok":true}'));
  await expect((await openPage()).authorizeAiRequest()).rejects.toThrow('设备身份服务未返回请求断言。');
});
