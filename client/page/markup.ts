// Markup made from templates. Every value is escaped unless it is markup itself, so no text from outside,
// be it a player's name or an imported file, can become an element.
import { escapeHtml } from '../../game/base/text.ts';

/** Text that is safe to put into the page as markup. */
export class Markup {
  readonly text: string;
  constructor(text: string) {
    this.text = text;
  }
  toString(): string {
    return this.text;
  }
}

type Part = Markup | string | number | boolean | null | undefined | readonly Part[];

/** html`<li>${name}</li>`: values are escaped, markup and lists of it go in as they are, nothing, true and false vanish. */
export function html(strings: TemplateStringsArray, ...values: readonly Part[]): Markup {
  return new Markup(strings.reduce((text, piece, index) => text + write(values[index - 1]) + piece));
}

function write(value: Part): string {
  if (value === null || value === undefined || value === false || value === true) return '';
  if (value instanceof Markup) return value.text;
  if (Array.isArray(value)) return value.map(write).join('');
  return escapeHtml(value);
}

/** Shows the markup as the element's whole content; tolerates a page without that element. */
export function show(element: Element | null | undefined, content: Markup): void {
  if (element) element.innerHTML = content.text;
}
