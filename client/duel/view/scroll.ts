// Keeps an element at its place on the screen while the page is drawn anew around it.
import { els } from '../../page/elements.ts';
import { duelRenderPerformance } from './render-counters.ts';

export interface ScrollTarget {
  x: number;
  y: number;
  anchorSelector: string;
  /** The anchor's distance from the top of the screen; absent when there was no anchor. */
  anchorTop: number | undefined;
}

/** The window never scrolls behind the gate: the duel's pages do, between their tabs and the bar. */
export const duelScroller = (): Element => els.duelPages ?? document.documentElement;

export function captureDuelRenderScroll(anchorSelector: string): ScrollTarget {
  const { scrollLeft, scrollTop } = duelScroller();
  return { x: scrollLeft, y: scrollTop, anchorSelector, anchorTop: topOf(anchorSelector) };
}

/** An anchor that has gone leaves the old offset to return to; one that is new moves nothing. */
export function restoreDuelRenderScroll({ x, y, anchorSelector, anchorTop }: ScrollTarget): void {
  const scroller = duelScroller();
  const top = topOf(anchorSelector);
  const shift = top === undefined ? undefined : top - (anchorTop ?? top);
  if (shift !== undefined && Math.abs(shift) < 1) return;
  const offset = shift === undefined ? y : scroller.scrollTop + shift;
  scroller.scrollTo({ left: x, top: Math.max(0, offset), behavior: 'instant' });
  duelRenderPerformance.scrollCorrections += 1;
}

function topOf(selector: string): number | undefined {
  return selector ? document.querySelector(selector)?.getBoundingClientRect().top : undefined;
}
