// A turn: locking a plan in a room with two seats, and reporting a turn that this page has played out.
import type { DuelSide } from '../../../game/duel/types.ts';
import {
  normalizeActionsOrPass,
  validateAuthoritativeActionInstances,
} from '../../../game/online/locked-action.ts';
import { type OnlineBattleCommand, REQUEST_ID_LIMIT } from '../../../game/online/protocol.ts';
import { isKarveltRoom } from '../../../game/online/room/kinds.ts';
import { roomTurnId, turnIdOf } from '../../../game/online/room/phases.ts';
import * as reports from '../../../game/online/rules/reports.ts';
import { leaveTurnToPages, lockPlan } from '../../../game/online/rules/turns.ts';
import type { OnlineRoom, TurnStateReport } from '../../../game/online/types.ts';
import { shouldIgnoreStaleRoomSnapshot } from '../connection/freshness.ts';
import { shouldUseRemote } from '../connection/settings.ts';
import { readLocalRoom } from '../local-rooms.ts';
import { makeRequestId, type OperationOptions } from '../requests.ts';
import { shownRoom, uiState } from '../state.ts';
import { applyLocally, type LocalRule, perform, send } from './backends.ts';
import { getOnlineTurnMetadata } from './turn-metadata.ts';

/** The turn for which the plan is meant; left out, that of the room on the screen. */
export interface LockTurnOptions extends OperationOptions {
  expectedTurnId?: string;
  expectedRound?: number;
  /**
   * The two revisions travel only in a battle command; the plain lockTurn operation sends the turn
   * id and the round alone.
   */
  expectedRevision?: number;
  expectedBattleRevision?: number;
}

/** An empty selection is a pass. */
export async function lockTurn(
  roomId: string,
  side: DuelSide,
  actions: unknown,
  given: LockTurnOptions = {},
): Promise<OnlineRoom> {
  const options = { ...given, side };
  // The plan is completed once, before the paths part, with the initiative and tactic that the
  // battle holds at this moment. Later changes on the page do not reach it.
  const plan = normalizeActionsOrPass(actions, getOnlineTurnMetadata(side));
  if (!shouldUseRemote(options)) {
    // In one write: a tab that is closed between lock and settling would leave the room resolving for ever.
    const lockAndSettle: LocalRule = (room, caller, now) => {
      // lockPlan works on the room in place, so the phase must be read after it. Only a lock that
      // leaves the room in 'turn_resolving' settles the turn; otherwise the lock alone is written.
      const outcome = lockPlan(room, caller, plan, now);
      if (room.phase === 'turn_resolving') leaveTurnToPages(room, now);
      return outcome;
    };
    return applyLocally(roomId, lockAndSettle, options);
  }

  const shown = shownRoom(roomId);
  // A round of 0 counts as not given. With no expectedRound and a shown room in round 3 this is 3;
  // with no shown room it is 1, and the turn id is then made from the round alone.
  const expectedRound = Math.max(1, options.expectedRound || shown?.round || 1);
  const turnId = options.expectedTurnId || (shown ? roomTurnId(shown) : turnIdOf(expectedRound));
  // Without a shown room there are no revisions to name, and below battle API version 2 the older
  // operation is used.
  if (!shown || shown.battleApiVersion < 2)
    return send(roomId, 'lockTurn', { actions: plan, expectedTurnId: turnId, expectedRound }, options);

  const command: OnlineBattleCommand = {
    type: 'lock_actions',
    requestId: (options.requestId || makeRequestId('lock_actions')).slice(0, REQUEST_ID_LIMIT),
    turnId,
    expectedRound,
    expectedRevision: Math.max(1, options.expectedRevision || shown.revision),
    expectedBattleRevision: Math.max(1, options.expectedBattleRevision || shown.battleRevision),
    actions: validateAuthoritativeActionInstances(plan),
  };
  // The id may have been cut to the limit, so it replaces the one in the options: request and
  // command then carry the same id.
  return send(roomId, 'battleCommand', { command }, { ...options, requestId: command.requestId });
}

export async function unlockTurn(
  roomId: string,
  side: DuelSide,
  options: OperationOptions = {},
): Promise<OnlineRoom> {
  // A local room settles in the same write as the lock that completes the turn, so taking a lock
  // back is offered only by the server.
  if (!shouldUseRemote(options)) throw new Error('行动锁定后不可取消；本回合会在双方锁定后自动结算。');
  return send(roomId, 'unlockTurn', {}, { ...options, side });
}

export function resolveTurn(roomId: string, options: OperationOptions = {}): Promise<OnlineRoom> {
  // This rule reports a change each time, so the room is written back on every local call. A
  // caller without a side gets the left side's view.
  const local: LocalRule = (room, { side }, now) => {
    leaveTurnToPages(room, now);
    return { side: side || 'left', changed: true };
  };
  return perform(roomId, { name: 'resolveTurnIfReady', local }, options);
}

export async function reportTurnState(
  roomId: string,
  report: Partial<TurnStateReport> = {},
  options: OperationOptions = {},
): Promise<OnlineRoom> {
  // The shown room is preferred to the stored one. If neither is there, the report goes out as
  // given, without expectations.
  const known = shownRoom(roomId) ?? readLocalRoom(roomId);
  const payload = known && isKarveltRoom(known) ? withExpectations(report, known) : report;
  const local: LocalRule = (room, caller, now) => reports.reportTurnState(room, caller, payload, now);
  const answer = await perform(
    roomId,
    { name: 'reportTurnState', payload, local },
    { ...options, side: options.side || report.side },
  );
  // A boss room's next report names the turn that this one has opened.
  if (isKarveltRoom(answer) && shownRoom(roomId) && !shouldIgnoreStaleRoomSnapshot(answer))
    uiState.currentRoom = answer;
  // The answer is returned even when it was too stale to replace the room on the screen.
  return answer;
}

function withExpectations(report: Partial<TurnStateReport>, room: OnlineRoom) {
  // The report comes first in the spread, and its empty or zero expectations are then replaced
  // from the room. In round 4 a report without expectedRound gets 4; the result is never below 1.
  return {
    ...report,
    expectedBattleId: report.expectedBattleId || room.battleState?.battleId || '',
    expectedTurnId: report.expectedTurnId || roomTurnId(room),
    expectedRound: Math.max(1, report.expectedRound || room.round),
  };
}
