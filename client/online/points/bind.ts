// The controls of the points page, and what it hears from the login card and the room.
import { activateBattlePage } from '../../duel/battle-page/battle-page.ts';
import { ensureLegacyDuelTabActive } from '../../duel/battle-page/duel-tab.ts';
import { els } from '../../page/elements.ts';
import { onChange, onClick } from '../../page/handlers.ts';
import { writeStatus } from '../../page/status-line.ts';
import { announce, listen } from '../../platform/page-events.ts';
import { onlineMessageOf } from '../errors.ts';
import { onRoomDrawn, returnToBattleHomeAfterRoomExit } from '../room-view/render.ts';
import { showError } from '../room-view/status.ts';
import { leaveRoom } from '../rooms/leaving.ts';
import { uiState } from '../state.ts';
import {
  loadPointsHistoryLeaderboard,
  loadPointsLeaderboard,
  startPointsLeaderboardRefresh,
} from './boards.ts';
import { loadEventCenter } from './event-centre.ts';
import { renderRankedMatchmakingState } from './flow-view.ts';
import {
  fillInRoomCode,
  listBattleLobbyRooms,
  publishRoomToLobby,
  renderPublishLobbyButton,
} from './lobby.ts';
import { setRankedBattlePresentation } from './presentation.ts';
import {
  cancelRankedMatchmaking,
  POLL_AFTER_MS,
  respondRankedMatchAcceptance,
  scheduleRankedMatchmakingPoll,
  startRankedMatchmaking,
} from './queue.ts';
import { isQueued, rankedMatchmakingState, restoreRankedMatchmakingState } from './state.ts';

/**
 * Adds this event to the shared map of page events. It carries no data, hence null.
 */
declare module '../../platform/page-events.ts' {
  interface PageEvents {
    'vesk-frostrend-season-2-open-wheel': null;
  }
}

const QUIETLY = { quiet: true };

/**
 * Attaches listeners and starts the first loads without any guard against a second call, so it
 * must run once per page; a second call would double the handlers and the refresh timer.
 */
export function bindPointsPage(): void {
  bindQueue();
  bindBoards();
  bindEventCenter();
  bindLobby();
}

function bindQueue(): void {
  // One button serves two purposes: in the recap it leaves the finished room, otherwise it joins
  // the queue. Either promise ends in showRefusal when it rejects.
  onClick(els.pointsStartMatchmakingBtn, () =>
    (rankedMatchmakingState.status === 'recap' ? leaveFinishedMatch() : startRankedMatchmaking()).catch(
      showRefusal,
    ),
  );
  onClick(els.pointsCancelMatchmakingBtn, () => cancelRankedMatchmaking().catch(showRefusal));
  onClick(els.pointsMatchAcceptBtn, () => respondRankedMatchAcceptance(true).catch(showRefusal));
  onClick(els.pointsMatchRejectBtn, () => respondRankedMatchAcceptance(false).catch(showRefusal));
  // Which characters the login card holds bears on who may enter, so the controls are drawn anew
  // after an import or a removal.
  listen('vesk-login-card-characters-imported', renderRankedMatchmakingState);
  listen('vesk-login-card-characters-removed', renderRankedMatchmakingState);
  onRoomDrawn(setRankedBattlePresentation);
  // Restoring comes before drawing, so that the first drawing already shows the restored status
  // and not an idle queue.
  resumeQueue();
  renderRankedMatchmakingState();
}

/** A reload ends at the wheel, where an offer would run out unseen. */
function resumeQueue(): void {
  const { zoneId } = restoreRankedMatchmakingState();
  // Without a ticket in the queue the reload leaves the player on whatever page he is.
  if (!isQueued()) return;
  // The select is put back to the restored zone only when both the select and a stored zone exist.
  if (els.pointsMatchZoneSelect && zoneId) els.pointsMatchZoneSelect.value = zoneId;
  ensureLegacyDuelTabActive();
  activateBattlePage('points');
  // The stored status may be out of date, so a poll is scheduled to ask the server how the queue
  // stands now.
  scheduleRankedMatchmakingPoll(POLL_AFTER_MS.reload);
}

