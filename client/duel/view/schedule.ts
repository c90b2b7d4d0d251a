// When the duel page is drawn: at once, or on the next frame, once for all who asked. Every part of the view may ask,
// so the drawing itself is connected from above.
import { duelRenderPerformance } from './render-counters.ts';
import { captureDuelRenderScroll, restoreDuelRenderScroll, type ScrollTarget } from './scroll.ts';

interface DuelPage {
  /** Brings the state in line before it is drawn. What that changes is drawn at once, and once. */
  settle(): void;
  draw(): void;
}

let page: DuelPage = { settle() {}, draw() {} };
/** 0 while no frame is pending. */
let pendingFrame = 0;
/** Only the last request before a frame decides what stays in place. */
let scrollTarget: ScrollTarget | undefined;

export function connectDuelDrawing(connected: DuelPage): void {
  page = connected;
}

/** Draws the whole duel page now; a frame that was waiting has nothing left to do. */
export function renderDuelMode(): void {
  page.settle();
  if (pendingFrame) {
    cancelAnimationFrame(pendingFrame);
    pendingFrame = 0;
    duelRenderPerformance.cancelledStaleFrames += 1;
  }
  page.draw();
}

export function requestDuelModeRender({ preserveScroll = false, anchorSelector = '' } = {}): void {
  duelRenderPerformance.requested += 1;
  scrollTarget = preserveScroll ? captureDuelRenderScroll(anchorSelector) : undefined;
  pendingFrame ||= requestAnimationFrame(drawFrame);
}

/** After a press: what was pressed stays under the thumb, whatever grows or shrinks above it. */
export function requestDuelInteractionRender(anchorSelector = '.duel-action-panel'): void {
  requestDuelModeRender({ preserveScroll: true, anchorSelector });
}

function drawFrame(): void {
  const target = scrollTarget;
  scrollTarget = undefined;
  pendingFrame = 0;
  renderDuelMode();
  if (target) restoreDuelRenderScroll(target);
}
