// The end of a night is a ticket. Where the night was changed, a line comes out from under the curtain and the sky
// takes its colour.
import { nightConfig } from '../../../game/expedition/night.ts';
import type { VelinDialog } from '../../../game/expedition/types.ts';
import { html, type Markup } from '../../page/markup.ts';
import type { Sheet } from './modal.ts';
import { drawPhrases, drawText, toPlainText } from './text.ts';

/** Its paragraphs end with the score and with where that score stands; a cleared night's begin with its name. */
export function drawEnding({ title, paragraphs }: VelinDialog): Pick<Sheet, 'title' | 'body' | 'look'> {
  const [heading = '', name] = title.split(' · ');
  const [outcome = '', ...remarks] = paragraphs.slice(name ? 1 : 0, -2);
  const [points = '', upload = ''] = paragraphs.slice(-2);
  const changed = nightConfig().historyRewrite.endings.filter((ending) => !ending.default);
  const colour = changed.findIndex((ending) => ending.title === name) + 1;
  return {
    look: colour > 0 ? `last changed sky-${colour}` : 'last',
    title: html`${heading}${name && html`<span hidden> · ${name}</span>`}`,
    body: html`<p class="sky${colour === 0 && ' night'}">${drawName(name ?? '行动中止')}</p>
      <p class="outcome said">${drawPhrases(toPlainText(outcome))}</p>
      <p class="help">${remarks.map(drawText)}</p>
      <p class="points">${drawText(points)}</p>
      <p class="tear">${drawText(upload)}</p>`,
  };
}

/** As large as its longest word allows. */
function drawName(name: string): Markup {
  const words = name.split(/(?<=的)|(?<=[a-z])(?![a-z])/i);
  const longest = Math.max(...words.map((word) => word.length));
  return html`<strong style="--n: ${longest}">${words.map((word) => html`<span>${word}</span>`)}</strong>`;
}
