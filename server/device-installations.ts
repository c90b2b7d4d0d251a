// Device installations: each signs with a key of its own. A request to the AI service is proven by signing a
// one-time challenge; the proof is a short-lived assertion that names exactly that request.
import {
  createHmac,
  createPublicKey,
  type KeyObject,
  randomBytes,
  timingSafeEqual,
  verify,
} from 'node:crypto';
import { recordOf } from '../game/base/json.ts';
import { type Body, Refusal, type Route, textOf } from './http.ts';

/**
 * Binds a public key to an installation id, hands out nonces, and trades a valid signature over a
 * request's fields and a nonce for an assertion sealed with an HMAC. The calls build on each
 * other: `register`, `challenge`, `verifyRequest`, and then `isAsserted`, which needs no lookup
 * because the seal covers all it checks. Installations, open challenges and the sealing key live
 * only in this process's memory, so a restart voids them all.
 */
const CHALLENGE_LASTS_MS = 60_000;
const ASSERTION_LASTS_MS = 120_000;
const MOST_INSTALLATIONS = 10_000;

interface Installation {
  key: KeyObject;
  thumbprint: string;
  challenges: Map<string, { nonce: string; issuedAt: number }>;
}

const installations = new Map<string, Installation>();
const assertionKey = randomBytes(32);

export const register: Route = async ({ readBody }) => {
  const body = await readBody();
  const id = installationIdOf(body);
  const { key, thumbprint } = readPublicKey(body.publicKeyJwk);
  const known = installations.get(id);
  // Whoever knows an installation's id must not be able to put another key in its place.
  if (known && known.thumbprint !== thumbprint)
    throw new Refusal(409, 'installation-key-mismatch', '该安装身份已绑定其他密钥。');
  if (!known) {
    // Only a new id can push another out. Registering a known id with the same key keeps its
    // entry, its place in the order and its open challenges.
    if (installations.size >= MOST_INSTALLATIONS) forgetOldest();
    installations.set(id, { key, thumbprint, challenges: new Map() });
  }
  return { body: { ok: true, installationPrefix: prefixOf(id) } };
};

export const challenge: Route = async ({ readBody }) => {
  const installation = find(installationIdOf(await readBody()));
  const now = Date.now();
  // Expired challenges go before the count, so the limit of 20 applies to live ones only. A Map
  // allows deleting entries while it is being iterated.
  for (const [id, { issuedAt }] of installation.challenges)
    if (issuedAt + CHALLENGE_LASTS_MS < now) installation.challenges.delete(id);
  if (installation.challenges.size >= 20)
    throw new Refusal(429, 'too-many-challenges', '请求过于频繁，请稍候重试。');
  const issued = { nonce: randomBytes(24).toString('base64url'), issuedAt: now };
  const challengeId = randomBytes(12).toString('base64url');
  installation.challenges.set(challengeId, issued);
  return { body: { ok: true, challengeId, ...issued } };
};

export const verifyRequest: Route = async ({ readBody }) => {
  const body = await readBody();
  const installationId = installationIdOf(body);
  const installation = find(installationId);
  const challengeId = textOf(body, 'challengeId');
  const issued = installation.challenges.get(challengeId);
  installation.challenges.delete(challengeId); // one try a challenge
  // Age is tested again here, because expired entries are swept only when the same installation
  // asks for another challenge.
  if (!issued || issued.issuedAt + CHALLENGE_LASTS_MS < Date.now())
    throw new Refusal(401, 'challenge-expired', '设备校验已过期，请重试。');
  const [method, path, requestId, bodyHash] = [
    textOf(body, 'method').trim().toUpperCase(),
    textOf(body, 'path', 2000).trim(),
    textOf(body, 'requestId').trim(),
    textOf(body, 'bodyHash').trim(),
  ];
  // The client has to sign these six lines byte for byte: this order, a line feed between them,
  // the method in capitals, the other fields trimmed, and `issuedAt` as decimal digits.
  const signed = [method, path, requestId, bodyHash, issued.nonce, String(issued.issuedAt)].join('\n');
  if (!isSigned(installation.key, signed, textOf(body, 'signature')))
    throw new Refusal(401, 'invalid-signature', '设备签名无效。');
  const assertionExpiresAt = Date.now() + ASSERTION_LASTS_MS;
  // `isAsserted` rebuilds this same list, so order and separator must change in both places
  // together.
  const claims = [installationId, method, path, requestId, bodyHash, assertionExpiresAt].join('\n');
  return {
    body: {
      ok: true,
      requestAssertion: `${installationId}.${assertionExpiresAt}.${seal(claims)}`,
      assertionExpiresAt,
      installationPrefix: prefixOf(installationId),
    },
  };
};

