// The sheet on which the credits are explained or sold. One lies over the page at a time, and keeps the keyboard.
import { els } from '../../page/elements.ts';
import { trapTab } from '../../page/focus-trap.ts';
import { html, type Markup, show } from '../../page/markup.ts';
import {
  activateModalLayer,
  deactivateModalLayer,
  isTopModalLayer,
  restoreNativeDialogForModal,
  suspendNativeDialogForModal,
} from '../../platform/modal-stack.ts';

/**
 * Undefined while no sheet is open. `focusOwner` gets the focus back on closing.
 */
let open: { overlay: HTMLElement; focusOwner: Element | null } | undefined;

/** The content has the title `#aiCreditsTitle`; `data-closes-credits` closes, `data-first-focus` has the focus. */
export function openOverlay(content: Markup, trigger?: Element | null): HTMLElement {
  // Comes first because closing returns the focus: when one sheet replaces another and no
  // `trigger` is given, `activeElement` below is then the element that opened the first, not a
  // button that is about to vanish.
  closeOverlay();
  const overlay = document.createElement('div');
  overlay.id = 'aiCreditsOverlay';
  overlay.className = 'ai-credits-overlay card-modal';
  show(
    overlay,
    html`<div class="backdrop" id="aiCreditsBackdrop" data-closes-credits></div>
      <div class="card-sheet enamel" role="dialog" aria-modal="true" aria-labelledby="aiCreditsTitle">${content}</div>`,
  );
  // One listener on the overlay also serves content that is put in later, and `closest` catches a
  // click on something inside a button.
  overlay.addEventListener('click', ({ target }) => {
    if (target instanceof Element && target.closest('[data-closes-credits]')) closeOverlay();
  });
  open = { overlay, focusOwner: trigger ?? document.activeElement };
  document.body.append(overlay);
  // Nothing can lie over a native dialog.
  suspendNativeDialogForModal(overlay, els.duelAiDesignerDialog);
  activateModalLayer(overlay);
  // In the capture phase, so it runs before handlers on the focused element. Removal must pass the
  // same flag, or the listener would stay.
  document.addEventListener('keydown', keepKeyboard, true);
  overlay.querySelector<HTMLElement>('[data-first-focus]')?.focus();
  return overlay;
}

function closeOverlay(): void {
  if (!open) return;
  const { overlay, focusOwner } = open;
  // Cleared before the rest, so a call that comes in during the clean-up, from a focus handler for
  // instance, returns at once.
  open = undefined;
  document.removeEventListener('keydown', keepKeyboard, true);
  deactivateModalLayer(overlay);
  overlay.remove();
  restoreNativeDialogForModal(overlay);
  // Harmless for a sheet that never had the class, so one way of closing serves them all.
  document.body.classList.remove('ai-credits-store-open');
  if (focusOwner instanceof HTMLElement) focusOwner.focus();
}

function keepKeyboard(event: KeyboardEvent): void {
  // A layer above this one keeps its own keys. While text is being composed, Escape belongs to the
  // input method and must not close the sheet.
  if (!open || !isTopModalLayer(open.overlay) || event.isComposing) return;
  if (event.key === 'Escape') {
    event.preventDefault();
    closeOverlay();
  } else trapTab(open.overlay, event);
}
