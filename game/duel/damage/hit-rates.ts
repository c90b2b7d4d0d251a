// The chance to hit that two fighters' martial arts give, before anything else counts.
import { clamp } from '../../base/numbers.ts';
import type { BattlefieldUnit, DamageTarget, DuelResource } from '../types.ts';

/** Two equals hit each other two times in three. A lead counts by its root, so the first ranks weigh most. */
export function getDuelHitRateFromMartialDiff(diff: number): number {
  return clamp(0.66 + Math.sign(diff) * Math.sqrt(Math.abs(diff)) * 0.055, 0.42, 0.86);
}

/** Authors write 0.85 or 85. */
export function normalizeRate(value: number | undefined, fallback: number): number {
  if (value === undefined || !Number.isFinite(value)) return fallback;
  return Math.abs(value) > 1 ? value / 100 : value;
}

export function getDuelMartialScoreForEvasion({ characterCardProfile }: DuelResource): number {
  return Math.max(0, characterCardProfile.raw.martialScore);
}

export function getDuelSummonUnitMartialScore({ unitStats: { raw, axes } }: BattlefieldUnit): number {
  return Math.max(0, raw?.martialScore ?? raw?.bodyScore ?? axes?.body ?? 0);
}

export function getDuelSummonAttackDefenderMartialScore(target: DamageTarget): number {
  return target.type === 'unit'
    ? getDuelSummonUnitMartialScore(target.unit)
    : getDuelMartialScoreForEvasion(target.resource);
}
