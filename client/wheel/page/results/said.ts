// What fate says, set so that it can be read aloud: a line breaks after a comma or before a bracket, never in the
// middle of a phrase that would fit.
import { formatRichText } from '../../../../game/base/text.ts';
import { html, Markup } from '../../../page/markup.ts';

/** Each phrase is a span of its own; a line break in the text stays one. */
export function say(text: string): Markup {
  return html`${toPhrases(text).map(
    (phrase) =>
      html`<span>${new Markup(formatRichText(phrase))}</span>${phrase.endsWith('\n') && html`<br>`}`,
  )}`;
}

/** A passage marked 【红字：…】 stays in one piece. */
function toPhrases(text: string): string[] {
  return text.split(/(?:(?<=[，。；：\n])|(?=（))(?![^【]*】)/).filter((phrase) => phrase.trim() !== '');
}

/** The size of a sign follows from its longest phrase, in full-width characters. */
export function measureLongestPhrase(text: string): number {
  return Math.max(1, ...toPhrases(text).map(measure));
}

function measure(phrase: string): number {
  const narrow = phrase.match(/[\u0020-\u024f]/g)?.length ?? 0;
  return phrase.trimEnd().length - narrow * 0.45;
}
