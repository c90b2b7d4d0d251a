// What a phone lays over the open panel: a part of the wheel page by itself (状态, 设置), the list of all ways
// through the game (更多), the settings of the whole page. One lies there at a time; a tab or a step back
// takes it away. A wide screen shows the same parts beside the wheel.
import { listen } from '../platform/page-events.ts';
import { els } from './elements.ts';
import { onClick } from './handlers.ts';

/** Where the keyboard goes on when the layer is gone. */
let opener: HTMLElement | null = null;

export function bindLayers(): void {
  document.addEventListener('click', ({ target }) => {
    const control = target instanceof Element ? target.closest<HTMLElement>('button') : null;
    if (control?.dataset.opensSheet) openSheet(control.dataset.opensSheet);
    else if (control?.hasAttribute('data-closes-sheet')) closeLayers();
  });
  onClick(moreButton(), () => (isListOpen() ? closeLayers() : openList()));
  onClick(els.globalSettingsBtn, () => toggleGlobalSettingsPanel());
  onClick(els.globalSettingsCloseBtn, () => toggleGlobalSettingsPanel(false));
  listen('vesk-mobile-back-request', (_request, event) => {
    if (closeLayers()) event.preventDefault();
  });
}

/** Opens or closes the settings of the whole page; without a wish, the other way round than now. */
function toggleGlobalSettingsPanel(opens = els.globalSettingsPanel?.hidden === true): void {
  const panel = els.globalSettingsPanel;
  if (!panel) return;
  if (opens) closeLayers();
  panel.hidden = !opens;
  els.globalSettingsBtn?.setAttribute('aria-expanded', String(opens));
  const first = els.aiProviderMode?.disabled === false ? els.aiProviderMode : els.globalSettingsCloseBtn;
  // On a phone its button waits in the closed list.
  const way = moreButton()?.offsetParent ? moreButton() : els.globalSettingsBtn;
  const next = opens ? first : way;
  next?.focus();
}

/** Shows the open panel again; whether anything lay over it. */
export function closeLayers(): boolean {
  const frame = document.querySelector<HTMLElement>('[data-sheet]');
  const hadList = isListOpen();
  const hadSettings = els.globalSettingsPanel?.hidden === false;
  if (frame) delete frame.dataset.sheet;
  if (hadList && els.topbar?.contains(document.activeElement)) moreButton()?.focus();
  if (hadList) setListOpen(false);
  if (hadSettings) toggleGlobalSettingsPanel(false);
  if (frame) opener?.focus();
  return frame !== null || hadList || hadSettings;
}

/** Opens the layer in which the element waits unseen, if it is in one. */
export function openLayerOf(element: Element): void {
  if (element.getClientRects().length > 0) return;
  if (element.closest('.wheel-settings-panel')) openSheet('settings');
  else if (els.topbar?.contains(element) && moreButton()?.offsetParent) openList();
}

function openSheet(name: string): void {
  const frame = document.querySelector<HTMLElement>('.app');
  if (!frame) return;
  closeLayers();
  opener = document.activeElement instanceof HTMLElement ? document.activeElement : null;
  frame.dataset.sheet = name;
  const closers = [...frame.querySelectorAll<HTMLElement>('[data-closes-sheet]')];
  closers.find((control) => control.offsetParent !== null)?.focus();
}

function openList(): void {
  closeLayers();
  setListOpen(true);
}

function setListOpen(isOpen: boolean): void {
  els.topbar?.classList.toggle('open', isOpen);
  const button = moreButton();
  button?.setAttribute('aria-expanded', String(isOpen));
  if (button) button.textContent = isOpen ? '关闭' : '更多';
}

const isListOpen = (): boolean => els.topbar?.classList.contains('open') ?? false;

const moreButton = (): HTMLElement | undefined => document.getElementById('moreBtn') ?? undefined;
