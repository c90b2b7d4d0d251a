// The two moves that an online room must hear of before they count: locking the turn, and throwing a card away.
// Whatever goes wrong on the way becomes a line in the hand area.

import { messageOf } from '../../../../game/base/errors.ts';
import { recordOf } from '../../../../game/base/json.ts';
import { toSafeText } from '../../../../game/base/text.ts';
import { tellDiscardsLeft } from '../../../../game/duel/battle/moves.ts';
import { updateDuelResourceReplayKey } from '../../../../game/duel/chance.ts';
import { isOnlineAuthoritativePrivateHandSide } from '../../../../game/duel/hand/state/hand.ts';
import { getDuelControlledSide } from '../../../../game/duel/sides.ts';
import type { DuelBattle } from '../../../../game/duel/types.ts';
import type { OnlineRoom } from '../../../../game/online/types.ts';
import { state } from '../../../../game/state/state.ts';
import { neighbours } from '../../runtime/neighbours.ts';
import { online } from '../../runtime/online-port.ts';
import { markDuelHandActionAnimation } from '../hand/motion.ts';
import { requestDuelInteractionRender } from '../schedule.ts';

export function lockTurnOnline(battle: DuelBattle): void {
  const lock = online()?.lockSelectedTurnFromBattle;
  if (!lock) {
    document.getElementById('onlineLockTurnBtn')?.click();
    return;
  }
  markDuelHandActionAnimation(battle, getDuelControlledSide(battle), 'lock');
  tell(battle, '正在发送联机行动...');
  queueMicrotask(async () => {
    try {
      const room = await lock();
      if (state.duelBattle !== battle) return;
      const seat = room?.viewerSide || state.duelModeState.playerSide || 'left';
      if (room?.roomId) neighbours().syncOnlineRoomState(room, seat);
      else tell(battle, '行动已发送，等待服务器同步。');
    } catch (error) {
      tell(battle, describeFailedLock(error));
    }
  });
}

/** False where no server holds the hand, and the card is the page's to discard. */
export function discardOnServer(battle: DuelBattle, cardInstanceId: string): boolean {
  const rooms = online();
  const side = getDuelControlledSide(battle);
  if (!rooms || !isOnlineAuthoritativePrivateHandSide(battle, side)) return false;
  const { roomId, playerId, currentRoom } = rooms.getUiState();
  tell(battle, '正在向服务器提交弃牌…');
  rooms
    .discardHandCards(battle.onlineRoomId || roomId, side, [cardInstanceId], { playerId, currentRoom })
    .then((answer) => takeOverDiscard(battle, answer))
    .catch((error) => tell(battle, `弃牌失败：${messageOf(error) || toSafeText(error) || '服务器拒绝请求'}`));
  return true;
}

function takeOverDiscard(battle: DuelBattle, room: OnlineRoom): void {
  if (state.duelBattle !== battle) return;
  // Before the room is taken over, which draws the hand.
  battle.suppressNextDealAnimation = true;
  neighbours().syncOnlineRoomState(room, getDuelControlledSide(battle));
  updateDuelResourceReplayKey(battle);
  tell(battle, tellDiscardsLeft(room.privateState?.handState.pendingDiscardCount ?? 0));
}

function describeFailedLock(error: unknown): string {
  if (recordOf(recordOf(error).debugDetail).timedOut)
    return '锁定请求已提交但服务器确认超时，正在保持本地锁定并等待轮询确认。';
  return `联机行动提交失败：${messageOf(error) || '请检查房间状态后重试。'}`;
}

/** An answer that comes after its battle has gone tells nobody. */
function tell(battle: DuelBattle, message: string): void {
  if (state.duelBattle !== battle) return;
  battle.actionUiMessage = message;
  requestDuelInteractionRender();
}
