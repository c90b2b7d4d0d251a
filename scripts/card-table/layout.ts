// Columns of a terminal in which Chinese characters take two places.

const widthOf = (text: string): number =>
  [...text].reduce((width, sign) => width + (sign > '\u2e7f' ? 2 : 1), 0);

/** The text with blanks behind it; at least one, so that columns never touch. */
export function column(text: string, width: number): string {
  return text + ' '.repeat(Math.max(1, width - widthOf(text)));
}

/** A name without the brackets behind it, cut to the width. */
export function shortName(name: string, width: number): string {
  let short = '';
  for (const sign of name.replace(/（.*/, '')) if (widthOf(short + sign) <= width) short += sign;
  return short;
}
