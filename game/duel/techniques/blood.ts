// Blood manipulation: its cards pay with HP as well as cursed energy, and build and spend layers of 「血」 and 「穿」.

import { roundStored } from '../../base/numbers.ts';
import { isBloodManipulationAction } from '../actions/family-kinds.ts';
import { copyCard } from '../card-record.ts';
import type { JudgedCard } from '../cpu/situation.ts';
import { file } from '../play.ts';
import { getStock } from '../stocks/stocks.ts';
import {
  type BloodResourceSpec,
  type BloodRuntime,
  type DuelEffects,
  type DuelStatusEffect,
  type HeldCard,
  OPEN,
  refused,
} from '../types.ts';
import { buildBloodManipulationCoreActions } from './blood-cards.ts';
import { applyBloodManipulationConversion, finishBloodConversion } from './blood-conversion.ts';
import {
  findMissingLayers,
  getBloodLayers,
  getBloodManipulationResourceSpec,
  takeLayers,
} from './blood-layers.ts';
import { getBloodManipulationRuntimeConfig } from './blood-runtime.ts';
import { reportBloodManipulation, settleBloodManipulationResources } from './blood-settlement.ts';
import type { TechniqueFamily } from './family.ts';
import { isPressed, isTooHurtToPay, pointsIf, says } from './planning.ts';

/**
 * The patch finds the armor break it added earlier by this id, so that it can replace it and leave
 * the card's other statuses alone.
 */
const ARMOR_BREAK_ID = 'bloodArmorBreak';

export const blood = {
  cards: (actor, _opponent, battle) => buildBloodManipulationCoreActions(actor, battle),

  patch(action, actor, _opponent, battle, paid) {
    // Once it is paid for, a look at its numbers must not price it again by what is left.
    if (!paid && action.bloodRuntime?.settledFromActualCeCost) return action;
    // Before payment each patch works the runtime out again from the present state and overwrites
    // the earlier one. A card without a runtime comes back untouched.
    const runtime = getBloodManipulationRuntimeConfig(action, actor, battle, paid);
    return runtime ? withRuntime(action, runtime) : action;
  },

  gate(action, { side }, battle) {
    if (!isBloodManipulationAction(action)) return OPEN;
    // This tests the minimum layers against the battle itself and needs no patched runtime, so it
    // also works on a card that has not been priced yet.
    const missing = findMissingLayers(getBloodManipulationResourceSpec(action), getBloodLayers(battle, side));
    return missing ? refused(`赤血资源不足：${missing.demand}（当前${missing.held}层）`) : OPEN;
  },

  reserve({ bloodRuntime, ysmeerArsenalCopiedSpecialResourceBypass: isFree }, { side }, shadow) {
    // The layers are taken from the shadow, so cards planned together cannot count the same ones
    // twice: with 3 blood, a second card that also spends 3 is turned down. Planned gains are not
    // added.
    return !bloodRuntime || isFree || takeLayers(shadow, side, bloodRuntime.resourceCost);
  },

  recheck({ bloodRuntime }) {
    // Answers only when the runtime found a layer short; the record then carries the blocked
    // resource in place of a settlement.
    if (!bloodRuntime || bloodRuntime.resourceAvailable) return undefined;
    const { unavailableReason: reason } = bloodRuntime;
    return { reason, bloodManipulation: { ...bloodRuntime, resource: { blocked: true } } };
  },

  settlePayment(play, refit) {
    const { action, actor, battle, costCe: actualCeCost, hpCost: actualHpCost } = play;
    // The conversion runs even for a card without a runtime, but only a card with one files a
    // record.
    const conversion = applyBloodManipulationConversion(action, actor, actualCeCost, actualHpCost);
    if (!action.bloodRuntime) return;
    // The refit must come before the layers are settled, because gains and damage follow from the
    // amounts really paid. From here on `play.action` is read afresh, as `action` still names the
    // card from before.
    refit({ actualCeCost, actualHpCost });
    const resource = settleBloodManipulationResources(battle, actor.side, play.action.bloodRuntime);
    file(play, 'bloodManipulation', reportBloodManipulation(play.action, { resource, conversion }));
  },

  finish({ actor, battle, records }) {
    // The conversion is taken from the record that the payment step filed, so without that record
    // there is nothing to finish.
    const conversion = records.bloodManipulation?.conversion;
    if (conversion) finishBloodConversion(battle, actor, conversion);
  },

  synergy: {
    has: (card) => Boolean(card.action.bloodConversion) || saysBlood(card),
    points(card, now) {
      const { bloodConversion: conversion, bloodResource, bloodHpCostRatio = 0 } = card.action;
      const { hpShare, ceShare, battle, actor } = now;
      const role = bloodResource?.role;
      const blood = getStock(battle, actor.side, 'blood');
      const pierce = getStock(battle, actor.side, 'pierce');
      // Turning energy into HP is worth most when HP is below 0.65 and energy above 0.22.
      // Otherwise it is still worth a little while blood is under 3 layers, and then counts
      // against the card.
      const toHp = hpShare < 0.65 && ceShare > 0.22 ? 34 : blood < 3 ? 10 : -8;
      const toCe = ceShare < 0.42 && hpShare > 0.52 ? 32 : blood < 3 && hpShare > 0.6 ? 12 : -24;
      // Several terms can hold for one card: a burst that deals damage with 4 blood and no pierce
      // gets 20 as an attack and 46 for its role. The -100 marks bursts below 3 blood and
      // finishers below 2 pierce, the same minimums as in the role table.
      return [
        pointsIf(conversion === 'ce_to_hp', toHp),
        pointsIf(conversion === 'hp_to_ce', toCe),
        pointsIf(isBloodAttack(card), pierce * 7 + blood * 5),
        pointsIf(role === 'blood_builder', blood < 5 ? 30 : -12),
        pointsIf(role === 'pierce_builder', blood >= 1 && pierce < 4 ? 34 : -30),
        pointsIf(role === 'blood_burst', blood >= 3 ? 18 + blood * 7 : -100),
        pointsIf(role === 'pierce_finisher', pierce >= 2 ? 22 + pierce * 9 : -100),
        pointsIf(role === 'blood_guard', blood >= 2 && isPressed(now, 0.62) ? 42 : -18),
        pointsIf(bloodHpCostRatio > 0 && isTooHurtToPay(now, 0.36), -28),
      ];
    },
    // An attack gains once from a conversion anywhere before it; further conversions add nothing.
    behind: (before, card) =>
      pointsIf(isBloodAttack(card) && before.some(({ action }) => action.bloodConversion), 16),
  },
} satisfies TechniqueFamily;