/** Whether the assertion proves exactly this request. It names its installation itself. */
export function isAsserted(
  assertion: string,
  request: { method: string; path: string; requestId: string; bodyHash: string },
): boolean {
  // An installation id holds no dot, and neither do decimal digits or base64url, so the split
  // yields exactly these three parts. A missing part becomes empty and fails below.
  const [installationId = '', expiresAt = '', proof = ''] = assertion.split('.');
  // Written as a negated comparison so that an expiry that is no number is refused: NaN is greater
  // than nothing.
  if (!(Number(expiresAt) > Date.now())) return false;
  const { method, path, requestId, bodyHash } = request;
  // The method is compared as given, while the sealed one is in capitals, so a caller must pass
  // "POST", not "post".
  const expected = Buffer.from(
    seal([installationId, method, path, requestId, bodyHash, expiresAt].join('\n')),
  );
  const given = Buffer.from(proof);
  // `timingSafeEqual` throws on buffers of different length, hence the length test first.
  return given.length === expected.length && timingSafeEqual(given, expected);
}

function seal(claims: string): string {
  return createHmac('sha256', assertionKey).update(claims).digest('base64url');
}

/** Browsers sign in the fixed-length form, phone keystores in DER. */
function isSigned(key: KeyObject, text: string, signature: string): boolean {
  const data = Buffer.from(text, 'utf8');
  const bytes = Buffer.from(signature, 'base64url');
  return (['ieee-p1363', 'der'] as const).some((dsaEncoding) => {
    try {
      return verify('sha256', data, { key, dsaEncoding }, bytes);
    } catch {
      // An encoding that throws counts as a mismatch, so the other one still gets its turn.
      return false;
    }
  });
}

function readPublicKey(value: unknown): { key: KeyObject; thumbprint: string } {
  const { kty, crv, x, y } = recordOf(value);
  try {
    // The thumbprint is the two coordinates as sent, which lets `register` compare keys as plain
    // strings.
    if (kty === 'EC' && crv === 'P-256' && typeof x === 'string' && typeof y === 'string')
      return { key: createPublicKey({ key: { kty, crv, x, y }, format: 'jwk' }), thumbprint: `${x}.${y}` };
  } catch {
    // A point that is not on the curve: refused like every other bad key.
  }
  throw new Refusal(400, 'invalid-public-key', '设备公钥无效。');
}

function installationIdOf(body: Body): string {
  const id = textOf(body, 'installationId');
  // Besides bounding the length, the pattern keeps out dots and line feeds, which separate the
  // parts of an assertion and of the sealed claims.
  if (!/^[\w-]{8,128}$/.test(id))
    throw new Refusal(400, 'invalid-field', '缺少或无效的字段：installationId。');
  return id;
}

function find(id: string): Installation {
  const found = installations.get(id);
  if (!found) throw new Refusal(404, 'installation-unknown', '该安装身份尚未登记。');
  return found;
}

function forgetOldest(): void {
  // A Map iterates in the order of insertion, so its first key is the installation registered
  // earliest, however recently it was used.
  const [oldest] = installations.keys();
  if (oldest !== undefined) installations.delete(oldest);
}

const prefixOf = (id: string): string => id.slice(0, 8);
