// The stocks that a side has built up, as far as the viewer may see them.
import { formatNumber, formatPercent } from '../../../../game/base/format.ts';
import { listCounters } from '../../../../game/duel/counters/state.ts';
import type { CounterEntry, DuelBattle, DuelSide } from '../../../../game/duel/types.ts';
import { html, type Markup } from '../../../page/markup.ts';
import { askGuests } from '../places.ts';

/**
 * One chip for each counter that passes the filter below, in the order in which listCounters gives
 * them. A side with nothing to show yields an empty array.
 */
export function renderDuelSpecialCounters(battle: DuelBattle, side: DuelSide): Markup[] {
  return getDuelSpecialCounterEntries(battle, side).map(
    (entry) =>
      html`<span class="duel-special-counter-chip">${entry.label} <b>${formatDuelSpecialCounterValue(entry)}</b></span>`,
  );
}

function formatDuelSpecialCounterValue({ format, value }: Pick<CounterEntry, 'format' | 'value'>): string {
  if (format === 'number') return formatNumber(value);
  // Only the plus is added here, the sign of a negative value being left to formatNumber: 3 gets a
  // plus in front, 0 and -3 do not.
  if (format === 'signed-number') return `${value > 0 ? '+' : ''}${formatNumber(value)}`;
  return formatPercent(value);
}

function getDuelSpecialCounterEntries(battle: DuelBattle, side: DuelSide): CounterEntry[] {
  // An entry needs a label and an amount that differs from 0 by more than 0.0001, so 0.00005 is
  // dropped and -0.5 stays. The guests come last and are asked only about entries that passed both
  // tests.
  return listCounters(battle, side, { visibleOnly: true }).filter(
    ({ label, value }) =>
      label && Math.abs(value) > 0.0001 && !askGuests((guest) => guest.hidesCounter?.(battle, side, label)),
  );
}
