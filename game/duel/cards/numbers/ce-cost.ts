// What a card costs a fighter in cursed energy. This is the price that the duel charges.
import { isRecord, type JsonRecord, recordOf } from '../../../base/json.ts';
import { readNumber, roundStored, toNumber } from '../../../base/numbers.ts';
import { authoredText } from '../../authored.ts';
import type { FighterRecord } from '../../battle-data/ranks.ts';
import { calculateBattleCardSettlement } from '../../battle-data/settlement.ts';
import { type CardFacts, factsOf } from '../card-facts.ts';
import { actionOf } from '../reading.ts';
import type { CardInput } from '../types.ts';
import { isPricedByBattleData } from './base-effect.ts';
import { type DuelCombatStats, getDuelCharacterCombatStats } from './combat-stats.ts';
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

export function calculateDuelCardCeCost(
  card: CardInput,
  fighter?: FighterRecord | null,
): DuelCardCeCostPreview {
  const player = fighter ?? [card?.actor, card?.characterCardProfile].find(isRecord);
  return priceCard(actionOf(card), factsOf(card), fighter, () => getDuelCharacterCombatStats(player));
}

/** The stats are asked for only when the price depends on them. */
export function priceCard(
  action: Readonly<JsonRecord>,
  { risk, isFreeOfCe }: CardFacts,
  fighter: FighterRecord | null | undefined,
  statsOf: () => DuelCombatStats,
): DuelCardCeCostPreview {
  if (isPricedByBattleData(action))
    return { finalCost: toNumber(calculateBattleCardSettlement(action, fighter).cost.ce) };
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
    costType: authoredText(action.costType || 'ce'),
    source: '1.390A-ce-efficiency',
  };
}

/** A price that is written, else the largest of a flat one, a least one and a share of the fighter's pool. */
function readBaseCost(action: Readonly<JsonRecord>, fighter: FighterRecord | null | undefined): number {
  const cost = recordOf(action.cost);
  const written = readNumber(cost.ce ?? cost.flatCe ?? action.costCe ?? action.ceCost);
  if (Number.isFinite(written)) return written;
  const share = toNumber(recordOf(fighter).maxCe) * toNumber(cost.ceRatio);
  return Math.max(toNumber(cost.flatCe), toNumber(cost.minCe), share);
}

const riskCostMultipliers: Readonly<Record<string, number>> = {
  low: 0.95,
  medium: 1,
  high: 1.08,
  critical: 1.18,
};

function getRiskCostMultiplier(risk: string): number {
  return Object.hasOwn(riskCostMultipliers, risk) ? (riskCostMultipliers[risk] ?? 1) : 1;
}
