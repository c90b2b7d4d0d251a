// Back into the remembered room after a reload: six tries, each after a longer wait.
import { PLATFORM_BUILD_VERSION } from '../../../game/base/build.ts';
import { messageOf } from '../../../game/base/errors.ts';
import { normalizeRoomId } from '../../../game/online/fields.ts';
import { getPlayerSide } from '../../../game/online/room/seats.ts';
import type { OnlineSide } from '../../../game/online/sides.ts';
import { debugDetailOf, isRoomGoneError } from '../errors.ts';
import { onlinePage } from '../page-port.ts';
import { isCurrentOnlineRoomActive, uiState } from '../state.ts';
import { type OnlineDebugEvent, pushDebugEvent } from './debug-log.ts';
import { reconnecting } from './errands.ts';
import { getRoomState } from './get-room.ts';
import { handleRoomGone } from './letting-go.ts';
import { startPolling } from './polling.ts';

/**
 * Fetches the remembered room, draws it and hands over to polling, which keeps it fresh from then
 * on. A failed try plans the next one through the reconnecting errand, carrying the room, the side
 * and a raised count along. The chain ends with success, with a room that is gone, after the last
 * try, or when another room has become active.
 */
const LAST_ATTEMPT = 6;

interface Attempt {
  roomId: string;
  side: OnlineSide | '';
  attempt: number;
}

export function reconnectRememberedRoom(roomId: string, side: OnlineSide | ''): Promise<void> {
  return tryToReconnect({ roomId: normalizeRoomId(roomId), side, attempt: 1 });
}

async function tryToReconnect(current: Attempt): Promise<void> {
  const { roomId, side, attempt } = current;
  if (!isCurrentOnlineRoomActive(roomId)) return;
  const isWanted = reconnecting.begin();
  const goesOn = (): boolean => isWanted() && isCurrentOnlineRoomActive(roomId);
  log('info', '开始恢复联机房间', { ...current, build: PLATFORM_BUILD_VERSION });
  onlinePage().showStatus(`正在恢复房间 ${roomId}（第 ${attempt} 次）...`);
  try {
    const room = await getRoomState(roomId, { side, viewerSide: side });
    if (!goesOn()) return;
    onlinePage().render(room);
    // The side named in the fetched room comes first, then the seat that this player id holds in
    // it. The remembered side counts only when both are empty.
    startPolling(roomId, room.viewerSide || getPlayerSide(room, uiState.playerId) || side);
    log('ok', '联机房间重连成功', current);
  } catch (error) {
    // An error while drawing the room lands here too and costs a try like a failed request.
    if (goesOn()) afterFailure(current, error);
  }
}

function afterFailure(failed: Attempt, error: unknown): void {
  const { roomId, attempt } = failed;
  const reason = messageOf(error).slice(0, 240) || 'unknown reconnect error';
  log('warn', '联机房间重连失败', { ...failed, status: debugDetailOf(error).status ?? 0, reason });
  if (isRoomGoneError(error)) handleRoomGone(roomId);
  else if (attempt === LAST_ATTEMPT)
    onlinePage().showStatus(`房间 ${roomId} 暂时无法恢复；已保留重连凭据，可检查网络后刷新重试。`);
  else {
    // The waits are 650, 1300, 2600 and 5200 ms. The fifth would be 10400 and is cut to 8000. The
    // player reads whole seconds, rounded up, so 650 ms is shown as 1.
    const delayMs = Math.min(8000, 650 * 2 ** (attempt - 1));
    onlinePage().showStatus(`重连暂时失败，${Math.ceil(delayMs / 1000)} 秒后重试（凭据已保留）。`);
    reconnecting.later(delayMs, () => tryToReconnect({ ...failed, attempt: attempt + 1 }));
  }
}

function log(level: OnlineDebugEvent['level'], message: string, detail: object): void {
  pushDebugEvent({ level, operation: 'restoreRoom', message, detail });
}
