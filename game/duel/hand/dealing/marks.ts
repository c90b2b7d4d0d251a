// What a deal writes on a card, and how it tells that a hand has one already.
import { copyCard } from '../../card-record.ts';
import { getActionId } from '../../hand-card.ts';
import { getDuelActionTurnNumber } from '../../turns.ts';
import type { DuelBattle, HandCard, HandState } from '../../types.ts';

/** A copy that says how and when it came into the hand. */
export function markDealt(card: HandCard, handSource: string, battle: DuelBattle): HandCard {
  return copyCard(card, { handSource, drawnRound: card.drawnRound || getDuelActionTurnNumber(battle) });
}

export function holdsCard(hand: HandState, actionId: string): boolean {
  return hand.cards.some((card) => getActionId(card) === actionId);
}
