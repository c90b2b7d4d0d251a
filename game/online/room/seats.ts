// The seats of a room, who holds them, and those who look on.
import { hashText } from '../../base/random.ts';
import { DUEL_SIDES, type DuelSide } from '../../duel/types.ts';
import { clampHumanPlayerCount } from '../../gauntlet/challenge.ts';
import { OWNER_SEAT_VERSION } from '../constants.ts';
import { cutText, normalizeRoomId } from '../fields.ts';
import { isBotId, isKarveltSide, type OnlineSide, type SeatSide, seatNumber } from '../sides.ts';
import type {
  OnlineCompetitionIdentity,
  OnlinePlayer,
  OnlineRoom,
  OnlineSpectator,
  SeatCharacter,
} from '../types.ts';
import { getOnlinePlayerCharacterId, seatCharacters } from './characters.ts';
import { isKarveltRoom, isPointsCompetitionRoom, isTurnPhase } from './kinds.ts';

/** Somebody who wants a place in a room. */
export interface Entrant {
  /**
   * Copied into the seat as it stands. Seats are later found by strict comparison with it.
   */
  playerId: string;
  /**
   * When missing, the seat's default name or the spectator's is used.
   */
  displayName?: string | undefined;
  character?: SeatCharacter | undefined;
  ally?: SeatCharacter | undefined;
  /**
   * Undefined and null both end as null on the seat.
   */
  competitionIdentity?: OnlineCompetitionIdentity | null | undefined;
}

/**
 * Returns a new object on each call, which matters because callers write to it. An empty playerId
 * is what marks a seat as free throughout. The role assumes an owner on the left: 'left' gives
 * owner, 'right' gives guest.
 */
export function createEmptyPlayer(side: SeatSide): OnlinePlayer {
  return {
    side,
    playerId: '',
    displayName: '',
    connected: false,
    lastSeenAt: 0,
    role: roleOf(side, 'left'),
    ...seatCharacters(),
    characterLocked: false,
    actionLocked: false,
  };
}

/**
 * Layers the entrant over an empty seat, so both locks start out false. makeBot relies on this and
 * sets its own role and lock afterwards.
 */
export function makePlayer(side: SeatSide, entrant: Entrant, now: number): OnlinePlayer {
  return {
    ...createEmptyPlayer(side),
    playerId: entrant.playerId,
    displayName: cutText(40, entrant.displayName, defaultNameOf(side)),
    connected: true,
    lastSeenAt: now,
    ...seatCharacters(entrant.character, entrant.ally),
    competitionIdentity: entrant.competitionIdentity ?? null,
  };
}

/**
 * Takes only id and name from the entrant; character and identity have no place on a spectator.
 */
export function makeSpectator({ playerId, displayName }: Entrant, now: number): OnlineSpectator {
  return {
    playerId,
    displayName: cutText(40, displayName, '观战者'),
    connected: true,
    lastSeenAt: now,
    role: 'spectator',
  };
}

/**
 * The owner side counts only for the two duel seats. Among karvelt seats, karvelt1 is the owner
 * whatever is passed.
 */
export function roleOf(side: SeatSide, ownerSide: SeatSide): OnlinePlayer['role'] {
  if (isKarveltSide(side)) return side === 'karvelt1' ? 'owner' : 'challenger';
  return side === ownerSide ? 'owner' : 'guest';
}

/** Whoever makes a room is as likely to sit on the right as on the left. */
export function getSeededOwnerSide(roomId: string, playerId: string): DuelSide {
  // The same room and player give the same side every time, so the choice can be worked out again
  // without being stored. The version is part of the seed: changing it can move owners to the
  // other side.
  const seed = `${OWNER_SEAT_VERSION}:${normalizeRoomId(roomId)}:${playerId.slice(0, 120)}`;
  return hashText(seed) % 2 === 0 ? 'left' : 'right';
}

