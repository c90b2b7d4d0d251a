// What the pages of the community have in common: lists without entries, limited fields, dates, late answers.
import type { TextLimit } from '../../game/community/limits.ts';
import { html, type Markup, show } from '../page/markup.ts';

/** What stands in place of a list that is loading, empty or failed. */
export const listNote = (message: string, isError = false): Markup =>
  html`<p class="list-note${isError && ' error-text'}">${message}</p>`;

export function showListNote(list: Element | null | undefined, message: string, isError = false): void {
  show(list, listNote(message, isError));
}

export function limitField(
  field: HTMLInputElement | HTMLTextAreaElement | undefined,
  limit: TextLimit,
): void {
  if (!field) return;
  field.dataset.longest = String(limit.max);
  field.minLength = limit.min;
  field.required = limit.min > 0;
}

/** The day as each page writes it, then hour and minute. Empty for what is no date. */
export function formatMoment(moment: string | undefined, day: Intl.DateTimeFormatOptions): string {
  const date = new Date(moment ?? '');
  if (Number.isNaN(date.getTime())) return '';
  return date.toLocaleString('zh-CN', { ...day, hour: '2-digit', minute: '2-digit' });
}

/** For loads that may overtake each other: each takes a turn, and learns from it whether it is still the last. */
export function createTurns(): () => () => boolean {
  let last = 0;
  return () => {
    const turn = ++last;
    return () => turn === last;
  };
}

/** After every press of the panel's tab, and at once when the player has opened it before its code arrived. */
export function whenPanelOpens(panel: HTMLElement, handler: () => unknown): void {
  document.addEventListener('click', ({ target }) => {
    if (target instanceof Element && target.closest(`[data-tab="${panel.id}"]`)) handler();
  });
  if (panel.classList.contains('active')) setTimeout(handler);
}
