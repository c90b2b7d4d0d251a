// The night's one sheet. Whoever opens it waits for the answer; whoever comes next replaces it.

import type { DialogAction } from '../../../game/expedition/types.ts';
import { els } from '../../page/elements.ts';
import { getModalFocusableElements, trapTab } from '../../page/focus-trap.ts';
import { html, type Markup, show } from '../../page/markup.ts';
import { isStillUnread, letRead } from '../../page/reading-time.ts';
import { setLayerShown } from '../../page/writes.ts';
import { activateModalLayer, deactivateModalLayer, isTopModalLayer } from '../../platform/modal-stack.ts';

/**
 * Shows one sheet at a time in a shared element and resolves a promise with the answer. showModal
 * ends the sheet still open, whose waiter gets null, then fills the element and lets
 * bindModalSession listen for clicks and keys. The ways out meet in that session's `close`, which
 * activeModalClose holds so that the next sheet can call it.
 */
export interface Sheet {
  title: Markup;
  /** A button in it that carries `data-velin-answer` answers as an action does. */
  body: Markup;
  actions: readonly DialogAction[];
  /**
   * Whether Escape, the backdrop and the close button may answer null. A sheet that replaces this
   * one closes it either way.
   */
  closable: boolean;
  /** What its styles know it by. */
  look: string;
}

type Close = (answer: string | null) => void;

let activeModalClose: Close | undefined;

export const isModalOpen = (): boolean => activeModalClose !== undefined;
const dismissActiveModal = (answer: string | null = null): void => activeModalClose?.(answer);

/** The id of what was pressed, or null. */
export function showModal({ title, body, actions, closable, look }: Sheet): Promise<string | null> {
  const modal = els.velinModal;
  if (!modal) return Promise.resolve(null);
  // Must come before the new session starts: both use the same element, and a later close would
  // hide the new sheet.
  dismissActiveModal();
  modal.className = `velin-sheet ${look}`;
  show(els.velinModalTitle, title);
  show(els.velinModalBody, body);
  show(els.velinModalActions, html`${actions.map(drawAction)}`);
  els.velinModalCloseBtn?.toggleAttribute('hidden', !closable);
  return new Promise((resolve) => bindModalSession(modal, resolve, closable));
}

function drawAction({ id, label, primary, disabled, hint }: DialogAction): Markup {
  const button = html`<button type="button" class="${primary ? 'primary' : 'plate secondary'}" data-velin-answer="${id}"${
    disabled && html` disabled title="${hint}"`
  }>${label}</button>`;
  return primary ? html`<div class="edge low">${button}</div>` : button;
}

function bindModalSession(modal: HTMLElement, resolve: Close, closable: boolean): void {
  const sheet = modal.querySelector<HTMLElement>(':scope > div') ?? modal;
  const opener = document.activeElement;
  const session = new AbortController();
  const { signal } = session;

  function close(answer: string | null): void {
    // Aborting removes both listeners, so an old session cannot answer for the next sheet.
    session.abort();
    activeModalClose = undefined;
    setShown(modal, false);
    // Queued ahead of the resolve, so focus is sent back to the opener before the waiting code
    // goes on.
    queueMicrotask(() => opener instanceof HTMLElement && opener.focus({ preventScroll: true }));
    resolve(answer);
  }

  function followClick({ target }: MouseEvent): void {
    if (!(target instanceof Element) || isStillUnread(sheet)) return;
    // The search goes upwards, so a press on an icon inside a button counts; `:enabled` leaves out
    // disabled buttons.
    const answer = target.closest<HTMLElement>('[data-velin-answer]:enabled')?.dataset.velinAnswer;
    if (answer !== undefined) close(answer);
    else if (closable && (target === modal || target === els.velinModalCloseBtn)) close(null);
  }

  function followKey(event: KeyboardEvent): void {
    // With another layer on top, Tab and Escape belong to that one.
    if (!isTopModalLayer(modal)) return;
    trapTab(modal, event);
    if (event.key !== 'Escape') return;
    // Escape is consumed even when the sheet may not be closed yet or at all.
    event.preventDefault();
    if (closable && !isStillUnread(sheet)) close(null);
  }

  activeModalClose = close;
  modal.addEventListener('click', followClick, { signal });
  document.addEventListener('keydown', followKey, { signal, capture: true });
  setShown(modal, true);
  els.velinModalBody?.scrollTo(0, 0);
  letRead(sheet, () => {
    // Focus goes to the first enabled answer, or failing that to the first focusable element.
    const first = modal.querySelector<HTMLElement>('[data-velin-answer]:enabled');
    (first ?? getModalFocusableElements(modal)[0])?.focus({ preventScroll: true });
  });
}

/** For whatever covers the whole page. */
export function setShown(layer: HTMLElement, isShown: boolean): void {
  setLayerShown(layer, isShown);
  if (isShown) activateModalLayer(layer);
  else deactivateModalLayer(layer);
}
