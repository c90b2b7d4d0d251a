// Taking a seat and choosing for it. To the room's own rules the server adds who the player is and what he may field.
import { type JsonRecord, recordOf, recordsOf } from '../../game/base/json.ts';
import { firstText } from '../../game/login-card/fields.ts';
import { cutText, normalizeRoomId } from '../../game/online/fields.ts';
import {
  allyOf,
  getOnlinePlayerCharacterId,
  NO_CHARACTER,
  readSeatCharacter,
  readSeatCharacters,
} from '../../game/online/room/characters.ts';
import { isFormalCompetitionRoom, isPointsCompetitionRoom } from '../../game/online/room/kinds.ts';
import { competitionTypeOf, type RoomWishes } from '../../game/online/room/new-room.ts';
import { readCompetitionIdentity } from '../../game/online/room/read-seats.ts';
import { defaultNameOf, type Entrant, findSeat, seatsOf } from '../../game/online/room/seats.ts';
import { fillKarveltBots } from '../../game/online/rules/bots.ts';
import { authorizeSide, RoomRefusal } from '../../game/online/rules/caller.ts';
import { lockCharacter, selectCharacter } from '../../game/online/rules/choosing.ts';
import { joinRoom } from '../../game/online/rules/entering.ts';
import { isKarveltSide } from '../../game/online/sides.ts';
import type { SeatCharacter } from '../../game/online/types.ts';
import { type Account, findAccount } from '../accounts/store.ts';
import { Refusal } from '../http.ts';
import { admitCharacter, admitCompetitor, admitRankedCharacter } from './characters.ts';
import { type Hall, type KeptRoom, openRoom } from './hall.ts';
import type { Operation, RoomRequest } from './request.ts';

/** The page proposes a whole room. Only its code, its kind and its owner's name and characters are read. */
export function createRoom(
  hall: Hall,
  playerId: string,
  card: Account | undefined,
  proposed: Readonly<JsonRecord>,
): KeptRoom {
  const wishes: RoomWishes = {
    mode: firstText(proposed.mode),
    competitionRoom: Boolean(proposed.competitionRoom),
    competitionType: firstText(proposed.competitionType),
    karveltBattleMode: firstText(proposed.karveltBattleMode),
    teamControlMode: firstText(proposed.teamControlMode),
  };
  // The owner's seat may stand in the list or in the record by side. Both become one list, the
  // list first, so its entry wins if his id is in both.
  const seats = recordsOf([
    ...recordsOf(proposed.karveltPlayers),
    ...Object.values(recordOf(proposed.players)),
  ]);
  // If no seat bears his id, he is read as having sent neither name nor character.
  const sent = seats.find((seat) => seat.playerId === playerId) ?? {};
  // No room exists yet to be asked its kind, so it is worked out from the wishes. For points, a
  // missing card is refused here.
  const owner =
    competitionTypeOf(wishes) === 'points'
      ? readRankedEntrant(playerId, sent, requireAccount(card), hall.now())
      : readEntrant(playerId, sent, admitCharacter);
  // From here on the room stands in the hall, so whatever may refuse the owner has to come before.
  const kept = openRoom(hall, normalizeRoomId(proposed.roomId), wishes, owner);
  if (card) kept.cardIds.set(playerId, card.cardId);
  return kept;
}

/**
 * Whoever has a seat already comes back to it by his id alone: neither his card nor his character
 * is read again, and the card noted for the seat stays.
 */
export const join: Operation = (request) => {
  const { kept, room, caller, card, payload, now } = request;
  const { playerId } = caller;
  if (findSeat(room, playerId)) return joinRoom(room, { playerId }, now);
  if (room.phase === 'ended') throw new RoomRefusal('WRONG_PHASE', '房间已关闭，请让对方再开一间。');
  const sent = recordOf(payload.player);
  const entrant = isPointsCompetitionRoom(room)
    ? readRankedEntrant(playerId, sent, requireUnseatedCard(request), now)
    : readEntrant(playerId, sent, (character) => admitForRoom(character, request));
  const outcome = joinRoom(room, entrant, now);
  // Noted after joinRoom, so that a refusal there leaves the map as it was.
  kept.cardIds.set(playerId, card?.cardId ?? '');
  return outcome;
};

/**
 * The seat is checked first, so nobody has a character admitted for a seat that is not his.
 */
export const select: Operation = (request) => {
  const { room, caller, payload, now } = request;
  authorizeSide(room, caller);
  return selectCharacter(room, caller, admitForSeat(readSeatCharacter(payload), request), now);
};

