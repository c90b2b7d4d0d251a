// The price in cursed energy with which a card's numbers are explained. What the duel charges stands in
// `gates/costs.ts`; it takes the price from here only for a card that is not written as a battle card.

import { ownEntry } from '../../../base/json.ts';
import { roundStored } from '../../../base/numbers.ts';
import { calculateBattleCardSettlement } from '../../battle-cards/settlement.ts';
import { getDuelActionEntry } from '../../hand-card.ts';
import type { DuelAction, DuelFighter, HandCard, HeldCard } from '../../types.ts';
import { type CardFacts, factsOf } from '../card-facts.ts';
import { hasBattleCardForm } from './base-effect.ts';
import { type DuelCombatStats, getDuelCharacterCombatStats, holderOf } from './combat-stats.ts';
import { getDuelEfficiencyCostMultiplier } from './ranks.ts';

/** Cards that the battle data prices have a final cost and nothing to explain. */
export interface DuelCardCeCostPreview {
  finalCost: number;
  baseCost?: number;
  efficiencyCostMultiplier?: number;
  riskCostMultiplier?: number;
  costType?: string;
  source?: '1.390A-zero-ce' | '1.390A-ce-efficiency';
}

export function calculateDuelCardCeCost(card: HandCard, fighter?: DuelFighter): DuelCardCeCostPreview {
  const player = fighter ?? holderOf(card);
  return priceCard(getDuelActionEntry(card), factsOf(card), fighter, () =>
    getDuelCharacterCombatStats(player),
  );
}

/** The stats are asked for only when the price depends on them. */
export function priceCard(
  action: DuelAction,
  { risk, isFreeOfCe }: CardFacts,
  fighter: DuelFighter | undefined,
  statsOf: () => DuelCombatStats,
): DuelCardCeCostPreview {
  if (hasBattleCardForm(action)) return { finalCost: calculateBattleCardSettlement(action, fighter).cost.ce };
  if (isFreeOfCe)
    return {
      baseCost: 0,
      finalCost: 0,
      efficiencyCostMultiplier: 1,
      costType: 'zero_ce',
      source: '1.390A-zero-ce',
    };
  const baseCost = readBaseCost(action, fighter);
  const efficiencyCostMultiplier = getDuelEfficiencyCostMultiplier(statsOf().ceEfficiency);
  const riskCostMultiplier = getRiskCostMultiplier(risk);
  const price = Math.round(baseCost * efficiencyCostMultiplier * riskCostMultiplier);
  return {
    baseCost: roundStored(Math.max(0, baseCost), 1),
    finalCost: baseCost > 0 ? Math.max(1, price) : 0,
    efficiencyCostMultiplier,
    riskCostMultiplier,
    costType: action.costType || 'ce',
    source: '1.390A-ce-efficiency',
  };
}

/** A price that is written, else the larger of a least one and a share of the fighter's pool. */
function readBaseCost(action: HeldCard, fighter: DuelFighter | undefined): number {
  const { cost = {} } = action;
  const share = (fighter?.maxCe ?? 0) * (cost.ceRatio ?? 0);
  // `costCe` is what a pool made of the price. It counts only on a card that names no other.
  const written = cost.ce ?? cost.flatCe ?? action.ceCost ?? (action.cost ? undefined : action.costCe);
  return written ?? Math.max(0, cost.minCe ?? 0, share);
}

const riskCostMultipliers: Readonly<Record<string, number>> = {
  low: 0.95,
  medium: 1,
  high: 1.08,
  critical: 1.18,
};

function getRiskCostMultiplier(risk: string): number {
  return ownEntry(riskCostMultipliers, risk) ?? 1;
}
