// What a card costs in cursed energy: its own price, and how much of it an efficient fighter saves.

import { clamp, roundTo } from '../../base/numbers.ts';
import { getCharacterRankScale } from '../../character/ranks.ts';
import type { DuelAction, DuelFighter, FighterPanel } from '../types.ts';
import { type CardScaling, coefficientsOf } from './coefficients.ts';
import { getBattleStatRank, panelOf } from './ranks.ts';
import type { BattleCardSpecial } from './types.ts';

/** A B pays what is written, and so does an efficiency that is no rank. */
const BATTLE_RANK_SCORES = getCharacterRankScale();
const BATTLE_EFFICIENCY_NEUTRAL_SCORE = 4;

/** By how much one point of efficiency changes the price. */
export function getBattleEfficiencyCostPerPoint(scaling?: CardScaling): number {
  return coefficientsOf(scaling).efficiencyCostPerRank;
}

export function getBattleEfficiencyCostMultiplier(
  fighter: DuelFighter | undefined,
  scaling?: CardScaling,
): number {
  return efficiencyCostMultiplier(panelOf(fighter), scaling);
}

/** The same for a panel that has been looked up already. */
export function efficiencyCostMultiplier(panel: FighterPanel, scaling: CardScaling | undefined): number {
  const { efficiencyCostPerRank, efficiencyCostMin, efficiencyCostMax } = coefficientsOf(scaling);
  const score = BATTLE_RANK_SCORES[getBattleStatRank(panel, 'efficiency')] ?? BATTLE_EFFICIENCY_NEUTRAL_SCORE;
  const multiplier = 1 - (score - BATTLE_EFFICIENCY_NEUTRAL_SCORE) * efficiencyCostPerRank;
  return roundTo(clamp(multiplier, efficiencyCostMin, efficiencyCostMax), 3);
}

export interface BattleCardCeCost {
  baseCe: number;
  flatCe: number;
  dynamicCe: number;
  /** The part that depends on the fighter's own cursed energy. */
  dynamic: DynamicCeCost | null;
  affectedByEfficiency: boolean;
}

export interface DynamicCeCost {
  resource: 'ce';
  basis: 'max' | 'current';
  ratio: number;
  /** In place of the flat price, or on top of it. */
  mode: 'replace' | 'add';
  /** The fighter's amount of which the ratio is paid. */
  basisValue: number;
}

/** The price before efficiency. */
export function resolveBattleCardCeCost(card: DuelAction, actor?: DuelFighter): BattleCardCeCost {
  const { cost = {} } = card;
  const flatCe = Math.max(0, cost.ce ?? 0);
  const affectedByEfficiency = cost.affectedByEfficiency !== false;
  const written = dynamicCostOf(card);
  if (!written)
    return { baseCe: roundTo(flatCe, 3), flatCe, dynamicCe: 0, dynamic: null, affectedByEfficiency };

  const basis = written.basis === 'current' ? 'current' : 'max';
  const mode = written.mode === 'replace' ? 'replace' : 'add';
  const basisValue = Math.max(0, (basis === 'current' ? actor?.ce : actor?.maxCe) ?? 0);
  const ratio = clamp(written.ratio, 0, 1);
  const dynamicCe = roundTo(basisValue * ratio, 3);
  return {
    baseCe: mode === 'replace' ? dynamicCe : roundTo(flatCe + dynamicCe, 3),
    flatCe,
    dynamicCe,
    dynamic: { resource: 'ce', basis, ratio, mode, basisValue },
    affectedByEfficiency: affectedByEfficiency && written.affectedByEfficiency !== false,
  };
}

function dynamicCostOf({ effect }: DuelAction): BattleCardSpecial['dynamicResourceCost'] {
  const written = effect?.special?.dynamicResourceCost;
  return (written?.resource ?? 'ce').toLowerCase() === 'ce' ? written : undefined;
}
