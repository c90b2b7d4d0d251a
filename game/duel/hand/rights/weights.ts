// How well a card suits its holder: its own weight, with what his rules add for its tags.

import { roundTo, sum } from '../../../base/numbers.ts';
import { copyCard } from '../../card-record.ts';
import { readCharacterCardRules } from '../../fighters/character-rules.ts';
import type { CharacterCardProfile, HandCard } from '../../types.ts';
import { getCharacterRuleAllowDeny, oncePerHolding, sharesAny } from './policy.ts';
import { getCandidateCardRuleSnapshot } from './snapshot.ts';

export type Weighted<Card> = Card &
  Required<Pick<HandCard, 'weight' | 'characterWeight' | 'characterCardProfile' | 'characterCardArchetypes'>>;

/** Copies. A card that was weighted before would get its boosts twice, so weight fresh ones. */
export function applyDuelCharacterCardWeights<Card extends HandCard>(
  cards: readonly Card[],
  profile: CharacterCardProfile,
): Weighted<Card>[] {
  return cards.map((card) => {
    const weight = computeDuelCharacterCardWeight(card, profile);
    return copyCard(card, {
      weight,
      characterWeight: weight,
      characterCardProfile: profile,
      characterCardArchetypes: profile.archetypes,
    });
  });
}

export function computeDuelCharacterCardWeight(card: HandCard, profile: CharacterCardProfile): number {
  const { baseWeight, minimumWeight } = readCharacterCardRules().defaults;
  const own = getCardWeight(card);
  const boosts = sumBoosts(getCandidateCardRuleSnapshot(card), profile);
  return roundTo(Math.max(minimumWeight, (own > 0 ? own : baseWeight) + boosts), 4);
}

export function getCardWeight(card: HandCard): number {
  return card.weight ?? card.characterWeight ?? 0;
}

/** His policy holds the lists of his archetypes, so what an archetype favours counts twice. */
const sumBoosts = oncePerHolding(({ tags, exclusiveToArchetypes }, profile) => {
  const { tagBoost, tagPenalty, archetypeBoost, exclusiveBoost } = readCharacterCardRules().defaults;
  const policy = getCharacterRuleAllowDeny(profile);
  const forTags = (listed: readonly string[], amount: number) => (sharesAny(tags, listed) ? amount : 0);
  return sum([
    forTags(policy.weightBoostTags, tagBoost),
    forTags(policy.weightPenaltyTags, tagPenalty),
    sharesAny(exclusiveToArchetypes, profile.archetypes) ? exclusiveBoost : 0,
    ...policy.archetypes.flatMap((archetype) => [
      forTags(archetype.weightBoostTags, archetypeBoost),
      forTags(archetype.weightPenaltyTags, tagPenalty),
    ]),
  ]);
});
