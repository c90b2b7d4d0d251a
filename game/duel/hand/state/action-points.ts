// Action points. They are set each turn and shown on every card, but no card is ever refused for lack of them.
import { roundTo } from '../../../base/numbers.ts';
import { getSelectionBonus } from '../../constitutions/hooks.ts';
import { getDuelResourcePair } from '../../resources/resource.ts';
import { getDuelActionTurnNumber } from '../../turns.ts';
import type { ActionPointState, DuelAction, DuelBattle, DuelSide, LegacyAp } from '../../types.ts';
import { currentHandRules, type HandRules } from './rules.ts';
import { clearDuelSelectedHandActions } from './selection.ts';

/**
 * On a refusal `ok` is false, `spent` is 0 and `current` is what the side still has.
 */
export interface ApSpending {
  ok: boolean;
  reason: string;
  current: number;
  max: number;
  /** This time, not in all. */
  spent: number;
}

/**
 * These cost 2 even when neither their risk nor their effects would say so, unless the card states
 * a cost of its own.
 */
const WEIGHTY_ACTION_IDS: ReadonlySet<string> = new Set([
  'domain_expand',
  'domain_force_sustain',
  'domain_clash',
  'request_verdict',
  'claim_jackpot',
]);

/** The stored record. The first look in a new turn starts that turn, and so clears the side's picks. */
export function getDuelApState(battle: DuelBattle, side: DuelSide, rules?: HandRules): ActionPointState {
  // A record belongs to one turn only, and its `round` tells which. `rules` matters only when a
  // new record has to be made.
  const points = battle.actionPoints[side];
  return points?.round === getDuelActionTurnNumber(battle) ? points : resetDuelApForTurn(battle, side, rules);
}

/** The same numbers for somebody who only looks: no turn is started. */
export function peekDuelApState(battle: DuelBattle, side: DuelSide): Readonly<ActionPointState> {
  // On a stale record the numbers are worked out afresh at each call and not stored, so nothing
  // may be spent from the result.
  const points = battle.actionPoints[side];
  return points?.round === getDuelActionTurnNumber(battle)
    ? points
    : pointsForTurn(battle, side, currentHandRules());
}

export function resetDuelApForTurn(
  battle: DuelBattle,
  side: DuelSide,
  rules = currentHandRules(),
): ActionPointState {
  // The old record is replaced, not updated, so a reference kept from an earlier turn no longer
  // counts.
  const points = pointsForTurn(battle, side, rules);
  battle.actionPoints[side] = points;
  clearDuelSelectedHandActions(battle, side);
  return points;
}

/**
 * The bonus lifts the ceiling along with the start: with a base of 3, a maximum of 5 and a bonus
 * of 1, the side starts at 4 of 6.
 */
export function newActionPoints({ ap }: HandRules, turn = 0, bonus = 0): ActionPointState {
  const base = ap.base + bonus;
  return { current: base, max: ap.max + bonus, base, spent: 0, round: turn, carryOver: ap.carryOver };
}

/**
 * An amount of 0 or NaN, or any below 1, costs 1. A refusal takes no points, but the look at the
 * record may already have started the turn and cleared the picks.
 */
export function spendDuelAp(battle: DuelBattle, side: DuelSide, amount = 1, rules?: HandRules): ApSpending {
  const cost = Math.max(1, amount || 1);
  const points = getDuelApState(battle, side, rules);
  const { current, max } = points;
  if (current < cost) return { ok: false, reason: '行动点不足', current, max, spent: 0 };
  // Rounding keeps fractions from drifting: 3.3 less 1.1 is stored as 2.2, not 2.1999999999999997.
  points.current = roundTo(current - cost, 3);
  points.spent = roundTo(points.spent + cost, 3);
  return { ok: true, reason: '', current: points.current, max, spent: cost };
}

/**
 * A stated cost wins and becomes a whole number of at least 1: 2.5 gives 3, and 0.4 gives 1. Zero
 * or less counts as unstated and falls through to the 2 or 1 below.
 */
export function getDuelActionApCost({ id, apCost = 0, effects, risk }: DuelAction): number {
  if (apCost > 0) return Math.max(1, Math.round(apCost));
  return WEIGHTY_ACTION_IDS.has(id) || effects?.activateDomain || risk === 'high' || risk === 'critical'
    ? 2
    : 1;
}

/**
 * `exhausted` only informs: a cost of 2 with 1 point left sets it, while `gating` stays false.
 */
export function describeApCost(cost: number, { current }: ActionPointState): LegacyAp {
  return { cost, current, gating: false, exhausted: current < cost };
}

function pointsForTurn(battle: DuelBattle, side: DuelSide, rules: HandRules): ActionPointState {
  return newActionPoints(
    rules,
    getDuelActionTurnNumber(battle),
    getSelectionBonus(getDuelResourcePair(battle, side)),
  );
}
