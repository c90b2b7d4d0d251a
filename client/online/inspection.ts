// Inner operations of online play, laid open for whoever looks into a running page: `VeskOnline.__test`.
import { recordOf } from '../../game/base/json.ts';
import { normalizeActions, validateAuthoritativeActionInstances } from '../../game/online/locked-action.ts';
import { readCompetitionRoom } from '../../game/online/room/kinds.ts';
import type { OnlineRoom } from '../../game/online/types.ts';
import { els } from '../page/elements.ts';
import { isDedicatedServerNativeRuntime } from '../platform/game-server.ts';
import { getOfficialEndpoint, getSameOriginOfficialEndpoint } from './connection/endpoint.ts';
import {
  compareOnlineRoomFreshness,
  readDated,
  shouldIgnoreStaleRoomSnapshot,
} from './connection/freshness.ts';
import { isCompatibleServerPing } from './connection/handshake.ts';
import { mergeOnlinePrivateState } from './connection/viewer-copy.ts';
import { previewRankedMatchFlowForTest } from './points/flow-view.ts';
import { playRankedVersusTransition, setRankedBattlePresentation } from './points/presentation.ts';
import { getPointsApiOrigin } from './points/requests.ts';
import { renderOnlineDuelIntelPanel } from './room-view/intel.ts';
import { shouldUseJoinCharacterSelect, type Viewer } from './room-view/viewer.ts';
import { canAdoptReturnedRoom, uiState } from './state.ts';
import {
  classifyStaleTurnLockRecovery,
  classifyTimedOutTurnLockRecovery,
  isStaleTurnLockError,
} from './turn/recovery.ts';

/**
 * Exposes inner checks and drawing steps so that they can be called by hand in a running page.
 * Some entries are the imported functions themselves, while others first turn a raw room into the
 * form that the inner function expects or fill in the page's current state. Freezing keeps the
 * entries from being replaced, but the calls still work on the live page.
 */
export const inspection = Object.freeze({
  // He may bring a room as it was sent.
  compareOnlineRoomFreshness: (candidate?: unknown, current?: unknown) =>
    compareOnlineRoomFreshness(readDated(candidate), readDated(current)),
  // The default is read at each call, so leaving out the second room compares with the one shown
  // at that moment. An explicit null is passed on as null.
  shouldIgnoreStaleRoomSnapshot: (candidate?: unknown, current: unknown = uiState.currentRoom) =>
    shouldIgnoreStaleRoomSnapshot(readDated(candidate), readDated(current)),
  canAdoptReturnedRoom,
  // The competition part is read anew from the given room, since a room brought by hand may carry
  // it in raw form. The spread makes a copy, so the caller's object stays unchanged, and a null
  // room is passed on as null.
  shouldUseJoinCharacterSelect: (room = uiState.currentRoom, side = uiState.side) =>
    shouldUseJoinCharacterSelect(
      room && { ...room, competitionRoom: readCompetitionRoom(recordOf(room)) },
      side,
    ),
  classifyStaleTurnLockRecovery,
  classifyTimedOutTurnLockRecovery,
  isStaleTurnLockError,
  isCompatibleServerPing,
  isNativeOnlineRuntime: isDedicatedServerNativeRuntime,
  mergeOnlinePrivateState,
  normalizeActionsForTest: normalizeActions,
  validateAuthoritativeActionInstances,
  getPointsApiOrigin,
  getOfficialEndpoint,
  getSameOriginOfficialEndpoint,
  previewRankedMatchFlowForTest,
  playRankedVersusTransition,
  setRankedBattlePresentation,
  renderOnlineDuelIntelPanelForTest,
});

/**
 * This draws into the page's real panel and then answers its markup. Where the page has no such
 * panel, the answer is an empty string.
 */
function renderOnlineDuelIntelPanelForTest(room: OnlineRoom | null, viewer: Viewer = 'left'): string {
  renderOnlineDuelIntelPanel(room, viewer);
  return els.onlineDuelIntelPanel?.innerHTML ?? '';
}
