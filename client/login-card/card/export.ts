// The loaded card leaves the page as a file.
import { formatLoginCardDownloadFilename } from '../../../game/login-card/file-names.ts';
import { isCompetitionRosterComplete } from '../../../game/login-card/limits.ts';
import { hasAdminSession, loadedCard } from '../session/session.ts';
import { persistCurrentLoginCard, type SaveOptions } from './persist.ts';

/**
 * Saves the loaded card through `persistCurrentLoginCard` with a download, under a name that tells
 * whether its competition roster is full. Without a loaded card it throws before anything is
 * saved. The reminder to hand in a full card waits for the save, so a save that rejects shows
 * none.
 */
interface ExportOptions extends SaveOptions {
  /** False spares the holder of a full competition card the reminder. */
  competitionDoneMessage?: boolean;
}

export async function exportCurrentLoginCard({
  competitionDoneMessage = true,
  ...options
}: ExportOptions = {}) {
  const payload = loadedCard();
  if (!payload) throw new Error('没有可导出的登录卡数据。');
  const { nickname } = payload;
  const isComplete = isCompetitionRosterComplete(payload, hasAdminSession());
  const filename = isComplete
    ? `${nickname}的比赛卡（已完成抽取）.png`
    : formatLoginCardDownloadFilename(nickname);
  // These come after the spread, so a caller's own `download` or `downloadFilename` gives way.
  const saving = { ...options, download: true, downloadFilename: filename };
  const { storage } = await persistCurrentLoginCard(saving);
  if (isComplete && competitionDoneMessage) window.alert('请记得把完成的角色卡发给管理员。');
  return { ok: true, filename, characterCount: payload.characters.length, storage };
}
