// The wheel is a station clock: the hub tells the time of this life, and around the disc stands its last hour, one
// cell a result, the newest at the nail.
import { html, type Markup } from '../../../page/markup.ts';
import { formatTime, getTimeOfNextStop, getVisibleRecords, toStops } from '../results/stops.ts';

const CELLS = 60;

export function buildHub(): Markup {
  return html`<div class="wheel-hub enamel"><b>${formatTime(getTimeOfNextStop())}</b></div>`;
}

export function buildHour(): Markup {
  const newestFirst = toStops(getVisibleRecords()).slice(-CELLS).reverse();
  return html`<svg class="wheel-hour" viewBox="-300 -300 600 600">
    <circle r="285" pathLength="${CELLS}" />
    ${newestFirst.map(({ color }, place) => html`<rect fill="${color}" transform="rotate(${-3 - 6 * place})" />`)}
  </svg>`;
}
