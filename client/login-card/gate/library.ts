// The phone app's card library: it lists the cards that the app keeps, takes in others, and logs in with one.
import { messageOf } from '../../../game/base/errors.ts';
import { formatManagedLoginCardFilename } from '../../../game/login-card/file-names.ts';
import { extractLoginPayloadFromPng } from '../../../game/login-card/png.ts';
import { keepKeyboardIn } from '../../page/focus-trap.ts';
import { html, type Markup, show } from '../../page/markup.ts';
import {
  listManagedLoginCards,
  type ManagedLoginCardEntry,
  pickManagedLoginCard,
  readManagedLoginCard,
  supportsManagedLoginCardImport,
} from '../files/phone-library.ts';
import { findManagedLoginCardOverwriteTarget, getLoginCardStableIdentity } from '../files/same-card.ts';
import { saveLoginCardFile } from '../files/save-file.ts';
import { byId, onPress } from './controls.ts';
import { handleLoginFile } from './read-card.ts';

/**
 * Listing, importing and logging in share one modal, one status line and the list that was read
 * last. A refresh stores that list and draws a row for each entry, and a pressed row finds its
 * entry again by index. Importing checks the picked PNG before saving it, then refreshes. Logging
 * in reads the entry's bytes and hands them to the gate's card reader as a file. Failures of the
 * modal's buttons end in the status line, while those of opening go to the caller.
 */
const KIB = 1024;
const MIB = KIB * KIB;

/** A row's button names its place in this list. */
let listed: readonly ManagedLoginCardEntry[] = [];
/** Gets the keyboard back. */
let opener: Element | null = null;

export function bindLibrary(): void {
  // The shell may report its library late.
  refreshManagedLoginCardAvailability();
  window.addEventListener('capacitorNativeReady', refreshManagedLoginCardAvailability);
  for (const event of ['capacitorNativeReady', 'resume', 'visibilitychange'])
    document.addEventListener(event, refreshManagedLoginCardAvailability);

  keepKeyboardIn(byId('loginCardLibraryModal'));
  onPress('loginCardLibraryImportBtn', () => importManagedLoginCard().catch(fail('导入登录卡失败。')));
  onPress('loginCardLibraryRefreshBtn', () =>
    refreshLoginCardLibrary().catch(fail('刷新登录卡保存库失败。')),
  );
  // One handler on the modal serves rows that are redrawn with each refresh.
  onPress('loginCardLibraryModal', ({ target }) => {
    if (!(target instanceof Element)) return;
    if (target.closest('[data-login-card-library-close]')) closeLoginCardLibrary();
    const place = target
      .closest('[data-login-card-library-use]')
      ?.getAttribute('data-login-card-library-use');
    // The place is still text here, so "0" counts as true and the first row works. An index
    // outside the list gives undefined, which is refused as an invalid location.
    if (place) useManagedLoginCard(listed[Number(place)]).catch(fail('读取登录卡失败。'));
  });
}

export async function openLoginCardLibrary(): Promise<void> {
  if (!supportsManagedLoginCardImport()) throw new Error('当前环境不支持软件内部登陆卡保存库。');
  // Must be noted before the import button takes the focus, or closing would return the keyboard
  // to the wrong element.
  opener = document.activeElement;
  setOpen(true);
  byId('loginCardLibraryImportBtn')?.focus();
  await refreshLoginCardLibrary();
}

/**
 * May be called while the library is closed: without an opener the focus stays where it is.
 */
export function closeLoginCardLibrary(): void {
  setOpen(false);
  if (opener instanceof HTMLElement) opener.focus();
  opener = null;
}

function setOpen(isOpen: boolean): void {
  byId('loginCardLibraryModal')?.toggleAttribute('hidden', !isOpen);
  document.body.classList.toggle('login-card-library-open', isOpen);
}

function refreshManagedLoginCardAvailability(): void {
  const isAvailable = supportsManagedLoginCardImport();
  byId('loginCardManagedReadBtn')?.toggleAttribute('hidden', !isAvailable);
  if (!isAvailable) closeLoginCardLibrary();
}

