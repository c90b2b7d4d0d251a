// A card in words and figures: what it says of itself, and what it does for this fighter against that one.

import { roundTo } from '../../base/numbers.ts';
import type { DuelAction, DuelFighter } from '../types.ts';
import { getBattleCardDefensePenetration } from './mitigation.ts';
import { calculateBattleCardSettlement, type SettlementOptions } from './settlement.ts';
import type { BattleCard } from './types.ts';

/**
 * Effect amounts the card leaves out are 0 here, so readers need no checks for them. `cost`,
 * `summon`, `domain` and `rawEffect` are the card's own objects, not copies; changing them through
 * the summary changes the card.
 */
export interface BattleCardEffectSummary {
  cardId: string;
  type: DuelAction['type'];
  cost: DuelAction['cost'];
  damage: number;
  block: number;
  healing: number;
  ceDamage: number;
  stabilityDamage: number;
  domainLoad: number;
  domainPressure: number;
  /** Null for a card that calls nobody, or names no domain. */
  summon: BattleCard['summon'] | null;
  domain: BattleCard['domain'] | null;
  rawEffect: DuelAction['effect'];
}

/** The card's own numbers, before any fighter. */
export function resolveBattleCardEffect(card: DuelAction): BattleCardEffectSummary {
  // A summon without a `unitId`, or a domain with neither `id` nor `action`, becomes null below,
  // so an object whose fields are blank reads the same as a missing one.
  const { effect, summon, domain } = card;
  return {
    cardId: card.id,
    type: card.type,
    cost: card.cost,
    damage: effect?.damage ?? 0,
    block: effect?.block ?? 0,
    healing: effect?.healing ?? 0,
    ceDamage: effect?.ceDamage ?? 0,
    stabilityDamage: effect?.stabilityDamage ?? 0,
    domainLoad: effect?.domainLoad ?? 0,
    domainPressure: effect?.domainPressure ?? 0,
    summon: summon?.unitId ? summon : null,
    domain: domain?.id || domain?.action ? domain : null,
    rawEffect: effect,
  };
}

/**
 * A summary made only of whitespace trims to an empty string, and `||` then picks the fixed text
 * just as it does for a missing one.
 */
export function buildBattleCardEffectDescription(card: DuelAction): string {
  return card.summary?.trim() || '暂无效果说明。';
}

export function buildBattleCardSettlementDescription(
  card: DuelAction,
  actor?: DuelFighter,
  opponent?: DuelFighter,
  options?: SettlementOptions,
): string {
  const result = calculateBattleCardSettlement(card, actor, opponent, options);
  const { cost, damage, block, shield, healing } = result;
  // A settlement carrying `_fallback` is not read for these four amounts; they come from `nothing`
  // and print as 0.
  const { ceDamage, stabilityDamage, domainLoad, domainPressure } = '_fallback' in result ? nothing : result;
  // A dynamic cost with ratio 0.25 of the maximum adds （最大咒力 25%） behind the price; a flat price
  // adds nothing.
  const share = cost.dynamic
    ? `（${cost.dynamic.basis === 'current' ? '当前' : '最大'}咒力 ${write(cost.dynamic.ratio * 100)}%）`
    : '';
  // Read from the card itself, not from the settlement. A 穿透攻击 card that writes no ratio still
  // yields 0.25 and so gets the fourth line with 25%.
  const penetration = getBattleCardDefensePenetration(card);
  const lines = [
    `实际消耗：咒力 ${write(cost.ce)}${share}`,
    `实际输出：伤害 ${write(damage)}，格挡 ${write(block)}，护盾 ${write(shield)}，治疗 ${write(healing)}`,
    `资源结算：咒力伤害 ${write(ceDamage)}，稳定性伤害 ${write(stabilityDamage)}，领域负荷 ${write(domainLoad)}，领域压力 ${write(domainPressure)}`,
  ];
  if (penetration > 0) lines.push(`穿透结算：忽略 ${write(penetration * 100)}% 体质抗性与单位格挡`);
  return lines.join('\n');
}

const nothing = { ceDamage: 0, stabilityDamage: 0, domainLoad: 0, domainPressure: 0 };

/**
 * NaN and infinite values print as 0. Rounding also removes floating-point residue: 0.07 * 100 is
 * 7.000000000000001 and prints as 7.
 */
function write(value: number): string {
  return Number.isFinite(value) ? String(roundTo(value, 3)) : '0';
}
