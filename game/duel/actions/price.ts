// What a card costs by its own words, before its holder's eyes, tactic or efficiency have a say.
import { roundTo } from '../../base/numbers.ts';
import type { DuelResource, HeldCard } from '../types.ts';
import { isCursedToolDuelAction, isDirectBattleCard } from './kinds.ts';

export function getBattleRuntimeActionCostCe(action: HeldCard, actor: Pick<DuelResource, 'maxCe'>): number {
  if (isCursedToolDuelAction(action)) return 0;
  if (isDirectBattleCard(action)) return Math.max(0, action.cost.ce ?? 0);

  const { cost } = action;
  const ratio = cost?.ceRatio ?? action.ceCostRatio ?? 0;
  const byRatio = roundTo(Math.max(0, cost?.flatCe ?? 0, cost?.minCe ?? 0, actor.maxCe * ratio), 1);
  if (action.costType === 'percentage' || ratio > 0) return byRatio;

  // `costCe` is what a pool made of the price. Taken for the price, every discount would count again.
  const printed = action.ceCost ?? (cost ? cost.ce : action.costCe);
  return printed === undefined ? byRatio : Math.max(0, printed);
}
