// The order in which a side plays the cards that it picked for one turn.
import type { DuelAction, PlayedCard } from '../types.ts';
import { getCustomAtomicResolvePriority } from './atomic.ts';
import { isRangeAdjustmentCard } from './kinds.ts';

/** Lower order numbers first; equal ones stay as they were picked. */
export function orderCustomAtomicActionEntries<Entry>(
  entries: readonly Entry[],
  actionOf: (entry: Entry) => DuelAction,
): Entry[] {
  const priorityOf = (entry: Entry): number => getCustomAtomicResolvePriority(actionOf(entry));
  return [...entries].sort((one, other) => priorityOf(one) - priorityOf(other));
}

/** Range adjustments go before everything else, since they widen the attack that follows them. */
export function orderDuelPlan<Entry>(
  entries: readonly Entry[],
  actionOf: (entry: Entry) => DuelAction,
): Entry[] {
  const placeOf = (entry: Entry): number => (isRangeAdjustmentCard(actionOf(entry)) ? 0 : 1);
  return orderCustomAtomicActionEntries(entries, actionOf).sort(
    (one, other) => placeOf(one) - placeOf(other),
  );
}

/** What a card is told of its plan before it is played. */
export function describePlace(
  place: number,
  count: number,
): Required<Pick<PlayedCard, 'selectedCount' | 'selectedIndex' | 'selectedLast'>> {
  return { selectedCount: count, selectedIndex: place, selectedLast: place === count - 1 };
}
