// A turn that comes back from an online room: its cards as a plan that a hand can play, and what the defences held off.
import { isGiven, keysOf, recordFor, recordOf } from '../../base/json.ts';
import { roundStored, sum, toNumber } from '../../base/numbers.ts';
import { describePlace, orderDuelPlan } from '../actions/plan-order.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type {
  DuelAction,
  DuelBattle,
  DuelSide,
  HeldCard,
  PreventedDamage,
  SelectedHandEntry,
} from '../types.ts';
import { createDuelPassTurnAction } from './stand-by.ts';

/** A bare action, or a snapshot that holds one. Its sender may have left anything out. */
export interface ReceivedCard extends SentAction {
  action?: SentAction;
  actionSnapshot?: SentAction;
  displayName?: string;
  selectedRound?: number;
}
type SentAction = Partial<HeldCard> & { initiativeInvestment?: number };

/** All that was sent with the card stays on it. */
export type OnlinePlanEntry = SelectedHandEntry & Omit<ReceivedCard, keyof SelectedHandEntry>;

export function normalizeOnlineResolvedActions(
  received: readonly ReceivedCard[],
  side: DuelSide,
  battle: Pick<DuelBattle, 'round'>,
): OnlinePlanEntry[] {
  return received.map((entry, place) => {
    const action = entry.action ?? entry.actionSnapshot ?? entry;
    const id = entry.actionId || entry.id || action.id || `online_${side}_${place + 1}`;
    return {
      cardInstanceId: action.cardInstanceId ?? '',
      source: 'existing-action-pool',
      status: 'CANDIDATE',
      ...entry,
      id,
      actionId: id,
      label: entry.label || entry.displayName || action.label || action.name || id,
      action: {
        ...action,
        id: action.id || id,
        label: action.label || entry.displayName || entry.label || id,
      },
      apCost: entry.apCost ?? action.apCost ?? 0,
      ceCost: entry.ceCost ?? action.ceCost ?? action.costCe ?? 0,
      selectedRound: entry.selectedRound || getDuelActionTurnNumber(battle),
      initiativeInvestment: entry.initiativeInvestment ?? action.initiativeInvestment ?? 0,
      side,
    };
  });
}

/** In the order in which a hand plays its own picks. A side that has locked nothing stands by. */
export function normalizeOnlineLockedActionPlan(
  received: readonly ReceivedCard[],
  side: DuelSide,
  battle: Pick<DuelBattle, 'round'>,
): OnlinePlanEntry[] {
  const locked = normalizeOnlineResolvedActions(received, side, battle);
  const plan = locked.length > 0 ? locked : [createDuelPassTurnAction(side, battle)];
  return orderDuelPlan(plan, actionUnderAllItsNames).map((entry, place) => {
    const marks = describePlace(place, plan.length);
    return { ...entry, ...marks, action: { ...entry.action, ...marks } };
  });
}

export function normalizeObservedMitigationSummary(value?: unknown): PreventedDamage {
  const sent = recordOf(value);
  const { total, ...parts } = recordFor(keysOf(OTHER_NAMES), (field) =>
    toNumber([sent[field], sent[OTHER_NAMES[field]]].find(isGiven)),
  );
  const exact = { total: total > 0 ? total : sum(Object.values(parts)), ...parts };
  return recordFor(keysOf(exact), (field) => roundStored(exact[field], 1));
}

/** The server's own figures hold, unless the others show more. */
export function chooseObservedMitigationSummary(primary: unknown, fallback: unknown): PreventedDamage {
  const first = normalizeObservedMitigationSummary(primary);
  const second = normalizeObservedMitigationSummary(fallback);
  return first.total + 0.05 >= second.total ? first : second;
}

const OTHER_NAMES: Readonly<Record<keyof PreventedDamage, string>> = {
  total: 'totalPrevented',
  panel: 'panelDefensePrevented',
  scale: 'scalePrevented',
  inverse: 'inversePrevented',
  blocked: 'damageBlocked',
  reduced: 'reduced',
  shield: 'shieldAbsorbed',
};

/** A range adjustment is also known by its words, and a snapshot may bear those on its outside only. */
function actionUnderAllItsNames({ action, id, label }: SelectedHandEntry): DuelAction {
  return { ...action, label: [id, label, action.label].join(' ') };
}
