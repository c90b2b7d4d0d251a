// What a card costs in cursed energy: its own price, and how much of it an efficient fighter saves.
import { isRecord, type JsonRecord } from '../../base/json.ts';
import { clamp, roundTo, toNumber } from '../../base/numbers.ts';
import { getCharacterRankScale } from '../../character/ranks.ts';
import { coefficientsOf } from './coefficients.ts';
import { type FighterRecord, getBattleStatRank, panelOf } from './ranks.ts';
import type { CardRecord } from './types.ts';

/** A B pays what is written, and so does an efficiency that is no rank. */
const BATTLE_RANK_SCORES = getCharacterRankScale();
const BATTLE_EFFICIENCY_NEUTRAL_SCORE = 4;

/** By how much one point of efficiency changes the price. */
export function getBattleEfficiencyCostPerPoint(scaling?: unknown): number {
  return coefficientsOf(scaling).efficiencyCostPerRank;
}

export function getBattleEfficiencyCostMultiplier(
  fighter: FighterRecord | null | undefined,
  scaling?: unknown,
): number {
  return efficiencyCostMultiplier(panelOf(fighter), scaling);
}

/** The same for a panel that has been looked up already. */
export function efficiencyCostMultiplier(panel: JsonRecord, scaling: unknown): number {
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
export function resolveBattleCardCeCost(
  card: CardRecord | null | undefined,
  actor?: FighterRecord | null,
): BattleCardCeCost {
  const cost = isRecord(card?.cost) ? card.cost : {};
  const flatCe = Math.max(0, toNumber(cost.ce));
  const affectedByEfficiency = cost.affectedByEfficiency !== false;
  const written = dynamicCostOf(card);
  if (!written)
    return { baseCe: roundTo(flatCe, 3), flatCe, dynamicCe: 0, dynamic: null, affectedByEfficiency };

  const basis = written.basis === 'current' ? 'current' : 'max';
  const mode = written.mode === 'replace' ? 'replace' : 'add';
  const fighter = isRecord(actor) ? actor : {};
  const basisValue = Math.max(0, toNumber(basis === 'current' ? fighter.ce : fighter.maxCe));
  const ratio = clamp(toNumber(written.ratio), 0, 1);
  const dynamicCe = roundTo(basisValue * ratio, 3);
  return {
    baseCe: mode === 'replace' ? dynamicCe : roundTo(flatCe + dynamicCe, 3),
    flatCe,
    dynamicCe,
    dynamic: { resource: 'ce', basis, ratio, mode, basisValue },
    affectedByEfficiency: affectedByEfficiency && written.affectedByEfficiency !== false,
  };
}

function dynamicCostOf(card: CardRecord | null | undefined): JsonRecord | undefined {
  const special = isRecord(card?.effect) ? card.effect.special : undefined;
  const written = isRecord(special) ? special.dynamicResourceCost : undefined;
  if (!isRecord(written)) return undefined;
  return String(written.resource ?? 'ce').toLowerCase() === 'ce' ? written : undefined;
}
