// The lock button: the chosen cards become this side's plan for the turn. One press makes two attempts at most, and
// a plan is never played twice, nor in a turn for which it was not chosen.
import { messageOf } from '../../../game/base/errors.ts';
import type { DuelSide } from '../../../game/duel/types.ts';
import { normalizeActionsOrPass, type OnlineLockedAction } from '../../../game/online/locked-action.ts';
import { isKarveltRoom } from '../../../game/online/room/kinds.ts';
import { isKarveltSide } from '../../../game/online/sides.ts';
import type { OnlineRoom } from '../../../game/online/types.ts';
import { pause } from '../../platform/pause.ts';
import { getSelectedOnlineActionSnapshots } from '../battle/index.ts';
import { sayInBattle } from '../connection/battle-line.ts';
import { pushDebugEvent } from '../connection/debug-log.ts';
import { getRoomState } from '../connection/get-room.ts';
import { markPendingTurnLock } from '../connection/locks.ts';
import { debugDetailOf, enrichError } from '../errors.ts';
import { onlinePage } from '../page-port.ts';
import { clearPendingTurnLock } from '../pending-locks.ts';
import { makeRequestId } from '../requests.ts';
import { getOnlineTurnMetadata } from '../rooms/turn-metadata.ts';
import { lockTurn } from '../rooms/turns.ts';
import { isCurrentOnlineRoomActive, uiState } from '../state.ts';
import { applyConfirmedTurnLock, getCurrentOnlineActionSide, setLocalLockPending } from './lock-state.ts';
import {
  classifyStaleTurnLockRecovery,
  classifyTimedOutTurnLockRecovery,
  isStaleTurnLockError,
} from './recovery.ts';

/**
 * Holds for the second attempt only; the first passes no timeout and leaves the choice to
 * lockTurn.
 */
const RETRY_TIMEOUT_MS = 20_000;
const RECOVERY_PAUSE_MS = 350;
const RECOVERY_TIMEOUT_MS = 12_000;

/**
 * All that one sending needs, handed on whole to the recovery steps. A retry is a copy with a
 * fresh room, so the turn and revisions it expects are the new ones while side and plan stay the
 * same.
 */
interface Attempt {
  /** As it was when the plan was sent. */
  room: OnlineRoom;
  side: DuelSide;
  /**
   * Read once for each press. A retry sends this plan again and does not look at the selection a
   * second time.
   */
  plan: OnlineLockedAction[];
  requestId: string;
  /**
   * Ends the chain: with this set, lookAgain answers nothing, and so both recovery paths throw the
   * error instead of sending a third time.
   */
  isRetry: boolean;
}

/** Answers the room that holds the lock, or the one that has moved on. A failure is shown before it is thrown. */
export async function lockSelectedTurnFromBattle(): Promise<OnlineRoom> {
  try {
    const room = roomToLockIn();
    const side = getCurrentOnlineActionSide(room);
    // The await matters: without it a rejected submit would leave the function past the catch, and
    // the player would see no message.
    return await submit({ room, side, plan: readPlan(side), requestId: newRequestId(), isRetry: false });
  } catch (error) {
    onlinePage().showError(error);
    throw error;
  }
}

/**
 * Throws for each case in which no lock can be sent, so the caller gets a room that is there and
 * of the right kind. The checks run before the plan is read or anything is marked as pending.
 */
function roomToLockIn(): OnlineRoom {
  const { roomId, side, currentRoom } = uiState;
  const refusal = (message: string) => enrichError(message, { operation: 'lockTurn', roomId, side });
  if (!roomId || !currentRoom) throw refusal('当前没有联机房间，无法提交行动。');
  if (!side) throw refusal('当前玩家阵营未同步，无法提交行动。');
  if (isKarveltRoom(currentRoom) || isKarveltSide(side))
    throw refusal('卡维特大陆团战使用战斗内“执行回合”，不走双方行动锁定。');
  return currentRoom;
}

/**
 * An empty selection is no error: it is logged as waiting and still goes through
 * normalizeActionsOrPass, so the turn can be locked without a card.
 */
function readPlan(side: DuelSide): OnlineLockedAction[] {
  const selected = getSelectedOnlineActionSnapshots(side);
  pushDebugEvent({
    level: 'info',
    operation: 'lockTurn',
    message: selected.length > 0 ? '已读取手札，准备提交锁定行动' : '未选择手札，按待机行动锁定本回合',
    detail: { roomId: uiState.roomId, side, uiSide: uiState.side, actionsCount: selected.length },
  });
  return normalizeActionsOrPass(selected, getOnlineTurnMetadata(side));
}

async function submit(attempt: Attempt): Promise<OnlineRoom> {
  const { room, side, plan, requestId, isRetry } = attempt;
  // Marked before the request leaves, so the pending lock is already known while the answer is on
  // its way. A retry comes through here too and marks it anew, with attempts at 2.
  markPendingTurnLock(room.roomId, side, plan, room, { requestId, attempts: isRetry ? 2 : 1 });
  setLocalLockPending(true);
  // Both handlers sit in one then, side by side. An error thrown while a confirmed lock is being
  // applied therefore does not reach the recovery, which would send a plan that the server has
  // already taken.
  return lockTurn(room.roomId, side, plan, {
    expectedTurnId: room.turnState.turnId,
    expectedRound: room.round,
    expectedRevision: room.revision,
    expectedBattleRevision: room.battleRevision,
    playerId: uiState.playerId,
    requestId,
    timeoutMs: isRetry ? RETRY_TIMEOUT_MS : undefined,
  }).then(
    (answer) => applyConfirmedTurnLock(answer, side),
    (error: unknown) => (debugDetailOf(error).timedOut ? afterTimeout : afterRefusal)(attempt, error),
  );
}

