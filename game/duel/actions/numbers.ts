// A card says its numbers twice, in its `effect` and on itself. These read the one that holds and write both.
import type { DuelAction, EffectNumbers } from '../types.ts';

export type EffectNumberKey = Exclude<keyof EffectNumbers, 'shield' | 'domainLoadDelta'>;

export function getRuntimeActionNumber(action: DuelAction, key: EffectNumberKey): number {
  return action.effect?.[key] ?? action[key] ?? 0;
}

/** Changes the action, which must be the caller's own copy; the `effect` that it shared stays as it was. */
export function setRuntimeActionEffectNumber(action: DuelAction, key: EffectNumberKey, value: number): void {
  const number = Math.max(0, value);
  action.effect = { ...action.effect, [key]: number };
  action[key] = number;
}

/** To the nearest whole number, on the caller's own copy. What a card does not do, it does not do more of. */
export function scaleRuntimeActionEffectNumber(
  action: DuelAction,
  key: EffectNumberKey,
  multiplier: number,
): void {
  const current = getRuntimeActionNumber(action, key);
  if (current > 0) setRuntimeActionEffectNumber(action, key, Math.round(current * (multiplier || 1)));
}

export function getBattleRuntimeActionDamage(action: DuelAction): number {
  return getRuntimeActionNumber(action, 'damage');
}
