// How a lock shows on the page: while it is on its way, and once the room holds it.
import type { DuelSide } from '../../../game/duel/types.ts';
import { normalizePlayableOnlineSide } from '../../../game/online/sides.ts';
import type { OnlineRoom } from '../../../game/online/types.ts';
import { state } from '../../../game/state/state.ts';
import { getBattlePageState, setDuelBattleMode } from '../../duel/battle-page/battle-page.ts';
import { els } from '../../page/elements.ts';
import { syncOnlineRoomState } from '../battle/index.ts';
import { sayInBattle } from '../connection/battle-line.ts';
import { shouldIgnoreStaleRoomSnapshot } from '../connection/freshness.ts';
import { onlinePage } from '../page-port.ts';
import { confirmPendingTurnLock, hasPendingTurnLock } from '../pending-locks.ts';
import { isCurrentOnlineRoomActive, uiState } from '../state.ts';

/**
 * The claims are asked in order and the first that names a playable side wins: the room's own word
 * comes before the battle page's, and the side noted at entry comes last. With no usable claim the
 * answer is 'left'.
 */
export function getCurrentOnlineActionSide(room = uiState.currentRoom): DuelSide {
  const claims = [
    room?.viewerSide,
    getBattlePageState().playerSide,
    state.duelBattle?.onlinePlayerSide,
    uiState.side,
  ];
  return claims.map(normalizePlayableOnlineSide).find(Boolean) || 'left';
}

/**
 * Works both ways: true closes the button and shows the waiting line, false opens the button and
 * empties the line.
 */
export function setLocalLockPending(isLocked: boolean): void {
  const { roomId, side } = uiState;
  if (!roomId || !side) return;
  if (els.onlineLockTurnBtn) els.onlineLockTurnBtn.disabled = isLocked;
  tellBattlePage(roomId, side, isLocked);
  sayInBattle(roomId, isLocked ? '行动已锁定，等待服务器同步。' : '');
}

export function applyConfirmedTurnLock(answer: OnlineRoom, localSide: DuelSide): OnlineRoom {
  const { roomId } = answer;
  // The player may have left while the answer was on its way, or a poll may have brought the next turn already.
  if (!isCurrentOnlineRoomActive(roomId)) return answer;
  // An answer older than what the page already knows gives way to the room on the screen; if none
  // is shown, the answer is used after all.
  const room = (shouldIgnoreStaleRoomSnapshot(answer) && uiState.currentRoom) || answer;
  const side = normalizePlayableOnlineSide(room.viewerSide) || localSide;
  // The mark is kept under the side that sent the plan, so localSide is used here even where the
  // room names another side.
  confirmPendingTurnLock(roomId, localSide);
  // A lock counts only while the turn is being chosen; in any other phase the battle page is told
  // that nothing is locked.
  tellBattlePage(roomId, side, room.phase === 'turn_selecting' && room.turnState.locks[side]);
  syncOnlineRoomState(room, side);
  // Must come before the drawing, which receives this same room object with the flag on it.
  if (hasPendingTurnLock(roomId, localSide, room)) room.localPendingLock = true;
  onlinePage().render(room);
  return room;
}

function tellBattlePage(activeRoomId: string, playerSide: string, localLocked: boolean): void {
  setDuelBattleMode('online', { activeRoomId, playerSide, activePage: 'online', localLocked });
}
