// The barrier tape around a step's target. It is an element of its own above the page, since a select cannot wear
// it and a scrolling panel would cut it off. It goes around as much of the target as can be seen.
import { els } from '../page/elements.ts';

type Box = Pick<DOMRect, 'top' | 'right' | 'bottom' | 'left'>;

/** The tape and a little air. Where there is no room for it outside, it lies on the target's own border. */
const REACH = 12;

/** Where the element is drawn; nowhere while it is hidden. One without a box of its own is where its parts are. */
export function measure(element: Element): Box | undefined {
  const { display, visibility, clipPath } = getComputedStyle(element);
  const isOnlyHeard = clipPath === 'inset(50%)';
  if (visibility === 'hidden' || isOnlyHeard) return undefined;
  if (element.getClientRects().length > 0) return element.getBoundingClientRect();
  if (display !== 'contents') return undefined;
  const parts = [...element.children].flatMap((part) => measure(part) ?? []);
  return parts.length > 0 ? parts.reduce(surround) : undefined;
}

/** A control is ringed together with its caption. */
export function drawRing(target: Element): void {
  const ring = els.tutorialRing;
  const box = measure(target.closest('.field, .setting') ?? target);
  if (!ring || !box) return;
  const opening = findOpening(target, box);
  const seen = overlap(box, opening);
  ring.hidden = seen.right <= seen.left || seen.bottom <= seen.top || isCovered(target, seen);
  const { top, right, bottom, left } = overlap(widen(box), opening);
  ring.style.cssText = `top: ${top}px; left: ${left}px; width: ${right - left}px; height: ${bottom - top}px`;
}

export function takeRingAway(): void {
  els.tutorialRing?.toggleAttribute('hidden', true);
}

/** What the target's panel, and all that scrolls in it, leave in view. The page's own button is never taped over. */
function findOpening(target: Element, { left, right }: Box): Box {
  const layer = layerOf(target) ?? document.body;
  let opening = overlap(document.body.getBoundingClientRect(), measure(layer) ?? new DOMRect());
  for (let around = target.parentElement; around; around = around.parentElement) {
    if (getComputedStyle(around).overflowY === 'visible') continue;
    opening = overlap(opening, around.getBoundingClientRect());
  }
  for (const edge of layer.querySelectorAll('.edge')) {
    if (edge.contains(target) || target.contains(edge)) continue;
    const box = edge.getBoundingClientRect();
    const liesAtTheFoot = box.top < opening.bottom && box.bottom > opening.bottom - 1;
    if (liesAtTheFoot && box.left < right && box.right > left) opening = { ...opening, bottom: box.top };
  }
  return opening;
}

/** Whether the player has laid something else over it: a sheet, the settings, a dialog. */
function isCovered(target: Element, { top, right, bottom, left }: Box): boolean {
  const uppermost = document.elementFromPoint((left + right) / 2, (top + bottom) / 2);
  return uppermost !== null && !uppermost.contains(target) && layerOf(uppermost) !== layerOf(target);
}

const layerOf = (element: Element): Element | null => element.closest('.app > *, body > *');

function overlap(one: Box, other: Box): Box {
  return {
    top: Math.max(one.top, other.top),
    right: Math.min(one.right, other.right),
    bottom: Math.min(one.bottom, other.bottom),
    left: Math.max(one.left, other.left),
  };
}

function surround(one: Box, other: Box): Box {
  return {
    top: Math.min(one.top, other.top),
    right: Math.max(one.right, other.right),
    bottom: Math.max(one.bottom, other.bottom),
    left: Math.min(one.left, other.left),
  };
}

function widen({ top, right, bottom, left }: Box): Box {
  return { top: top - REACH, right: right + REACH, bottom: bottom + REACH, left: left - REACH };
}