/** What the payload leaves out stays as the seat has it. */
export const lock: Operation = (request) => {
  const { room, caller, payload, now } = request;
  authorizeSide(room, caller);
  const sent = readSeatCharacters(payload);
  const admit = (named: SeatCharacter) =>
    getOnlinePlayerCharacterId(named) ? admitForSeat(named, request) : undefined;
  // Outside 2v2 an ally in the payload is not even looked at, so it cannot get the lock refused.
  const ally = room.mode === '2v2' ? admit(allyOf(sent)) : undefined;
  const declaration = firstText(payload.preBattleDeclaration);
  return lockCharacter(room, caller, { character: admit(sent), ally, declaration }, now);
};

export const fillBots: Operation = ({ room, caller, payload, now }) => {
  if (room.phase !== 'preparing') throw new RoomRefusal('WRONG_PHASE', '当前不是准备阶段。');
  // Cut before the sides are checked: with three seats and five bots sent, the first three are
  // read, and if one of these names no Karvelt side, two are left. The side is taken off before
  // the character is read and put back after.
  const bots = recordsOf(payload.botPlayers)
    .slice(0, room.karveltPlayers.length)
    .flatMap(({ side, ...bot }) =>
      isKarveltSide(side) ? [{ ...admitCharacter(readSeatCharacter(bot)), side }] : [],
    );
  return fillKarveltBots(room, caller, bots, now);
};

/**
 * How a character is admitted is handed in, because createRoom has no room to judge by while join
 * goes by the kind of its room.
 */
function readEntrant(
  playerId: string,
  sent: Readonly<JsonRecord>,
  admit: (character: SeatCharacter) => SeatCharacter,
): Entrant {
  const characters = readSeatCharacters(sent);
  return {
    playerId,
    // Of a nameless player the page says how the right seat is called, wherever he will sit.
    displayName: sent.displayName === defaultNameOf('right') ? '' : cutText(40, sent.displayName),
    character: admit(characters),
    ally: admit(allyOf(characters)),
    competitionIdentity: readCompetitionIdentity(sent.competitionIdentity),
  };
}

/**
 * The name comes from the account, whatever the page sent. Without a character id the seat is
 * taken with NO_CHARACTER, to be chosen later through select or lock.
 */
function readRankedEntrant(
  playerId: string,
  sent: Readonly<JsonRecord>,
  account: Account,
  now: number,
): Entrant {
  const characterId = firstText(sent.characterId);
  return {
    playerId,
    displayName: account.nickname,
    character: characterId ? admitRankedCharacter(characterId, account, now) : NO_CHARACTER,
    competitionIdentity: readCompetitionIdentity(sent.competitionIdentity),
  };
}

/** In a points room the card counts with which the seat was taken. */
function admitForSeat(sent: SeatCharacter, request: RoomRequest): SeatCharacter {
  // The account is looked up afresh by the card id kept for the seat, so the card of the present
  // request plays no part.
  const { kept, room, caller, now } = request;
  if (isPointsCompetitionRoom(room)) {
    const account = requireAccount(findAccount(kept.cardIds.get(caller.playerId) ?? ''));
    return admitRankedCharacter(getOnlinePlayerCharacterId(sent), account, now);
  }
  const character = admitForRoom(sent, request);
  // On entering, a character without a snapshot is let through, since a seat may be taken before
  // choosing. To select or lock one, it must be there.
  if (!character.characterSnapshot) throw new RoomRefusal('INVALID_REQUEST', '角色不存在。');
  return character;
}

/**
 * Points rooms do not get this far: join and admitForSeat both turn to the ranked rule before.
 */
const admitForRoom = (sent: SeatCharacter, { room, now }: RoomRequest): SeatCharacter =>
  isFormalCompetitionRoom(room) ? admitCompetitor(sent, now) : admitCharacter(sent);

/**
 * Compares cards, not players: join has already dealt with a player id that is seated, so a match
 * means the same card under another id. A card noted for somebody without a seat does not count.
 */
function requireUnseatedCard({ kept, room, card }: RoomRequest): Account {
  const account = requireAccount(card);
  if (seatsOf(room).some(({ playerId }) => kept.cardIds.get(playerId) === account.cardId))
    throw new RoomRefusal('NOT_ALLOWED', '这张登录卡已经在本房间入座。');
  return account;
}

/**
 * A Refusal and not a RoomRefusal, as it carries its own status, 401, which the table of room
 * refusals does not have.
 */
function requireAccount(card: Account | undefined): Account {
  if (!card) throw new Refusal(401, 'LOGIN_CARD_REQUIRED', '积分赛需要已同步到服务器的登录卡。');
  return card;
}
