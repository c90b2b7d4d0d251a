// The six eyes see cursed energy as it is: their bearer's cards hit more often and cost less.

import { roundStored } from '../../base/numbers.ts';
import { copyCard } from '../card-record.ts';
import { oncePerFighter } from '../fighter-memory.ts';
import type { DuelCharacterProfile, DuelResource, HeldCard } from '../types.ts';

const SIX_EYES = Object.freeze({ applied: true, hitRateModifier: 0.2, ceCostScale: 0.9 } as const);
const SIX_EYES_WORDS = /six[_\s-]?eyes|六眼/i;

export function hasSixEyesRuntime({ name, specialHandTags, characterCardProfile }: DuelResource): boolean {
  return (
    isBornWithSixEyes(characterCardProfile) || tellsOfSixEyes(name) || specialHandTags.some(tellsOfSixEyes)
  );
}

/** The card as its holder plays it. The copy is marked, so whoever asks again gets it back unchanged. */
export function getSixEyesRuntimeAction(action: HeldCard, actor: DuelResource): HeldCard {
  if (action.sixEyesRuntime || !hasSixEyesRuntime(actor)) return action;
  const cost = { ...action.cost, affectedByEfficiency: false };
  const adjusted: HeldCard = copyCard(action, {
    cost,
    effects: { ...action.effects },
    sixEyesRuntime: SIX_EYES,
    hitRateModifier: roundStored((action.hitRateModifier ?? 0) + SIX_EYES.hitRateModifier, 4),
  });
  // `costCe` is what a pool has worked out, with this discount in it: starting there would grant it twice.
  const printed = cost.ce ?? action.ceCost ?? 0;
  if (printed > 0 && cost.affectedByGlobalModifiers !== false) {
    cost.ce = roundStored(printed * SIX_EYES.ceCostScale, 3);
    adjusted.ceCost = cost.ce;
    adjusted.costCe = cost.ce;
  }
  return adjusted;
}

const tellsOfSixEyes = (text: string): boolean => SIX_EYES_WORDS.test(text);

const isBornWithSixEyes = oncePerFighter((profile: DuelCharacterProfile): boolean => {
  const { id, name, displayName, techniqueText, traits, innateTraits, specialHandTags, cardTags } = profile;
  const words = [id, name, displayName, techniqueText, traits, innateTraits, specialHandTags, cardTags];
  return words.flat().some(tellsOfSixEyes);
});
