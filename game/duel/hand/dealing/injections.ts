// Cards that come outside the draw: those that a fighter's rules or the cards themselves promise for every turn,
// and those that his rules give him by chance.

import { getCustomAtomicHandPolicy, hasAtomicHandPolicy } from '../../atomic-runtime/availability.ts';
import { copyCard } from '../../card-record.ts';
import {
  type CharacterRules,
  getCharacterRuleEntry,
  type HandInjection,
} from '../../fighters/character-rules.ts';
import { getActionId, getDuelActionEntry } from '../../hand-card.ts';
import { getDuelActionTurnNumber } from '../../turns.ts';
import type { HandCard, HandState } from '../../types.ts';
import { isSupplementalNonTechniqueHandCandidate } from '../cards/card-types.ts';
import { isStrictHandCandidateEligible } from '../rights/eligibility.ts';
import { getInjectionHandPriorityScore } from '../rights/ranking.ts';
import { getCardWeight } from '../rights/weights.ts';
import { isMarked } from '../state/card-kinds.ts';
import { getCountedPersistentHandSize } from '../state/hand.ts';
import type { Seat } from './filters.ts';
import { holdsCard, markDealt } from './marks.ts';

type FixedInjection = Omit<HandInjection, 'probability'>;

const FIXED_WEIGHT = 999;
const RANDOM_WEIGHT = 99;
const AUTHORED_GUARANTEE_WEIGHT = 1200;

/** At every look at the hand, so a promised card that was discarded comes back. Each goes to the front. */
export function injectFixedHandCards(hand: HandState, offers: readonly HandCard[], seat: Seat): HandCard[] {
  const injections = [
    ...rulesOf(seat).flatMap((rules) => rules.fixedHandInjections),
    ...getFixedActionInjectionsFromPool(offers),
    ...getAtomicFixedHandInjectionsForActor(offers, seat),
  ];
  const injected: HandCard[] = [];
  for (const injection of injections) {
    const { actionId, retainedPermanent, weight = FIXED_WEIGHT, handSource = 'fixed-injection' } = injection;
    if (holdsCard(hand, actionId) || !shouldApplyFixedHandInjection(injection, seat)) continue;
    const offer = findAdmitted(actionId, weight, hand, offers, seat);
    if (!offer) continue;
    const card = markDealt(
      copyCard(offer, { fixedHandInjection: true, retainedPermanent }),
      handSource,
      seat.battle,
    );
    hand.cards = [card, ...hand.cards];
    injected.push(card);
  }
  return injected;
}

/** Once a turn. Each goes to the end. */
export function injectRandomHandCards(hand: HandState, offers: readonly HandCard[], seat: Seat): HandCard[] {
  const injections = rulesOf(seat).flatMap((rules) => rules.randomHandInjections);
  const injected: HandCard[] = [];
  for (const {
    actionId,
    probability,
    weight = RANDOM_WEIGHT,
    handSource = 'random-injection',
  } of injections) {
    if (!actionId || holdsCard(hand, actionId) || !rollRandomHandInjection(probability, seat)) continue;
    const offer = findAdmitted(actionId, weight, hand, offers, seat);
    if (!offer) continue;
    const marks = { randomHandInjection: true, randomHandInjectionChance: probability };
    const card = markDealt(copyCard(offer, marks), handSource, seat.battle);
    hand.cards = [...hand.cards, card];
    injected.push(card);
  }
  return injected;
}

/** Each member of a team brings the cards that are promised to him. */
function rulesOf({ actor: { characterCardProfile: fighter } }: Seat): CharacterRules[] {
  return [fighter, ...(fighter.teamMembers ?? [])].flatMap(
    (member) => getCharacterRuleEntry(member)?.rules ?? [],
  );
}

function getFixedActionInjectionsFromPool(offers: readonly HandCard[]): FixedInjection[] {
  return offers
    .filter((card) => isMarked(card, 'guaranteedPerTurn'))
    .map((card) => {
      const action = getDuelActionEntry(card);
      return {
        actionId: getActionId(card),
        weight: getCardWeight(action) || FIXED_WEIGHT,
        retainedPermanent: action.retainedPermanent !== false,
        handSource: action.handSource || 'guaranteed-per-turn',
      };
    });
}

/** An author may promise his card for as long as it can be played. */
function getAtomicFixedHandInjectionsForActor(
  offers: readonly HandCard[],
  { actor, opponent, battle }: Seat,
): FixedInjection[] {
  return offers
    .filter((card) => hasAtomicHandPolicy(getDuelActionEntry(card)))
    .filter((card) => getCustomAtomicHandPolicy(getDuelActionEntry(card), actor, opponent, battle).guaranteed)
    .map((card) => ({
      actionId: getActionId(card),
      weight: AUTHORED_GUARANTEE_WEIGHT,
      retainedPermanent: false,
      handSource: 'atomic-policy-guarantee',
    }));
}

function shouldApplyFixedHandInjection(
  { hpBelowRatio, minRound = 0 }: FixedInjection,
  { actor: { hp, maxHp }, battle }: Seat,
): boolean {
  const isHurtEnough = hpBelowRatio === undefined || (maxHp > 0 && hp / maxHp < hpBelowRatio);
  return isHurtEnough && getDuelActionTurnNumber(battle) >= minRound;
}

/** What is certain either way draws nothing. */
function rollRandomHandInjection(probability: number, { battle }: Seat): boolean {
  return probability >= 1 || (probability > 0 && battle.dealRng() < probability);
}

/** The offered card at the injection's weight, if it is the fighter's to hold. A filler never overfills a hand. */
function findAdmitted(
  actionId: string,
  injectionWeight: number,
  hand: HandState,
  offers: readonly HandCard[],
  { actor, battle }: Seat,
): HandCard | undefined {
  const offer = offers.findLast((card) => getActionId(card) === actionId);
  if (!offer || !isStrictHandCandidateEligible(offer, actor, battle)) return undefined;
  if (
    isSupplementalNonTechniqueHandCandidate(offer) &&
    getCountedPersistentHandSize(hand) >= hand.maxHandSize
  )
    return undefined;
  const weight = getInjectionHandPriorityScore(offer, injectionWeight);
  return copyCard(offer, { weight, characterWeight: weight });
}
