// Whom a player meets when nobody else has come.
import { randomUUID } from 'node:crypto';
import { oncePerRecord } from '../../game/base/remember.ts';
import { evaluateDuelCharacterCard } from '../../game/duel/fighters/evaluation/evaluate.ts';
import { getDuelCharacterCards } from '../../game/duel/fighters/pool/pool.ts';
import type { DuelCharacterCard } from '../../game/duel/types.ts';
import { cardOfSnapshot, NO_CHARACTER } from '../../game/online/room/characters.ts';
import type { SeatCharacter } from '../../game/online/types.ts';
import { admitCharacter } from '../rooms/characters.ts';
import type { RankedEntrant, Ticket } from './queue.ts';

/** It fields the shipped character nearest in power, but never the player's own. */
export function cpuOpponentFor({ character: { characterId }, power: wanted }: Ticket): RankedEntrant {
  // Filtering makes a new array, so the sort leaves the pool's own order alone. With 100 wanted,
  // cards of 80 and 130 lie 20 and 30 away and the 80 is taken; equal distances keep the pool's
  // order.
  const [nearest] = getDuelCharacterCards([])
    .filter((card) => card.characterId !== characterId)
    .sort((one, other) => Math.abs(powerOf(one) - wanted) - Math.abs(powerOf(other) - wanted));
  return {
    playerId: `bot_${randomUUID()}`,
    displayName: '战术人机',
    cardId: '',
    character: admitCharacter({ ...NO_CHARACTER, characterId: nearest?.characterId ?? '' }),
  };
}

/**
 * A seat without a snapshot weighs 0. Three times 0 is still 0, so the queue finds it similar to
 * no positive power.
 */
export const powerOfSeat = ({ characterSnapshot }: SeatCharacter): number =>
  characterSnapshot ? powerOf(cardOfSnapshot(characterSnapshot)) : 0;

/**
 * The sort above asks for two powers at each comparison, so a card's evaluation is kept.
 */
const powerOf = oncePerRecord(
  (card: DuelCharacterCard) => evaluateDuelCharacterCard(card).combatPowerUnit.value,
);
