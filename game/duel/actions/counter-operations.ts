// What a battle card adds to the counters of one side.
import { isRegisteredCounter } from '../counters/definitions.ts';
import { adjustCounter, type CounterChange } from '../counters/state.ts';
import type { CardCounterOperation, DuelBattle, DuelResource } from '../types.ts';

export interface CardCounterChange extends CounterChange {
  namespace: string;
  counterId: string;
}

/** Throws at the first counter that the registry refuses; those before it stay changed. */
export function applyDirectBattleCounterOperations(
  operations: readonly CardCounterOperation[] | undefined,
  battle: DuelBattle,
  target: DuelResource,
): CardCounterChange[] {
  return (operations ?? []).map(({ namespace = 'direct_card', counterId = 'value', delta = 0 }) => {
    if (!isRegisteredCounter(namespace, counterId))
      throw new Error(`直接卡牌尝试写入未登记计数器：${namespace}:${counterId}`);
    const change = adjustCounter(battle, target.side, namespace, counterId, delta, {
      source: 'direct-battle-card',
    });
    return { namespace, counterId, ...change };
  });
}
