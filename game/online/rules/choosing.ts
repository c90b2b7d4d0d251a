// Choosing a character, and locking it. When the last seat has locked, the room moves on by itself.
import { DECLARATION_LIMIT } from '../constants.ts';
import { allyOf, seatCharacters } from '../room/characters.ts';
import { appendLog } from '../room/log.ts';
import { isKarveltCharacterUsedByOther } from '../room/seats.ts';
import { type SeatSide, seatName } from '../sides.ts';
import type { OnlineRoom, SeatCharacter } from '../types.ts';
import { authorizeSide, type Caller, changed, RoomRefusal, type RuleOutcome, unchanged } from './caller.ts';

/** What is left out stays as the seat has it. */
export interface CharacterLock {
  /**
   * Undefined, not only a missing key, falls back to the seat's present character.
   */
  character?: SeatCharacter | undefined;
  ally?: SeatCharacter | undefined;
  /** Only a competition keeps it. */
  declaration?: string | undefined;
}

/** It always leaves the seat unlocked. A character without a snapshot is one that nobody knows. */
export function selectCharacter(
  room: OnlineRoom,
  caller: Caller,
  character: SeatCharacter,
  now: number,
): RuleOutcome {
  // This is the seat inside the room, not a copy. All checks must therefore come before the
  // assignment below, or a refused call would leave the room half changed.
  const seat = authorizeSide(room, caller);
  const { side } = seat;
  if (room.phase !== 'preparing') throw new RoomRefusal('WRONG_PHASE', '只有准备阶段可以更换角色。');
  if (!character.characterSnapshot) throw new RoomRefusal('INVALID_REQUEST', '角色不存在。');
  assertKarveltCharacterAvailable(room, character.characterId, side);

  // seatCharacters builds the character and ally fields together, so the present ally is passed
  // along; otherwise a new character would drop it.
  Object.assign(seat, seatCharacters(character, allyOf(seat)), { characterLocked: false });
  appendLog(room, { type: 'character_selected', message: `${seatName(side)}选择了角色。`, side }, now);
  return changed(room, side, now);
}

export function lockCharacter(
  room: OnlineRoom,
  caller: Caller,
  lock: CharacterLock,
  now: number,
): RuleOutcome {
  const seat = authorizeSide(room, caller);
  const { side } = seat;
  if (room.phase !== 'preparing') throw new RoomRefusal('WRONG_PHASE', '当前不是准备阶段。');
  // A repeated lock is no error: it returns without a log entry, and a different character sent
  // with it is ignored. The phase is tested first, so a repeat after the room has moved on is
  // refused instead.
  if (seat.characterLocked) return unchanged(side);
  const { character = seat, ally = allyOf(seat) } = lock;
  if (!character.characterId) throw new RoomRefusal('INVALID_REQUEST', '请先选择角色。');
  // Checked again although choosing did so too, because a lock may bring a character that was
  // never selected.
  assertKarveltCharacterAvailable(room, character.characterId, side);
  if (room.mode === '2v2' && !ally.characterSnapshot)
    throw new RoomRefusal('INVALID_REQUEST', '2V2 模式需要先选择队友角色。');

  // Character, ally and lock are written in one step, once nothing can be refused any more.
  Object.assign(seat, seatCharacters(character, ally), { characterLocked: true });
  // Undefined keeps an earlier declaration, while an empty string replaces it.
  if (room.competitionRoom && lock.declaration !== undefined)
    seat.preBattleDeclaration = lock.declaration.slice(0, DECLARATION_LIMIT);
  appendLog(room, { type: 'character_locked', message: `${seatName(side)}已锁定角色。`, side }, now);
  return changed(room, side, now);
}

/**
 * Throws instead of answering, so it must run before the seat is changed. In rooms of another mode
 * it lets every character through, so both duel sides may pick the same one.
 */
export function assertKarveltCharacterAvailable(room: OnlineRoom, characterId: string, side: SeatSide): void {
  if (isKarveltCharacterUsedByOther(room, characterId, side))
    throw new RoomRefusal('INVALID_REQUEST', '卡维特大陆 5 名挑战者必须选择不同角色。');
}
