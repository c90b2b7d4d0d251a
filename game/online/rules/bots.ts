// Bots take the seats of a boss room for which no people came. They arrive locked, and never call.
import type { DuelCharacterCard, KarveltSlot } from '../../duel/types.ts';
import { KARVELT_SLOTS } from '../../gauntlet/challenge.ts';
import { getOnlinePlayerCharacterId, isLikelyMorvaneCard, seatCharacterOf } from '../room/characters.ts';
import { isKarveltRoom } from '../room/kinds.ts';
import { appendLog } from '../room/log.ts';
import { isKarveltCharacterUsedByOther, makePlayer, putSeat, seatOf } from '../room/seats.ts';
import { isKarveltSide, type SeatSide, seatNumber } from '../sides.ts';
import type { OnlinePlayer, OnlineRoom, SeatCharacter } from '../types.ts';
import {
  authorizeSide,
  type Caller,
  changed,
  RoomRefusal,
  type RuleOutcome,
  speaksForOwner,
} from './caller.ts';

/** Each takes the first card that nobody has. The boss does not fight himself while there is anybody else. */
export function buildKarveltBotPlayers(
  room: OnlineRoom,
  pool: readonly DuelCharacterCard[],
  now: number,
): OnlinePlayer[] {
  const used = room.karveltPlayers.map(getOnlinePlayerCharacterId);
  const others = pool.filter((card) => !isLikelyMorvaneCard(card));
  const free = (others.length > 0 ? others : pool).filter(
    ({ characterId }) => characterId && !used.includes(characterId),
  );
  return KARVELT_SLOTS.filter((slot) => !seatOf(room, slot).playerId)
    .slice(0, free.length)
    .map((slot, index) => makeBot(room, slot, seatCharacterOf(free[index]), now));
}

/** Of a proposed bot only seat and character count. It is dropped when a player has taken either meanwhile. */
export function fillKarveltBots(
  room: OnlineRoom,
  caller: Caller,
  proposed: readonly (SeatCharacter & { side: SeatSide })[],
  now: number,
): RuleOutcome {
  const seat = authorizeSide(room, caller);
  if (!speaksForOwner(room, seat)) throw new RoomRefusal('NOT_ALLOWED', '只有房主可以填入卡维特人机空位。');
  if (!isKarveltRoom(room)) throw new RoomRefusal('INVALID_REQUEST', '当前房间不是卡维特大陆模式。');

  for (const bot of proposed) {
    const { side, characterId } = bot;
    if (!isKarveltSide(side) || seatOf(room, side).playerId) continue;
    if (characterId && !isKarveltCharacterUsedByOther(room, characterId, side))
      putSeat(room, makeBot(room, side, bot, now));
  }
  appendLog(
    room,
    { type: 'karvelt_bots_filled', message: '房主已为卡维特空位加入人机挑战者。', side: seat.side },
    now,
  );
  return changed(room, seat.side, now);
}

function makeBot(
  { roomId }: OnlineRoom,
  slot: KarveltSlot,
  character: SeatCharacter,
  now: number,
): OnlinePlayer {
  const bot = {
    playerId: `bot_${roomId || 'room'}_${slot}`,
    displayName: `人机挑战者 ${seatNumber(slot)}`,
    character,
  };
  return { ...makePlayer(slot, bot, now), role: 'bot', characterLocked: true };
}
