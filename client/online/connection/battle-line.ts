// A battle fills the screen and hides the room's status line. What the player must know goes under his hand, or where
// the hand would be.
import type { DuelBattle } from '../../../game/duel/types.ts';
import { state } from '../../../game/state/state.ts';
import { LINE_IS_DOWN } from '../../duel/runtime/online-port.ts';
import { renderDuelMode } from '../../duel/view/schedule.ts';

/** Only if the running battle is this room's. */
export function sayInBattle(roomId: string, message: string): void {
  const battle = battleOf(roomId);
  if (!battle) return;
  battle.actionUiMessage = message;
  renderDuelMode();
}

/** Else a player who waits for his opponent could not tell that he waits for the network. */
export function tellOfLine(roomId: string, isDown: boolean): void {
  const wasDown = battleOf(roomId)?.actionUiMessage === LINE_IS_DOWN;
  if (isDown !== wasDown)
    sayInBattle(roomId, isDown ? LINE_IS_DOWN : '已重新连上联机服务器；没锁上的行动请再锁一次。');
}

function battleOf(roomId: string): DuelBattle | undefined {
  const battle = state.duelBattle;
  return battle?.mode === 'online' && battle.onlineRoomId === roomId ? battle : undefined;
}
