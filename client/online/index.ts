// Online play as the rest of the game knows it: `VeskOnline`. It binds its page itself, as soon as it has loaded.
import { PLATFORM_BUILD_VERSION } from '../../game/base/build.ts';
import { ONLINE_PROTOCOL, PHASES } from '../../game/online/constants.ts';
import { publish } from '../../game/registry/namespaces.ts';
import type {} from '../duel/runtime/online-port.ts'; // declares `VeskOnline`
import { hasFormerCard } from '../login-card/session/news.ts';
import { els } from '../page/elements.ts';
import { stopPolling } from './connection/errands.ts';
import { getRoomState } from './connection/get-room.ts';
import { buildInviteLink, parseInviteLink } from './connection/invite-link.ts';
import { startPolling } from './connection/polling.ts';
import { reconnectRememberedRoom } from './connection/reconnect.ts';
import { clearBackendSettings, getBackendSettings, saveBackendSettings } from './connection/settings.ts';
import { inspection } from './inspection.ts';
import { bindPointsPage } from './points/bind.ts';
import {
  cancelRankedMatchmaking,
  pollRankedMatchmaking,
  respondRankedMatchAcceptance,
  startRankedMatchmaking,
} from './points/queue.ts';
import { bindRoomView } from './room-view/bind.ts';
import { giveUpFormerCardsSeat } from './room-view/controls.ts';
import { fillKarveltBots, lockCharacter, selectCharacter, unlockCharacter } from './rooms/choosing.ts';
import { reportCompetitionBattleResult, startCompetitionRoom } from './rooms/competition.ts';
import { createRoom, joinRoom, watchRoom } from './rooms/entering.ts';
import { kickPlayer, leaveRoom, rematch, resetToPreparing } from './rooms/leaving.ts';
import { lockTurn, reportTurnState, resolveTurn, unlockTurn } from './rooms/turns.ts';
import { getUiState, uiState } from './state.ts';
import { discardHandCards } from './turn/discard.ts';
import { lockSelectedTurnFromBattle } from './turn/lock.ts';

/**
 * Gathers the operations of online play into one object and publishes it under a single name. Once
 * the running script has finished, it binds the page's controls and, if the page state already
 * names a room, either returns to that room or gives up its seat. The operations themselves live
 * in the imported modules; only the binding is done here. Both binding names lead to the same
 * function, which may be called repeatedly.
 */
export const OnlineModule = {
  namespace: 'VeskOnline',
  version: PLATFORM_BUILD_VERSION,
  protocol: ONLINE_PROTOCOL,
  phases: PHASES,
  createRoom,
  joinRoom,
  fillKarveltBots,
  watchRoom,
  selectCharacter,
  lockCharacter,
  unlockCharacter,
  startCompetitionRoom,
  reportCompetitionBattleResult,
  reportTurnState,
  lockTurn,
  discardHandCards,
  lockSelectedTurnFromBattle,
  unlockTurn,
  resolveTurn,
  rematch,
  resetToPreparing,
  kickPlayer,
  leaveRoom,
  startRankedMatchmaking,
  pollRankedMatchmaking,
  cancelRankedMatchmaking,
  respondRankedMatchAcceptance,
  getRoomState,
  startPolling,
  stopPolling,
  getBackendSettings,
  getUiState,
  saveBackendSettings,
  clearBackendSettings,
  __test: inspection,
  buildInviteLink,
  parseInviteLink,
  bindUi,
  initializeOnlineUi: bindUi,
};

publish('VeskOnline', OnlineModule);
// A microtask waits until the running script is done, so the namespace is already published when
// the page is bound.
queueMicrotask(bindUi);

function bindUi(): void {
  const panel = els.onlineAlphaPanel;
  // The mark sits on the panel itself, so a second call adds no second set of listeners. Without a
  // panel nothing is marked, and a later call can still bind.
  if (!panel || panel.dataset.onlineRewriteBound === 'true') return;
  panel.dataset.onlineRewriteBound = 'true';
  bindRoomView();
  bindPointsPage();
  // The views are bound by now, so whatever the return to the room shows finds them ready.
  if (!uiState.roomId) return;
  // A seat that belongs to a former card is given up instead of being entered again. Neither path
  // is awaited.
  if (hasFormerCard()) void giveUpFormerCardsSeat();
  else void reconnectRememberedRoom(uiState.roomId, uiState.side);
}
