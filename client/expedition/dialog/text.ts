// The texts of a dialog, as markup.
import type { DialogText } from '../../../game/expedition/types.ts';
import { html, type Markup } from '../../page/markup.ts';

export function drawText(text: DialogText): Markup {
  if (typeof text === 'string') return html`${text}`;
  return html`${text.map((piece) => (typeof piece === 'string' ? piece : html`<b>${piece.strong}</b>`))}`;
}

export function toPlainText(text: DialogText): string {
  if (typeof text === 'string') return text;
  return text.map((piece) => (typeof piece === 'string' ? piece : piece.strong)).join('');
}

/** Each phrase in a span of its own, so that lines break after a comma. */
export const drawPhrases = (sentence: string): Markup =>
  html`${sentence.split(/(?<=[，；。])/).map((phrase) => html`<span>${phrase}</span>`)}`;

/** What an offer changes ("承受伤害降低10%") is bold. */
export function drawTerms(description: string): Markup {
  const pieces = description.split(/([^，；。：、但]*\d+%)/);
  return html`${pieces.map((piece, place) => (place % 2 === 1 ? html`<b>${piece}</b>` : piece))}`;
}
