// Finding what a step explains, and bringing it before the player's eyes.
import { els } from '../page/elements.ts';
import { openLayerOf } from '../page/layers.ts';
import { setText } from '../page/writes.ts';
import { prefersReducedMotion } from '../platform/motion.ts';
import { drawRing, measure, takeRingAway } from './ring.ts';

const HIGHLIGHT = 'tutorial-target-highlight';
/** What a running battle has in place of the page that began it. */
const IN_BATTLE: Readonly<Record<string, string>> = {
  '#duelSummary': '#duelSides',
  '#duelCards': '.duel-hands',
  '#onlineLockTurnBtn': '.duel-turn-edge',
};
const SEARCH_ATTEMPTS = 15;
const SEARCH_PAUSE_MS = 100;

/** Moves on with every new search and every end of one: a search that has been overtaken touches nothing. */
let renderToken = 0;
let highlightedTarget: Element | null = null;

export async function locateStepTarget(selector: string): Promise<void> {
  clearHighlight();
  const token = renderToken;
  if (!selector) return tell('本步骤为概念说明。');

  let target: Element | null = null;
  for (let attempt = 0; attempt < SEARCH_ATTEMPTS; attempt++) {
    target = find(selector);
    if (target && !target.hasAttribute('hidden')) break;
    await new Promise((resolve) => setTimeout(resolve, SEARCH_PAUSE_MS));
    if (token !== renderToken) return;
  }
  if (!target) return tell('当前界面暂未加载此控件，可继续阅读下一步。');

  highlight(target);
  uncover(target);
  const behavior = prefersReducedMotion() ? 'auto' : 'smooth';
  target.scrollIntoView({ behavior, block: isTall(target) ? 'start' : 'center', inline: 'nearest' });
  tell('已高亮当前讲解区域。');
  follow(selector, token);
}

/** Also ends a search that is still running. */
export function clearHighlight(): void {
  renderToken++;
  highlight(null);
  takeRingAway();
  tellWhetherShown(true);
}

function highlight(target: Element | null): void {
  highlightedTarget?.classList.remove(HIGHLIGHT);
  highlightedTarget = target;
  target?.classList.add(HIGHLIGHT);
}

/** Sheets and foldouts are opened. What the game itself keeps hidden stays so. */
function uncover(target: Element): void {
  const foldOf = (inner: Element) => inner.parentElement?.closest('details');
  for (let fold = foldOf(target); fold; fold = foldOf(fold)) fold.open = true;
  openLayerOf(target);
  // A phone shows the night in panes, one at a time.
  for (const pane of els.velinPaneTabs) if (pane.offsetParent && !measure(target)) pane.click();
}

/** The page stays in use meanwhile: the target may scroll, appear, or be drawn anew. */
function follow(selector: string, token: number): void {
  if (token !== renderToken) return;
  const target = isDrawn(highlightedTarget) ? highlightedTarget : find(selector);
  if (target !== highlightedTarget) highlight(target);
  tellWhetherShown(isDrawn(target));
  if (isDrawn(target)) drawRing(target);
  else takeRingAway();
  requestAnimationFrame(() => follow(selector, token));
}

/** The middle of what is longer than the page says little; its heading does. */
const isTall = (target: Element): boolean => target.clientHeight > document.body.clientHeight * 0.7;

function find(selector: string): Element | null {
  const target = query(selector)[0] ?? null;
  if (isDrawn(target)) return target;
  return query(IN_BATTLE[selector]).find(isDrawn) ?? target;
}

const isDrawn = (element: Element | null): element is Element =>
  element?.isConnected === true && measure(element) !== undefined;

function query(selector = ''): Element[] {
  try {
    return [...document.querySelectorAll(selector)];
  } catch {
    return [];
  }
}

/** What cannot be seen is not ringed, so the status that says so gives way. */
function tellWhetherShown(isShown: boolean): void {
  els.tutorialTargetStatus?.toggleAttribute('hidden', !isShown);
  els.tutorialTargetNote?.toggleAttribute('hidden', isShown);
}

function tell(status: string): void {
  setText(els.tutorialTargetStatus, status);
}
