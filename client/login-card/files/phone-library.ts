// The phone app keeps card files in a folder among the pictures. Its plugin is foreign: any operation may be
// missing, and every answer is read here.
import { recordOf, recordsOf } from '../../../game/base/json.ts';
import { base64ToBytes, bytesToBase64 } from '../../../game/login-card/bytes.ts';
import { firstText, wholeNumber } from '../../../game/login-card/fields.ts';
import { type CardStoragePlugin, phoneBridge, reportsNativePlatform } from '../../platform/native-bridges.ts';
import type { CardFile, CardStorageResult } from './types.ts';

export const LOGIN_CARD_MANAGED_FOLDER = '玄契转盘登录卡';
const CANNOT_READ = '当前软件版本不支持读取相册登录卡，请先更新安卓版。';

export interface ManagedLoginCardEntry {
  filename: string;
  /** The file's size. */
  bytes: number;
  modifiedAt: number;
  /** Under this the file is read and overwritten. */
  contentUri: string;
}

export interface ManagedLoginCardFile {
  filename: string;
  contentUri: string;
  bytes: Uint8Array;
}

/**
 * Managing the library takes all three operations. saveOnPhone asks for saveCard alone, so it can
 * save this way even where this returns false.
 */
export function supportsManagedLoginCardStorage(): boolean {
  const { saveCard, readCard, listCards } = plugin();
  return Boolean(saveCard && readCard && listCards);
}

export const supportsManagedLoginCardImport = (): boolean =>
  supportsManagedLoginCardStorage() && Boolean(plugin().pickCard);

export async function listManagedLoginCards(): Promise<ManagedLoginCardEntry[]> {
  const storage = plugin();
  // A missing operation throws instead of giving an empty list, which would look like a library
  // without cards.
  if (!storage.listCards) throw new Error(CANNOT_READ);
  return recordsOf(recordOf(await storage.listCards()).cards).map((entry) => ({
    filename: firstText(entry.filename),
    bytes: wholeNumber(entry.bytes),
    modifiedAt: wholeNumber(entry.modifiedAt),
    contentUri: firstText(entry.contentUri),
  }));
}

export async function readManagedLoginCard(contentUri: string): Promise<ManagedLoginCardFile> {
  const storage = plugin();
  if (!storage.readCard) throw new Error(CANNOT_READ);
  return readFile(await storage.readCard({ contentUri }));
}

/** Opens the system's file picker. */
export async function pickManagedLoginCard(): Promise<
  { cancelled: true } | (ManagedLoginCardFile & { cancelled: false })
> {
  const storage = plugin();
  if (!storage.pickCard) throw new Error('当前软件版本不支持导入登录卡，请先更新安卓版。');
  const answer = await storage.pickCard();
  // The cancel mark is looked at before the file is read, since a cancelled pick has no file to
  // decode.
  return recordOf(answer).cancelled ? { cancelled: true } : { ...readFile(answer), cancelled: false };
}

/** Into the library, over the card's earlier file; an older app has only a folder of its own. */
export async function saveOnPhone(file: CardFile): Promise<CardStorageResult> {
  const { filename, type, ownerId, contentUri } = file;
  const storage = plugin();
  // The bytes go to the plugin as base64 text, whichever of the two ways of saving is taken;
  // readFile turns such text back into bytes.
  const bytesBase64 = bytesToBase64(file.bytes);
  if (storage.saveCard) {
    // ownerId and contentUri tell the plugin which card this is and where its earlier file lies;
    // both may be empty. What the answer leaves out is filled in below from the request and the
    // folder's name.
    const answer = recordOf(await storage.saveCard({ filename, ownerId, contentUri, bytesBase64 }));
    return {
      ok: true,
      mode: 'native-managed',
      filename: firstText(answer.filename, filename),
      folderName: firstText(answer.folderName, LOGIN_CARD_MANAGED_FOLDER),
      relativePath: firstText(answer.relativePath, `Pictures/${LOGIN_CARD_MANAGED_FOLDER}/`),
      contentUri: firstText(answer.contentUri),
      overwritten: answer.overwritten === true,
    };
  }
  // The older operation has other field names and is given neither ownerId nor contentUri, so it
  // cannot be told which earlier file to replace.
  if (!storage.saveLoginCard) throw new Error('软件内部存储组件不可用，请更新安卓版后重新保存登录卡。');
  const answer = recordOf(
    await storage.saveLoginCard({ fileName: filename, mimeType: type, base64Data: bytesBase64 }),
  );
  // This operation can report failure in its answer instead of throwing. The plugin's own error
  // text goes before the general one.
  if (!answer.ok) throw new Error(firstText(answer.error, '登录卡写入软件内部目录失败。'));
  // Without a path in the answer, a file named a.png is reported as login-cards/a.png.
  const relativePath = firstText(answer.relativePath, `login-cards/${filename}`);
  return { ok: true, mode: 'native-internal', filename, relativePath };
}

function readFile(answer: unknown): ManagedLoginCardFile {
  const { filename, contentUri, bytesBase64 } = recordOf(answer);
  return {
    filename: firstText(filename),
    contentUri: firstText(contentUri),
    bytes: base64ToBytes(firstText(bytesBase64)),
  };
}

/** A bridge complains when a plugin is registered twice. */
const registered = new WeakMap<object, CardStoragePlugin>();

/** Without any operation where there is no phone. */
function plugin(): CardStoragePlugin {
  const bridge = phoneBridge();
  // An empty object lets callers test for each operation in one way, whether there is no phone, no
  // plugin or only an old one.
  if (!bridge || !reportsNativePlatform(bridge)) return {};
  try {
    // The order matters: registerPlugin is the last resort, and its result is kept for the bridge,
    // so later calls do not register again.
    const found =
      registered.get(bridge) ??
      bridge.Plugins?.LoginCardStorage ??
      bridge.registerPlugin?.('LoginCardStorage');
    // Only a plugin that was found is kept; after a miss the next call looks again.
    if (found) registered.set(bridge, found);
    return found ?? {};
  } catch {
    // A bridge that throws here is treated like one without the plugin.
    return {};
  }
}
