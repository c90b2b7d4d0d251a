// Counters as the properties of one record, for techniques that read and write several of them at a time.
import { readNumber } from '../../base/numbers.ts';
import type { CounterEntry, DuelSide } from '../types.ts';
import { type CounterBattle, type CounterOptions, currentRound, ensureCounter, setCounter } from './state.ts';

/** A counter id, or which field of which counter the property shows, and how the counter starts. */
export type CounterViewRequest =
  string | (CounterOptions & { counterId?: string; field?: keyof CounterEntry });

export type CounterView<Requests extends Record<string, CounterViewRequest>> = {
  -readonly [Name in keyof Requests]: Requests[Name] extends { field: infer Field extends keyof CounterEntry }
    ? CounterEntry[Field]
    : number;
} & { toJSON(): Record<string, unknown> };

/** These belong to the definition; writing them through a view changes nothing. */
const FIXED_FIELDS: ReadonlySet<keyof CounterEntry> = new Set(['max', 'min', 'label', 'visible']);

export function createCounterView<const Requests extends Record<string, CounterViewRequest>>(
  battle: CounterBattle,
  side: DuelSide,
  namespace: string,
  requests: Requests,
): CounterView<Requests> {
  const view = {};
  const properties = Object.entries(requests).map(([name, request]) => {
    const options = typeof request === 'string' ? { counterId: request } : request;
    const { counterId = name, field = 'value', ...start } = options;
    // All counters start from what was asked for before any of them is read.
    ensureCounter(battle, side, namespace, counterId, start);
    return { name, counterId, field };
  });

  for (const { name, counterId, field } of properties)
    Object.defineProperty(view, name, {
      enumerable: true,
      get() {
        const entry = ensureCounter(battle, side, namespace, counterId);
        return field === 'value' ? readNumber(entry.value) || 0 : entry[field];
      },
      set(value: unknown) {
        if (FIXED_FIELDS.has(field)) return;
        if (field === 'value') setCounter(battle, side, namespace, counterId, readNumber(value));
        else
          Object.assign(ensureCounter(battle, side, namespace, counterId), {
            [field]: value,
            updatedRound: currentRound(battle),
          });
      },
    });
  Object.defineProperty(view, 'toJSON', { value: () => ({ ...view }) });
  return view as CounterView<Requests>;
}