const saysBlood = says(/blood_manipulation|赤血|咒力化血|血铸咒力|穿血|血刃/);

function isBloodAttack({ action, expectedDamage }: JudgedCard): boolean {
  return !action.bloodConversion && expectedDamage > 0;
}

/**
 * Writes the runtime into the fields of a copied card. The HP price goes in as a flat cost and the
 * ratio is set to 0, so the share already worked out is not asked for a second time. The cost is
 * nonlethal unless the card says `false`.
 */
function withRuntime(action: HeldCard, runtime: BloodRuntime): HeldCard {
  const { ceCost, hpCost, dynamicDamage: damage, resourceRole, resourceCost, armorBreakRatio } = runtime;
  const effects: DuelEffects = {
    ...action.effects,
    damage,
    selfHpCostRatio: 0,
    selfHpCostFlat: hpCost,
    selfHpCostNonlethal: action.selfHpCostNonlethal !== false,
    ...(resourceRole === 'blood_guard' &&
      guardWith(resourceCost.blood, getBloodManipulationResourceSpec(action))),
  };
  // The second test matters when a card is patched again and no longer breaks armor: the status
  // from the earlier patch must then be removed. Filtering by id also keeps repeated patches from
  // stacking it.
  if (armorBreakRatio > 0 || action.bloodRuntime?.armorBreakRatio) {
    const others = effects.opponentStatuses?.filter(({ id }) => id !== ARMOR_BREAK_ID) ?? [];
    effects.opponentStatuses = armorBreakRatio > 0 ? [...others, armorBreak(armorBreakRatio)] : others;
  }
  return copyCard(action, {
    cost: { ...action.cost, ce: ceCost },
    ceCost,
    damage,
    effect: { ...(action.effect ?? action.effects), damage },
    effects,
    blockIgnoreRatio: runtime.blockIgnoreRatio,
    bloodOriginalBaseDamage: runtime.originalBaseDamage,
    bloodRuntime: runtime,
  });
}

/**
 * Three layers at 0.08 outgoing, 0.7 base and 0.1 per layer incoming, and a cap of 2 plus 1 per
 * layer give 1.24, 0.4 and 5. Incoming damage never scales below 0.2. An incoming figure of 0
 * counts as unset and falls back to its default.
 */
function guardWith(layers: number, spec: BloodResourceSpec): DuelEffects {
  const { guardOutgoingPerBlood = 0, guardReductionCapBase = 0, guardReductionCapPerBlood = 0 } = spec;
  const incoming = (spec.guardIncomingBase || 0.7) - layers * (spec.guardIncomingPerBlood || 0.1);
  return {
    outgoingScale: roundStored(1 + layers * guardOutgoingPerBlood, 4),
    incomingHpScale: roundStored(Math.max(0.2, incoming), 4),
    incomingHpReductionCapFromBloodHpCostMultiplier: Math.max(
      0,
      guardReductionCapBase + layers * guardReductionCapPerBlood,
    ),
  };
}

/**
 * A ratio of 0.16 reads as +16% and scales incoming HP damage by 1.16.
 */
function armorBreak(ratio: number): DuelStatusEffect {
  return {
    id: ARMOR_BREAK_ID,
    label: `血线破防（承伤+${Math.round(100 * ratio)}%）`,
    rounds: 2,
    value: ratio,
    incomingHpScale: roundStored(1 + ratio, 4),
    category: '减益状态',
  };
}
