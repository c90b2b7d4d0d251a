// What a side's statuses, and the counters that authors tie to them, make of its blows, its wounds and its aim.
import { withinReason } from '../atomic-effects/parameters.ts';
import { readCounter } from '../counters/state.ts';
import { getCeCap, getHpCap } from '../resources/resource.ts';
import { isDuelStatusEffectActive, upsertDuelStatusEffect } from '../statuses.ts';
import type { DuelBattle, DuelResource, DuelStatusEffect } from '../types.ts';
import { getCustomAtomicCounterModifierValue } from './atomic-counters.ts';

/** The amber's body takes more for each fracture. */
const DAMAGE_PER_FRACTURE = 0.04;
const HIGHEST_FRACTURE_SCALE = 1.32;

export function getActiveDuelOutgoingStatusScale(resource: DuelResource, battle: DuelBattle): number {
  const ofStatuses = multiplyActive(
    resource,
    battle,
    ({ id, value, outgoingScale }) => outgoingScale ?? (id === 'loaned_shot_debt' ? value : undefined),
  );
  return ofStatuses * getCustomAtomicCounterModifierValue(battle, resource, 'outgoingScale');
}

export function getActiveDuelIncomingHpStatusScale(resource: DuelResource, battle: DuelBattle): number {
  const fracture = readCounter(battle, resource.side, 'mythical_beast_amber', 'fracture');
  return (
    multiplyActive(resource, battle, ({ incomingHpScale }) => incomingHpScale) *
    getCustomAtomicCounterModifierValue(battle, resource, 'incomingHpScale') *
    Math.min(HIGHEST_FRACTURE_SCALE, 1 + DAMAGE_PER_FRACTURE * fracture)
  );
}

/** No status makes its holder easier to hit. */
export function getActiveDuelEvasionStatusBonus(resource: DuelResource, battle: DuelBattle): number {
  const ofStatuses = addActive(resource, battle, ({ evasionBonus = 0 }) => Math.max(0, evasionBonus));
  return ofStatuses + getCustomAtomicCounterModifierValue(battle, resource, 'evasionBonus');
}

export function getActiveDuelHitRateStatusModifier(resource: DuelResource, battle: DuelBattle): number {
  const ofStatuses = addActive(resource, battle, ({ rounds = 1, hitRateModifier = 0 }) =>
    rounds > 0 ? hitRateModifier : 0,
  );
  return ofStatuses + getCustomAtomicCounterModifierValue(battle, resource, 'hitRateModifier');
}

/** Shows what a full pool of cursed energy has added to a card, until the next turn is over. It changes no number. */
export function showHighCeSaturationStatus(
  resource: DuelResource,
  resolution: { highCeActive: boolean; multipliers: { highCe: number } },
  battle: DuelBattle,
): DuelStatusEffect | undefined {
  if (!resolution.highCeActive) return undefined;
  const percent = Math.max(0, Math.round((resolution.multipliers.highCe - 1) * 100));
  const status = {
    id: 'highCeSaturation',
    label: `充盈（伤害提高${percent}%）`,
    rounds: 2,
    value: percent,
    category: '增益状态',
    displayOnly: true,
  };
  return upsertDuelStatusEffect(resource, status, battle);
}

/** How far a healing or a restoring may fill. It never cuts down what stands above the maximum already. */
export function getDuelActionTemporaryResourceCap(resource: DuelResource, gauge: 'hp' | 'ce'): number {
  return Math.max(resource[gauge], gauge === 'hp' ? getHpCap(resource) : getCeCap(resource));
}

type StatusNumber = (status: DuelStatusEffect) => number | undefined;

/** Authors write statuses too: one with an absurd number is passed over, and spoils no other. */
function multiplyActive({ statusEffects }: DuelResource, battle: DuelBattle, scaleOf: StatusNumber): number {
  let product = 1;
  for (const status of statusEffects) {
    const scale = scaleOf(status) ?? 1;
    if (Number.isFinite(scale) && scale >= 0 && isDuelStatusEffectActive(status, battle))
      product = withinReason(product * scale);
  }
  return product;
}

function addActive({ statusEffects }: DuelResource, battle: DuelBattle, bonusOf: StatusNumber): number {
  let total = 0;
  for (const status of statusEffects) {
    const bonus = bonusOf(status) ?? 0;
    if (Number.isFinite(bonus) && isDuelStatusEffectActive(status, battle)) total += bonus;
  }
  return total;
}
