// Moving around the route graph by pointer, keys and buttons. The centre of the view is remembered as a share of
// the picture, so that it stays when the picture is drawn anew at another size.
import { state } from '../../../game/state/state.ts';
import { els } from '../../page/elements.ts';

export type ViewportAnchor = NonNullable<typeof state.flowGraphViewportAnchor>;

export function captureFlowGraphViewportAnchor(viewport: HTMLElement): ViewportAnchor {
  // The middle of the visible part as a share of the content: offset 300, visible 400 and content
  // 1000 give (300 + 200) / 1000 = 0.5. Content that overflows by 4 pixels or less counts as not
  // scrollable and gives 0.
  const ratio = (offset: number, visible: number, content: number): number =>
    content - visible > 4 ? (offset + visible / 2) / content : 0;
  return {
    centerXRatio: ratio(viewport.scrollLeft, viewport.clientWidth, viewport.scrollWidth),
    centerYRatio: ratio(viewport.scrollTop, viewport.clientHeight, viewport.scrollHeight),
  };
}

export function restoreFlowGraphViewport(viewport: HTMLElement): void {
  const anchor = state.flowGraphViewportAnchor;
  if (!anchor) return;
  // Reverses the capture: 0.5 of a picture now 2000 wide, less half of a 400 wide view, scrolls to
  // 800. A share of 0 gives a negative offset, which the browser clamps to 0.
  viewport.scrollLeft = anchor.centerXRatio * viewport.scrollWidth - viewport.clientWidth / 2;
  viewport.scrollTop = anchor.centerYRatio * viewport.scrollHeight - viewport.clientHeight / 2;
}

/** Restores the view as soon as it can be seen, be it now or when its tab opens, and whenever its size changes. */
export function keepFlowGraphViewport(viewport: HTMLElement): void {
  // Observing reports the first size by itself, so no separate initial restore is needed.
  new ResizeObserver(() => restoreFlowGraphViewport(viewport)).observe(viewport);
}

export function bindFlowGraphDragPan(viewport: HTMLElement): void {
  // Where the drag began; null while there is none, and then no pointer id matches.
  let pan: { pointer: number; x: number; y: number; left: number; top: number } | null = null;

  viewport.addEventListener('pointerdown', (event) => {
    if (event.button !== 0 || isOnScrollBar(event, viewport)) return;
    const { scrollLeft: left, scrollTop: top } = viewport;
    pan = { pointer: event.pointerId, x: event.clientX, y: event.clientY, left, top };
    viewport.classList.add('is-panning');
    // With the capture, moves and the release still arrive here after the pointer has left the
    // viewport.
    viewport.setPointerCapture(event.pointerId);
  });
  viewport.addEventListener('pointermove', (event) => {
    if (event.pointerId !== pan?.pointer) return;
    // Measured from the start of the drag, not from the last move: pressed at x 500 with left 200,
    // a pointer at 450 scrolls to 250.
    viewport.scrollLeft = pan.left - (event.clientX - pan.x);
    viewport.scrollTop = pan.top - (event.clientY - pan.y);
  });
  const endPan = (event: PointerEvent): void => {
    if (event.pointerId !== pan?.pointer) return;
    pan = null;
    viewport.classList.remove('is-panning');
    // Releasing a pointer that is no longer active would throw.
    if (viewport.hasPointerCapture(event.pointerId)) viewport.releasePointerCapture(event.pointerId);
    rememberView(viewport);
  };
  viewport.addEventListener('pointerup', endPan);
  viewport.addEventListener('pointercancel', endPan);
  viewport.addEventListener('scroll', () => {
    // During a drag the view is left unrecorded until endPan stores it once.
    if (!pan) rememberView(viewport);
  });
}

/** The bars at its edges belong to the viewport, everything else that can be pressed to the picture. */
function isOnScrollBar({ target, offsetX, offsetY }: PointerEvent, viewport: HTMLElement): boolean {
  // The client size excludes the bars: with a clientWidth of 785, a press at offset 790 is on one.
  // Offsets are relative to the target, hence the first test.
  return target === viewport && (offsetX >= viewport.clientWidth || offsetY >= viewport.clientHeight);
}

const ARROW_KEYS: Readonly<Record<string, string>> = {
  ArrowLeft: 'left',
  ArrowRight: 'right',
  ArrowUp: 'up',
  ArrowDown: 'down',
};

export function bindFlowGraphKeyboardPan(viewport: HTMLElement): void {
  viewport.addEventListener('keydown', (event) => {
    const direction = ARROW_KEYS[event.key];
    if (!direction) return;
    event.preventDefault();
    moveFlowGraphViewport(direction);
  });
}

const DIRECTIONS: Readonly<Record<string, { x: number; y: number }>> = {
  left: { x: -1, y: 0 },
  right: { x: 1, y: 0 },
  up: { x: 0, y: -1 },
  down: { x: 0, y: 1 },
};

export function moveFlowGraphViewport(direction: string): void {
  const { x, y } = DIRECTIONS[direction] ?? { x: 0, y: 0 };
  moveView((viewport) => {
    // Three fifths of the visible width, but at least 240: a width of 1000 moves 600, one of 300
    // moves 240.
    viewport.scrollLeft += x * Math.max(240, Math.round(viewport.clientWidth * 0.6));
    viewport.scrollTop += y * Math.max(180, Math.round(viewport.clientHeight * 0.6));
  });
}

export function setFlowGraphViewport(view: string): void {
  // Every name but 'center' leads to the top left corner.
  const share = view === 'center' ? 0.5 : 0;
  moveView((viewport) => {
    viewport.scrollLeft = (viewport.scrollWidth - viewport.clientWidth) * share;
    viewport.scrollTop = (viewport.scrollHeight - viewport.clientHeight) * share;
  });
}

function moveView(move: (viewport: HTMLElement) => void): void {
  const viewport = els.flowGraph?.querySelector<HTMLElement>('.flow-graph-viewport');
  if (!viewport) return;
  move(viewport);
  rememberView(viewport);
  viewport.focus({ preventScroll: true });
}

function rememberView(viewport: HTMLElement): void {
  state.flowGraphViewportAnchor = captureFlowGraphViewportAnchor(viewport);
}
