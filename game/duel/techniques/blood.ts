// Blood manipulation: its cards pay with HP as well as cursed energy, and build and spend layers of 「血」 and 「穿」.

import { roundStored } from '../../base/numbers.ts';
import { isBloodManipulationAction } from '../actions/family-kinds.ts';
import { copyCard } from '../card-record.ts';
import {
  type BloodResourceSpec,
  type BloodRuntime,
  type DuelAction,
  type DuelEffects,
  type DuelStatusEffect,
  OPEN,
  refused,
} from '../types.ts';
import { buildBloodManipulationCoreActions } from './blood-cards.ts';
import {
  findMissingLayers,
  getBloodLayers,
  getBloodManipulationResourceSpec,
  takeLayers,
} from './blood-layers.ts';
import { getBloodManipulationRuntimeConfig } from './blood-runtime.ts';
import type { TechniqueFamily } from './family.ts';

const ARMOR_BREAK_ID = 'bloodArmorBreak';

export const blood = {
  cards: (actor, _opponent, battle) => buildBloodManipulationCoreActions(actor, battle),

  patch(action, actor, _opponent, battle, paid) {
    // Once it is paid for, a look at its numbers must not price it again by what is left.
    if (!paid && action.bloodRuntime?.settledFromActualCeCost) return action;
    const runtime = getBloodManipulationRuntimeConfig(action, actor, battle, paid);
    return runtime ? withRuntime(action, runtime) : action;
  },

  gate(action, { side }, battle) {
    if (!isBloodManipulationAction(action)) return OPEN;
    const missing = findMissingLayers(getBloodManipulationResourceSpec(action), getBloodLayers(battle, side));
    return missing ? refused(`赤血资源不足：${missing.demand}（当前${missing.held}层）`) : OPEN;
  },

  reserve({ bloodRuntime, ysmeerArsenalCopiedSpecialResourceBypass: isFree }, { side }, shadow) {
    return !bloodRuntime || isFree || takeLayers(shadow, side, bloodRuntime.resourceCost);
  },
} satisfies TechniqueFamily;

function withRuntime(action: DuelAction, runtime: BloodRuntime): DuelAction {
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
