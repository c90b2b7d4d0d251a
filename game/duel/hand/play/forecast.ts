// Where the blood cards among a side's picks will leave it. Other cards only cost what they say.
import { getDuelSelectedHandActions } from '../../field/hands.ts';
import { forecastPayment } from '../../techniques/blood-conversion.ts';
import type { DuelBattle, DuelResource } from '../../types.ts';

/** Each card pays from what those before it have left. Nothing where the side would stand as it does now. */
export function getDuelSelectedResourcePreview(
  resource: DuelResource,
  battle: DuelBattle,
): Pick<DuelResource, 'hp' | 'ce'> | undefined {
  const { maxHp, maxCe } = resource;
  let { hp, ce } = resource;
  for (const { action, ceCost } of getDuelSelectedHandActions(battle, resource.side)) {
    if (!action.bloodRuntime && !action.bloodConversion) continue;
    // The pick's price is the one that is charged: efficiency and the tactic have changed the card's own.
    const costs = { ceCost, hpCost: action.bloodRuntime?.hpCost ?? action.effects?.selfHpCostFlat ?? 0 };
    ({ hp, ce } = forecastPayment(action, { hp, ce, maxHp, maxCe }, costs));
  }
  const isSame = Math.abs(hp - resource.hp) < 0.05 && Math.abs(ce - resource.ce) < 0.05;
  return isSame ? undefined : { hp, ce };
}
