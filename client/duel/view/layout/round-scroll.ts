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

export function restoreDuelAutoRunScroll(battle: DuelBattle): void {
  const target = targets.get(battle);
  if (!target) return;
  // Domains, a guest's panels and the result stand at the top of the stage, and the edge sticks to the window anyway.
  const hasPanels = document.querySelector('.duel-hand-panels > *') !== null;
  const staysAtTop = target.y === 0 || hasPanels || (battle.resolved && !battle.focusModeDismissed);
  if (staysAtTop) duelScroller().scrollTop = 0;
  else restoreDuelRenderScroll(target);
  if (!battle.autoRunning) targets.delete(battle);
}
