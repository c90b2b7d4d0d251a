// A battle has the whole screen until the player leaves it, by a button or by going back. It then stays on its page.
import type { DuelBattle } from '../../../../game/duel/types.ts';
import { state } from '../../../../game/state/state.ts';
import { els } from '../../../page/elements.ts';
import { listen } from '../../../platform/page-events.ts';
import { belongsToSeated, getPageOfBattle } from '../../runtime/mode.ts';
import { askGuests, type BattleExit } from '../places.ts';
import { duelScroller } from '../scroll.ts';
import { restoreBattlePaneScroll } from './pane-scroll.ts';
import {
  getPaneMode,
  setPaneMode,
  syncDuelResponsiveBattleLayout,
  toggleDuelBattlePaneMode,
} from './views.ts';

export function syncDuelBattleFocusMode(battle: DuelBattle | null): void {
  const isActive = battle !== null && !battle.focusModeDismissed;
  // First, since it measures the screen: after the marks below, all that is about to change would be laid out for it.
  if (isActive) syncDuelResponsiveBattleLayout({ entering: !isInFocus() });
  else setPaneMode('single');
  document.body.classList.toggle('battle-focus-mode', isActive);
  if (isActive !== isInFocus()) document.documentElement.dataset.veskBattleFocus = String(isActive);
  keepBattleToItsPage(battle);
}

export function getBattleExit(battle: DuelBattle): BattleExit {
  return askGuests((guest) => guest.exit?.(battle)) ?? TO_THE_SET_UP;
}

export function leaveFocusMode(battle: DuelBattle): void {
  battle.focusModeDismissed = true;
  // An open card lies over the fighters, and would lie over the set-up.
  els.duelBattle?.querySelector('.duel-card-details[open]')?.removeAttribute('open');
  syncDuelBattleFocusMode(battle);
  getBattleExit(battle).arrive();
}

/** Once, for the life of the page. */
export function followScreenAndBackButton(): void {
  listen('vesk-viewport-profile-changed', () => {
    if (!state.duelBattle) return;
    syncDuelResponsiveBattleLayout();
    restoreBattlePaneScroll(els.duelBattle);
  });
  listen('vesk-mobile-back-request', (_request, event) => {
    if (isInFocus() && stepBack()) event.preventDefault();
  });
}

const TO_THE_SET_UP: BattleExit = {
  label: '返回完整界面',
  shortLabel: '返回界面',
  allowsReset: true,
  arrive: () => duelScroller().scrollTo({ top: 0, behavior: 'instant' }),
};

/** The battle has been left, and the page on show is not its own. */
const waitsElsewhere = (battle: DuelBattle): boolean =>
  battle.focusModeDismissed === true &&
  state.duelModeState.activePage !== (getBattleExit(battle).page ?? getPageOfBattle(battle));

const isInFocus = (): boolean => document.documentElement.dataset.veskBattleFocus === 'true';

/** All pages share the battle's place. The others only warn that a start would end a battle that still runs. */
function keepBattleToItsPage(battle: DuelBattle | null): void {
  const isElsewhere = battle !== null && waitsElsewhere(battle);
  els.duelBattle?.toggleAttribute('hidden', isElsewhere);
  els.duelBattle?.classList.toggle('runs-elsewhere', isElsewhere && !battle.resolved);
  els.duelBattle?.classList.toggle('of-seated', battle !== null && belongsToSeated(battle));
}

function stepBack(): boolean {
  if (getPaneMode() === 'focused') {
    toggleDuelBattlePaneMode();
    return true;
  }
  const exit = document.getElementById('duelExitFocusBtn');
  exit?.click();
  return exit !== null;
}
