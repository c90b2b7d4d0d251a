// One picked card, and what the picks of a turn ask of each other.
import { roundStored, sum } from '../../../base/numbers.ts';
import { orderDuelPlan } from '../../actions/plan-order.ts';
import { withSameWords } from '../../actions/words.ts';
import { getDuelSelectedHandActions } from '../../field/hands.ts';
import { getActionId, getDuelActionEntry } from '../../hand-card.ts';
import { getDuelActionTurnNumber } from '../../turns.ts';
import type { DuelBattle, DuelResource, HandCard, SelectedHandEntry } from '../../types.ts';
import { getCeCost } from '../cards/offers.ts';
import { withZeroCeCostOverride } from '../cards/zero-ce.ts';
import { getDuelActionApCost } from '../state/action-points.ts';
import { aimOf } from './aim.ts';

/** A pick, or a card that stands for one: the round and online rooms bring plans of their own. */
export type PlannedCard = HandCard & Partial<Pick<SelectedHandEntry, 'selectedRound' | 'side'>>;

type PricedAction = Pick<SelectedHandEntry, 'action' | 'ceCost'>;

/** Of CE, at most, with each card that is paid. */
const LOST_BY_ROUNDING = 0.05;

/** The refusals that more than one check gives, or that the CPU knows by their words. */
export const NO_SUCH_CARD = '手札不存在';
export const MUST_DISCARD_FIRST = '手牌超过上限，请先弃牌';
export const PICKED_ALREADY = '本回合已选择';
export const TOO_MANY_PICKS = '本回合手札选择数已达上限';
export const NOT_AVAILABLE = '当前状态不可用';
export const NOT_ENOUGH_CE = '咒力不足';
export const CANNOT_ACT = '体势已归零，无法行动';

/** What the card does not say is filled in for this fighter and this turn. */
export function toSelectedHandEntry(
  card: PlannedCard,
  actor: DuelResource,
  battle: DuelBattle,
): SelectedHandEntry {
  const actionId = getActionId(card);
  const own = getDuelActionEntry(card);
  const cardInstanceId = card.cardInstanceId || own.cardInstanceId || '';
  const marks = { ...aimOf(card), ...(cardInstanceId && { cardInstanceId }) };
  const aimed = Object.keys(marks).length > 0 ? withSameWords(own, marks) : own;
  const action = withZeroCeCostOverride(aimed, actor);
  return {
    id: actionId,
    actionId,
    cardInstanceId,
    label: card.label || action.label || actionId,
    action,
    apCost: card.apCost ?? getDuelActionApCost(action),
    ceCost: card.ceCost ?? getCeCost(action, actor, battle),
    source: card.source ?? 'existing-action-pool',
    status: card.status ?? 'CANDIDATE',
    selectedRound: card.selectedRound || getDuelActionTurnNumber(battle),
    side: card.side ?? actor.side,
  };
}

/** CE is kept to one decimal after each payment, so prices that just add up may leave the last card short. */
export function canPayBesidePicks(
  card: PricedAction,
  { side, ce }: DuelResource,
  battle: DuelBattle,
): boolean {
  const cards = [...getDuelSelectedHandActions(battle, side), card];
  const spare = ce - sum(cards.map(({ ceCost }) => ceCost));
  if (spare < 0) return false;
  if (spare > cards.length * LOST_BY_ROUNDING) return true;
  let left = ce;
  for (const { ceCost } of orderDuelPlan(cards, ({ action }) => action)) {
    if (left < ceCost) return false;
    left = roundStored(left - ceCost, 1);
  }
  return true;
}

/** It must be the only one of the picks that count. */
export function isExclusiveDuelHandSelection(card: HandCard): boolean {
  const { exclusiveHandSelection, exclusiveSelection } = getDuelActionEntry(card);
  return Boolean(exclusiveHandSelection || exclusiveSelection);
}

/** Why these picks, all of which count, cannot be played together; empty when they can. */
export function findExclusiveRefusal(counted: readonly HandCard[]): string {
  const loner = counted.length > 1 ? counted.find(isExclusiveDuelHandSelection) : undefined;
  return loner ? getDuelActionEntry(loner).selectionLockReason || '该手札必须单独使用' : '';
}
