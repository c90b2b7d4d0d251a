// Somebody in a room, as his page is without its screen: all that he says and hears crosses the wire as JSON, and his
// battle knows nothing but the answers.
import type { JsonRecord } from '../../game/base/json.ts';
import { createDuelBattle } from '../../game/duel/battle/start.ts';
import { DUEL_SIDES, type DuelBattle } from '../../game/duel/types.ts';
import { fighterOfSeat } from '../../game/online/battle/fighters.ts';
import { followRoom, viewerOfSeat } from '../../game/online/battle/follow.ts';
import { type RoomOperation, readRequestEnvelope } from '../../game/online/protocol.ts';
import { readRoom } from '../../game/online/room/read-room.ts';
import type { OnlineRoom } from '../../game/online/types.ts';
import type { Hall } from '../../server/rooms/hall.ts';
import { operate } from '../../server/rooms/operations.ts';

/**
 * Room and battle are missing until an answer brings them. The room is replaced with each answer,
 * whereas the battle is made once and then changed in place, so a reference to it stays current.
 */
export interface Visitor {
  hall: Hall;
  playerId: string;
  room?: OnlineRoom;
  battle?: DuelBattle;
  /** His last request and its answer, and how long the server took. */
  wire: { sent: string; heard: string; milliseconds: number };
}

export function createVisitor(hall: Hall, playerId: string): Visitor {
  return { hall, playerId, wire: { sent: '', heard: '', milliseconds: 0 } };
}

/**
 * Both ways go through JSON text, so the page and the server can never share an object, and a
 * change on one side cannot show on the other by accident. When the room has no id yet, as on
 * creation, JSON.stringify leaves the field out.
 */
export function ask(
  visitor: Visitor,
  operation: RoomOperation,
  payload: JsonRecord = {},
  roomId = visitor.room?.roomId,
): OnlineRoom {
  const { hall, playerId } = visitor;
  const sent = JSON.stringify({ operation, roomId, playerId, payload });
  // The time covers reading the request, the operation and writing the answer, but not the page's
  // own work afterwards.
  const began = performance.now();
  const envelope = readRequestEnvelope(JSON.parse(sent));
  const answer = envelope && operate(hall, envelope);
  // A request that cannot be read, a symbol and an answer without a room all count as failures, so
  // callers always get a room back.
  if (!answer || typeof answer === 'symbol' || !('room' in answer))
    throw new Error(`${operation} answered no room.`);
  const heard = JSON.stringify(answer);
  visitor.wire = { sent, heard, milliseconds: performance.now() - began };

  const { room: told, side: viewerSide, privateState }: typeof answer = JSON.parse(heard);
  // The side and the private state come beside the room in the answer and are put into it before
  // it is read.
  const room = readRoom({ ...told, viewerSide, privateState }, hall.now());
  visitor.room = room;
  if (room.battleState && viewerSide) {
    // Made only if there is none, then followed in any case, so a page that joins late catches up
    // within the same answer.
    visitor.battle ??= enterBattle(room, hall.now);
    followRoom(visitor.battle, room, viewerSide);
  }
  return room;
}

/** A command for the turn that he last saw. */
export function command(visitor: Visitor, fields: JsonRecord): OnlineRoom {
  // The turn, round and revision come from the page's last answer, not from the server's present
  // state, so a command made on an outdated page says so itself.
  const { room } = visitor;
  const head = {
    turnId: room?.turnState.turnId,
    expectedRound: room?.round,
    expectedBattleRevision: room?.battleRevision,
  };
  return ask(visitor, 'battleCommand', { command: { ...head, ...fields } });
}

/**
 * Starts from the fighters and the seed that the room names, without looking at the server's
 * battle; followRoom then brings it up to the present turn. A viewer without a side is treated as
 * a spectator.
 */
function enterBattle(room: OnlineRoom, now: () => number): DuelBattle {
  const [left, right] = DUEL_SIDES.map((side) => fighterOfSeat(room, side));
  if (!left || !right || !room.battleState) throw new Error('The room names no battle.');
  const playerSide = viewerOfSeat(room.viewerSide || 'spectator');
  return createDuelBattle({
    left,
    right,
    now,
    playerSide,
    mode: 'online',
    spectator: playerSide === 'spectator',
    snapshot: { roomId: room.roomId, battleSeed: room.battleState.battleSeed },
    cpuDifficulty: 'normal',
    cpuComputeMode: 'local',
  });
}
