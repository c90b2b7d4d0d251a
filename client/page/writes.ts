// The small writes by which a view is drawn, into elements that the page may lack.

/** The same words are not written again: a screen reader would say them once more. */
export function setText(element: Element | null | undefined, text: string): void {
  if (element && element.textContent !== text) element.textContent = text;
}

export function setValue(control: { value: string } | null | undefined, value: string): void {
  if (control) control.value = value;
}

export function setShown(element: Element | null | undefined, isShown: boolean): void {
  element?.toggleAttribute('hidden', !isShown);
}

/** A layer over the page is hidden from a screen reader in so many words. */
export function setLayerShown(layer: Element | null | undefined, isShown: boolean): void {
  setShown(layer, isShown);
  layer?.setAttribute('aria-hidden', String(!isShown));
}

export function setEnabled(control: Element | null | undefined, isEnabled: boolean): void {
  control?.toggleAttribute('disabled', !isEnabled);
}

/** Answers whether the select has such an option. */
export function pickOption(select: HTMLSelectElement | undefined, wanted: string): boolean {
  if (!select || ![...select.options].some(({ value }) => value === wanted)) return false;
  select.value = wanted;
  return true;
}
