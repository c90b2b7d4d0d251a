// The room's status line, and the small writes by which its view is drawn. A page may lack any of the elements.
import { els } from '../../page/elements.ts';
import { pushDebugEvent } from '../connection/debug-log.ts';
import { debugDetailOf, onlineMessageOf } from '../errors.ts';

export function showStatus(text: string, isError = false): void {
  setText(els.onlineSyncStatus, text);
  els.onlineSyncStatus?.classList.toggle('error-text', isError);
}

export function showError(error: unknown): void {
  const message = onlineMessageOf(error);
  const detail = debugDetailOf(error);
  showStatus(message, true);
  pushDebugEvent({ level: 'error', operation: detail.operation || 'ui', message, detail });
}

/** The button that was pressed may stand a screen below the line that answers it. */
export function revealStatus(): void {
  els.onlineSyncStatus?.scrollIntoView({ block: 'center' });
}

/** The same words are not written again: a screen reader would say them at every poll. */
export function setText(element: HTMLElement | undefined, text: string): void {
  if (element && element.textContent !== text) element.textContent = text;
}

export function setShown(element: Element | null | undefined, isShown: boolean): void {
  element?.toggleAttribute('hidden', !isShown);
}

export function setEnabled(control: HTMLElement | undefined, isEnabled: boolean): void {
  control?.toggleAttribute('disabled', !isEnabled);
}

/** Answers whether the select has such an option. */
export function pickOption(select: HTMLSelectElement | undefined, wanted: string): boolean {
  if (!select || ![...select.options].some(({ value }) => value === wanted)) return false;
  select.value = wanted;
  return true;
}
