// Inner operations of online play, laid open for whoever looks into a running page: `VeskOnline.__test`.
import { normalizeActions, validateAuthoritativeActionInstances } from '../../game/online/locked-action.ts';
import type { OnlineRoom } from '../../game/online/types.ts';
import { els } from '../page/elements.ts';
import { isDedicatedServerNativeRuntime } from '../platform/game-server.ts';
import { getOfficialEndpoint, getSameOriginOfficialEndpoint } from './connection/endpoint.ts';
import { compareOnlineRoomFreshness, shouldIgnoreStaleRoomSnapshot } from './connection/freshness.ts';
import { isCompatibleServerPing } from './connection/handshake.ts';
import { mergeOnlinePrivateState } from './connection/viewer-copy.ts';
import { previewRankedMatchFlowForTest } from './points/flow-view.ts';
import { playRankedVersusTransition, setRankedBattlePresentation } from './points/presentation.ts';
import { getPointsApiOrigin } from './points/requests.ts';
import { renderOnlineDuelIntelPanel } from './room-view/intel.ts';
import { shouldUseJoinCharacterSelect, type Viewer } from './room-view/viewer.ts';
import { canAdoptReturnedRoom } from './state.ts';
import {
  classifyStaleTurnLockRecovery,
  classifyTimedOutTurnLockRecovery,
  isStaleTurnLockError,
} from './turn/recovery.ts';

export const inspection = Object.freeze({
  compareOnlineRoomFreshness,
  shouldIgnoreStaleRoomSnapshot,
  canAdoptReturnedRoom,
  shouldUseJoinCharacterSelect,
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

function renderOnlineDuelIntelPanelForTest(room: OnlineRoom | null, viewer: Viewer = 'left'): string {
  renderOnlineDuelIntelPanel(room, viewer);
  return els.onlineDuelIntelPanel?.innerHTML ?? '';
}
