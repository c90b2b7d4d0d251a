// What a blood card spends and gains in layers when it is played, and its record.
import { changeStock } from '../stocks/stocks.ts';
import type { BloodResult, BloodRuntime, BloodSettlement, DuelBattle, DuelSide, HeldCard } from '../types.ts';
import { getBloodLayers, takeLayers } from './blood-layers.ts';

/** Comes before the damage. A blocked settlement changes no layer, and does not stop the card. */
export function settleBloodManipulationResources(
  battle: DuelBattle,
  side: DuelSide,
  runtime: BloodRuntime | undefined,
): BloodSettlement | undefined {
  if (!runtime) return undefined;
  const { resourceBefore, resourceCost, resourceGain } = runtime;
  if (!runtime.resourceAvailable) return { blocked: true, reason: runtime.unavailableReason };
  if (!takeLayers(battle, side, resourceCost)) return { blocked: true, reason: '赤血资源在结算前发生变化' };
  const gainedBlood = changeStock(battle, side, 'blood', resourceGain.blood).delta;
  const gainedPierce = changeStock(battle, side, 'pierce', resourceGain.pierce).delta;
  return {
    before: { ...resourceBefore },
    after: getBloodLayers(battle, side),
    consumedBlood: resourceCost.blood,
    consumedPierce: resourceCost.pierce,
    gainedBlood,
    gainedPierce,
    persistentAcrossRounds: true,
  };
}

/** Of the card as it was patched with what was paid. */
export function reportBloodManipulation(
  { bloodRuntime, bloodCeCostRatio = 0, bloodHpCostRatio = 0 }: HeldCard,
  outcome: Pick<BloodResult, 'resource' | 'conversion'>,
): BloodResult | undefined {
  if (!bloodRuntime) return undefined;
  return {
    ...bloodRuntime,
    ...outcome,
    ceCostRatio: bloodCeCostRatio,
    hpCostRatio: bloodHpCostRatio,
    actualCeCost: bloodRuntime.ceCost,
    actualHpCost: bloodRuntime.hpCost,
    clearedAfterDamage: false,
    resetsOnNextRound: false,
    persistentAcrossRounds: true,
  };
}
