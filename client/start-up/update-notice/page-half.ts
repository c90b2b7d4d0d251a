// Shows the release notes once per browser session and build, before any module has loaded.
import { PAGE_BUILD_VERSION } from '../../../game/base/build.ts';
import { publish } from '../../../game/registry/namespaces.ts';
import { announce } from '../../platform/page-events.ts';
import { sessionStore } from '../../platform/storage.ts';
import { setNoticeOpen, type UpdateNotice } from './notice.ts';

const SEEN_KEY = 'vesk-v267-velin-phase1-update-modal-seen';

export function openUpdateNotice(): void {
  const modal = document.getElementById('v224UpdateModal');
  const closeButton = document.getElementById('v224UpdateModalClose');

  const tell = (news: { seen: boolean; visible: boolean }): void =>
    void announce('vesk-update-notice-ready', {
      buildVersion: PAGE_BUILD_VERSION,
      ready: true,
      ...news,
      early: true,
    });

  const notice: UpdateNotice = {
    show() {
      // Without the modal nothing is shown and nothing announced, so a listener must not count on
      // an early event.
      if (!modal) return false;
      const seen = notice.isSeen();
      if (!seen) setNoticeOpen(modal, true);
      tell({ seen, visible: !seen });
      return !seen;
    },
    close() {
      if (!modal) return;
      setNoticeOpen(modal, false);
      sessionStore.write(SEEN_KEY, PAGE_BUILD_VERSION);
      tell({ seen: true, visible: false });
    },
    isReady: () => true,
    // The mark holds a build, not a flag: after an update within the same session it no longer
    // matches, and the notice shows again.
    isSeen: () => sessionStore.read(SEEN_KEY) === PAGE_BUILD_VERSION,
    buildVersion: PAGE_BUILD_VERSION,
  };

  // These listeners stay bound after the takeover, so once the runtime half has bound its own, a
  // click runs both closes and writes both marks.
  modal?.querySelector('[data-v224-update-close]')?.addEventListener('click', notice.close);
  closeButton?.addEventListener('click', notice.close);
  // Published before it is shown, so that the name already answers when the announcement goes out.
  publish('VeskUpdateNotice', notice);
  notice.show();
}
