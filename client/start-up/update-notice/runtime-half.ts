// Keeps the notice closable once the runtime runs, and tells the login gate again that it is ready.
import { APP_BUILD_VERSION } from '../../../game/base/build.ts';
import { lookUp, publish } from '../../../game/registry/namespaces.ts';
import { els } from '../../page/elements.ts';
import { announce } from '../../platform/page-events.ts';
import { sessionStore } from '../../platform/storage.ts';
import { setNoticeOpen } from './notice.ts';

export const V224_UPDATE_MODAL_SESSION_KEY = 'vesk-v3197-login-deferred-runtime-update-modal-seen';

let updateNoticeReady = false;
let updateNoticeEventsBound = false;

/** The runtime core calls it when it is evaluated; the page half's answer counts until the start-up begins. */
export function takeOverUpdateNotice(): void {
  // Asked before publishing: afterwards the name leads to this half, whose own flag is still
  // false, and the page half's answer would be lost. With no page half it starts as not ready.
  updateNoticeReady = lookUp('VeskUpdateNotice')?.isReady() ?? false;
  publish('VeskUpdateNotice', {
    show: showV224UpdateModal,
    close: closeV224UpdateModal,
    // Reads the flag on each call, so a later markUpdateNoticeReady shows through the published
    // object.
    isReady: () => updateNoticeReady,
    isSeen: isV224UpdateModalSeen,
    buildVersion: APP_BUILD_VERSION,
  });
}

export function markUpdateNoticeReady(): void {
  updateNoticeReady = true;
}

export function dispatchUpdateNoticeReady(): void {
  announce('vesk-update-notice-ready', {
    buildVersion: APP_BUILD_VERSION,
    ready: updateNoticeReady,
    seen: isV224UpdateModalSeen(),
    visible: isNoticeOpen(),
  });
}

export function showV224UpdateModal(): boolean {
  const modal = els.v224UpdateModal;
  // Marked first, so that the event below carries `ready: true` even when the modal is missing or
  // already seen.
  markUpdateNoticeReady();
  const shows = Boolean(modal) && !isV224UpdateModalSeen();
  if (modal && shows) setNoticeOpen(modal, true);
  dispatchUpdateNoticeReady();
  return shows;
}

export function closeV224UpdateModal(): void {
  const modal = els.v224UpdateModal;
  if (!modal) return;
  setNoticeOpen(modal, false);
  sessionStore.write(V224_UPDATE_MODAL_SESSION_KEY, APP_BUILD_VERSION);
}

export function isV224UpdateModalSeen(): boolean {
  return sessionStore.read(V224_UPDATE_MODAL_SESSION_KEY) === APP_BUILD_VERSION;
}

/** Binds the close controls, once per page. */
export function bindUpdateNoticeEvents(): void {
  // A second call would add another keydown listener, since its arrow function is new each time.
  if (updateNoticeEventsBound) return;
  updateNoticeEventsBound = true;
  els.v224UpdateModalClose?.addEventListener('click', closeV224UpdateModal);
  els.v224UpdateModal
    ?.querySelector('[data-v224-update-close]')
    ?.addEventListener('click', closeV224UpdateModal);
  document.addEventListener('keydown', (event) => {
    // Without the open check, an Escape pressed anywhere on the page would mark the notice as seen
    // before it was shown.
    if (event.key === 'Escape' && isNoticeOpen()) closeV224UpdateModal();
  });
}

/**
 * A missing modal counts as closed, since `undefined` is not `false`.
 */
const isNoticeOpen = (): boolean => els.v224UpdateModal?.hidden === false;
