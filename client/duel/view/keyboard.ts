// A battle and a night are drawn anew after every press, and take away or disable what was pressed. Whoever plays by
// keyboard then gets the focus back, on that control or as near to it as can be. A finger or a mouse is left alone.
import { state } from '../../../game/state/state.ts';
import { getModalFocusableElements } from '../../page/focus-trap.ts';
import { isDuelTabActive } from '../battle-page/duel-tab.ts';

/** Not Escape: who plays by mouse steps back by it too. */
const STEERING_KEYS: readonly string[] = ['Tab', 'Enter'];

/** Where the keyboard begins when a whole screen has changed, the best first. Standing by is never among them. */
const BEGINNINGS = [
  '.duel-last-edge button',
  '.boss-counter',
  '[data-duel-action], [data-duel-discard]',
  '[data-velin-node-id]',
  '.edge:not(.aside) button',
];

/** What had the focus last, then its ancestors, which outlive it. */
let trail: HTMLElement[] = [];
let pendingFrame = 0;

/** Once, for the life of the page. */
export function keepKeyboardInPlay(): void {
  const drawings = new MutationObserver(lookAfterDrawing);
  const changes = { subtree: true, childList: true, attributes: true };
  const early = { capture: true };
  addEventListener('focusin', ({ target }) => {
    trail = [];
    for (let step = target; step instanceof HTMLElement; step = step.parentElement) trail.push(step);
  });
  addEventListener(
    'keydown',
    (event) => {
      const { key, target } = event;
      const button = target instanceof HTMLButtonElement && ['Enter', ' '].includes(key) ? target : undefined;
      if (button && isDuelTabActive() && (event.repeat || isDeaf(button))) event.preventDefault();
      if (!button && !STEERING_KEYS.includes(key)) return;
      drawings.observe(document.documentElement, changes);
      // A press that is ignored draws nothing.
      addEventListener('keyup', lookAfterDrawing, { once: true });
    },
    early,
  );
  addEventListener('pointerdown', () => drawings.disconnect(), early);
}

/** For a moment after a round, so that a hasty second press does not play the next. The styles say for how long. */
const isDeaf = (button: Element): boolean => getComputedStyle(button).pointerEvents === 'none';

function lookAfterDrawing(): void {
  if (pendingFrame || !isDuelTabActive()) return;
  pendingFrame = requestAnimationFrame(() => {
    pendingFrame = 0;
    // The button of a round is disabled only while the round runs.
    if (isLost() && !state.duelBattle?.autoRunning) findNearest()?.focus();
  });
}

function isLost(): boolean {
  const { activeElement, body } = document;
  return !activeElement || activeElement === body || !isUsable(activeElement);
}

function isUsable(control: Element): boolean {
  return control.getClientRects().length > 0 && !control.matches(':disabled, [inert] *');
}

function findNearest(): HTMLElement | undefined {
  const [last, ...ancestors] = trail;
  if (last && isUsable(last)) return last;
  for (const place of ancestors) {
    const controls = getModalFocusableElements(place).filter(isUsable);
    const beginnings = BEGINNINGS.flatMap((selector) => controls.filter((each) => each.matches(selector)));
    const nearest = beginnings[0] ?? controls[0];
    if (nearest) return nearest;
  }
  return undefined;
}
