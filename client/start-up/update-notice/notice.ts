// The update notice: what its two halves share. The page half shows it while the page loads; the runtime half
// takes the name over later. Both drive the same modal, each with a mark and a build of its own.

export interface UpdateNotice {
  /** Whether the notice was shown. */
  show(): boolean;
  close(): void;
  /** The login gate's controls wait for this. */
  isReady(): boolean;
  isSeen(): boolean;
  readonly buildVersion: string;
}

export interface UpdateNoticeNews {
  buildVersion: string;
  ready: boolean;
  seen: boolean;
  visible: boolean;
  /** Only the page half speaks before the runtime exists. */
  early?: true;
}

/** While the notice is open, the gate behind it neither scrolls nor takes the keyboard. */
export function setNoticeOpen(modal: HTMLElement, open: boolean): void {
  modal.hidden = !open;
  document.body.classList.toggle('update-modal-open', open);
  const gate = document.getElementById('loginCardGate');
  if (gate) gate.inert = open;
  (open ? modal : gate)?.focus();
}

declare module '../../../game/registry/namespaces.ts' {
  interface Namespaces {
    VeskUpdateNotice: UpdateNotice;
  }
}

declare module '../../platform/page-events.ts' {
  interface PageEvents {
    'vesk-update-notice-ready': UpdateNoticeNews;
  }
}
