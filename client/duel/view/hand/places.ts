// Which ticket lies where: in the normal hand or the domain hand, and in which place while cards are thrown away.
import { getActionId } from '../../../../game/duel/hand-card.ts';
import type { DuelBattle, HandCard } from '../../../../game/duel/types.ts';
import { isActivityTactic, isDuelPureDomainChoice } from './skin-category.ts';

export interface VisibleHands {
  normal: HandCard[];
  domain: HandCard[];
}

/** A boss's tactics lie in neither: its own panel offers them. */
export function splitHands({ actionChoices, domainHandCandidates }: DuelBattle): VisibleHands {
  const strays = actionChoices.filter(isDuelPureDomainChoice);
  return {
    normal: actionChoices.filter((card) => !strays.includes(card) && !isActivityTactic(card)),
    domain: uniqueDuelActionEntries([...domainHandCandidates, ...strays]),
  };
}

function uniqueDuelActionEntries(cards: readonly HandCard[]): HandCard[] {
  const ids = cards.map(getActionId);
  return cards.filter((card, index) => ids.indexOf(getActionId(card)) === index);
}

const overfullHands = new WeakMap<DuelBattle, { round: number; cards: readonly HandCard[] }>();

/** The held cards, and between them those that have gone since the hand overflowed: nothing moves under the thumb. */
export function keepPlaces(
  battle: DuelBattle,
  held: readonly HandCard[],
  isDiscarding: boolean,
): readonly HandCard[] {
  if (!isDiscarding) {
    overfullHands.delete(battle);
    return held;
  }
  const before = overfullHands.get(battle);
  const places = before?.round === battle.round ? before.cards : [];
  const cards = uniqueDuelActionEntries([...places, ...held]).map(
    (place) => held.find((card) => getActionId(card) === getActionId(place)) ?? place,
  );
  overfullHands.set(battle, { round: battle.round, cards });
  return cards;
}