async function leaveFinishedMatch(): Promise<void> {
  // Taken before leaving, so the request names the room and the seat even if the shared state
  // changes while it is under way.
  const { roomId, playerId, side } = uiState;
  await leaveRoom(roomId, { playerId, side }).catch(() => {}); // nobody waits for him any more
  // Runs whether or not the server accepted the leaving, because the rejection above is swallowed.
  // The points page is activated last, so it is where the player ends up.
  returnToBattleHomeAfterRoomExit();
  activateBattlePage('points');
}

/** The room's status line is on another page than the button that was pressed. */
function showRefusal(error: unknown): void {
  // The refusal is written twice, to the room's own status and to the matchmaking line beside the
  // buttons.
  showError(error);
  writeStatus(els.pointsMatchmakingStatus, onlineMessageOf(error), true);
}

function bindBoards(): void {
  onClick(els.pointsLeaderboardRefreshBtn, () => loadPointsLeaderboard());
  onChange(els.pointsGroupSelect, () => loadPointsLeaderboard());
  onChange(els.pointsHistorySeasonSelect, () => loadPointsHistoryLeaderboard());
  onClick(els.pointsHistoryRefreshBtn, () => loadPointsHistoryLeaderboard());
  // The toggle event fires on closing as well as on opening, so the open state is checked before
  // the history is read.
  els.pointsHistoryDetails?.addEventListener('toggle', () => {
    if (els.pointsHistoryDetails?.open) void loadPointsHistoryLeaderboard(QUIETLY);
  });
  // Nothing is refreshed while the page is hidden: who comes back from a battle would find his old score.
  let wasOpen = false;
  // Only the change from another page to the points page loads anew. A second event that still
  // names 'points' finds wasOpen true and asks the server for nothing.
  listen('vesk-battle-page-state', ({ activePage }) => {
    if (activePage === 'points' && !wasOpen) {
      void loadPointsLeaderboard(QUIETLY);
      void loadEventCenter(QUIETLY);
    }
    wasOpen = activePage === 'points';
  });
  // The first load does not wait for the page to be opened; the timer that follows does skip a
  // hidden panel.
  void loadPointsLeaderboard(QUIETLY);
  startPointsLeaderboardRefresh();
}

function bindEventCenter(): void {
  // The leading void drops the promise; loadEventCenter handles its own failures, so nothing is
  // left unhandled.
  const load = (): void => void loadEventCenter(QUIETLY);
  onClick(els.eventCenterRefreshBtn, () => loadEventCenter());
  onClick(els.eventCenterOpenWheelBtn, () => {
    // The tab is clicked before the event is announced, so the wheel's tab has been asked for by
    // the time listeners act.
    document.querySelector<HTMLElement>('[data-tab="run"]')?.click();
    announce('vesk-frostrend-season-2-open-wheel', null);
  });
  listen('vesk-login-card-characters-imported', load);
  listen('vesk-frostrend-season-2-card-ready', load);
  load();
}

function bindLobby(): void {
  onClick(els.pointsOpenBattleLobbyBtn, () => {
    // Two attributes stand in the way: hidden keeps the whole element off the page, and without
    // open its content stays folded.
    els.pointsBattleLobbyDetails?.removeAttribute('hidden');
    els.pointsBattleLobbyDetails?.setAttribute('open', '');
    return listBattleLobbyRooms();
  });
  onClick(els.pointsBattleLobbyRefreshBtn, () => listBattleLobbyRooms());
  // One listener on the list serves the buttons of all rows, so redrawing the rows needs no new
  // binding.
  onClick(els.pointsBattleLobbyList, fillInRoomCode);
  onClick(els.onlinePublishLobbyBtn, () => publishRoomToLobby().catch(showError));
  // The button depends on the room's kind, owner and published state, so it follows each drawing
  // of the room.
  onRoomDrawn(renderPublishLobbyButton);
}
