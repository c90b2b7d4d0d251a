// The browser's own signing identity. The private key lives in the web view's object store as a key that can
// sign but cannot be read out, not even by this page.
import { encodeBase64Url } from '../../../game/base/base64.ts';

export interface WebIdentity {
  id: 'primary';
  version: 1;
  installationId: string;
  privateKey: CryptoKey;
  publicKeyJwk: JsonWebKey;
  createdAt: number;
}

const DATABASE = 'vesk-device-identity-v1';
const STORE = 'identities';
const KEY_KIND = { name: 'ECDSA', namedCurve: 'P-256' };

const UNSUPPORTED = '当前浏览器不支持安全的安装身份存储。';

/** The web view's cryptography; a page that was not loaded securely has none. */
export function cryptography(): SubtleCrypto {
  const subtle: SubtleCrypto | undefined = globalThis.crypto?.subtle;
  if (!subtle) throw new Error(UNSUPPORTED);
  return subtle;
}

let pending: Promise<WebIdentity> | undefined;

/** The stored identity, or a new one in its place. Overlapping first calls share one. */
export function getOrCreateWebIdentity(): Promise<WebIdentity> {
  pending ??= findOrCreate().finally(() => {
    pending = undefined;
  });
  return pending;
}

async function findOrCreate(): Promise<WebIdentity> {
  if (!globalThis.indexedDB) throw new Error(UNSUPPORTED);
  const stored = await readIdentity();
  return isSound(stored) ? stored : createIdentity();
}

function isSound(stored: Partial<WebIdentity> | undefined): stored is WebIdentity {
  const key = stored?.privateKey;
  return Boolean(
    stored?.installationId &&
      key?.type === 'private' &&
      !key.extractable &&
      stored.publicKeyJwk?.crv === 'P-256',
  );
}

async function createIdentity(): Promise<WebIdentity> {
  const { privateKey, publicKey } = await cryptography().generateKey(KEY_KIND, false, ['sign', 'verify']);
  if (privateKey.extractable) throw new Error('浏览器生成了可导出的私钥，已拒绝保存。');
  const identity: WebIdentity = {
    id: 'primary',
    version: 1,
    installationId: randomText(),
    privateKey,
    publicKeyJwk: await cryptography().exportKey('jwk', publicKey),
    createdAt: Date.now(),
  };
  await writeIdentity(identity);
  return identity;
}

export async function signAsWeb(identity: WebIdentity, text: string): Promise<string> {
  const algorithm = { name: 'ECDSA', hash: 'SHA-256' };
  const data = new TextEncoder().encode(text);
  return encodeBase64Url(new Uint8Array(await cryptography().sign(algorithm, identity.privateKey, data)));
}

/** 16 random bytes as text. */
export const randomText = (): string => encodeBase64Url(crypto.getRandomValues(new Uint8Array(16)));

async function readIdentity(): Promise<Partial<WebIdentity> | undefined> {
  return inStore('readonly', '无法读取设备身份。', (store) => store.get('primary'));
}

async function writeIdentity(identity: WebIdentity): Promise<void> {
  await inStore('readwrite', '无法保存设备身份。', (store) => store.put(identity));
}

/** Opens the database, does the one thing in a transaction of its own, and closes it in any case. */
async function inStore<Result>(
  mode: IDBTransactionMode,
  failure: string,
  work: (store: IDBObjectStore) => IDBRequest<Result>,
): Promise<Result> {
  const database = await openDatabase();
  try {
    return await new Promise((resolve, reject) => {
      const transaction = database.transaction(STORE, mode);
      const request = work(transaction.objectStore(STORE));
      transaction.oncomplete = () => resolve(request.result);
      transaction.onerror = () => reject(transaction.error ?? request.error ?? new Error(failure));
      transaction.onabort = () => reject(transaction.error ?? new Error('设备身份保存被中止。'));
    });
  } finally {
    database.close();
  }
}

function openDatabase(): Promise<IDBDatabase> {
  return new Promise((resolve, reject) => {
    const request = indexedDB.open(DATABASE, 1);
    request.onupgradeneeded = () => {
      if (!request.result.objectStoreNames.contains(STORE))
        request.result.createObjectStore(STORE, { keyPath: 'id' });
    };
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error ?? new Error('无法打开设备身份数据库。'));
  });
}
