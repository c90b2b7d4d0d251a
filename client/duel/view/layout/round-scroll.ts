// While a round is drawn and drawn again, the button that started it stays where it was pressed.
import type { DuelBattle } from '../../../../game/duel/types.ts';
import {
  captureDuelRenderScroll,
  duelScroller,
  restoreDuelRenderScroll,
  type ScrollTarget,
} from '../scroll.ts';

const targets = new WeakMap<DuelBattle, ScrollTarget>();

export function rememberDuelAutoRunScroll(battle: DuelBattle): void {
  const anchor = document.getElementById('duelAutoRunBtn') ? '#duelAutoRunBtn' : '.duel-action-panel';
  targets.set(battle, captureDuelRenderScroll(anchor));
}

/** On the next frame, which lays the page out anyway. Asked now, a slow phone would do so in the middle of a drawing. */
export function restoreDuelAutoRunScroll(battle: DuelBattle): void {
  const target = targets.get(battle);
  if (!target) return;
  if (!battle.autoRunning) targets.delete(battle);
  requestAnimationFrame(() => restore(battle, target));
}

function restore(battle: DuelBattle, target: ScrollTarget): void {
  // Domains, a guest's panels and the result stand at the top of the stage, and the edge sticks to the window anyway.
  const hasPanels = document.querySelector('.duel-hand-panels > *') !== null;
  const staysAtTop = target.y === 0 || hasPanels || (battle.resolved && !battle.focusModeDismissed);
  if (staysAtTop) duelScroller().scrollTop = 0;
  else restoreDuelRenderScroll(target);
}
