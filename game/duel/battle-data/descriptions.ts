// A card in words and figures: what it says of itself, and what it does for this fighter against that one.
import { isRecord } from '../../base/json.ts';
import { roundTo, toNumber } from '../../base/numbers.ts';
import { toSafeText } from '../../base/text.ts';
import { getBattleCardDefensePenetration } from './mitigation.ts';
import type { FighterRecord } from './ranks.ts';
import { calculateBattleCardSettlement, type SettlementOptions } from './settlement.ts';
import type { CardRecord } from './types.ts';

/**
 * Puts a card into a flat record of its written numbers and into two texts for the player. The
 * record and the short text come from the card alone, while the settlement text first runs the
 * settlement for both fighters and then words its result. The figures in that text go through one
 * formatter, so they share the same rounding. Nothing is kept between calls.
 */
export interface BattleCardEffectSummary {
  cardId: unknown;
  type: unknown;
  cost: unknown;
  damage: number;
  block: number;
  healing: number;
  ceDamage: number;
  stabilityDamage: number;
  domainLoad: number;
  domainPressure: number;
  /** Null for a card that calls nobody, or names no domain. */
  summon: unknown;
  domain: unknown;
  rawEffect: unknown;
}

/** The card's own numbers, before any fighter. */
export function resolveBattleCardEffect(
  card: (CardRecord & { readonly type?: unknown }) | null | undefined,
): BattleCardEffectSummary {
  // Here a missing card is an error, whereas the two text builders below accept null.
  if (!card) throw new Error('resolveBattleCardEffect requires card');
  const { effect, summon, domain } = card;
  const numbers = isRecord(effect) ? effect : {};
  return {
    cardId: card.id,
    type: card.type,
    cost: card.cost,
    damage: toNumber(numbers.damage),
    block: toNumber(numbers.block),
    healing: toNumber(numbers.healing),
    ceDamage: toNumber(numbers.ceDamage),
    stabilityDamage: toNumber(numbers.stabilityDamage),
    domainLoad: toNumber(numbers.domainLoad),
    domainPressure: toNumber(numbers.domainPressure),
    summon: isRecord(summon) && summon.unitId ? summon : null,
    domain: isRecord(domain) && (domain.id || domain.action) ? domain : null,
    rawEffect: effect,
  };
}

/**
 * A summary of nothing but spaces is trimmed to empty and gives way to the stock sentence.
 */
export function buildBattleCardEffectDescription(card: CardRecord | null | undefined): string {
  return toSafeText(card?.summary).trim() || '暂无效果说明。';
}

export function buildBattleCardSettlementDescription(
  card: CardRecord | null | undefined,
  actor?: FighterRecord | null,
  opponent?: FighterRecord | null,
  options?: SettlementOptions | null,
): string {
  const result = calculateBattleCardSettlement(card, actor, opponent, options);
  const { cost, damage, block, shield, healing } = result;
  // A result marked _fallback does not offer these four values, so zeros take their place and the
  // third line keeps its form.
  const { ceDamage, stabilityDamage, domainLoad, domainPressure } = '_fallback' in result ? nothing : result;
  // Empty for a fixed price. A dynamic ratio of 0.25 on the maximum adds 最大咒力 25% in brackets
  // after the cost.
  const share = cost.dynamic
    ? `（${cost.dynamic.basis === 'current' ? '当前' : '最大'}咒力 ${write(cost.dynamic.ratio * 100)}%）`
    : '';
  // The callee reads the card's scaling and so needs a real card. At 0 the penetration line is
  // left out altogether.
  const penetration = card ? getBattleCardDefensePenetration(card) : 0;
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
 * NaN and infinities print as 0. Otherwise 12.34567 becomes 12.346, and a whole number keeps no
 * trailing zeros.
 */
function write(value: number): string {
  return Number.isFinite(value) ? String(roundTo(value, 3)) : '0';
}
