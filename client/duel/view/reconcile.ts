// Turns a piece of the live page into newly parsed markup while keeping every node that can be kept.
import { oncePerText } from '../../../game/base/remember.ts';
import { isKeptPiece } from './pieces.ts';

/** An element with one of these classes is known again wherever it stands among its siblings. The first counts. */
const DUEL_STABLE_NODE_CLASSES = [
  'duel-battle-stage',
  'duel-battle-head',
  'duel-battle-status',
  'duel-action-panel',
  'duel-action-scroll',
  'duel-action-head',
  'duel-dravmire-interaction',
  'duel-action-toolbar',
  'duel-selected-hand-summary',
  'duel-hand-control-buttons',
  'duel-hand-choices',
  'duel-domain-hand-head',
  'duel-domain-hand-choices',
  'duel-initiative-control',
  'duel-hand-execute-control',
  'duel-battle-support-grid',
  'duel-interaction',
  'duel-round-panel',
];
const findStableClass = oncePerText((classes) => {
  const names = classes.split(/\s+/);
  return DUEL_STABLE_NODE_CLASSES.find((name) => names.includes(name));
});

/** Marks that an animation puts on the page after a commit. No markup has them, and no patch takes them away. */
const DUEL_TRANSIENT_ANIMATION_CLASS = /^(deal|play|lock)-(animation|in|out|variant-\d+)$/;
const DUEL_TRANSIENT_ANIMATION_ATTRIBUTES: ReadonlySet<string> = new Set([
  'data-duel-deal-animation-key',
  'data-duel-action-animation-key',
]);

/**
 * What is new moves over from `nextParent`. A kept node is never moved, since moving it would cost its focus: whatever
 * stands in its way goes.
 */
export function reconcileDuelDomChildren(parent: Node, nextParent: Node): void {
  let cursor = parent.firstChild;
  for (const next of [...nextParent.childNodes]) {
    const match = findMatch(cursor, next);
    if (!match) {
      parent.insertBefore(next, cursor);
      continue;
    }
    removeNodes(cursor, match);
    reconcileDuelDomNode(match, next);
    cursor = match.nextSibling;
  }
  removeNodes(cursor, null);
}

function findMatch(cursor: ChildNode | null, next: Node): ChildNode | null {
  const key = getDuelStableNodeKey(next);
  if (!key) return cursor?.nodeName === next.nodeName && !getDuelStableNodeKey(cursor) ? cursor : null;
  let node = cursor;
  while (node && getDuelStableNodeKey(node) !== key) node = node.nextSibling;
  return node;
}

function getDuelStableNodeKey(node: Node): string {
  if (!(node instanceof Element)) return '';
  const cardId = node.getAttribute('data-duel-card-id');
  if (cardId) return `card:${node.tagName}:${cardId}`;
  if (node.id) return `id:${node.tagName}:${node.id}`;
  const stable = findStableClass(node.getAttribute('class') ?? '');
  return stable ? `class:${node.tagName}:${stable}` : '';
}

function removeNodes(from: ChildNode | null, until: ChildNode | null): void {
  let node = from;
  while (node && node !== until) {
    const following = node.nextSibling;
    node.remove();
    node = following;
  }
}

function reconcileDuelDomNode(node: Node, next: Node): void {
  // Most of a battle is as it was, and the browser sees that far sooner than a walk through it would.
  if (isKeptPiece(next) || node.isEqualNode(next)) return;
  if (node instanceof Element && next instanceof Element) {
    syncDuelElementAttributes(node, next);
    reconcileDuelDomChildren(node, next);
  } else if (node.nodeValue !== next.nodeValue) node.nodeValue = next.nodeValue;
}

function syncDuelElementAttributes(element: Element, next: Element): void {
  for (const name of element.getAttributeNames())
    if (!next.hasAttribute(name) && !outlivesMarkup(element, name)) element.removeAttribute(name);
  for (const { name, value } of next.attributes)
    if (name !== 'class' && element.getAttribute(name) !== value) element.setAttribute(name, value);

  if (element.getAttribute('class') === next.getAttribute('class')) return;
  const transient = [...element.classList].filter((name) => DUEL_TRANSIENT_ANIMATION_CLASS.test(name));
  const classes = [...new Set([...next.classList, ...transient])].join(' ');
  if (classes !== (element.getAttribute('class') ?? '')) element.setAttribute('class', classes);
}

/** A foldout that the player has opened stays open. */
function outlivesMarkup(element: Element, attribute: string): boolean {
  if (attribute === 'open') return element.tagName === 'DETAILS';
  return attribute === 'class' || DUEL_TRANSIENT_ANIMATION_ATTRIBUTES.has(attribute);
}
