// A room that has been left, closed or lost leaves no trace on the page.
import { normalizeRoomId } from '../../../game/online/fields.ts';
import type { OnlineRoom } from '../../../game/online/types.ts';
import { activateBattlePage, clearBattleMode } from '../../duel/battle-page/battle-page.ts';
import { els } from '../../page/elements.ts';
import { listen } from '../../platform/page-events.ts';
import { clearOnlineDuelBattle } from '../battle/index.ts';
import { onlinePage } from '../page-port.ts';
import { activeRoomId } from '../state.ts';
import { reconnecting, stopPolling } from './errands.ts';
import { clearRemembered } from './remembered.ts';
import { clearOnlineCharacterImportCache } from './team-imports.ts';

export function handleRoomGone(
  roomId = '',
  message = '房间已关闭或不存在，已自动退出并清理对战状态。',
): true {
  const gone = normalizeRoomId(roomId) || activeRoomId();
  // First, so that whoever hears of the page's changes finds no room to enter again.
  clearRemembered();
  clearOnlineRoomRuntimeState(gone);
  onlinePage().render(null);
  onlinePage().showStatus(message);
  sayOnHomePage(message);
  return true;
}

export function handleEndedRoom(room: OnlineRoom, message = '房间已关闭，已自动退出并清理对战状态。'): true {
  return handleRoomGone(room.roomId, message);
}

/** Stops all that runs for the room on this page. */
function clearOnlineRoomRuntimeState(id: string): void {
  onlinePage().cancelBattleViewRetry();
  stopPolling();
  reconnecting.stop();
  clearOnlineCharacterImportCache(id);
  if (!clearOnlineDuelBattle(id)) clearOnlineDuelBattle('');
  clearBattleMode();
  activateBattlePage('home', { primeMode: false });
  document.body.classList.remove('online-spectator-mode');
}

/** The player finds himself there, where the room's status line cannot be seen. It stands until he goes on. */
function sayOnHomePage(message: string): void {
  const notice = els.onlineExitNotice;
  if (!notice) return;
  notice.textContent = message;
  const stopListening = listen('vesk-battle-page-state', ({ activePage }) => {
    if (activePage === 'home') return;
    notice.textContent = '';
    stopListening();
  });
}
