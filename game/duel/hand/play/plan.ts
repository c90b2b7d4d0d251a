// A side's picks as a whole, before the first of them is played: their order, and whether all can be paid.
import { orderDuelPlan } from '../../actions/plan-order.ts';
import { getDuelActionEntry } from '../../hand-card.ts';
import { isDuelResourceDefeated } from '../../resources/battlefield.ts';
import { forecastPayment } from '../../techniques/blood-conversion.ts';
import { getDuelActionTurnNumber } from '../../turns.ts';
import type { DuelBattle, DuelResource, HandExecutionResult, SelectedHandEntry } from '../../types.ts';
import { getAvailability } from '../cards/offers.ts';
import { getDuelSelectionMaxForActions, ignoresDuelHandSelectionLimit } from '../state/selection.ts';
import {
  CANNOT_ACT,
  findExclusiveRefusal,
  NO_SUCH_CARD,
  NOT_AVAILABLE,
  PICKED_ALREADY,
  type PlannedCard,
  TOO_MANY_PICKS,
  toSelectedHandEntry,
} from './picks.ts';

export type PlanCheck =
  | { ok: true; entries: readonly SelectedHandEntry[]; totalCeCost: number }
  | (HandExecutionResult & { ok: false });

/**
 * Entries are filled in first and ordered afterwards, because the order is judged by each entry's
 * action. `validateDuelSelectedForExecution` does not sort, so it must be given the plan in this
 * order for its running CE and HP to be right.
 */
export function normalizeSelectedForExecution(
  cards: readonly PlannedCard[],
  actor: DuelResource,
  battle: DuelBattle,
): SelectedHandEntry[] {
  return orderDuelPlan(
    cards.map((card) => toSelectedHandEntry(card, actor, battle)),
    getDuelActionEntry,
  );
}

/** The gate sees each card with the CE and HP that those before it leave. One refusal refuses the plan. */
export function validateDuelSelectedForExecution(
  plan: readonly SelectedHandEntry[],
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
): PlanCheck {
  let totalCeCost = 0;
  // `told` may replace any default except `ok`, which comes last. The total is read when the
  // refusal is made, so it is 0 for a flaw of the whole plan.
  const refuse = (reason: string, told: Partial<HandExecutionResult> = {}): PlanCheck => {
    const actions = plan.map(getDuelActionEntry);
    return {
      applied: false,
      reason,
      side: actor.side,
      actions,
      results: [],
      totalCeCost,
      ...told,
      ok: false,
    };
  };
  const flaw = findFlawOfPlan(plan, actor, battle);
  if (flaw) return refuse(flaw);

  let payer = actor;
  for (const [place, { id, action, ceCost, selectedRound }] of plan.entries()) {
    if (!id || !action.id) return refuse(NO_SUCH_CARD, { actions: [] });
    // The first entry with this id is found at its own place, a repeat at an earlier one: with ids
    // a, b, a the third finds place 0, which is less than 2.
    if (plan.findIndex((entry) => entry.id === id) < place) return refuse(PICKED_ALREADY);
    if (selectedRound !== getDuelActionTurnNumber(battle)) return refuse('手札回合已过期');

    // The price is added before the gate is asked, so a refusal there counts the refused card too:
    // prices 3 and 4, with the second refused, report 7.
    totalCeCost += ceCost;
    const verdict = getAvailability(action, payer, opponent, battle);
    if (!verdict.available) {
      const reason = verdict.reason || NOT_AVAILABLE;
      return refuse(reason, { results: [{ applied: false, reason, action, result: null }] });
    }
    // An effect cost of 0 falls through to the action's own field, so 0 there and 5 on the action
    // gives 5.
    const hpCost = action.effects?.selfHpCostFlat || action.selfHpCostFlat || 0;
    const { hp, ce } = forecastPayment(action, payer, { ceCost, hpCost });
    // Each step makes a new payer, so the real actor pays nothing during the check.
    payer = { ...payer, hp, ce };
  }
  return { ok: true, entries: plan, totalCeCost };
}

function findFlawOfPlan(plan: readonly SelectedHandEntry[], actor: DuelResource, battle: DuelBattle): string {
  if (isDuelResourceDefeated(actor, battle)) return CANNOT_ACT;
  const counted = plan.filter((entry) => !ignoresDuelHandSelectionLimit(entry));
  const isTooLong = counted.length > getDuelSelectionMaxForActions(actor, counted);
  // The reason of a card that must stand alone goes before the one about the count. Cards that
  // ignore the limit take part in neither.
  return findExclusiveRefusal(counted) || (isTooLong ? TOO_MANY_PICKS : '');
}
