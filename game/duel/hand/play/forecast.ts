// Where a side's picks will leave it, once a blood card is among them. Other cards alone only cost what they say.
import { getDuelSelectedHandActions } from '../../field/hands.ts';
import { normalizeInitiativeInvestment } from '../../tactics/initiative.ts';
import { forecastPayment } from '../../techniques/blood-conversion.ts';
import type { DuelBattle, DuelResource, HeldCard } from '../../types.ts';

/**
 * The bid is paid first, and each card from what those before it have left. Nothing without a blood card, and where the
 * side would stand as it does now.
 */
export function getDuelSelectedResourcePreview(
  resource: DuelResource,
  battle: DuelBattle,
): Pick<DuelResource, 'hp' | 'ce'> | undefined {
  const { maxHp, maxCe, side } = resource;
  const picks = getDuelSelectedHandActions(battle, side);
  if (!picks.some(({ action }) => isBloodCard(action))) return undefined;
  let { hp, ce } = resource;
  hp -= normalizeInitiativeInvestment(battle.initiativeInvestmentSelections[side], hp);
  for (const { action, ceCost } of picks) {
    if (!isBloodCard(action)) {
      ce = Math.max(0, ce - ceCost);
      continue;
    }
    // The pick's price is the one that is charged: efficiency and the tactic have changed the card's own.
    const costs = { ceCost, hpCost: action.bloodRuntime?.hpCost ?? action.effects?.selfHpCostFlat ?? 0 };
    ({ hp, ce } = forecastPayment(action, { hp, ce, maxHp, maxCe }, costs));
  }
  const isSame = Math.abs(hp - resource.hp) < 0.05 && Math.abs(ce - resource.ce) < 0.05;
  return isSame ? undefined : { hp, ce };
}

const isBloodCard = ({ bloodRuntime, bloodConversion }: HeldCard): boolean =>
  Boolean(bloodRuntime || bloodConversion);
