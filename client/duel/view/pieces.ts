// A tap changes a card or two, yet parsing the whole stage again would cost a slow phone more than all the rest of
// it. So the large pieces of a stage are marked, and one that reads as in the last commit is not parsed at all.
import { html, Markup } from '../../page/markup.ts';

/** No text from outside can look like this, since it is escaped. */
const PIECE = /<!--piece-->(.*?)<!--\/piece-->/gs;
const KEPT = 'data-duel-kept';

/** One element that a patch knows again by its key, and that nobody changes by hand. Pieces do not nest. */
export const asPiece = (element: Markup): Markup => html`<!--piece-->${element}<!--/piece-->`;

export const withAllPieces = ({ text }: Markup): Markup => new Markup(text.replace(PIECE, '$1'));

export const isKeptPiece = (node: Node): boolean => node instanceof Element && node.hasAttribute(KEPT);

/** Of every piece that `previous` had too, only the empty element is left. `kept` has what was left out. */
export function withoutKeptPieces({ text }: Markup, previous: string): { markup: Markup; kept: string[] } {
  const known = new Set(Array.from(previous.matchAll(PIECE), ([, piece]) => piece));
  const kept: string[] = [];
  const shorter = text.replace(PIECE, (_marked, piece: string) => {
    const [opening, tag] = /^<(\w+)[^>]*/.exec(piece) ?? [];
    return opening && known.has(piece) ? `${opening} ${KEPT}="${kept.push(piece) - 1}"></${tag}>` : piece;
  });
  return { markup: new Markup(shorter), kept };
}

/** A piece that has moved was not found where it was, and came into the page empty. */
export function fillMovedPieces(container: Element, kept: readonly string[]): void {
  for (const empty of container.querySelectorAll(`[${KEPT}]`))
    empty.outerHTML = kept[Number(empty.getAttribute(KEPT))] ?? '';
}
