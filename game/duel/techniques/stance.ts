// The sword stance strengthens both the block and the cuts of its cards. The simple domain that goes with it holds
// best when an enemy's domain is open or about to open.
import { isWexmoorAction } from '../actions/family-kinds.ts';
import { scaleRuntimeActionEffectNumber } from '../actions/numbers.ts';
import { isDuelOpponentDomainThreat } from '../domains/responses.ts';
import { changeStock, getStock } from '../stocks/stocks.ts';
import { gateByStock, getStockCost, getStockGain, reserveStock } from '../stocks/terms.ts';
import { OPEN } from '../types.ts';
import type { TechniqueFamily } from './family.ts';
import { addToNumber, copyForPatch, isNamed, type PatchedCard } from './patching.ts';
import { about, given } from './situation.ts';

/** The most of a domain's sure hit that gets past the guard. */
const SURE_HIT_SCALE = 0.42;

export const stance = {
  // The layers held now set the strength: 4 of them give 1 + 0.045 × 4 = 1.18 on the block and
  // 1.16 on the damage. With none, both factors are 1. Other families' cards go back uncopied.
  patch(action, { side }, opponent, battle) {
    if (!isWexmoorAction(action)) return action;
    const held = getStock(battle, side, 'stance');
    const card = copyForPatch(action);
    scaleRuntimeActionEffectNumber(card, 'block', 1 + 0.045 * held);
    scaleRuntimeActionEffectNumber(card, 'damage', 1 + 0.04 * held);
    const isGuard = isNamed(/simple_domain|简易领域/i, action.id, action.label);
    // Both conditions are needed: without a threat a simple domain gets only what the layers give.
    if (isGuard && isDuelOpponentDomainThreat(opponent, battle)) braceForDomain(card);
    return card;
  },

  gate: (action, { side }, battle) =>
    isWexmoorAction(action) ? gateByStock(battle, side, 'stance', action) : OPEN,

  merit: given(
    ({ action, actor, battle }) =>
      isWexmoorAction(action) && { stance: getStock(battle, actor.side, 'stance') },
    [
      about('wexmoor_stance_reset', ({ stance }) => (stance < 3 ? 4.2 : 0.6)),
      about('wexmoor_simple_domain_guard', ({ isThreatened, hp }) =>
        isThreatened ? 6.2 : hp < 0.58 ? 2.4 : 0.8,
      ),
      about('wexmoor_draw_defense', ({ hp, stance }) => (hp < 0.66 || stance >= 2 ? 3.6 : 1.2)),
      about('wexmoor_ally_guard', ({ hp }) => (hp > 0.42 ? 2.7 : -1.6)),
      about('wexmoor_counter_slash', ({ stance }) => (stance >= 2 ? 3.4 : -2.5)),
    ],
  ),

  reserve: (action, { side }, shadow) => reserveStock(shadow, side, 'stance', action),

  spend(action, { side }, battle) {
    if (!isWexmoorAction(action)) return undefined;
    // Gain and cost are netted into one change, so a card that gains 2 and costs 1 moves the stock
    // by +1 and the record shows a single step.
    const change = getStockGain(action, 'stance') - getStockCost(action, 'stance');
    return { wexmoorGuard: changeStock(battle, side, 'stance', change) };
  },
} satisfies TechniqueFamily;

/**
 * This comes on top of the layers' factor: at 4 layers the block is scaled by 1.18 twice, about
 * 1.39 in all before any rounding. It writes to the copy that `patch` made, so it must not be
 * given the original card.
 */
function braceForDomain(card: PatchedCard): void {
  scaleRuntimeActionEffectNumber(card, 'block', 1.18);
  addToNumber(card, 'domainPressure', 10);
  // The lower value wins. A card that prints 0.3 keeps it, while one that prints 0.6 or nothing
  // ends at 0.42.
  card.effects.sureHitScale = Math.min(card.effects.sureHitScale ?? SURE_HIT_SCALE, SURE_HIT_SCALE);
}
