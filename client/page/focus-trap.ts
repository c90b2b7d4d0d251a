// What lies over the page keeps the keyboard to itself.

const FOCUSABLE =
  'button:enabled, summary, [href], :is(input, select, textarea):enabled, [tabindex]:not([tabindex="-1"])';

export function getModalFocusableElements(modal: Element): HTMLElement[] {
  // Elements that are not rendered have no client rects and drop out; the rest keep document
  // order.
  return [...modal.querySelectorAll<HTMLElement>(FOCUSABLE)].filter(
    (each) => each.getClientRects().length > 0,
  );
}

export function keepKeyboardIn(modal: HTMLElement | null | undefined): void {
  modal?.addEventListener('keydown', (event) => trapTab(modal, event));
}

export function trapTab(modal: Element, event: KeyboardEvent): void {
  if (event.key !== 'Tab') return;
  // Collected anew at each Tab, so buttons that were enabled or hidden meanwhile are counted
  // rightly.
  const stops = getModalFocusableElements(modal);
  if (event.shiftKey) stops.reverse();
  // The last stop in the direction of travel is left out. With A, B, C the browser itself moves on
  // from A and B, while Tab on C goes to A; with Shift the list is C, B, A, and A leads to C.
  const isBetween = stops.slice(0, -1).some((stop) => stop === document.activeElement);
  if (isBetween) return;
  // Also reached when the modal has no stop at all: the key is then swallowed and the focus stays
  // where it is.
  event.preventDefault();
  stops[0]?.focus();
}
