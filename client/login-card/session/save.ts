// How a change of the loaded card reaches its picture, its file and the tab.
import { isoTime } from '../../../game/login-card/fields.ts';
import { formatManagedLoginCardFilename } from '../../../game/login-card/file-names.ts';
import { createBlankPngBytes, embedLoginPayloadInPng } from '../../../game/login-card/png.ts';
import { breathe } from '../../platform/pause.ts';
import { supportsManagedLoginCardStorage } from '../files/phone-library.ts';
import { saveLoginCardFile } from '../files/save-file.ts';
import type { CardStorageResult } from '../files/types.ts';
import { dispatchAuthChanged } from './news.ts';
import { inSaveQueue } from './queues.ts';
import { hasAdminSession, persistSession, session } from './session.ts';

export interface Delivery {
  /** Hands the file to the browser. The phone's library takes every save anyway. */
  download?: boolean;
  downloadFilename?: string;
}

export interface WrittenCard {
  filename: string;
  /** Null when no file was to be saved. */
  storage: CardStorageResult | null;
}

/** Saves the card without a word to the player or to the server. */
export const saveQuietly = (): Promise<WrittenCard> => inSaveQueue(writeCard);

/** One save. Only for a task of the save queue. */
export async function writeCard({ download, downloadFilename }: Delivery = {}): Promise<WrittenCard> {
  // Another card may be loaded while the file is written; what is learnt of the file belongs to this one.
  const held = session;
  const { payload } = held;
  if (!payload) throw new Error('没有可保存的登录卡数据。');
  const now = Date.now();
  payload.updatedAt = isoTime(now);
  const hasLibrary = supportsManagedLoginCardStorage();
  const { ownerId, nickname } = payload;
  const ownName = held.managedFilename || formatManagedLoginCardFilename(nickname, ownerId);
  const filename = hasLibrary ? ownName : downloadFilename || ownName;
  let storage: CardStorageResult | null = null;
  if (hasLibrary || download) {
    const face = held.pngBytes ?? createBlankPngBytes();
    const bytes = embedLoginPayloadInPng(face, payload, now, hasAdminSession());
    held.pngBytes = bytes;
    storage = await saveLoginCardFile(bytes, filename, { ownerId, contentUri: held.contentUri });
    held.contentUri = storage.contentUri || held.contentUri;
    held.managedFilename = storage.filename;
    held.fileName = storage.filename;
  }
  persistSession();
  await breathe();
  dispatchAuthChanged();
  return { filename, storage };
}
