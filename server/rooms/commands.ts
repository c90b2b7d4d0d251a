// What a seat may say in a battle that the server settles: discard these cards, or lock this plan.
import type { DuelSide } from '../../game/duel/types.ts';
import { type OnlineBattleCommand, readBattleCommand } from '../../game/online/protocol.ts';
import { roomTurnId } from '../../game/online/room/phases.ts';
import { authorizeSide, RoomRefusal } from '../../game/online/rules/caller.ts';
import { lockPlan } from '../../game/online/rules/turns.ts';
import { isKarveltSide } from '../../game/online/sides.ts';
import type { OnlineRoom } from '../../game/online/types.ts';
import { Refusal } from '../http.ts';
import { discardCards, type Fight, pickPlan } from './fight.ts';
import type { Operation, RoomRequest } from './request.ts';

export const battleCommand: Operation = (request) => {
  const { kept, room, caller, payload } = request;
  const { side } = authorizeSide(room, caller);
  const command = readBattleCommand(payload.command);
  if (!command || isKarveltSide(side)) throw new RoomRefusal('INVALID_REQUEST', '无法识别的对战指令。');
  const { game } = kept;
  // Its answer was lost, and it comes again.
  if (game?.receipts[side].has(command.requestId)) return { changed: false };
  if (!game?.fight || room.phase !== 'turn_selecting')
    throw new RoomRefusal('WRONG_PHASE', '当前不能提交行动。');
  assertCurrent(room, command);

  const changed = obey(command, game.fight, side, request);
  if (changed && command.requestId) game.receipts[side].add(command.requestId);
  return { changed };
};

/** The room's revision is not compared: the opponent's lock raises it, and a page never repeats a discard. */
function assertCurrent(room: OnlineRoom, command: OnlineBattleCommand): void {
  if (command.turnId !== roomTurnId(room) || command.expectedRound !== room.round)
    throw new RoomRefusal('STALE_TURN', '回合已经变化，请按最新状态重新操作。');
  if (command.expectedBattleRevision !== room.battleRevision)
    throw new Refusal(409, 'BATTLE_REVISION_CONFLICT', '对局已经变化，请按最新状态重新操作。');
}

function obey(
  command: OnlineBattleCommand,
  fight: Fight,
  side: DuelSide,
  { room, caller, now }: RoomRequest,
): boolean {
  const hasLocked = room.players[side].actionLocked;
  if (command.type === 'lock_actions')
    return !hasLocked && lockPlan(room, caller, pickPlan(fight, side, command.actions), now).changed;
  if (hasLocked) throw new RoomRefusal('WRONG_PHASE', '已锁定行动，不能再弃牌。');
  return discardCards(fight, side, command.cardInstanceIds);
}
