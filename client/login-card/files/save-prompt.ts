// A phone's browser hands a file over only from within a tap, and the tap that asked for the card is long past
// when the card is ready. So the player is asked for one more.
import { ask } from '../../page/question.ts';
import { triggerBrowserSave } from './browser-save.ts';
import type { CardFile, CardStorageResult } from './types.ts';

export async function promptForMobileSave(file: CardFile): Promise<CardStorageResult> {
  const answer = await ask({
    title: '登录卡已经生成',
    text: '请再点一次“保存登录卡”，浏览器会把文件保存到下载目录；iPhone 会打开系统分享页，可选择“存储到文件”。',
    answers: { postpone: '稍后保存', save: '保存登录卡' },
  });
  if (answer === 'save') return triggerBrowserSave(file);
  return { ok: false, cancelled: true, mode: 'mobile-confirmation', filename: file.filename };
}
