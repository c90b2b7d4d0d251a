// Whoever commands the crows always holds one card to attack with and one to defend with.

import { wordTest } from '../../actions/words.ts';
import { copyCard } from '../../card-record.ts';
import { getActionId, getDuelActionEntry } from '../../hand-card.ts';
import type { DuelAction, HandCard, HandState } from '../../types.ts';
import { getCandidateSortScore } from '../rights/ranking.ts';
import { getCardWeight } from '../rights/weights.ts';
import type { Seat } from './filters.ts';
import { holdsCard, markDealt } from './marks.ts';

export const BLACK_BIRD_HAND_SOURCE = 'black-bird-guarantee';

/**
 * A floor, not a fixed value: a weight of 150 is raised to 220, and one of 300 stays.
 */
const GUARANTEED_WEIGHT = 220;

/** A card that fits both is an attack. */
const CATEGORIES = [
  { category: 'attack', isNamedSo: namedBy(/attack|攻击|疾袭|骤袭|喋血/) },
  { category: 'defense', isNamedSo: namedBy(/defense|防御|护身|傍身|奉血/) },
] as const;

/**
 * Changes hand.cards and returns just the cards it added, at most one for each category. The
 * hand's size limit is not looked at here, so the hand can grow by two.
 */
export function injectBlackBirdAttackDefenseGuarantees(
  hand: HandState,
  ranked: readonly HandCard[],
  { battle }: Seat,
): HandCard[] {
  const crowCards = ranked.filter((card) => isBlackBirdCard(getDuelActionEntry(card)));
  const injected: HandCard[] = [];
  // Without a crow card among the ranked ones there is nothing to add, so the loop gets an empty
  // list. Attack is settled first.
  for (const { category } of crowCards.length > 0 ? CATEGORIES : []) {
    const fits = (card: HandCard) => getBlackBirdHandCategory(getDuelActionEntry(card)) === category;
    // One fitting crow card in the hand settles the category, wherever it came from.
    if (hand.cards.some(fits)) continue;
    // The filter makes a new array, so sorting it leaves the caller's ranking as it was.
    const [best] = crowCards
      .filter((card) => fits(card) && !holdsCard(hand, getActionId(card)))
      .sort((one, other) => getCandidateSortScore(other) - getCandidateSortScore(one));
    if (!best) continue;
    const weight = Math.max(getCardWeight(best), GUARANTEED_WEIGHT);
    const marks = { blackBirdGuaranteedCategory: category, weight, characterWeight: weight };
    // The weight and the category go on a copy, which keeps them off the ranked card.
    const card = markDealt(copyCard(best, marks), BLACK_BIRD_HAND_SOURCE, battle);
    // Each new card goes to the front: a hand of x and y becomes attack, x, y and then defence,
    // attack, x, y. A new array is assigned, so a list taken from the hand earlier does not
    // change.
    hand.cards = [card, ...hand.cards];
    injected.push(card);
  }
  return injected;
}

/**
 * Other cards have no category, so an ordinary attack in the hand does not stand in for a crow
 * attack.
 */
function getBlackBirdHandCategory(action: DuelAction): 'attack' | 'defense' | undefined {
  if (!isBlackBirdCard(action)) return undefined;
  const kinds = [action.blackBirdSpec?.effect, action.cardType || action.type].map((kind) =>
    kind?.toLowerCase(),
  );
  // Kind and words are both tried for attack before defence gets its turn. A crow card of type
  // 'defense' with 'attack' in its name therefore counts as an attack.
  return CATEGORIES.find(({ category, isNamedSo }) => kinds.includes(category) || isNamedSo(action))
    ?.category;
}

const CROW_WORDS = /black_bird_manipulation|黑鸟操术|乌羽/;
const namesCrows = wordTest(
  ({ id, cardId, label, name, cardType, type, tags, specialHandTags }) =>
    [id, cardId, label, name, cardType, type, tags, specialHandTags].join(' '),
  CROW_WORDS,
);

/**
 * The effect is tested separately because the text that namesCrows searches does not contain it.
 */
function isBlackBirdCard(action: DuelAction): boolean {
  return namesCrows(action) || CROW_WORDS.test(action.blackBirdSpec?.effect ?? '');
}

/**
 * Leaves out the card types, which getBlackBirdHandCategory compares as whole words.
 */
function namedBy(words: RegExp): (action: DuelAction) => boolean {
  return wordTest(({ id, label, name, tags }) => [id, label, name, tags].join(' '), words);
}
