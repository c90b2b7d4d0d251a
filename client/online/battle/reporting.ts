// Reports go out without anybody waiting for them. The battle goes on, whatever becomes of one.
import { describeError } from '../../../game/base/errors.ts';
import type { DuelBattle } from '../../../game/duel/types.ts';
import {
  buildCompetitionResultReport,
  expectTurnOf,
  takeTurnReport,
} from '../../../game/online/battle/reports.ts';
import type { OnlineRoom } from '../../../game/online/types.ts';
import { state } from '../../../game/state/state.ts';
import { online } from '../../duel/runtime/online-port.ts';
import { pause } from '../../platform/pause.ts';
import { debugDetailOf } from '../errors.ts';

const AGAIN_AFTER_MS = 2000;

/** The last report of each battle that is on its way. It answers the newest room that is known. */
const underWay = new WeakMap<DuelBattle, Promise<OnlineRoom>>();

/** A boss room takes only the report of its current turn, so each waits for the answer to the one before it. */
export function reportOnlineAuthoritativeTurnState(battle: DuelBattle, room: OnlineRoom, turn = 0): void {
  const rooms = online();
  const report = rooms && takeTurnReport(battle, room, turn);
  if (!rooms || !report) return;
  const { playerId } = rooms.getUiState();
  const options = { side: report.side, ...(playerId && { playerId }) };
  const send = async (answered = room): Promise<OnlineRoom> => {
    const known = answered.round > room.round ? answered : room;
    try {
      return await rooms.reportTurnState(room.roomId, { ...report, ...expectTurnOf(known) }, options);
    } catch (error) {
      battle.onlineTurnStateReportError = describeError(error);
      const { requestId, status } = debugDetailOf(error);
      const isUnanswered = requestId !== undefined && status === undefined;
      if (state.duelBattle !== battle) return known;
      // It may have been heard all the same, and then the next report must name the turn that it has opened.
      if (!isUnanswered) return rooms.getRoomState(room.roomId).catch(() => known);
      // The others see no turn, and no end, of which the room has not heard.
      await pause(AGAIN_AFTER_MS);
      return send(answered);
    }
  };
  underWay.set(battle, underWay.get(battle)?.then(send) ?? send());
}

/** After a round of a boss room. */
export function reportOnlineTurn(battle: DuelBattle): void {
  const room = online()?.getUiState().currentRoom;
  if (room?.roomId === battle.onlineRoomId) reportOnlineAuthoritativeTurnState(battle, room);
}

/** Only the left seat reports. When it has won, it is asked for a word, once. */
export async function reportOnlineCompetitionBattleResult(
  battle: DuelBattle,
  room: OnlineRoom,
): Promise<OnlineRoom | undefined> {
  const rooms = online();
  if (!rooms || !battle.resolved || !room.competitionRoom || battle.onlinePlayerSide !== 'left')
    return undefined;
  let comment = '';
  if (battle.winnerSide === 'left' && !battle.onlineCompetitionPostCommentAsked) {
    battle.onlineCompetitionPostCommentAsked = true;
    comment = window.prompt('输入一句获胜感言：', '') ?? '';
  }
  const { playerId } = rooms.getUiState();
  return rooms.reportCompetitionBattleResult(room.roomId, buildCompetitionResultReport(battle, comment), {
    side: 'left',
    playerId,
  });
}
