// A side plays its cards, one after the other. Rules that look at the whole turn find the plan among the picks, and
// those that keep a stock back find the cards still to come among the pending ones.

import { sum } from '../../../base/numbers.ts';
import { PASS_ACTION_IDS } from '../../actions/kinds.ts';
import { describePlace } from '../../actions/plan-order.ts';
import { withSameWords } from '../../actions/words.ts';
import { invalidateDuelHandCandidateCache } from '../../field/hand-caches.ts';
import { getDuelSelectedHandActions } from '../../field/hands.ts';
import { getActionId, getDuelActionEntry } from '../../hand-card.ts';
import { isDuelResourceDefeated } from '../../resources/battlefield.ts';
import { endTurnWithoutLastCard } from '../../settlement/closing.ts';
import { applyDuelActionEffect } from '../../settlement/settle.ts';
import type {
  DuelAction,
  DuelBattle,
  DuelResource,
  DuelSide,
  HandCard,
  HandCardResult,
  HandExecutionResult,
  SelectedHandEntry,
} from '../../types.ts';
import { getAvailability } from '../cards/offers.ts';
import { getDuelActionApCost, getDuelApState } from '../state/action-points.ts';
import { removeCardsFromPersistentHand } from '../state/hand.ts';
import {
  beginDuelHandExecutionTracking,
  clearDuelSelectedHandActions,
  finishDuelHandExecutionTracking,
  updateDuelHandExecutionTracking,
} from '../state/selection.ts';
import { withDuelHandTargetPlan } from './aim.ts';
import { findCandidateById } from './holdings.ts';
import { AP_NOTE, type ApNote } from './picking.ts';
import {
  CANNOT_ACT,
  NO_SUCH_CARD,
  NOT_AVAILABLE,
  NOT_ENOUGH_CE,
  type PlannedCard,
  toSelectedHandEntry,
} from './picks.ts';
import { normalizeSelectedForExecution, validateDuelSelectedForExecution } from './plan.ts';

export interface ExecutionOptions {
  /** Played in place of the side's picks. */
  actions?: readonly PlannedCard[];
  /** False leaves the played cards in the hand, and the plan among the picks. */
  clearAfter?: boolean;
}

export interface ConsumedCards {
  consumed: true;
  actionIds: string[];
  removed: HandCard[];
  removedCount: number;
}

/** A refusal tells as much as was known by then. */
export interface SingleCardResult extends Partial<HandCardResult> {
  applied: boolean;
  reason: string;
  apCost?: number;
  ceCost?: number;
  ap?: ApNote;
}

const NOTHING_SETTLED = '没有可结算手札';

export function applyDuelSelectedHandActions(
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
  { actions: given, clearAfter = true }: ExecutionOptions = {},
): HandExecutionResult {
  const { side } = actor;
  const plan = normalizeSelectedForExecution(
    given ?? getDuelSelectedHandActions(battle, side),
    actor,
    battle,
  );
  const unplayed = { applied: false, side, actions: [], results: [] };
  if (plan.length === 0) return { ...unplayed, reason: '尚未选择手札' };
  if (isDuelResourceDefeated(actor, battle)) return { ...unplayed, reason: '体势已归零，无法继续行动' };

  // The first look at a turn's action points clears the picks, so it comes before the plan is laid down.
  const ap = getDuelApState(battle, side);
  battle.selectedHandActions[side] = [...plan];
  const check = validateDuelSelectedForExecution(plan, actor, opponent, battle);
  if (!check.ok) return check;

  const results = playPlan(plan, actor, opponent, battle, playIfAvailable);
  const actions = results.filter(({ applied }) => applied).map(({ action }) => action);
  const applied = actions.length > 0;
  if (applied && clearAfter) consumeDuelResolvedHandActions(battle, side, actions);
  return {
    applied,
    reason: applied ? '' : NOTHING_SETTLED,
    side,
    actions,
    results,
    totalApCost: sum(plan.map(({ apCost }) => apCost)),
    totalCeCost: check.totalCeCost,
    ap,
  };
}

