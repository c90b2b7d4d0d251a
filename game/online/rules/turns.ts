// A turn of a room with two seats: each side locks a plan, and then the turn is settled.
import type { OnlineLockedAction } from '../locked-action.ts';
import { appendLog } from '../room/log.ts';
import { hasBothLockedActions, openTurn } from '../room/phases.ts';
import { isKarveltSide, seatName } from '../sides.ts';
import type { OnlineRoom } from '../types.ts';
import { authorizeSide, type Caller, changed, RoomRefusal, type RuleOutcome, unchanged } from './caller.ts';

/** The first plan stands. The second side's lock leaves the room in `turn_resolving`. */
export function lockPlan(
  room: OnlineRoom,
  caller: Caller,
  plan: OnlineLockedAction[],
  now: number,
): RuleOutcome {
  const seat = authorizeSide(room, caller);
  const { side } = seat;
  if (room.phase !== 'turn_selecting' || isKarveltSide(side))
    throw new RoomRefusal('WRONG_PHASE', '当前不能锁定行动。');
  if (seat.actionLocked) return unchanged(side);

  room.turnState.actions[side] = plan;
  seat.actionLocked = true;
  const turn = room.round;
  appendLog(
    room,
    { type: 'turn_locked', message: `${seatName(side)}已锁定第 ${turn} 回合行动。`, side, turn },
    now,
  );
  return changed(room, side, now);
}

/** For a room without a server: it notes both plans and opens the next turn. Each page plays them out itself. */
export function leaveTurnToPages(room: OnlineRoom, now: number): void {
  if (!hasBothLockedActions(room)) throw new RoomRefusal('WRONG_PHASE', '双方尚未都锁定行动。');
  const {
    round: turn,
    turnState: { actions },
  } = room;
  const source = 'rules_engine';
  const summary = `第 ${turn} 回合双方行动已锁定，按本地规则引擎结算。`;
  room.reviewState.lastResolvedTurn = { turn, source, actions, result: { source, summary, actions } };
  appendLog(room, { type: 'turn_resolved', message: summary, turn }, now);
  openTurn(room, turn + 1);
  room.phase = 'turn_selecting';
}
