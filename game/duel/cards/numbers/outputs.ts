// What one card does when one fighter plays it: damage, block, healing and pressure on a domain. Page, CPU and
// settlement all take their numbers from here.

import { roundStored } from '../../../base/numbers.ts';
import { type BattleCardSettlement, settleScaledCard } from '../../battle-cards/settlement.ts';
import { getDuelActionEntry } from '../../hand-card.ts';
import type { DuelFighter, HandCard } from '../../types.ts';
import { factsOf } from '../card-facts.ts';
import {
  type DirectBaseEffect,
  isDirectSchemaBattleCard,
  readDirectEffect,
  readStandardEffect,
  type StandardBaseEffect,
} from './base-effect.ts';
import { getDuelCharacterCombatStats } from './combat-stats.ts';
import {
  applyStandardModifier,
  buildDuelStandardValueModifierBreakdown,
  type DuelStandardValueModifier,
  MODIFIER_SOURCE,
} from './value-modifier.ts';

/**
 * Reduces a card and a fighter to four numbers, by one of two ways. A battle card with
 * coefficients is settled by the battle data, and `outputsOfDirectCard` picks its numbers from the
 * settlement; any other card has its base values scaled by a modifier built from the fighter's
 * stats. The four public calculations share `calculateCardOutputs` and take one field each, while
 * the final preview calls the two `outputsOf...` functions with values it already has. The
 * breakdown at the end explains one of the resulting numbers.
 */
export interface CardOutputs {
  /** A whole number for standard cards. */
  damage: number;
  block: number;
  healing: number;
  domainPressure: number;
}

/**
 * Works out all four outputs and keeps one, as do its three neighbours. Whoever needs several for
 * the same card repeats the whole calculation with each call.
 */
export function calculateDuelDamageFromCard(card: HandCard, fighter?: DuelFighter): number {
  return calculateCardOutputs(card, fighter).damage;
}

export function calculateDuelBlockFromCard(card: HandCard, fighter?: DuelFighter): number {
  return calculateCardOutputs(card, fighter).block;
}

export function calculateDuelHealingFromCard(card: HandCard, fighter?: DuelFighter): number {
  return calculateCardOutputs(card, fighter).healing;
}

export function calculateDuelDomainPressureFromCard(card: HandCard, fighter?: DuelFighter): number {
  return calculateCardOutputs(card, fighter).domainPressure;
}

function calculateCardOutputs(card: HandCard, fighter?: DuelFighter): CardOutputs {
  const action = getDuelActionEntry(card);
  // Settled without opponent or options, so the result can differ from a preview that was given
  // them.
  if (isDirectSchemaBattleCard(action))
    return outputsOfDirectCard(readDirectEffect(action), settleScaledCard(action, fighter));
  const base = readStandardEffect(action, factsOf(card));
  const stats = getDuelCharacterCombatStats(fighter);
  return outputsOfStandardCard(base, buildDuelStandardValueModifierBreakdown(base, stats));
}

/**
 * Block and shield do not add up: 8 and 12 give 12. A card that states no healing shows 0,
 * whatever the settlement holds.
 */
export function outputsOfDirectCard(base: DirectBaseEffect, settled: BattleCardSettlement): CardOutputs {
  return {
    damage: settled.damage,
    block: Math.max(settled.block, settled.shield),
    healing: base.healing === 0 ? 0 : settled.healing,
    domainPressure: settled.domainPressure,
  };
}

export function outputsOfStandardCard(
  base: StandardBaseEffect,
  modifier: DuelStandardValueModifier,
): CardOutputs {
  // The larger of block and shield is chosen before scaling, so 6 and 9 send 9 through the
  // modifier. Damage alone is rounded to a whole number here.
  return {
    damage: Math.round(applyStandardModifier(base.damage, modifier)),
    block: applyStandardModifier(Math.max(base.block, base.shield), modifier),
    healing: applyStandardModifier(base.baseHealing, modifier),
    domainPressure: applyStandardModifier(base.baseDomainPressure, modifier),
  };
}

export interface DuelCardValueModifierBreakdown extends Omit<DuelStandardValueModifier, 'totalMultiplier'> {
  /** The number that is explained: the first of the three that the card has. */
  target: '伤害' | '防御' | '领域' | '';
  baseValue: number;
  finalValue: number;
  /** Of the rounded values, so it may differ a little from the product of the factors. */
  totalMultiplier: number;
}

export function buildDuelCardValueModifierBreakdown(
  base: StandardBaseEffect,
  { factors, weights }: DuelStandardValueModifier,
  outputs: CardOutputs,
): DuelCardValueModifierBreakdown {
  // The order is the priority: a card with both damage and block is explained by its damage.
  // Healing is not among the candidates, so a card that only heals gets the empty target and
  // zeros.
  const candidates = [
    { target: '伤害', baseValue: base.damage, finalValue: outputs.damage },
    { target: '防御', baseValue: Math.max(base.block, base.shield), finalValue: outputs.block },
    { target: '领域', baseValue: base.baseDomainPressure, finalValue: outputs.domainPressure },
  ] as const;
  const { target, baseValue, finalValue } = candidates.find((candidate) => candidate.baseValue > 0) ?? {
    target: '',
    baseValue: 0,
    finalValue: 0,
  };
  // The multiplier is found backwards from the result: a base of 20 that ends as 27 gives 1.35.
  // The check for 0 keeps an empty target from dividing 0 by 0, which would yield NaN.
  return {
    target,
    baseValue: roundStored(baseValue, 1),
    finalValue: roundStored(finalValue, 1),
    totalMultiplier: baseValue === 0 ? 0 : roundStored(finalValue / baseValue, 3),
    factors,
    weights,
    source: MODIFIER_SOURCE,
  };
}
