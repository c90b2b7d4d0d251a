// A card from the workbench is prepared like any battle card, but says four things in other places than they do:
// its summary, its penetration, whether it takes up a pick, and the tools that act while a card is prepared. Here
// they are put where the rules look, or they would drop what the author has paid for.
import { getAtomicEffectsOf, getCustomAtomicEffects } from '../../actions/atomic.ts';
import { isDirectBattleCard } from '../../actions/kinds.ts';
import { aimPreparingEffect } from '../../actions/preparing-tools.ts';
import type { AtomicEffect, DuelAction } from '../../types.ts';

/** What a card says in the battle cards' own places stands. */
export function restateAsBattleCard(card: DuelAction): DuelAction {
  if (!isDirectBattleCard(card)) return card;
  const { blockIgnoreRatio, effect } = card;
  // Only to be shown. Rules know a technique by the words of a `summary`, and would take a player's prose for one.
  const { summary, ...unsummarized } = card;
  const flavorSummary = card.effectSummary || card.description || summary;
  const atomicEffects = getCustomAtomicEffects(card).flatMap(asPrepared);
  const restated = {
    ...(blockIgnoreRatio ? { blockIgnoreRatio } : {}),
    ...(atomicEffects.length > 0 && { atomicEffects }),
  };
  return {
    ...(card.canonicalCard ? unsummarized : card),
    ...(flavorSummary && { flavorSummary }),
    ...(isFreePick(card) && { ignoreHandSelectionLimit: true }),
    ...(Object.keys(restated).length > 0 && {
      effect: { ...effect, special: { ...restated, ...effect.special } },
    }),
  };
}

/** One with a condition waits until the card is played. */
function asPrepared(effect: AtomicEffect): AtomicEffect[] {
  const aimed = effect.when.length === 0 && aimPreparingEffect(effect);
  return aimed ? [aimed] : [];
}

function isFreePick(card: DuelAction): boolean {
  return getAtomicEffectsOf(card, 'selection_rule').some(
    ({ params }) => params.ignoreSelectionLimit === true || params.doesNotCountTowardSelectionLimit === true,
  );
}
