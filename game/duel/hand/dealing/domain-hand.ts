// The slots beside the hand, for opening, keeping and answering domains. They are filled anew each turn.
import { copyCard } from '../../card-record.ts';
import { replaceDomainHand } from '../../field/hands.ts';
import { getActionId, getDuelActionEntry } from '../../hand-card.ts';
import { shouldReplaceHandWithRuleSubphaseCards } from '../../sub-phases/held-cards.ts';
import { getDuelActionTurnNumber } from '../../turns.ts';
import type { DuelBattle, DuelResource, HandCard } from '../../types.ts';
import { filterDomainCandidatesByPhase, isDomainHandCandidate } from '../cards/domain-cards.ts';
import { openActionPool } from '../cards/offers.ts';
import { rankDuelHandCandidatesByCharacter } from '../rights/ranking.ts';
import { filterBySceneRules, HAND_SCENES, isDomainHandWithheld } from '../scenes/scenes.ts';
import { initializeDuelHandState, isOnlineAuthoritativePrivateHandSide } from '../state/hand.ts';
import { consumeDomainScriptNoCard } from '../state/lock.ts';
import { currentHandRules } from '../state/rules.ts';
import { injectGuaranteedDomainExpandCandidate } from '../worth/expansion.ts';
import { filterHandCards, type Seat } from './filters.ts';
import { markDealt } from './marks.ts';
import { showCards } from './show.ts';

/** Up to this much is added to each card's score by chance. */
const LUCK = 1.4;

/**
 * Deals on the first call of a turn and only reviews the held cards on later ones. On a side whose
 * hand the room decides, nothing is dealt or reviewed: the stored cards are shown and cut to the
 * slots.
 */
export function pickDuelDomainHandCandidates(
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
  count?: number,
): HandCard[] {
  const rules = currentHandRules();
  // A count of 2.5 gives 3 slots, and 0.4 gives none. The test below is written as a negation so
  // that NaN ends there too. A domainHandSize of 0 in the rules closes the slots even if a count
  // is passed.
  const slots = Math.round(count ?? rules.domainHandSize);
  if (!(slots > 0) || rules.domainHandSize === 0) return [];
  // Must come before domainHandState is read below.
  initializeDuelHandState(battle, rules);

  const seat = { actor, opponent, battle };
  const hand = battle.domainHandState[actor.side];
  if (!isOnlineAuthoritativePrivateHandSide(battle, actor.side)) {
    // Asked before the round is compared, so a hand that is withheld in the middle of a turn is
    // emptied at once instead of being reviewed.
    const isEmptied = holdsNoDomainHand(seat);
    if (!isEmptied && hand.round === getDuelActionTurnNumber(battle)) return reviewDomainHand(slots, seat);
    replaceDomainHand(battle, actor.side, isEmptied ? [] : dealDomainHand(slots, seat));
    hand.maxHandSize = slots;
  }
  showCards(battle, actor.side, 'domainHandCandidates', hand.cards);
  return hand.cards.slice(0, slots);
}

/**
 * The questions stop at the first yes, so the lock is not consulted while the scene withholds the
 * hand.
 */
function holdsNoDomainHand({ actor, battle }: Seat): boolean {
  return (
    isDomainHandWithheld(actor, battle) ||
    consumeDomainScriptNoCard(actor, battle) ||
    shouldReplaceHandWithRuleSubphaseCards(actor, battle)
  );
}

/**
 * Narrows the pool step by step: domain cards, those that suit the phase, those that pass the
 * hand's filters. Only what is left is turned into offers and ranked.
 */
function dealDomainHand(slots: number, seat: Seat): HandCard[] {
  const { actor, opponent, battle } = seat;
  // The pool and its offers belong together: a fresh pool's verdicts hold only until something
  // else happens in the battle, so the offers are made right here.
  const { actions, offer } = openActionPool(actor, opponent, battle);
  const timely = filterDomainCandidatesByPhase(
    actions.filter(isDomainHandCandidate),
    actor,
    opponent,
    battle,
  );
  const offers = filterHandCards('domainDeal', timely, seat).map(getDuelActionEntry).map(offer);
  // No card is preferred, hence the empty list. With luck of up to 1.4, a card scored 11 can pass
  // one scored 12, but one scored 10 cannot. Two rankings of the same cards may thus differ, which
  // is why a hand must not be ranked again within its turn.
  const best = rankDuelHandCandidatesByCharacter(offers, [], actor, battle, slots, {
    domainHand: true,
    randomize: LUCK,
  })
    .slice(0, slots)
    .map((card) => markDealt(copyCard(card, { domainHand: true }), 'domain-refresh', battle));
  return withExpansionFirst(best, slots, seat);
}

/** Within a turn the cards are not ranked again: only what has been spent leaves. */
function reviewDomainHand(slots: number, seat: Seat): HandCard[] {
  const { actor, battle } = seat;
  const held = battle.domainHandState[actor.side].cards;
  // The cut comes before the filter, so a card beyond the slots does not move up when one before
  // it leaves.
  const cards = withExpansionFirst(filterHandCards('domainKept', held.slice(0, slots), seat), slots, seat);
  // Ids are compared in their order, so a changed order counts as a change too. If a and b were
  // held and b is spent, 'a' differs from 'a,b' and the hand is replaced; otherwise the stored
  // hand is left alone.
  if (cards.map(getActionId).join() !== held.map(getActionId).join())
    replaceDomainHand(battle, actor.side, cards);
  return cards;
}

/** The guest's scene has the last word on when he opens his domain. */
function withExpansionFirst(cards: readonly HandCard[], slots: number, seat: Seat): HandCard[] {
  // Runs after a deal and after each review, so the expansion card is seen to in both cases. The
  // scene's filter has to follow the injection: the other way round, a card that the scene had
  // just removed could be put back.
  const { actor, opponent, battle } = seat;
  const guaranteed = injectGuaranteedDomainExpandCandidate(cards, actor, opponent, battle, slots);
  return [...filterBySceneRules(HAND_SCENES.curseKingGuest, guaranteed, actor, battle)];
}
