// The hand that a side keeps from turn to turn: its size against the limit, and what becomes of played cards.

import { YSMEER_ARSENAL_HAND_SOURCE } from '../../actions/arsenal.ts';
import { copyCard } from '../../card-record.ts';
import { removeHandCards } from '../../field/hands.ts';
import { getActionId } from '../../hand-card.ts';
import { getDuelActionTurnNumber } from '../../turns.ts';
import {
  type ActionPointState,
  DUEL_SIDES,
  type DuelBattle,
  type DuelSide,
  type HandCard,
  type HandState,
  type PerSide,
} from '../../types.ts';
import { resetDuelApForTurn } from './action-points.ts';
import { isDuelHandLimitExemptCard, isPermanentHandCard } from './card-kinds.ts';
import { currentHandRules } from './rules.ts';
import { ensureSelectedHandActions } from './selection.ts';

/** Brings a battle's hands up to the rules and the turn. A second call changes nothing. */
export function initializeDuelHandState(
  battle: DuelBattle,
  rules = currentHandRules(),
): PerSide<ActionPointState> {
  for (const side of DUEL_SIDES) {
    if (!battle.actionPoints[side]) resetDuelApForTurn(battle, side, rules);
    battle.domainHandState[side].maxHandSize = rules.domainHandSize;
  }
  ensureSelectedHandActions(battle);
  return battle.actionPoints;
}

/** The live record, with the sizes of the rules: a trial may have left others on it. */
export function getPersistentHandState(
  battle: DuelBattle,
  side: DuelSide,
  rules = currentHandRules(),
): HandState {
  const hand = battle.handState[side];
  hand.maxHandSize = rules.maxHandSize;
  hand.drawPerTurn = rules.drawPerTurn;
  return hand;
}

/** The boss gauntlet deals here even when it is played in a room. */
export function isOnlineAuthoritativePrivateHandSide(battle: DuelBattle, side: DuelSide): boolean {
  return (
    battle.mode === 'online' &&
    battle.onlineAuthoritativePrivateHand === true &&
    battle.onlineAuthoritativePrivateHandSide === side &&
    !battle.karveltGauntlet?.online
  );
}

export function getCountedPersistentHandSize(hand: HandState): number {
  return hand.cards.filter((card) => !isDuelHandLimitExemptCard(card)).length;
}

/** Answers how many cards must go before the side may pick one. */
export function updatePersistentHandOverflow(hand: HandState, maxHandSize = hand.maxHandSize): number {
  const overflow = Math.max(0, getCountedPersistentHandSize(hand) - maxHandSize);
  hand.pendingDiscardCount = overflow;
  hand.overflowDiscardRequired = overflow > 0;
  return overflow;
}

/** A copy that says it was kept. An arsenal card keeps its source, which is the proof of its holder's right to it. */
export function asRetainedCard<Card extends HandCard>(
  card: Card,
  origin: Pick<HandCard, 'cardInstanceId' | 'drawnRound'> = {},
): Card {
  const handSource = card.handSource === YSMEER_ARSENAL_HAND_SOURCE ? card.handSource : 'retained';
  return copyCard(card, { handSource, retained: true, ...origin });
}

/** Played cards leave without a record, and are answered; permanent ones stay. */
export function removeCardsFromPersistentHand(
  battle: DuelBattle,
  side: DuelSide,
  actionIds: readonly string[],
): HandCard[] {
  const wasPlayed = (card: HandCard) => actionIds.includes(getActionId(card));
  const removed = removeHandCards(battle, side, (card) => wasPlayed(card) && !isPermanentHandCard(card));
  const hand = battle.handState[side];
  hand.cards = hand.cards.map((card) =>
    wasPlayed(card)
      ? copyCard(card, { retained: true, lastUsedRound: getDuelActionTurnNumber(battle) })
      : card,
  );
  return removed;
}
