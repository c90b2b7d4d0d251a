// A card from the workbench is prepared like any battle card, but says three things in other places than they do:
// its summary, its penetration, and the tools that act while a card is prepared. Here they are put where the
// preparation looks, or it would drop what the author has paid for.
import { getCustomAtomicEffects } from '../../actions/atomic.ts';
import { isDirectBattleCard } from '../../actions/kinds.ts';
import type { AtomicToolId } from '../../atomic-effects/tools.ts';
import type { DuelAction } from '../../types.ts';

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
  const summary = card.summary || card.effectSummary || card.description;
  // There is no battle yet of which to ask a condition, and an effect must not act where its author said "only if".
  const atomicEffects = getCustomAtomicEffects(card).filter(
    ({ tool, when }) => PREPARING_TOOLS.has(tool) && when.length === 0,
  );
  const restated = {
    ...(blockIgnoreRatio ? { blockIgnoreRatio } : {}),
    ...(atomicEffects.length > 0 && { atomicEffects }),
  };
  return {
    ...card,
    ...(summary && { summary }),
    ...(Object.keys(restated).length > 0 && {
      effect: { ...effect, special: { ...restated, ...effect.special } },
    }),
  };
}
