// A phone's browser hands a file over only from within a tap, and the tap that asked for the card is long past
// when the card is ready. So the player is asked for one more.
import { html, show } from '../../page/markup.ts';
import { triggerBrowserSave } from './browser-save.ts';
import type { CardFile, CardStorageResult } from './types.ts';

export function promptForMobileSave(file: CardFile): Promise<CardStorageResult> {
  const dialog = createDialog();
  return new Promise<CardStorageResult>((resolve) => {
    const postpone = (): void =>
      resolve({ ok: false, cancelled: true, mode: 'mobile-confirmation', filename: file.filename });
    const save = dialog.querySelector<HTMLButtonElement>('[data-save]');
    save?.addEventListener('click', () => {
      save.disabled = true;
      resolve(triggerBrowserSave(file));
    });
    dialog.querySelector('[data-postpone]')?.addEventListener('click', postpone);
    // Every later save waits for this one, so no way of closing may leave it unanswered.
    dialog.addEventListener('close', postpone);
    dialog.showModal();
    save?.focus();
  }).finally(() => {
    dialog.close();
    dialog.remove();
  });
}

function createDialog(): HTMLDialogElement {
  const dialog = document.createElement('dialog');
  dialog.className = 'card-save-prompt enamel';
  dialog.setAttribute('aria-label', '保存登录卡');
  show(
    dialog,
    html`<h2>登录卡已经生成</h2>
      <p>请再点一次“保存登录卡”，浏览器会把文件保存到下载目录；iPhone 会打开系统分享页，可选择“存储到文件”。</p>
      <button type="button" data-postpone>稍后保存</button>
      <div class="edge"><button type="button" data-save>保存登录卡</button></div>`,
  );
  document.body.append(dialog);
  return dialog;
}
