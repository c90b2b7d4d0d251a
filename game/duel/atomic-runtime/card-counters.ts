// The counters that players' own cards bring into a battle, with the names and caps that their authors gave them.
import { getCustomAtomicEffects } from '../actions/atomic.ts';
import { numberParam, textParam } from '../atomic-effects/parameters.ts';
import { isCounterTool } from '../atomic-effects/protocol.ts';
import { readCounterAddress } from '../field/atomic-counters.ts';
import { type CardCounter, DUEL_SIDES, type DuelBattle } from '../types.ts';

/** For the start of a battle, and whenever a fighter is replaced. The definitions hold in this battle only. */
export function defineCardCounters(battle: DuelBattle): void {
  const cards = DUEL_SIDES.flatMap((side) => battle[side].characterCardProfile.customHandCards ?? []);
  const counters = { ...battle.cardCounters };
  for (const { tool, params } of cards.flatMap(getCustomAtomicEffects)) {
    const { namespace, counterId } = readCounterAddress(params);
    if (!namespace || !isCounterTool(tool)) continue;
    const address = `${namespace}:${counterId}`;
    // A modifier's label names the modifier.
    const label = tool === 'register_counter_modifier' ? '' : textParam(params.label);
    // What a card takes away says nothing of how much there may be.
    const cap = numberParam(params.amount) < 0 ? -1 : numberParam(params.max, -1);
    counters[address] = merged(counters[address], label, cap);
  }
  if (Object.keys(counters).length > 0) battle.cardCounters = counters;
}

/** The first name and the largest cap. */
function merged(known: CardCounter | undefined, label: string, cap: number): CardCounter {
  const max = Math.max(known?.max ?? -1, cap);
  return { label: known?.label || label, ...(max >= 0 && { max }) };
}