/** Cards that have been played leave the hand, unless they are permanent, and the picks are cleared. */
export function consumeDuelResolvedHandActions(
  battle: DuelBattle,
  side: DuelSide,
  played: readonly HandCard[],
): ConsumedCards {
  const actionIds = played.map(getActionId).filter((id) => id !== '' && !PASS_ACTION_IDS.has(id));
  const removed = removeCardsFromPersistentHand(battle, side, actionIds);
  invalidateDuelHandCandidateCache(battle);
  clearDuelSelectedHandActions(battle, side, { preserveResolved: true });
  return { consumed: true, actionIds, removed, removedCount: removed.length };
}

/** One card at once. Only the gate is asked: not whether he holds it, nor what else he has picked. */
export function applyDuelHandSelection(
  cardOrId: HandCard | string,
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
): SingleCardResult {
  if (isDuelResourceDefeated(actor, battle)) return { applied: false, reason: CANNOT_ACT };
  const card = typeof cardOrId === 'string' ? findCandidateById(cardOrId, battle, actor.side) : cardOrId;
  if (!card || !getDuelActionEntry(card).id) return { applied: false, reason: NO_SUCH_CARD };

  const action = getDuelActionEntry(card);
  const { available, reason, costCe: ceCost } = getAvailability(action, actor, opponent, battle);
  const apCost = getDuelActionApCost(action);
  const unplayed = { applied: false, action, apCost, ceCost };
  if (!available) return { ...unplayed, reason: reason || '不可执行' };
  if (actor.ce < ceCost) return { ...unplayed, reason: NOT_ENOUGH_CE };

  const [played] = playPlan([toSelectedHandEntry(card, actor, battle)], actor, opponent, battle, settle);
  const paid = played?.result?.costCe ?? ceCost;
  return { ...unplayed, reason: '', ...played, ceCost: paid, ap: { ...AP_NOTE, cost: apCost } };
}

type PlayCard = (
  action: DuelAction,
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
) => HandCardResult;

/** A verdict or a lock may take picks away meanwhile. The plan is walked all the same, and the gate decides. */
function playPlan(
  plan: readonly SelectedHandEntry[],
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
  play: PlayCard,
): HandCardResult[] {
  const results: HandCardResult[] = [];
  beginDuelHandExecutionTracking(battle, actor.side, plan);
  try {
    for (const [place, { action }] of plan.entries()) {
      const aimed = withDuelHandTargetPlan(action, actor, opponent);
      const result = play(withSameWords(aimed, describePlace(place, plan.length)), actor, opponent, battle);
      results.push(result);
      updateDuelHandExecutionTracking(battle, actor.side, plan, place, result.applied);
      if (isDuelResourceDefeated(actor, battle)) break;
    }
    followRefusedLastCard(results, actor, opponent, battle);
  } finally {
    finishDuelHandExecutionTracking(battle, actor.side);
  }
  return results;
}

function followRefusedLastCard(
  results: readonly HandCardResult[],
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
): void {
  const settled = results.filter(({ applied }) => applied).at(-1)?.result;
  if (!settled || settled.blocked || results.at(-1)?.applied || isDuelResourceDefeated(actor, battle)) return;
  const summonAssist = endTurnWithoutLastCard(actor, opponent, battle);
  if (summonAssist) Object.assign(settled, { summonAssist });
}

/** The cards before it may have closed it. */
const playIfAvailable: PlayCard = (action, actor, opponent, battle) => {
  const { available, reason } = getAvailability(action, actor, opponent, battle);
  if (available) return settle(action, actor, opponent, battle);
  return { applied: false, reason: reason || NOT_AVAILABLE, action, result: null };
};

const settle: PlayCard = (action, actor, opponent, battle) => {
  const result = applyDuelActionEffect(action, actor, opponent, battle);
  return {
    applied: !result.blocked,
    reason: result.blocked ? result.reason || '动作未结算' : '',
    action,
    result,
  };
};
