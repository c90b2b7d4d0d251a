// Where somebody can be in a room: in one of its two seats, in one of the boss room's five, or looking on.

import { memberOf } from '../base/lists.ts';
import { DUEL_SIDES, type DuelSide, type KarveltSlot } from '../duel/types.ts';
import { KARVELT_SLOTS } from '../gauntlet/challenge.ts';

export type SeatSide = DuelSide | KarveltSlot;
export type OnlineSide = SeatSide | 'spectator';

const ONLINE_SIDES = [...DUEL_SIDES, ...KARVELT_SLOTS, 'spectator'] as const;

/** Empty for what names no side. */
export const readSide = (value: unknown): OnlineSide | '' => memberOf(ONLINE_SIDES, value) ?? '';

export const normalizeSide = (value: unknown): OnlineSide => readSide(value) || 'left';

export const normalizePlayableOnlineSide = (value: unknown): DuelSide | '' =>
  memberOf(DUEL_SIDES, value) ?? '';

export const isKarveltSide = (side: unknown): side is KarveltSlot =>
  memberOf(KARVELT_SLOTS, side) !== undefined;

/** Only the two seats lie opposite each other. */
export function otherSide(side: DuelSide): DuelSide;
export function otherSide(side: OnlineSide | ''): DuelSide | '';
export function otherSide(side: OnlineSide | ''): DuelSide | '' {
  if (side === 'spectator' || isKarveltSide(side)) return '';
  return side === 'right' ? 'left' : 'right';
}

/** From 1 to 5. */
export const seatNumber = (slot: KarveltSlot): number => KARVELT_SLOTS.indexOf(slot) + 1;

/** As the room's log names a seat. A number is followed by a blank. */
export function seatName(side: OnlineSide): string {
  if (isKarveltSide(side)) return `卡维特挑战者 ${seatNumber(side)} `;
  return side === 'right' ? '右方' : '左方';
}

export const isSpectatorId = (playerId: string): boolean => playerId.startsWith('spectator_');

/** A bot is known by its id: the role of its seat does not survive the reading of a room. */
export const isBotId = (playerId: string): boolean => playerId.toLowerCase().startsWith('bot_');
