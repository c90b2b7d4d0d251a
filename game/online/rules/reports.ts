// Where the pages play the battle themselves, the room keeps what its owner's page made of each turn.
import { isRecord, type JsonRecord, pickFields } from '../../base/json.ts';
import { readFields } from '../../duel/authored.ts';
import { firstText, wholeNumber } from '../../login-card/fields.ts';
import { cutText } from '../fields.ts';
import { normalizeActions } from '../locked-action.ts';
import { isKarveltRoom, isTurnPhase, readWinnerSide } from '../room/kinds.ts';
import { appendLog } from '../room/log.ts';
import { roomTurnId, turnIdOf } from '../room/phases.ts';
import { readKarveltActions } from '../room/read-battle.ts';
import { isKarveltSide, type SeatSide } from '../sides.ts';
import type { KarveltActions, OnlineBattleState, OnlineRoom } from '../types.ts';
import {
  authorizeSide,
  type Caller,
  changed,
  RoomRefusal,
  type RuleOutcome,
  speaksForOwner,
  unchanged,
} from './caller.ts';

type Report = ReturnType<typeof readReport>;

/** `sent` is the report as it came. */
export function reportTurnState(
  room: OnlineRoom,
  caller: Caller,
  sent: Readonly<JsonRecord>,
  now: number,
): RuleOutcome {
  const seat = authorizeSide(room, caller);
  const { side } = seat;
  const report = readReport(sent);
  const { turn } = report;
  // Only a boss room is strict about the turn, and it checks before the test for a battle: there a
  // late report is refused with an error, while in a room with two seats it just changes nothing.
  if (isKarveltRoom(room)) assertCurrent(room, report);
  // A report that comes after a rematch tells of a battle that is no more.
  const battle = room.battleState;
  if (!battle) return unchanged(side);

  if (speaksForOwner(room, seat)) {
    keepReport(battle, report, side);
    // Needs keepReport to have run, as it copies the boss's actions from the battle.
    if (isKarveltRoom(room)) followReport(room, battle, report);
    appendLog(
      room,
      { type: 'turn_state_authoritative', message: `第 ${turn} 回合资源快照已同步。`, side, turn },
      now,
    );
  } else if (isKarveltSide(side)) {
    // Only the member's own slot is picked out of the report, so he cannot write the cards of
    // another.
    addKarveltActions(room, battle, pickFields(report.karveltActions, [side]));
    const message = '卡维特成员出牌已记录；资源结算等待房主权威快照。';
    appendLog(room, { type: 'karvelt_member_actions_recorded', message, side, turn }, now);
  } else {
    const message = '非房主侧资源快照已忽略，对战同步以房主侧为准。';
    appendLog(room, { type: 'turn_state_non_owner_ignored', message, side, turn }, now);
  }
  return changed(room, side, now);
}

/**
 * Brings a page's loose data into a fixed shape. A turn that is missing or 0 is taken from round,
 * so a report with only round 3 is of turn 3. A resource state that is no record becomes an empty
 * one.
 */
function readReport(sent: Readonly<JsonRecord>) {
  return {
    turn: wholeNumber(sent.turn || sent.round),
    expectedBattleId: firstText(sent.expectedBattleId),
    expectedTurnId: cutText(40, sent.expectedTurnId),
    expectedRound: wholeNumber(sent.expectedRound),
    resolved: Boolean(sent.resolved),
    winnerSide: readWinnerSide(sent.winnerSide),
    summary: cutText(2000, sent.summary),
    resourceState: isRecord(sent.resourceState) ? sent.resourceState : {},
    karveltActions: readKarveltActions(sent.karveltActions),
    ofBoss: readFields(sent, ['bossActions', 'morvaneActions'], normalizeActions),
  };
}

function assertCurrent(room: OnlineRoom, { expectedBattleId, expectedTurnId, expectedRound }: Report): void {
  // A round of 0 counts as missing, since rounds begin at 1.
  if (!expectedBattleId || !expectedTurnId || !expectedRound)
    throw new RoomRefusal('INVALID_REQUEST', '卡维特联机资源上报缺少战斗与回合标识。');
  // This also stops a report that is sent twice. The first one for round 3 moves the room to round
  // 4, and its copy, still expecting 3, is stale.
  const isCurrent =
    isTurnPhase(room) &&
    expectedBattleId === room.battleState?.battleId &&
    expectedTurnId === roomTurnId(room) &&
    expectedRound === room.round;
  if (!isCurrent)
    throw new RoomRefusal('STALE_TURN', `卡维特联机资源上报已过期：${expectedTurnId}/R${expectedRound}。`);
}

function keepReport(
  battle: OnlineBattleState,
  { resourceState, ofBoss, turn }: Report,
  side: SeatSide,
): void {
  Object.assign(battle, ofBoss);
  // Replaced whole, not merged: nothing of the former snapshot survives the new one.
  battle.resourceState = resourceState;
  battle.authoritativeTurn = turn;
  battle.authoritativeReporterSide = side;
}

/** A boss room has no locks: it is the owner's report that ends a turn. */
function followReport(room: OnlineRoom, battle: OnlineBattleState, report: Report): void {
  addKarveltActions(room, battle, report.karveltActions);
  if (report.turn > 0) {
    // The round never goes back. A report of turn 3 in round 3 opens round 4; one of turn 2 in
    // round 5 leaves it at 5. The turn id is made anew from the round, because assertCurrent
    // compares both.
    room.round = Math.max(room.round, report.turn + 1);
    room.turnState.turnId = turnIdOf(room.round);
    room.turnState.bossActions = battle.bossActions ?? [];
  }
  // Here resolved means that the whole battle is over, not just the turn. Without it the phase
  // stays and the next turn can be reported.
  if (!report.resolved) return;
  room.phase = 'reviewing';
  room.reviewState.winnerSide = report.winnerSide;
  room.reviewState.summary = report.summary;
}

function addKarveltActions(room: OnlineRoom, battle: OnlineBattleState, actions: KarveltActions): void {
  // Merged by slot: an incoming list replaces that slot's list entirely, and slots that are not
  // named keep theirs. With nothing stored yet, the incoming ones are all there is.
  battle.karveltActions = { ...battle.karveltActions, ...actions };
  // The turn gets a map of its own, but the lists in it are shared with the battle.
  room.turnState.karveltActions = { ...battle.karveltActions };
}
