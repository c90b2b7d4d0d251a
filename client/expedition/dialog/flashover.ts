// 布拉斯's fire has no battle, so its panel stands in a dialog. The reactions are chosen by the dialog's buttons.
import type { VelinDialog } from '../../../game/expedition/types.ts';
import { html, type Markup } from '../../page/markup.ts';
import { drawPhrases, drawText, toPlainText } from './text.ts';

/**
 * Builds the flashover panel from a dialog whose first three paragraphs are read by position as
 * headline, scene and rules, a missing one being left empty. Notes become the list in the header,
 * and choices become the explained reactions. Those items carry no `data-velin-answer`, so a press
 * on them gives no answer; the sheet's action buttons do.
 */
export function drawFlashover({ eyebrow, paragraphs, notes = [], choices = [] }: VelinDialog): Markup {
  const [headline = '', scene = '', rules = ''] = paragraphs;
  const injured = notes.map(({ label, text }) => html`<li><b>${label}${text && '：'}</b>${text}</li>`);
  const reactions = choices.map(
    ({ id, label, description, facts }) =>
      html`<li data-duel-burrask-flashover-action="${id}"><b>${label}</b><small>${facts}</small><p>${description}</p></li>`,
  );
  return html`<section class="flashover" aria-label="布拉斯瞬袭事件" aria-live="polite">
    <header class="night">
      <p>${eyebrow}</p>
      <h3 class="said">${drawPhrases(toPlainText(headline))}</h3>
      <p>${drawText(scene)}</p>
      <ul>${injured}</ul>
    </header>
    <ol>${reactions}</ol>
    <p class="help">${drawText(rules)}</p>
  </section>`;
}
