// A hand from one look to the next. What it kept is brought up to date; a new turn draws; and whatever the fighter
// is promised comes on top. The limit stops none of this: what is too much must be discarded afterwards.

import { YSMEER_ARSENAL_HAND_SOURCE } from '../../actions/arsenal.ts';
import { copyCard } from '../../card-record.ts';
import { noteInjections } from '../../field/hands.ts';
import { getActionId, summarizeCard } from '../../hand-card.ts';
import { dealByTechniques } from '../../techniques/orders.ts';
import { getDuelActionTurnNumber } from '../../turns.ts';
import type { HandCard, HandState } from '../../types.ts';
import {
  isSupplementalNonTechniqueHandCandidate,
  isTechniquePriorityHandCandidate,
} from '../cards/card-types.ts';
import { isDomainHandCandidate } from '../cards/domain-cards.ts';
import { isStrictHandCandidateEligible } from '../rights/eligibility.ts';
import { getNormalHandPriorityBaseScore } from '../rights/ranking.ts';
import { isMaintenanceCardCurrentlyValid, isPermanentHandCard } from '../state/card-kinds.ts';
import { asRetainedCard, getPersistentHandState, updatePersistentHandOverflow } from '../state/hand.ts';
import { BLACK_BIRD_HAND_SOURCE, injectBlackBirdAttackDefenseGuarantees } from './black-bird.ts';
import { filterHandCards, type Seat } from './filters.ts';
import { injectFixedHandCards, injectRandomHandCards } from './injections.ts';
import { holdsCard, markDealt } from './marks.ts';

/** `ranked` are the fighter's own cards, best first; `offers` is where an injection looks its card up. */
export function updatePersistentDuelHand(
  ranked: readonly HandCard[],
  offers: readonly HandCard[],
  seat: Seat,
): HandCard[] {
  const hand = getPersistentHandState(seat.battle, seat.actor.side);
  const isNewTurn = hand.round !== getDuelActionTurnNumber(seat.battle);
  reconcilePersistentHandCards(hand, ranked, seat);
  hand.cards = hand.cards.filter((card) => !isDomainHandCandidate(card));
  if (isNewTurn) drawCards(hand, ranked, seat);

  const added = [
    ...injectFixedHandCards(hand, offers, seat),
    ...(isNewTurn ? injectRandomHandCards(hand, offers, seat) : []),
    ...injectBlackBirdAttackDefenseGuarantees(hand, ranked, seat),
    ...dealByTechniques(seat.actor, seat.battle),
    ...rebalanceTechniquePriorityHandCards(hand, ranked, seat),
  ];
  updatePersistentHandOverflow(hand);
  if (isNewTurn) recordDeal(hand, added);
  else
    noteInjections(
      hand,
      added.map((card) => ({ ...summarizeCard(card), reason: GUARANTEES.get(card.handSource) ?? 'fixed' })),
    );
  return hand.cards;
}

/** Kept cards take this moment's price and verdict. Those that are of no more use leave without a record. */
export function reconcilePersistentHandCards(hand: HandState, offers: readonly HandCard[], seat: Seat): void {
  const { actor, battle } = seat;
  const offersById = new Map(offers.map((card) => [getActionId(card), card]));
  const refresh = (card: HandCard): HandCard => {
    const offer = offersById.get(getActionId(card));
    const { cardInstanceId = '', drawnRound = hand.round } = card;
    return offer ? asRetainedCard(offer, { cardInstanceId, drawnRound }) : asRetainedCard(card);
  };
  const mayStay = (card: HandCard): boolean =>
    getActionId(card) !== '' &&
    !hasExpired(card, getDuelActionTurnNumber(battle)) &&
    isMaintenanceCardCurrentlyValid(card, battle) &&
    isStrictHandCandidateEligible(card, actor, battle);
  hand.cards = [...filterHandCards('kept', hand.cards.map(refresh).filter(mayStay), seat)];
}

function hasExpired({ expiresAfterRound = 0 }: HandCard, turn: number): boolean {
  return expiresAfterRound > 0 && expiresAfterRound < turn;
}

function drawCards(hand: HandState, ranked: readonly HandCard[], { battle }: Seat): void {
  const drawn = ranked
    .filter((card) => !holdsCard(hand, getActionId(card)))
    .slice(0, hand.drawPerTurn)
    .map((card) => markDealt(card, 'draw', battle));
  const kept = hand.cards.map((card) =>
    card.drawnRound ? card : copyCard(card, { drawnRound: getDuelActionTurnNumber(battle) }),
  );
  hand.cards = [...kept, ...drawn];
  hand.lastDrawn = drawn.map(summarizeCard);
  hand.round = getDuelActionTurnNumber(battle);
}

/** Each technique that the hand lacks takes the place of its weakest filler. Answers the cards that came. */
function rebalanceTechniquePriorityHandCards(
  hand: HandState,
  ranked: readonly HandCard[],
  { battle }: Seat,
): HandCard[] {
  const fillers = hand.cards
    .filter((card) => isSupplementalNonTechniqueHandCandidate(card) && !isPermanentHandCard(card))
    .sort((one, other) => getNormalHandPriorityBaseScore(one) - getNormalHandPriorityBaseScore(other));
  if (fillers.length === 0) return [];
  const added = ranked
    .filter((card) => !holdsCard(hand, getActionId(card)) && isTechniquePriorityHandCandidate(card))
    .slice(0, fillers.length)
    .map((card) => markDealt(card, 'technique-priority-rebalance', battle));
  hand.cards = hand.cards.map((card) => added[fillers.indexOf(card)] ?? card);
  return added;
}

/** The reason that is told for a card of that source. */
const GUARANTEES: ReadonlyMap<string | undefined, string> = new Map([
  [YSMEER_ARSENAL_HAND_SOURCE, 'ysmeer-arsenal'],
  [BLACK_BIRD_HAND_SOURCE, BLACK_BIRD_HAND_SOURCE],
]);

function recordDeal(hand: HandState, added: readonly HandCard[]): void {
  hand.lastInjected = added.map((card) => ({
    ...summarizeCard(card),
    chance: card.randomHandInjectionChance ?? '',
    reason: GUARANTEES.get(card.handSource) ?? (card.fixedHandInjection ? 'fixed' : 'random'),
  }));
  if (!hand.overflowDiscardRequired) hand.lastDiscarded = [];
}