/** The seats that are played in this room: five or two. */
export function seatsOf(room: OnlineRoom): OnlinePlayer[] {
  // The seats are the room's own objects, so writing to one changes the room.
  return isKarveltRoom(room) ? room.karveltPlayers : DUEL_SIDES.map((side) => room.players[side]);
}

/**
 * Seat numbers start at 1 and the list at 0, so seat 3 is at index 2. If the list is too short,
 * the empty seat returned is not part of the room, and changes to it are lost unless putSeat
 * stores it.
 */
export function seatOf(room: OnlineRoom, side: SeatSide): OnlinePlayer {
  if (!isKarveltSide(side)) return room.players[side];
  return room.karveltPlayers[seatNumber(side) - 1] ?? createEmptyPlayer(side);
}

/**
 * The seat's own side decides where it goes, and whoever was there is replaced without a check.
 * Callers must first make sure that the place is free.
 */
export function putSeat(room: OnlineRoom, seat: OnlinePlayer): void {
  if (isKarveltSide(seat.side)) room.karveltPlayers[seatNumber(seat.side) - 1] = seat;
  else room.players[seat.side] = seat;
}

/**
 * Free seats have an empty playerId, so without this test an empty id would find the first free
 * seat and pass for its holder.
 */
export function findSeat(room: OnlineRoom, playerId: string): OnlinePlayer | undefined {
  return playerId ? seatsOf(room).find((seat) => seat.playerId === playerId) : undefined;
}

/** Empty for a stranger. */
export function getPlayerSide(room: OnlineRoom | null | undefined, playerId: string): OnlineSide | '' {
  if (!room) return '';
  // A seat goes before watching: somebody found in both places is reported by his seat.
  const isWatching = room.spectators.some((spectator) => spectator.playerId === playerId);
  return findSeat(room, playerId)?.side ?? (isWatching ? 'spectator' : '');
}

/**
 * A free seat is not connected either, so the id must be tested too, or it would count as away.
 */
export const isSeatAway = ({ playerId, connected }: OnlinePlayer): boolean => playerId !== '' && !connected;

/** For whoever waits for him: what will happen, and what one can do. */
export const tellOpponentIsAway = (room: OnlineRoom): string =>
  isPointsCompetitionRoom(room) && isTurnPhase(room)
    ? '对方已离线。离线满三分钟会判他负，请留在这里等待。'
    : '对方已离线。他回来后继续；不想等，可以离开房间。';

/**
 * Goes through seatsOf, so in a boss room it asks for every karvelt seat and not just two.
 */
export const hasBothPlayers = (room: OnlineRoom): boolean => seatsOf(room).every(({ playerId }) => playerId);

export function isKarveltCharacterUsedByOther(
  room: OnlineRoom,
  characterId: string,
  side: OnlineSide | '',
): boolean {
  // Only the wanted id is trimmed before comparing. The caller's own side is skipped, so that he
  // may choose or lock his present character again; with an empty side no seat is skipped. Free
  // seats are ignored.
  const wanted = characterId.trim();
  if (!isKarveltRoom(room) || !wanted) return false;
  return room.karveltPlayers.some(
    (seat) => seat.side !== side && seat.playerId && getOnlinePlayerCharacterId(seat) === wanted,
  );
}

/**
 * Bots hold a playerId like anyone else, so they must be sorted out by id. Other rooms give 1.
 */
export function getOnlineKarveltHumanPlayerCount(room: OnlineRoom): number {
  if (!isKarveltRoom(room)) return 1;
  return clampHumanPlayerCount(
    room.karveltPlayers.filter(({ playerId }) => playerId && !isBotId(playerId)).length,
  );
}

/**
 * Changes the seat in place. The player keeps his place, name and connection and has to choose
 * again.
 */
export function clearPlayerBattleSelection(seat: OnlinePlayer): void {
  Object.assign(seat, seatCharacters(), { characterLocked: false, actionLocked: false });
}

export function defaultNameOf(side: SeatSide): string {
  if (isKarveltSide(side)) return `挑战者 ${seatNumber(side)}`;
  return side === 'left' ? '玩家 A' : '玩家 B';
}
