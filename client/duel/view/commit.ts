// The one way by which the duel's markup reaches the page. What has not changed is not written, and a running battle
// is patched in place, so that its cards keep their focus, their listeners and their movement.
import { type Markup, show } from '../../page/markup.ts';
import { fillMovedPieces, withAllPieces, withoutKeptPieces } from './pieces.ts';
import { reconcileDuelDomChildren } from './reconcile.ts';
import { duelRenderPerformance } from './render-counters.ts';

const committed = new WeakMap<Element, string>();
const bindings = new WeakMap<Element, Set<string>>();

/** True when the element has changed. */
export function commitDuelHtml(element: Element | undefined, markup: Markup): boolean {
  if (!element) return false;
  if (committed.get(element) === markup.text) {
    duelRenderPerformance.skippedIdentical += 1;
    return false;
  }
  if (element.id !== 'duelBattle' || !commitDuelBattleDomIncrementally(element, markup)) {
    show(element, withAllPieces(markup));
    duelRenderPerformance.fullReplacements += 1;
  }
  committed.set(element, markup.text);
  duelRenderPerformance.committed += 1;
  duelRenderPerformance.lastCommitAt = Date.now();
  return true;
}

/** A patched element keeps its listeners, so a listener must read the element's data when its event arrives. */
export function bindDuelControlOnce<Name extends keyof HTMLElementEventMap>(
  element: HTMLElement | null | undefined,
  eventName: Name,
  key: string,
  listener: (event: HTMLElementEventMap[Name]) => void,
  options?: AddEventListenerOptions,
): void {
  if (!element) return;
  const bound = bindings.get(element) ?? new Set();
  if (bound.has(`${eventName}:${key}`)) return;
  bindings.set(element, bound.add(`${eventName}:${key}`));
  element.addEventListener(eventName, listener, options);
}

/** Only a player's stage is patched into a player's stage; false leaves the writing to the caller. */
function commitDuelBattleDomIncrementally(container: Element, markup: Markup): boolean {
  if (!holdsStage(container)) return false;
  const { markup: changes, kept } = withoutKeptPieces(markup, committed.get(container) ?? '');
  const next = document.createElement('template');
  show(next, changes);
  if (!holdsStage(next.content)) return false;

  const handPanel = container.querySelector('.duel-action-panel');
  const cards = [...container.querySelectorAll('.duel-hand-card[data-duel-card-id]')];
  reconcileDuelDomChildren(container, next.content);
  fillMovedPieces(container, kept);

  duelRenderPerformance.incrementalPatches += 1;
  if (container.contains(handPanel)) duelRenderPerformance.preservedHandPanels += 1;
  duelRenderPerformance.preservedHandCards += cards.filter((card) => container.contains(card)).length;
  return true;
}

function holdsStage(parent: ParentNode): boolean {
  return [...parent.children].some((child) => child.classList.contains('duel-battle-stage'));
}
