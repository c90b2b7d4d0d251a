// What the game server answers when it has chosen for the CPU. It only names cards: whether the CPU may pick them is
// decided here, by the rules that bind the player.
import { type JsonRecord, recordOf } from '../../base/json.ts';
import { toSafeText, toSafeTexts } from '../../base/text.ts';
import { LOGGED_FAILURES } from '../cpu/pick.ts';
import { getDuelSelectedHandActions } from '../field/hands.ts';
import { selectDuelHandCandidate } from '../hand/play/picking.ts';
import { resetDuelApForTurn } from '../hand/state/action-points.ts';
import { getActionId } from '../hand-card.ts';
import type { CloudPlannerLog, DuelBattle, DuelResource, HandCard } from '../types.ts';

export interface CpuPlanReply {
  /** In the order in which they are to be picked. */
  actionIds: string[];
  log: Readonly<JsonRecord>;
}

/** Throws when the body is no plan. */
export function readCpuPlanReply(body: unknown): CpuPlanReply {
  const { ok, actionIds, log, error } = recordOf(body);
  const ids = toSafeTexts(actionIds);
  if (ok !== true || ids.length === 0) throw new Error(toSafeText(error) || 'cloud-cpu-empty-plan');
  return { actionIds: ids, log: recordOf(log) };
}

/** In place of the side's picks. Throws when none of the named cards can be picked. */
export function selectRepliedCards(
  { actionIds }: CpuPlanReply,
  candidates: readonly HandCard[],
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
): Pick<CloudPlannerLog, 'selectionFailures' | 'finalSelectedCount'> {
  resetDuelApForTurn(battle, actor.side);
  const failures = actionIds.flatMap((actionId) => {
    const card = candidates.find((candidate) => getActionId(candidate) === actionId.trim());
    if (!card) return { actionId, reason: 'candidate-not-found' };
    const { selected, reason } = selectDuelHandCandidate(card, actor, opponent, battle);
    return selected ? [] : { actionId, reason };
  });
  const finalSelectedCount = getDuelSelectedHandActions(battle, actor.side).length;
  if (finalSelectedCount === 0) throw new Error('cloud-cpu-selection-empty');
  return { selectionFailures: failures.slice(0, LOGGED_FAILURES), finalSelectedCount };
}