async function refreshLoginCardLibrary(message = ''): Promise<void> {
  tell('正在读取登录卡……');
  // Replaced only once the listing has succeeded. After a failure the old rows and the old list
  // still match.
  listed = await listManagedLoginCards();
  const none = html`<li class="help">保存库中还没有登录卡，请点击“导入登录卡”。</li>`;
  show(byId('loginCardLibraryList'), listed.length > 0 ? html`${listed.map(drawEntry)}` : none);
  const found =
    listed.length > 0 ? `已找到 ${listed.length} 张登录卡。` : '保存库为空，可以从文件中导入登录卡。';
  // An import passes its result in here, since the reading notice above would overwrite anything
  // told earlier.
  tell(message || found);
}

async function useManagedLoginCard(entry: ManagedLoginCardEntry | undefined): Promise<void> {
  if (!entry?.contentUri) throw new Error('登录卡位置无效。');
  tell('正在鉴定并读取登录卡……');
  const { bytes, filename, contentUri } = await readManagedLoginCard(entry.contentUri);
  const file = new File([bytes.slice()], filename || entry.filename || '登录卡.png');
  // A card that cannot be read is reported at the gate and does not throw, so the library closes
  // in that case too.
  await handleLoginFile(file, { contentUri: contentUri || entry.contentUri });
  closeLoginCardLibrary();
}

/** A card that the library holds already is overwritten in its place. */
async function importManagedLoginCard(): Promise<void> {
  tell('请选择要导入的 PNG 登录卡……');
  const picked = await pickManagedLoginCard();
  if (picked.cancelled) return tell('已取消导入。');
  const payload = extractLoginPayloadFromPng(picked.bytes, Date.now());
  if (!payload) throw new Error('这张 PNG 内没有本站登录卡数据，未加入保存库。');
  const ownerId = getLoginCardStableIdentity(payload);
  if (!ownerId) throw new Error('登录卡缺少有效身份，未加入保存库。');
  const earlier = await findManagedLoginCardOverwriteTarget(
    payload,
    await listManagedLoginCards(),
    readPayload,
  );
  // An earlier entry without a filename still gets a formatted one. An empty contentUri means that
  // there is nothing to overwrite.
  const filename = earlier?.filename || formatManagedLoginCardFilename(payload.nickname, ownerId);
  const contentUri = earlier?.contentUri ?? '';
  const { overwritten } = await saveLoginCardFile(picked.bytes, filename, { ownerId, contentUri });
  await refreshLoginCardLibrary(
    overwritten ? '登录卡已完整覆写：卡面与内部数据均已更新。' : '登录卡鉴定通过，已加入保存库。',
  );
}

async function readPayload({ contentUri }: ManagedLoginCardEntry) {
  return extractLoginPayloadFromPng((await readManagedLoginCard(contentUri)).bytes, Date.now());
}

function drawEntry({ filename, bytes, modifiedAt }: ManagedLoginCardEntry, place: number): Markup {
  return html`<li>
    <p><b>${filename || '未命名登录卡'}</b><small>${formatSize(bytes)} · ${formatMoment(modifiedAt)}</small></p>
    <button type="button" class="plate" data-login-card-library-use="${place}">使用此卡登录</button>
  </li>`;
}

/**
 * 1536 bytes give "2 KB", rounded to whole units, and 1572864 give "1.5 MB".
 */
function formatSize(bytes: number): string {
  if (bytes >= MIB) return `${(bytes / MIB).toFixed(1)} MB`;
  return bytes >= KIB ? `${Math.round(bytes / KIB)} KB` : `${bytes} B`;
}

/**
 * An invalid date yields NaN, which fails the comparison just as zero and negative times do.
 */
function formatMoment(milliseconds: number): string {
  const moment = new Date(milliseconds);
  return moment.getTime() > 0 ? moment.toLocaleString('zh-CN') : '时间未知';
}

/**
 * A message told without the flag also clears the error mark of the one before.
 */
function tell(message: string, isError = false): void {
  const line = byId('loginCardLibraryStatus');
  if (!line) return;
  line.textContent = message;
  line.dataset.error = String(isError);
}

const fail = (fallback: string) => (error: unknown) => tell(messageOf(error, fallback), true);
