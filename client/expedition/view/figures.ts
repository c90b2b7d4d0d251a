// How the night writes its numbers.
import { clamp } from '../../../game/base/numbers.ts';
import { html, type Markup } from '../../page/markup.ts';

/** The length of a bar. */
export const formatShare = (part: number, whole: number): string =>
  `${(clamp(part / Math.max(1, whole), 0, 1) * 100).toFixed(1)}%`;

/** The clock's wide colon stands in an `i`, which shows the narrow one of the city's numerals. */
export function drawClock(time: string): Markup {
  const [hour, minute] = time.split('：');
  return minute === undefined ? html`${time}` : html`${hour}<i>：</i>${minute}`;
}
