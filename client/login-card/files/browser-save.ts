// How a browser takes a card: as a download, or on an iPhone through the share sheet.
import { recordOf } from '../../../game/base/json.ts';
import { offerFile } from '../../platform/download.ts';
import type { CardFile, CardStorageResult } from './types.ts';

const OBJECT_URL_REVOKE_DELAY_MS = 60_000;

export function detectMobileBrowser(): boolean {
  // The user agent decides first. Failing that, a coarse pointer counts as mobile up to a width of
  // 1024: a touch screen 1024 wide passes, one 1025 wide does not.
  if (/Android|iPhone|iPad|iPod|Mobile/i.test(navigator.userAgent)) return true;
  return window.matchMedia?.('(pointer: coarse)').matches === true && window.innerWidth <= 1024;
}

export async function triggerBrowserSave({ bytes, filename, type }: CardFile): Promise<CardStorageResult> {
  const file = new File([bytes.slice()], filename, { type });
  if (isIosLike() && canShare(file)) {
    try {
      await navigator.share({ files: [file], title: filename });
      return { ok: true, mode: 'browser-share', filename };
    } catch (error) {
      // AbortError means that the share sheet was dismissed. Returning here keeps the download
      // below from handing over a file the player has just declined; after any other error the
      // download is tried instead.
      if (recordOf(error).name === 'AbortError')
        return { ok: false, cancelled: true, mode: 'browser-share', filename };
    }
  }
  if (typeof URL.createObjectURL !== 'function')
    throw new Error('当前浏览器不支持文件下载，请更换系统浏览器后重试。');
  offerFile(filename, file, { releaseAfterMs: OBJECT_URL_REVOKE_DELAY_MS, inNewTab: isIosLike() });
  return { ok: true, mode: 'browser-download', filename };
}

/** An iPad calls itself a Mac; its touch screen gives it away. */
const isIosLike = (): boolean =>
  /iPad|iPhone|iPod/i.test(navigator.userAgent) ||
  (navigator.platform === 'MacIntel' && navigator.maxTouchPoints > 1);

function canShare(file: File): boolean {
  try {
    // Where the browser has share but no canShare to ask, the file is assumed to be shareable; a
    // refusal then ends in the download.
    return typeof navigator.share === 'function' && (navigator.canShare?.({ files: [file] }) ?? true);
  } catch {
    return false;
  }
}
