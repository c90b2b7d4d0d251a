// A card from the workbench is prepared like any battle card, but says three things in other places than they do:
// its summary, its penetration, and the tools that act while a card is prepared. Here they are put where the
// preparation looks, or it would drop what the author has paid for.
import { getCustomAtomicEffects } from '../../actions/atomic.ts';
import { isDirectBattleCard } from '../../actions/kinds.ts';
import type { AtomicToolId } from '../../atomic-effects/tools.ts';
import type { AtomicEffect, DuelAction } from '../../types.ts';

const PREPARING_TOOLS: ReadonlySet<string> = new Set<AtomicToolId>([
  'modify_scale',
  'modify_weight',
  'adjust_action_resource',
  'unlock_card_pool',
]);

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
    ...(Object.keys(restated).length > 0 && {
      effect: { ...effect, special: { ...restated, ...effect.special } },
    }),
  };
}

/** The preparation asks no condition and hardly a target. What it would turn against its author's words is left out. */
function asPrepared(effect: AtomicEffect): AtomicEffect[] {
  const { tool, trigger, target, when, params } = effect;
  if (!PREPARING_TOOLS.has(tool) || when.length > 0 || trigger === 'on-miss') return [];
  if (target === 'self') return [effect];
  const canAim = tool === 'modify_scale' ? params.stage === 'ceRegen' : tool !== 'unlock_card_pool';
  return canAim ? [{ ...effect, target: 'opponent' }] : [];
}
