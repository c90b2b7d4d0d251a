// The controls that stand on the duel's pages for good. Those of a battle come and go with it.
import { state } from '../../../game/state/state.ts';
import { els } from '../../page/elements.ts';
import { onChange, onClick } from '../../page/handlers.ts';
import { listen } from '../../platform/page-events.ts';
import { chooseDuelCpuComputeMode, chooseDuelCpuDifficulty } from '../look/cpu-controls.ts';
import { resetDuelVisualSettings } from '../look/duel-look.ts';
import {
  handleDuelSkinImportFile,
  updateDuelLiteModeFromToggle,
  updateDuelVisualSettingsFromControls,
} from '../look/look-controls.ts';
import { downloadDuelSkinSpec } from '../look/skin-sample.ts';
import { clearDuelDebugOverrides } from '../runtime/debug-overrides.ts';
import { belongsToSeated } from '../runtime/mode.ts';
import { clearCurrentDuelBattle, startDuelBattle } from '../runtime/start.ts';
import { keepKeyboardInPlay } from './keyboard.ts';
import { followScreenAndBackButton } from './layout/focus.ts';
import { askGuests } from './places.ts';
import { renderDuelMode, requestDuelModeRender } from './schedule.ts';
import { duelScroller } from './scroll.ts';
import { swapDuelCharacters } from './set-up/fighters.ts';
import { syncDuelModeIsolation } from './set-up/status-lines.ts';

export function bindDuelPage(): void {
  bindSetUp();
  bindSettings();
  followBattlePage();
  followScreenAndBackButton();
  keepKeyboardInPlay();
  // Its result would be booked to the card that has just come. A room's battle goes with its seat.
  listen('vesk-login-card-changed', ({ hadCard }) => {
    if (hadCard && state.duelBattle?.mode === 'solo') clearCurrentDuelBattle();
  });
}

function bindSetUp(): void {
  for (const select of [els.duelLeftSelect, els.duelRightSelect]) onChange(select, dropBattle);
  onClick(els.duelSwapBtn, () => {
    swapDuelCharacters();
    dropBattle();
  });
  onClick(els.duelStartBtn, () => {
    const start = askGuests((guest) => guest.start?.());
    if (start) start();
    else startDuelBattle({ mode: 'solo' });
  });
  const overrides = [
    els.duelDebugLeftScore,
    els.duelDebugLeftUnit,
    els.duelDebugRightScore,
    els.duelDebugRightUnit,
  ];
  for (const input of overrides) input?.addEventListener('input', dropBattle);
  onClick(els.duelDebugClearBtn, () => clearDuelDebugOverrides());
}

function bindSettings(): void {
  onChange(els.duelCpuDifficultySelect, (select) => {
    chooseDuelCpuDifficulty(select);
    renderDuelMode();
  });
  onChange(els.duelCpuComputeModeSelect, (select) => {
    chooseDuelCpuComputeMode(select);
    renderDuelMode();
  });
  for (const control of [els.duelUiThemeSelect, els.duelCardSkinSelect, els.duelCompactCardToggle])
    onChange(control, updateDuelVisualSettingsFromControls);
  for (const toggle of [els.duelLiteModeToggle, els.duelLiteModeGlobalToggle])
    onChange(toggle, updateDuelLiteModeFromToggle);
  onChange(els.duelSkinImportFile, handleDuelSkinImportFile);
  onClick(els.duelSkinDownloadSpecBtn, downloadDuelSkinSpec);
  onClick(els.duelVisualResetBtn, resetDuelVisualSettings);
}

function followBattlePage(): void {
  let shownPage = state.duelModeState.activePage;
  listen('vesk-battle-page-state', () => {
    const { activePage } = state.duelModeState;
    // All pages scroll in the same place, which would hand one page's offset on to the next.
    if (activePage !== shownPage) duelScroller().scrollTop = 0;
    shownPage = activePage;
    syncDuelModeIsolation();
    requestDuelModeRender();
  });
}

/**
 * A plain duel belongs to the two who are seated, as they were at its start. Those of the night, the gauntlet and the
 * rooms have fighters of their own, and go on.
 */
export function dropBattle(): void {
  if (state.duelBattle && belongsToSeated(state.duelBattle)) state.duelBattle = null;
  renderDuelMode();
}
