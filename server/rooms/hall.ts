// All rooms of one server, in memory, and what it knows of each without telling anybody.
import { type Random, randomPick } from '../../game/base/random.ts';
import { ROOM_ID_ALPHABET } from '../../game/online/constants.ts';
import { createRoomObject, type RoomWishes } from '../../game/online/room/new-room.ts';
import type { Entrant } from '../../game/online/room/seats.ts';
import type { BothSides, OnlineRoom, WinnerSide } from '../../game/online/types.ts';
import { type Packed, Refusal } from '../http.ts';
import type { Fight } from './fight.ts';

export interface Hall {
  rooms: Map<string, KeptRoom>;
  /** When all rooms were last looked at for what time has brought. */
  followedAt: number;
  now(): number;
  /** Seeds and aliases come of it, so a player must not be able to foretell it. */
  random: Random;
  /** Told once of each battle that the server has brought to a result. It may answer changed scores by card id. */
  onResult(result: BattleResult): ReadonlyMap<string, number> | undefined;
}

export interface KeptRoom {
  room: OnlineRoom;
  game?: Game;
  /** By player id: the login card that he came with, and when he last called. */
  cardIds: Map<string, string>;
  heardAt: Map<string, number>;
  /** When it was noticed that he no longer calls. */
  missedAt: Map<string, number>;
  /** By player id: the last answer that he was given, as it went over the wire. */
  told: Map<string, Told>;
  askedAt: number;
  aliasSalt: string;
}

/** Under way or under review. */
export interface Game {
  /** Until its result has been told. A boss room's game has none: its owner's page plays it. */
  fight?: Fight;
  /** The request ids of the commands that were taken. */
  receipts: BothSides<Set<string>>;
}

export interface Told {
  revision: number;
  /** What his page said that it can unpack. */
  accepted: string;
  packed: Promise<Packed>;
}

export interface BattleResult {
  battleId: string;
  at: number;
  winnerSide: WinnerSide;
  isForfeit: boolean;
  isForPoints: boolean;
  /** The card id is empty for the CPU, and for who came without a card. */
  sides: BothSides<{ cardId: string; power: number }>;
}

const ROOM_CODE_LENGTH = 6;

export const createHall = (means: Omit<Hall, 'rooms' | 'followedAt'>): Hall => ({
  ...means,
  rooms: new Map(),
  followedAt: 0,
});

/** Under the wanted code, unless that is taken. */
export function openRoom(hall: Hall, wantedCode: string, wishes: RoomWishes, owner: Entrant): KeptRoom {
  let roomId = wantedCode;
  while (!roomId || hall.rooms.has(roomId)) roomId = randomCode(hall, ROOM_CODE_LENGTH);
  const now = hall.now();
  const kept: KeptRoom = {
    room: createRoomObject(roomId, wishes, owner, now),
    cardIds: new Map(),
    heardAt: new Map(),
    missedAt: new Map(),
    told: new Map(),
    askedAt: now,
    aliasSalt: randomCode(hall),
  };
  hall.rooms.set(roomId, kept);
  return kept;
}

export function requireRoom({ rooms }: Hall, roomId: string): KeptRoom {
  const kept = rooms.get(roomId);
  if (!kept) throw new Refusal(404, 'ROOM_NOT_FOUND', '房间不存在。');
  return kept;
}

/** Without a length, too long to be guessed. */
export function randomCode({ random }: Hall, length = 24): string {
  return Array.from({ length }, () => randomPick(random, [...ROOM_ID_ALPHABET])).join('');
}
