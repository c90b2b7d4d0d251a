// A player's four coefficients, spelt out as the scaling profile that the duel reads of every battle card.
import { roundStored } from '../../base/numbers.ts';
import type { BattleCardScaling } from '../../duel/battle-cards/types.ts';
import type { CardV3Record, ScaleWith } from './types.ts';

/**
 * Builds the scaling profile of a custom card from its four coefficients. Five per-rank rates grow
 * linearly with them, the two core weights divide a blow between body and technique, and the other
 * figures are constants shared by all custom cards. An attack power of zero makes the card a
 * non-attack both in its source label and in its weights, so those two tests must agree. A copy of
 * the coefficients travels along as `customScaleWith`.
 */
export type CustomCardRuntimeScaling = BattleCardScaling & { customScaleWith: ScaleWith };

/**
 * With physicalPower 1, techniquePower 0.5, ceControl 1 and cePool 0, the martial rate is 0.06 +
 * 0.06 = 0.12, the body rate 0.03, the technique rate 0.06 + 0.03 + 0.025 = 0.115, the cursed
 * energy rate 0 and the accuracy rate 0.07. With all four at zero, the martial and technique rates
 * stay at 0.06 and accuracy at 0.04, while the body and cursed energy rates vanish.
 */
export function buildCustomCardRuntimeScaling(card: CardV3Record): CustomCardRuntimeScaling {
  const { physicalPower, techniquePower, ceControl, cePool } = card.scaleWith;
  return {
    source: sourceOf(card),
    ...coreWeightsOf(card),
    baseDamageMultiplier: 1,
    martialDamagePerRank: fine(0.06 + 0.06 * physicalPower),
    bodyDamagePerRank: fine(0.03 * physicalPower),
    techniqueDamagePerRank: fine(0.06 + 0.06 * techniquePower + 0.025 * ceControl),
    cursedEnergyDamagePerRank: fine(0.045 * cePool),
    sourceDamageMin: 0.25,
    sourceDamageMax: 2.5,
    controlAccuracyBase: 1,
    controlAccuracyPerRank: fine(0.04 + 0.03 * ceControl),
    martialEvasionPerRank: 0.045,
    accuracyMin: 0.55,
    accuracyMax: 1.35,
    talentDamagePerRank: 0.04,
    highCeThreshold: 0.5,
    highCeDamageMultiplier: 1.1,
    efficiencyCostPerRank: 0.08,
    efficiencyCostMin: 0.35,
    efficiencyCostMax: 1.55,
    efficiencyRecoveryPerRank: 0.04,
    bodyResistanceBase: 0.14,
    bodyResistancePerRank: 0.07,
    bodyResistanceMin: 0.04,
    bodyResistanceMax: 0.62,
    talentBlockPerRank: 0.07,
    talentHealingPerRank: 0.07,
    ceDamageMultiplier: 1,
    ceDamageControlPerRank: 0.04,
    stabilityDamageMultiplier: 1,
    stabilityDamageControlPerRank: 0.06,
    domainLoadMultiplier: 1,
    domainLoadEfficiencyPerRank: 0.055,
    domainPressureMultiplier: 1,
    domainPressureControlPerRank: 0.07,
    customScaleWith: { ...card.scaleWith },
  };
}

/**
 * The order decides: a card without attack is a non-attack even when its scope is an area, and an
 * area attack is labelled as such even when it penetrates. The damage type `real` gets the plain
 * attack label.
 */
function sourceOf({ power, damage }: CardV3Record): BattleCardScaling['source'] {
  if (power.attack === 0) return '非攻击';
  if (damage.scope === 'aoe') return '群体攻击';
  return damage.type === 'penetrate' ? '穿透攻击' : '攻击';
}

/** The shares of body and technique in a blow. One that scales with nothing is all technique. */
function coreWeightsOf({ power, scaleWith }: CardV3Record) {
  // A card that deals no blow has nothing to divide, so here both weights are zero and do not add
  // up to one.
  if (power.attack === 0) return { martialCoreWeight: 0, techniqueCoreWeight: 0 };
  const martial = scaleWith.physicalPower;
  // Control counts half and the pool a quarter towards technique. With physicalPower 1,
  // techniquePower 0.5, ceControl 1 and cePool 1, technique is 0.5 + 0.5 + 0.25 = 1.25 of a whole
  // of 2.25, so the weights are about 0.444 for body and 0.556 for technique.
  const technique = scaleWith.techniquePower + 0.5 * scaleWith.ceControl + 0.25 * scaleWith.cePool;
  const whole = martial + technique;
  // Without this case the shares would be 0 / 0, and NaN would enter the profile.
  if (whole === 0) return { martialCoreWeight: 0, techniqueCoreWeight: 1 };
  return { martialCoreWeight: fine(martial / whole), techniqueCoreWeight: fine(technique / whole) };
}

/**
 * The one precision for the computed rates and weights; changing it changes the profile of every
 * card built afterwards.
 */
const fine = (value: number): number => roundStored(value, 4);
