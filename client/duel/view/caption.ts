// The caption of a button whose short wording would not do for a screen reader.
import { html, type Markup } from '../../page/markup.ts';

/** The inside of a button that is seen in one wording and read aloud in another. */
export function renderCaption(seen: Markup, spoken: string): Markup {
  return html`<span class="unseen">${spoken}</span><span class="seen" aria-hidden="true">${seen}</span>`;
}
