// How far each pane is scrolled, kept for the day that a render has to make the pane anew.
import { copyJson } from '../../../../game/base/json.ts';
import { type BattleView, DUEL_NATIVE_BATTLE_VIEWS, paneSelectors } from './panes.ts';

type PaneOffsets = Partial<Record<BattleView, { top: number; left: number }>>;
type Container = ParentNode | null | undefined;

let offsets: PaneOffsets = {};
const reporting = new WeakSet<Element>();
let pendingFrame = 0;

export function captureBattlePaneScroll(container?: Container): PaneOffsets {
  for (const { view, pane } of findPanes(container)) remember(view, pane);
  return getBattlePaneScrollSnapshot();
}

/** On the next frame, when the panes have their new heights. */
export function restoreBattlePaneScroll(container?: Container): void {
  if (!container) return;
  cancelAnimationFrame(pendingFrame);
  pendingFrame = requestAnimationFrame(() => {
    for (const { view, pane } of findPanes(container)) {
      const offset = offsets[view];
      // Writing the same offset would stop a pane that is still gliding. The browser keeps it within the content.
      if (offset && (offset.top !== pane.scrollTop || offset.left !== pane.scrollLeft)) pane.scrollTo(offset);
    }
  });
}

/** Answers how many panes were new. */
export function bindBattlePaneScroll(container?: Container): number {
  const fresh = findPanes(container).filter(({ pane }) => !reporting.has(pane));
  for (const { view, pane } of fresh) {
    reporting.add(pane);
    pane.addEventListener('scroll', () => remember(view, pane), { passive: true });
  }
  restoreBattlePaneScroll(container);
  return fresh.length;
}

export function resetBattlePaneScroll(): void {
  offsets = {};
}

/** Whoever scrolled a pane by himself would have it put back by a restore that still waits for its frame. */
export function showPaneFromTop(view: BattleView): void {
  delete offsets[view];
  document.querySelector(paneSelectors[view])?.scrollTo({ top: 0, behavior: 'instant' });
}

export const getBattlePaneScrollSnapshot = (): PaneOffsets => copyJson(offsets);

function findPanes(container: Container): { view: BattleView; pane: Element }[] {
  return DUEL_NATIVE_BATTLE_VIEWS.flatMap((view) => {
    const pane = container?.querySelector(paneSelectors[view]);
    return pane ? [{ view, pane }] : [];
  });
}

/** A pane that is pulled beyond its start reports less than 0. */
function remember(view: BattleView, { scrollTop, scrollLeft }: Element): void {
  offsets[view] = { top: Math.max(0, scrollTop), left: Math.max(0, scrollLeft) };
}
