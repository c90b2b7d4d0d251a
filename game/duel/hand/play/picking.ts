// Picking a card for this turn, and putting it back. Nothing is paid before the picks are played.
import { withFields } from '../../../base/json.ts';
import { getActionId } from '../../hand-card.ts';
import type {
  ActionPointState,
  DuelAction,
  DuelBattle,
  DuelResource,
  HandCard,
  LegacyAp,
  SelectedHandEntry,
} from '../../types.ts';
import { getDuelApState } from '../state/action-points.ts';
import { ensureSelectedHandActions } from '../state/selection.ts';
import { canSelectDuelHandCandidate, type SelectionRefused } from './check.ts';
import { toSelectedHandEntry } from './picks.ts';

/**
 * A refusal passes on all that the check said. A success hands back the very entry that now stands
 * in the battle's list, not a copy, so changing it changes the pick. `ap` and `legacyAp` are one
 * and the same object.
 */
export type PickResult =
  | (SelectionRefused & { selected: false })
  | {
      selected: true;
      reason: '';
      entry: SelectedHandEntry;
      action: DuelAction;
      ap: ApNote;
      legacyAp: ApNote;
    };

export type UnpickResult =
  | { unselected: false; reason: string }
  | {
      unselected: true;
      reason: '';
      entry: SelectedHandEntry;
      ap: ActionPointState;
      legacyAp: Pick<LegacyAp, 'cost' | 'gating'>;
    };

/** Action points are only shown. */
export const AP_NOTE = {
  ok: true,
  legacy: true,
  gating: false,
  reason: 'AP 已降级为 legacy 显示，不再阻止普通手札。',
} as const;
export type ApNote = typeof AP_NOTE & { cost: number; current?: number };

export function selectDuelHandCandidate(
  cardOrId: HandCard | string,
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
): PickResult {
  const check = canSelectDuelHandCandidate(cardOrId, actor, opponent, battle);
  if (!check.ok) return { ...check, selected: false };
  const { candidate, action, apCost, ceCost } = check;
  const cardInstanceId = candidate.cardInstanceId ?? '';
  // The id and both prices come from the check, and `toSelectedHandEntry` works out a price only
  // where it is missing. What was checked is therefore what is stored, even when the price is 0.
  const entry = toSelectedHandEntry(
    { id: getActionId(candidate), action, cardInstanceId, apCost, ceCost },
    actor,
    battle,
  );
  // The pick joins the list in place, and the actor's CE and HP stay as they are.
  battle.selectedHandActions[actor.side].push(entry);
  const ap = withFields(AP_NOTE, { cost: apCost, current: check.ap.current });
  return { selected: true, reason: '', entry, action: entry.action, ap, legacyAp: ap };
}

export function unselectDuelHandCandidate(
  cardOrId: HandCard | string,
  { side }: DuelResource,
  battle: DuelBattle,
): UnpickResult {
  // This comes before the list is read, since the search below needs a list for the side.
  ensureSelectedHandActions(battle);
  const actionId = typeof cardOrId === 'string' ? cardOrId : getActionId(cardOrId);
  const picks = battle.selectedHandActions[side];
  const entry = picks.find((pick) => pick.actionId === actionId);
  if (!entry) return { unselected: false, reason: '未选择该手札' };
  // The entry is taken out by identity, so a second pick with the same action id would stay. The
  // side gets a new list, and the AP state below is read only after that, without the returned
  // card.
  battle.selectedHandActions[side] = picks.filter((pick) => pick !== entry);
  const legacyAp = { cost: entry.apCost, gating: false } as const;
  return { unselected: true, reason: '', entry, ap: getDuelApState(battle, side), legacyAp };
}
