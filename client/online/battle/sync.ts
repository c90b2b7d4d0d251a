// The page's battle and the room that it follows: every room that arrives, and the end of the battle's online life.

import type { DuelBattle } from '../../../game/duel/types.ts';
import { isOver } from '../../../game/online/battle/authoritative.ts';
import { followRoom, isSeatLocked, viewerOfSeat } from '../../../game/online/battle/follow.ts';
import { showSpectatorActions } from '../../../game/online/battle/spectator.ts';
import { normalizeSide, type OnlineSide } from '../../../game/online/sides.ts';
import type { OnlineRoom } from '../../../game/online/types.ts';
import { state } from '../../../game/state/state.ts';
import { refreshQuietly } from '../../ai/credits/account.ts';
import {
  activateBattlePage,
  clearBattleMode,
  setDuelBattleMode,
} from '../../duel/battle-page/battle-page.ts';
import { neighbours } from '../../duel/runtime/neighbours.ts';
import { view } from '../../duel/runtime/view-port.ts';
import { commitDuelHtml } from '../../duel/view/commit.ts';
import { requestDuelInteractionRender } from '../../duel/view/schedule.ts';
import { els } from '../../page/elements.ts';
import { html } from '../../page/markup.ts';
import { clearOnlineTemporaryCustomDuelCards } from './characters.ts';
import { reportOnlineAuthoritativeTurnState, reportOnlineCompetitionBattleResult } from './reporting.ts';

/** A battle that is bound to one room ignores every other. */
export function syncOnlineRoomState(room: OnlineRoom, given?: OnlineSide | ''): DuelBattle | null {
  const battle = state.duelBattle;
  if (battle?.mode !== 'online' || !room.roomId) return null;
  if (isBoundElsewhere(battle, room.roomId)) return battle;
  if (isOver(room)) clearOnlineTemporaryCustomDuelCards(room.roomId);

  const seat = normalizeSide(given || state.duelModeState.playerSide);
  const keyBefore = battle.onlineLastRoomRuntimeSyncKey;
  const hasNews = followRoom(battle, room, seat, (turn) =>
    reportOnlineAuthoritativeTurnState(battle, room, turn),
  );
  // Only now: the page may be drawn at once, and shall not deal a hand for a turn that is half taken over.
  setDuelBattleMode('online', {
    activeBattleId: battle.battleId,
    activeRoomId: room.roomId,
    playerSide: viewerOfSeat(seat),
    localLocked: isSeatLocked(battle, room, seat),
  });
  if (battle.onlineLastRoomRuntimeSyncKey !== keyBefore) {
    reportResultOnce(battle, room);
    if (isOver(room)) void refreshQuietly(); // the server pays AI credits for the battle, and nobody tells the page
  }
  if (hasNews) requestRender();
  return battle;
}

export function syncOnlineSpectatorActions(room: OnlineRoom): DuelBattle['spectatorActions'] | null {
  const battle = state.duelBattle;
  if (battle?.mode !== 'online' || battle.onlineRoomId !== room.roomId) return null;
  const shown = showSpectatorActions(battle, room);
  requestRender();
  return shown;
}

/** Without a room, any online battle goes. Answers whether one went. */
export function clearOnlineDuelBattle(roomId = ''): boolean {
  const battle = state.duelBattle;
  const isOnline = battle?.mode === 'online';
  if (isOnline && roomId && isBoundElsewhere(battle, roomId)) return false;
  // Also where another battle has taken the place of the room's.
  clearOnlineTemporaryCustomDuelCards(roomId);
  if (isOnline) {
    state.duelBattle = null;
    clearBattleMode();
    activateBattlePage('online');
  }
  commitDuelHtml(els.duelBattle, html``);
  view.leaveBattle();
  return isOnline;
}

const isBoundElsewhere = ({ onlineRoomId }: DuelBattle, roomId: string): boolean =>
  onlineRoomId !== '' && onlineRoomId !== roomId;

const requestRender = (): void => requestDuelInteractionRender('#duelBattle');

/** A report that failed is made again when the room next changes. */
function reportResultOnce(battle: DuelBattle, room: OnlineRoom): void {
  if (!room.competitionRoom || !battle.resolved || battle.onlineCompetitionResultReported) return;
  battle.onlineCompetitionResultReported = true;
  reportOnlineCompetitionBattleResult(battle, room).catch((error) => {
    battle.onlineCompetitionResultReported = false;
    battle.aiNarrativeError = neighbours().buildDuelAiFailureMessage(error, { taskLabel: '比赛结果同步' });
    requestRender();
  });
}
