// The coefficients of a battle card, told in words: with what its numbers grow, and within which bounds.

import { toNumber } from '../../../base/numbers.ts';
import { coefficientsOf, type ScalingCoefficient } from '../../battle-cards/coefficients.ts';
import { getBattleCardCoreWeights } from '../../battle-cards/core-weights.ts';
import { getBattleCardDefensePenetration } from '../../battle-cards/mitigation.ts';
import type { DuelAction } from '../../types.ts';
import { formatPlainNumber as plain, signOf } from './preview-text.ts';

/**
 * Turns the scaling record of a battle card's action into finished sentences, one for each family
 * of coefficients; an action without scaling gives an empty list. Steps per rank pass through the
 * signed or the reducing percent form, while bounds and multipliers are written as they stand. The
 * core shares and the penetration are not read from the scaling here but asked of the battle-card
 * functions with the whole action.
 */
export function buildDirectCardCoefficientPreview(action: DuelAction): string[] {
  const s = action.scaling;
  if (!s) return [];
  const grow = (field: ScalingCoefficient): string => formatDuelCoefficientPercent(s[field]);
  const shrink = (field: ScalingCoefficient): string => formatDuelReductionPercent(s[field]);
  const share = (field: ScalingCoefficient): string => `${plain(toNumber(s[field]) * 100)}%`;
  // These have bounds that no card can narrow.
  const { efficiencyCostPerRank, efficiencyCostMin, efficiencyCostMax } = coefficientsOf(s);
  // The order here is the order of telling. There are five lines, and a sixth for penetration
  // after accuracy when the source is exactly 穿透攻击.
  return [
    `伤害系数：基础×${plain(s.baseDamageMultiplier)}；核心乘区 ${describeCore(action)}；体术每级${grow('martialDamagePerRank')}，体质每级${grow('bodyDamagePerRank')}，咒力操纵每级${grow('techniqueDamagePerRank')}，咒力量每级${grow('cursedEnergyDamagePerRank')}；天赋每级${grow('talentDamagePerRank')}；咒力高于 ${share('highCeThreshold')} 时×${plain(s.highCeDamageMultiplier)}。`,
    `命中系数：操控基准×${plain(s.controlAccuracyBase)}；操控每级${grow('controlAccuracyPerRank')}；对手体术每级${shrink('martialEvasionPerRank')}；最终范围 ${plain(s.accuracyMin)}～${plain(s.accuracyMax)}。`,
    ...(s.source === '穿透攻击' ? [describePenetration(action)] : []),
    `消耗与回复系数：效率每真实数值点${formatDuelReductionPercent(efficiencyCostPerRank)} 消耗（B=4 为标准）；消耗倍率范围 ${plain(efficiencyCostMin)}～${plain(efficiencyCostMax)}；回复每级${grow('efficiencyRecoveryPerRank')}。`,
    `防御系数：基础体质抗性 ${share('bodyResistanceBase')}；体质每级${grow('bodyResistancePerRank')}；抗性范围 ${share('bodyResistanceMin')}～${share('bodyResistanceMax')}；天赋每级格挡${grow('talentBlockPerRank')}；天赋每级治疗${grow('talentHealingPerRank')}。`,
    `衍生效果系数：咒力伤害×${plain(s.ceDamageMultiplier)}，操控每级${grow('ceDamageControlPerRank')}；稳定伤害×${plain(s.stabilityDamageMultiplier)}，操控每级${grow('stabilityDamageControlPerRank')}；领域负荷×${plain(s.domainLoadMultiplier)}，效率每级${shrink('domainLoadEfficiencyPerRank')}；领域压力×${plain(s.domainPressureMultiplier)}，操控每级${grow('domainPressureControlPerRank')}。`,
  ];
}

/** +10%, 0%, -5% */
function formatDuelCoefficientPercent(value: unknown): string {
  // The sign is taken before rounding: 0.035 becomes 3.5 and reads +3.5%, while a tiny positive
  // value can read +0%.
  const percent = toNumber(value) * 100;
  return `${signOf(percent)}${plain(percent)}%`;
}

/** -8%; what does not reduce is 0%. */
function formatDuelReductionPercent(value: unknown): string {
  // The coefficient is stored as a positive saving and the minus is added here, so 0.08 reads -8%.
  const percent = toNumber(value) * 100;
  return percent > 0 ? `-${plain(percent)}%` : '0%';
}

function describeCore(action: DuelAction): string {
  const { martial, technique } = getBattleCardCoreWeights(action);
  // Shares are written only when both cores count: 0.6 and 0.4 read 60% and 40%. A lone core is
  // written as 100% whatever the size of its weight.
  if (martial > 0 && technique > 0)
    return `体术${plain(martial * 100)}% + 术式（咒力操控）${plain(technique * 100)}%`;
  if (martial > 0) return '体术100%';
  return technique > 0 ? '术式（咒力操控）100%' : '无攻击核心';
}

function describePenetration(action: DuelAction): string {
  // The fraction becomes a percentage, and what is left of the defence is its complement: 0.4
  // reads as 40% pierced and 60% kept.
  const percent = getBattleCardDefensePenetration(action) * 100;
  return `攻击类型：穿透攻击；体质抗性与单位格挡穿透：${plain(percent)}%（仅保留${plain(100 - percent)}%防御效果）。`;
}
