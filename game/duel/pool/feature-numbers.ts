// The numbers of a feature card, wherever it says them, and the effects that follow from them. A number that
// cannot be read is 0: no card is refused for one.
import { clamp, roundStored, toNumber } from '../../base/numbers.ts';
import type { DuelEffects, EffectNumbers, FeatureCard, FeatureStats } from '../types.ts';

export function getFeatureStats(card: FeatureCard): FeatureStats {
  return card.balancedRuntimeStats ?? card.originalCandidateRuntimeStats ?? {};
}

export type FeatureCardNumbers = ReturnType<typeof readFeatureNumbers>;

/** Each from the first place that has it, and none is held to its bounds yet. */
export function readFeatureNumbers(card: FeatureCard) {
  const stats = getFeatureStats(card);
  const { effect } = card;
  return {
    damage: toNumber(stats.damage ?? effect?.damage ?? card.damage),
    block: toNumber(stats.block ?? effect?.block ?? card.block),
    control: toNumber(stats.controlValue ?? card.controlValue ?? card.baseStabilityDamage),
    soulDamage: toNumber(stats.soulDamage ?? card.soulDamage ?? card.baseCeDamage),
    domainLoadDelta: toNumber(stats.domainLoadDelta ?? card.baseDomainLoadDelta ?? card.domainLoadDelta),
    domainPressure: toNumber(stats.baseDomainPressure ?? card.baseDomainPressure),
    healing: toNumber(
      stats.healing ?? stats.baseHealing ?? effect?.healing ?? card.healing ?? card.baseHealing,
    ),
    ceCost: toNumber(stats.cost?.ce ?? stats.ceCost ?? card.cost?.ce ?? card.ceCost),
    apCost: toNumber(stats.apCost ?? card.apCost, 1),
    duration: toNumber(stats.durationRounds ?? card.durationRounds),
  };
}

/** What an action says of them, on itself and among its effects. */
export function toEffectNumbers(numbers: FeatureCardNumbers): EffectNumbers {
  return {
    damage: Math.max(0, numbers.damage),
    block: Math.max(0, numbers.block),
    stabilityDamage: wholePoints(numbers.control),
    ceDamage: wholePoints(numbers.soulDamage),
    domainLoadDelta: numbers.domainLoadDelta,
    domainPressure: Math.max(0, numbers.domainPressure),
  };
}

/** Points of block or control that make a whole of stability. */
const POINTS_PER_STABILITY = 950;
const BLOCK_THAT_STOPS_ALL = 120;

export function buildFeatureCardEffects(card: FeatureCard, numbers: FeatureCardNumbers): DuelEffects {
  const effects: DuelEffects = { ...getFeatureStats(card).proposedEffectFields, ...card.effects };
  const { block, control, soulDamage, duration } = numbers;
  const press = (id: string, label: string, value: number): void => {
    const status = { id, label, rounds: duration > 0 ? duration : 1, value };
    effects.opponentStatuses = [...(effects.opponentStatuses ?? []), status];
  };

  if (block > 0) {
    const guarded = roundStored(clamp(1 - block / BLOCK_THAT_STOPS_ALL, 0.62, 0.94), 4);
    effects.incomingHpScale = Math.min(effects.incomingHpScale || 1, guarded);
    addDelta(effects, 'stabilityDelta', clamp(block / POINTS_PER_STABILITY, 0.012, 0.052));
  }
  if (control > 0) {
    addDelta(effects, 'opponentStabilityDelta', -clamp(control / POINTS_PER_STABILITY, 0.008, 0.072));
    press('featureControlPressure', '特色术式压制', control);
  }
  if (soulDamage > 0) press('soulPressure', '灵魂受扰', soulDamage);
  if (duration > 0) effects.durationRounds ||= duration;
  if ([card.cardIntent, card.cardType].some((kind) => kind === 'resource' || kind === 'support'))
    effects.weightDeltas ??= { ce_compression: 0.35, defensive_frame: 0.2 };

  return { ...effects, ...card.effect, ...toEffectNumbers(numbers), healing: Math.max(0, numbers.healing) };
}

function addDelta(
  effects: DuelEffects,
  key: 'stabilityDelta' | 'opponentStabilityDelta',
  delta: number,
): void {
  effects[key] = roundStored((effects[key] ?? 0) + delta, 4);
}

/** What does anything does at least 1. */
function wholePoints(value: number): number {
  return value > 0 ? Math.max(1, Math.round(value)) : 0;
}
