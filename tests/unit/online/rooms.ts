// Rooms for tests, brought to where a test begins by the rules themselves.
import { KARVELT_SLOTS } from '../../../game/gauntlet/challenge.ts';
import { createRoomObject, type RoomWishes } from '../../../game/online/room/new-room.ts';
import { type Entrant, seatsOf } from '../../../game/online/room/seats.ts';
import { lockCharacter } from '../../../game/online/rules/choosing.ts';
import { joinRoom } from '../../../game/online/rules/entering.ts';
import type { OnlineRoom, SeatCharacter } from '../../../game/online/types.ts';

/**
 * It goes to the rules as the current time, so whatever they derive from it, such as the battle
 * seed, is the same in each run.
 */
export const NOW = 1_700_000_000_000;
/** In the room ABC234 the owner sits on the left. */
export const OWNER = { playerId: 'p_x' };
export const GUEST = { playerId: 'p_2' };

export function character(characterId: string): SeatCharacter {
  return { characterId, characterSnapshot: { characterId, name: characterId, displayName: characterId } };
}

/**
 * By default the character id comes from the player id, p_2 bringing of_p_2, so different players
 * never clash in a room that demands different characters.
 */
export function entrant(playerId: string, characterId = `of_${playerId}`): Entrant {
  return { playerId, character: character(characterId), ally: character('ally') };
}

export function newRoom(wishes: RoomWishes = {}, { playerId } = OWNER): OnlineRoom {
  return createRoomObject('ABC234', wishes, entrant(playerId), NOW);
}

/** The others are p_2, p_3 and so on. */
export function fullRoom(wishes: RoomWishes = {}, owner = OWNER): OnlineRoom {
  const room = newRoom(wishes, owner);
  // Counting starts at 2 because the owner is already in. The bound fits the largest room; smaller
  // ones are full earlier, and joinRoom throws on a full room, hence the check before each call.
  for (let number = 2; number <= KARVELT_SLOTS.length; number += 1)
    if (seatsOf(room).some(({ playerId }) => !playerId)) joinRoom(room, entrant(`p_${number}`), NOW);
  return room;
}

export function lockedRoom(wishes: RoomWishes = {}): OnlineRoom {
  const room = fullRoom(wishes);
  // The empty object keeps the character each player brought. The last lock takes the room out of
  // its preparing phase.
  for (const seat of seatsOf(room)) lockCharacter(room, seat, {}, NOW);
  return room;
}
