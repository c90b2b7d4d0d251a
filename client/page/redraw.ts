// A list whose news may come at any moment, also while somebody uses it.
import { type Markup, show } from './markup.ts';

/** What is ticked stays so, and what has the keyboard's focus keeps it, as long as the list still has it. */
export function redrawList(list: Element | null | undefined, content: Markup): void {
  const { activeElement: focused } = document;
  const hadFocus = list?.contains(focused);
  const ticked = [...(list?.querySelectorAll('input:checked') ?? [])];
  show(list, content);
  for (const control of list?.querySelectorAll<HTMLElement>('button, input') ?? []) {
    if (control instanceof HTMLInputElement) control.checked = ticked.some((box) => box.isEqualNode(control));
    if (hadFocus && control.isEqualNode(focused)) control.focus({ preventScroll: true });
  }
}
