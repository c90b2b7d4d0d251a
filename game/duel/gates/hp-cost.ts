// What a card costs its holder in HP, and the paying of it. Such a price kills only where the card says so.
import { roundTo } from '../../base/numbers.ts';
import { getAtomicEffectsOf } from '../actions/atomic.ts';
import { amountParam } from '../atomic-effects/parameters.ts';
import { passesCustomAtomicEffectConditions } from '../field/atomic-conditions.ts';
import { getDuelResourcePair } from '../resources/resource.ts';
import { getBloodManipulationRuntimeConfig } from '../techniques/blood-runtime.ts';
import { type DuelAction, type DuelBattle, type DuelResource, otherSide } from '../types.ts';

export function getDuelActionHpCost(action: DuelAction, actor: DuelResource, battle: DuelBattle): number {
  return priceInHp(action, actor, battle).amount;
}

/** Answers the HP that were really taken. */
export function applyDuelActionHpCost(action: DuelAction, actor: DuelResource, battle: DuelBattle): number {
  const { amount, isLethal } = priceInHp(action, actor, battle);
  const paid = Math.min(amount, actor.hp - (isLethal ? 0 : 1));
  // Whoever is at or below the floor pays nothing, and is not lifted to it either.
  if (paid <= 0) return 0;
  actor.hp = roundTo(actor.hp - paid, 1);
  return roundTo(paid, 1);
}

/** The blood technique's price stands in place of the printed one; authored effects add to either. */
function priceInHp(
  action: DuelAction,
  actor: DuelResource,
  battle: DuelBattle,
): { amount: number; isLethal: boolean } {
  const { effects } = action;
  const blood = getBloodManipulationRuntimeConfig(action, actor, battle);
  let flat = Math.max(0, blood ? blood.hpCost : (effects?.selfHpCostFlat ?? action.selfHpCostFlat ?? 0));
  let ratio = blood ? 0 : Math.max(0, effects?.selfHpCostRatio ?? action.selfHpCostRatio ?? 0);
  let isLethal = effects?.selfHpCostNonlethal === false || action.selfHpCostNonlethal === false;

  const opponent = getDuelResourcePair(battle, otherSide(actor.side));
  for (const effect of getAtomicEffectsOf(action, 'pay_hp_cost')) {
    if (!passesCustomAtomicEffectConditions(effect, actor, opponent, battle)) continue;
    flat += amountParam(effect.params.amount);
    ratio += amountParam(effect.params.ratio);
    isLethal ||= effect.params.nonlethal === false;
  }
  return { amount: roundTo(flat + actor.maxHp * ratio, 1), isLethal };
}
