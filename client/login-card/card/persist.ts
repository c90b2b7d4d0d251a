// The whole save: the card's file, then the server, then a word to the player.
import { nameCard } from '../../../game/login-card/name.ts';
import { LOGIN_CARD_MANAGED_FOLDER } from '../files/phone-library.ts';
import { closeSeasonOrder } from '../server/season-order.ts';
import { enqueueLoginCardServerSync } from '../server/sync.ts';
import { inSaveQueue } from '../session/queues.ts';
import { type Delivery, type WrittenCard, writeCard } from '../session/save.ts';
import { isLoaded, loadedCard, persistSession } from '../session/session.ts';
import { setManagerStatus } from '../status-lines.ts';

export interface SaveOptions extends Delivery {
  /** The player gives the card another name. */
  nickname?: string;
  syncServer?: boolean;
  /** False leaves the manager's status line alone. */
  message?: boolean;
}

export interface SavedCard extends WrittenCard {
  ok: true;
  serverSync: { ok: boolean; skipped?: boolean };
}

/** Fails when the picture or the file does; a server that fails only shows in `serverSync`. */
export function persistCurrentLoginCard(options: SaveOptions = {}): Promise<SavedCard> {
  const { nickname, syncServer = true, message = true } = options;
  const renamed = nickname && loadedCard();
  if (renamed) {
    nameCard(renamed, nickname, 'given');
    // The save before this one may wait for a silent server, and the page may be loaded anew meanwhile.
    persistSession();
  }
  return inSaveQueue(async () => {
    const payload = loadedCard();
    const written = await writeCard(options);
    if (payload && written.storage?.ok) closeSeasonOrder(payload);
    const saved: SavedCard = { ok: true, ...written, serverSync: { ok: true, skipped: true } };
    if (payload && syncServer) {
      saved.serverSync = await enqueueLoginCardServerSync(payload);
      // The phone's library overwrites its file with what the server added. A browser has had its one file.
      if (saved.serverSync.ok && isLoaded(payload)) await writeCard();
    }
    if (message && payload && isLoaded(payload)) setManagerStatus(describeSave(saved));
    return saved;
  });
}

function describeSave({ filename, storage, serverSync }: SavedCard): string {
  if (!storage?.ok) return '当前为浏览器模式，修改已保存在本次会话；请点击“导出登录卡副本”保存 PNG。';
  if (storage.mode !== 'native-managed') return `已生成并交给系统保存：${filename}。`;
  const trouble = serverSync.ok || serverSync.skipped ? '' : ' 云端同步暂时失败，本地文件不受影响。';
  return `已自动保存到相册目录 Pictures/${LOGIN_CARD_MANAGED_FOLDER}，并覆写原文件：${storage.filename}。${trouble}`;
}
