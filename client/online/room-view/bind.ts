// The room's page comes alive: it takes up what outlived the last visit, follows the page's news and answers the
// connection.
import { isPointsCompetitionRoom } from '../../../game/online/room/kinds.ts';
import { seatsOf } from '../../../game/online/room/seats.ts';
import { isBotId } from '../../../game/online/sides.ts';
import type { OnlineRoom } from '../../../game/online/types.ts';
import { activateBattlePage, getBattlePageState } from '../../duel/battle-page/battle-page.ts';
import { ensureLegacyDuelTabActive } from '../../duel/battle-page/duel-tab.ts';
import { listen } from '../../platform/page-events.ts';
import {
  loadOnlineFallbackCharacterCards,
  scheduleCharacterSelectSync,
  syncCharacterSelects,
} from '../connection/characters.ts';
import { polling } from '../connection/errands.ts';
import { bindOnlineHelp } from '../connection/help.ts';
import { startPolling } from '../connection/polling.ts';
import { restoreRemembered } from '../connection/remembered.ts';
import { connectOnlinePage } from '../page-port.ts';
import { uiState } from '../state.ts';
import { bindBackendControls } from './backend-controls.ts';
import {
  cancelBattleViewRetry,
  enterBattleView,
  isDuelRuntimeReadyForOnline,
  maybeEnterBattleView,
} from './battle-entry.ts';
import { showCompetitionStarting } from './buttons.ts';
import { bindRoomControls } from './controls.ts';
import { takeInvitation } from './invitation.ts';
import { getCharacterSelectForOnlineSide, syncOnlineTeamModeControls } from './mode-controls.ts';
import { forgetRenderKey, onRoomDrawn, render, renderPolledRoom } from './render.ts';
import { showError, showStatus } from './status.ts';

export function bindRoomView(): void {
  connectOnlinePage({
    render,
    renderPolledRoom,
    forgetRenderKey,
    showStatus,
    showError,
    showCompetitionStarting,
    enterBattleView,
    cancelBattleViewRetry,
    syncModeControls: syncOnlineTeamModeControls,
    chosenCharacterId: (side, kind) => getCharacterSelectForOnlineSide(side, kind)?.value ?? '',
  });
  restoreRemembered();
  takeInvitation();
  if (isDuelRuntimeReadyForOnline()) void loadOnlineFallbackCharacterCards();
  scheduleCharacterSelectSync();
  render(null);
  followCharacterPool();
  followBattlePage();
  bindOnlineHelp();
  bindBackendControls();
  bindRoomControls();
  resumeRoom();
}

/** A reload ends at the wheel, and the others would wait for a lock or a move from a player who cannot see them. */
function resumeRoom(): void {
  let isReturning = uiState.roomId !== '';
  onRoomDrawn((room) => {
    if (!room || !isReturning) return;
    isReturning = false;
    if (room.phase === 'reviewing' || !isAwaited(room)) return;
    ensureLegacyDuelTabActive();
    activateBattlePage('online');
  });
}

/** In a ranked match his silence would cost him the match, whoever else is there. */
function isAwaited(room: OnlineRoom): boolean {
  return (
    isPointsCompetitionRoom(room) ||
    seatsOf(room).some(
      ({ playerId, connected }) => connected && playerId !== uiState.playerId && !isBotId(playerId),
    )
  );
}

function followCharacterPool(): void {
  listen('vesk-duel-character-pool-changed', () => syncCharacterSelects());
  listen('vesk-runtime-ready', () => {
    scheduleCharacterSelectSync([0, 250, 1000]);
    // A remembered room may have come before the documents by which its characters are judged.
    if (uiState.currentRoom) render(uiState.currentRoom);
  });
  listen('vesk-login-card-characters-imported', () => scheduleCharacterSelectSync([0, 250]));
  listen('vesk-login-card-characters-removed', () => scheduleCharacterSelectSync([0, 250]));
}

/** A room that waits for this player does not change, so his battle is also entered when he turns to its page. */
function followBattlePage(): void {
  let shownPage = getBattlePageState().activePage;
  listen('vesk-battle-page-state', (page) => {
    const hasArrived = page.activePage === 'online' && shownPage !== 'online';
    // Noted first: the entry tells of the page's state again.
    shownPage = page.activePage;
    syncCharacterSelects();
    const { currentRoom: room, side } = uiState;
    if (!hasArrived || !room) return;
    maybeEnterBattleView(room, side);
    // A challenge from the lobby has stopped it, but has not given up the seat.
    if (polling.isStopped) startPolling(room.roomId, side);
  });
}
