// Reading the counters of authored effects, and what they do to their side's scales and rates.

import type { JsonRecord } from '../../base/json.ts';
import { ownEntry } from '../../base/json.ts';
import { memberOf } from '../../base/lists.ts';
import { clamp } from '../../base/numbers.ts';
import { keyParam, withinReason } from '../atomic-effects/parameters.ts';
import { readCounter } from '../counters/state.ts';
import type {
  CounterModifierBinding,
  CounterModifierField,
  DuelBattle,
  DuelResource,
  DuelSide,
} from '../types.ts';
import { findCustomAtomicState, isWindowOpen } from './atomic-state.ts';

/** Without a namespace the counter is a local one, which only authored effects know. */
export interface CounterAddress {
  namespace: string;
  counterId: string;
}

/**
 * A modifier at rest carries neither field nor value, so readers must ask for "field" before they
 * use it.
 */
export type EvaluatedCounterModifier = CounterAddress & { modifierId: string; value: number } & (
    | { inactive: true }
    | { field: CounterModifierField; modifierValue: number }
  );

export const COUNTER_MODIFIER_FIELDS: readonly CounterModifierField[] = [
  'outgoingScale',
  'incomingHpScale',
  'hitRateModifier',
  'evasionBonus',
];

/** The counter that one of the counter tools names. */
export function readCounterAddress(params: JsonRecord): CounterAddress {
  return { namespace: keyParam(params.namespace), counterId: keyParam(params.counterId, 'custom_counter') };
}

/** 0 outside the counter's window. */
export function readAtomicCounterValue(
  battle: DuelBattle,
  side: DuelSide,
  { namespace, counterId }: CounterAddress,
): number {
  // A counter with a namespace is read elsewhere, and no window is checked for it here.
  if (namespace) return readCounter(battle, side, namespace, counterId);
  const state = findCustomAtomicState(battle);
  const counter = state && ownEntry(state.counters[side], counterId);
  // A closed window hides the value without deleting it. With activationRound 3 and expiresRound 5
  // the counter reads 0 on turns 2 and 6; an expiresRound of 0 never closes it.
  return counter && isWindowOpen(counter, battle) ? counter.value : 0;
}

/** The product of a side's modifiers for a scale, their sum for a rate. */
export function getCustomAtomicCounterModifierValue(
  battle: DuelBattle,
  target: Pick<DuelResource, 'side'>,
  field: CounterModifierField,
): number {
  const isScale = field === 'outgoingScale' || field === 'incomingHpScale';
  // The start is what changes nothing: 1 for a product, 0 for a sum. A side without modifiers gets
  // it back as it is.
  let total = isScale ? 1 : 0;
  if (!battle.customAtomicState) return total;
  for (const modifier of syncCustomAtomicCounterModifiers(battle, target)) {
    if (!('field' in modifier) || modifier.field !== field) continue;
    const { modifierValue } = modifier;
    // A negative scale counts as 0, so that two of them cannot multiply into a positive one.
    // Scales of 1.2 and 1.5 give 1.8, while rates of 0.1 and -0.05 give 0.05.
    total = isScale ? withinReason(total * Math.max(0, modifierValue)) : total + modifierValue;
  }
  return total;
}

export function syncCustomAtomicCounterModifiers(
  battle: DuelBattle,
  { side }: Pick<DuelResource, 'side'>,
  counterId?: string,
): EvaluatedCounterModifier[] {
  // Every call evaluates the bindings against the counters as they stand now, and stores nothing.
  // The filter compares the counterId alone, so counters of that name in different namespaces all
  // come back.
  return Object.values(findCustomAtomicState(battle)?.counterModifiers[side] ?? {})
    .filter((binding) => !counterId || binding.counterId === counterId)
    .map((binding) => evaluateModifier(binding, readAtomicCounterValue(battle, side, binding)));
}

function evaluateModifier(binding: CounterModifierBinding, value: number): EvaluatedCounterModifier {
  const { modifierId, namespace, counterId, offset, perCounter, minimum, maximum } = binding;
  const reading = { modifierId, namespace, counterId, value };
  // At rest even the offset is dropped. Without inactiveWhenZero a counter at 0 still yields its
  // offset, held between the bounds.
  if (value <= 0 && binding.inactiveWhenZero) return { ...reading, inactive: true };
  // Offset 1 and perCounter 0.1 at a value of 3 give 1.3, or 1.25 if that is the maximum. An
  // unknown field is taken as incomingHpScale.
  return {
    ...reading,
    field: memberOf(COUNTER_MODIFIER_FIELDS, binding.field) ?? 'incomingHpScale',
    modifierValue: clamp(offset + perCounter * value, minimum, maximum),
  };
}