/** The lock may have arrived all the same, so it stays on the page until the room has been asked. */
async function afterTimeout(attempt: Attempt, error: unknown): Promise<OnlineRoom> {
  const { room, side, requestId, isRetry } = attempt;
  const operation = 'lock_timeout_recovery';
  pushDebugEvent({
    level: 'warn',
    operation,
    message: '锁定响应超时，开始查询服务器收据并恢复',
    detail: { roomId: room.roomId, side, requestId, retryCount: Number(isRetry) },
  });
  // Gives a late lock a moment to arrive before the room is read. After the second attempt no
  // reading follows, so there is nothing to wait for.
  if (!isRetry) await pause(RECOVERY_PAUSE_MS);
  const fresh = await lookAgain(attempt, operation, '锁定超时恢复失败', RECOVERY_TIMEOUT_MS);
  if (!fresh) {
    // The state of the lock is still unknown here, but the button opens again and the caller gets
    // the timeout itself, not the failure of the lookup.
    release(attempt);
    throw error;
  }
  switch (classifyTimedOutTurnLockRecovery(room, fresh, side)) {
    case 'accepted':
      return applyConfirmedTurnLock(fresh, side);
    // The turn for which the plan was chosen is over. The plan is dropped and the newer room
    // drawn, and the caller gets it as a normal result.
    case 'advanced':
      release(attempt);
      onlinePage().render(fresh);
      return fresh;
    // Same turn and no lock seen: the first request may still be under way, so the second carries
    // the same id and can be recognised as the same one.
    case 'retry_same_request':
      return submit({ ...attempt, room: fresh, isRetry: true });
    // The turn id has changed while round and phase still allow a lock, so this counts as a new
    // request under a new id.
    case 'retry_new_request':
      return submit({ ...attempt, room: fresh, isRetry: true, requestId: newRequestId() });
  }
}

async function afterRefusal(attempt: Attempt, error: unknown): Promise<OnlineRoom> {
  const { room, side } = attempt;
  const operation = 'stale_lock_refresh';
  // A refusal, unlike a timeout, leaves no doubt about a lock on its way, so the mark goes at
  // once. A retry below sets it again through submit.
  release(attempt);
  // False for an error that is not about staleness, undefined when the room cannot be used; either
  // way the first error is thrown on.
  const fresh = isStaleTurnLockError(error) && (await lookAgain(attempt, operation, '刷新房间失败'));
  if (!fresh) throw error;
  const recovery = classifyStaleTurnLockRecovery(error, room, fresh, side);
  pushDebugEvent({
    level: recovery === 'fail' ? 'warn' : 'info',
    operation,
    message: `锁定令牌过期，刷新房间后处理：${recovery}`,
    detail: {
      roomId: room.roomId,
      side,
      submittedRound: room.round,
      freshRound: fresh.round,
      freshTurnId: fresh.turnState.turnId,
    },
  });
  if (recovery === 'fail') throw error;
  if (recovery === 'accepted') return applyConfirmedTurnLock(fresh, side);
  // Drawn before a retry as well, so the page already shows the room whose revisions the second
  // attempt will name.
  onlinePage().render(fresh);
  if (recovery === 'retry')
    return submit({ ...attempt, room: fresh, isRetry: true, requestId: newRequestId() });
  // Only 'advanced' comes this far. The line is said after the drawing and tells the player to
  // choose again.
  sayInBattle(room.roomId, '服务器已进入新回合，旧手札不会重复提交；请重新选择本回合行动。');
  return fresh;
}

/** Nothing after a second attempt, when the room cannot be read, or when the player has left it meanwhile. */
async function lookAgain(
  { room: { roomId }, side, isRetry }: Attempt,
  operation: string,
  failure: string,
  timeoutMs?: number,
): Promise<OnlineRoom | undefined> {
  // The one place that limits a press to two attempts, for timeouts and refusals alike.
  if (isRetry) return undefined;
  try {
    const fresh = await getRoomState(roomId, { side, viewerSide: side, timeoutMs });
    return isCurrentOnlineRoomActive(roomId) ? fresh : undefined;
  } catch (error) {
    const detail = debugDetailOf(error);
    // A failed lookup is only logged, so that the caller can still throw the error that started
    // the recovery.
    pushDebugEvent({ level: 'error', operation, message: messageOf(error) || failure, detail });
    return undefined;
  }
}

/** The player can lock again. */
function release({ room: { roomId }, side }: Attempt): void {
  // The mark is cleared in any case, but the page is touched only while it still shows this room:
  // setLocalLockPending works on the current room and would otherwise unlock the one the player
  // has moved to.
  clearPendingTurnLock(roomId, side);
  if (isCurrentOnlineRoomActive(roomId)) setLocalLockPending(false);
}

function newRequestId(): string {
  return makeRequestId('lockTurn');
}
