// The tools that move a resource or the distance, and the two that only leave a note.
import { distinct, memberOf } from '../../../base/lists.ts';
import { clamp, roundStored } from '../../../base/numbers.ts';
import { keyParam, numberParam, textParam, textsParam } from '../../atomic-effects/parameters.ts';
import { passesCustomAtomicCondition, readThreshold } from '../../field/atomic-conditions.ts';
import { getCustomAtomicState } from '../../field/atomic-state.ts';
import { getExplicitDuelDistanceRange } from '../../field/distance.ts';
import { clampDuelResource } from '../../resources/resource.ts';
import { removeStatus } from '../../statuses.ts';
import { getDuelActionTurnNumber } from '../../turns.ts';
import type { AtomicOutcome, CombatRange } from '../../types.ts';
import { recordCustomAtomicEvent, type ToolUse } from '../play.ts';

/**
 * The amount is signed, and a ratio counts only for hp and ce with basis current or max. With
 * amount 5, ratio 0.1, basis max and maxHp 200, hp changes by 5 + 20 = 25. With basis flat the
 * ratio is reported but not used.
 */
export function adjustResource({ params, target }: ToolUse): AtomicOutcome {
  const resource = textParam(params.resource);
  const basis = textParam(params.basis, 'flat');
  const ratio = numberParam(params.ratio);
  let amount = numberParam(params.amount);
  if (resource === 'hp' || resource === 'ce') {
    // The share is taken from the value before this change, so it has to be worked out before the
    // addition below.
    if (basis === 'current') amount += target[resource] * ratio;
    if (basis === 'max') amount += (resource === 'hp' ? target.maxHp : target.maxCe) * ratio;
    target[resource] += amount;
  } else if (resource === 'stability') target.stability = clamp(target.stability + amount, 0, 1);
  else if (resource === 'domainLoad') target.domain.load = Math.max(0, target.domain.load + amount);
  // The reported amount is what was asked for, not what remained after limits: stability 0.9 with
  // amount 0.3 ends at 1, yet 0.3 is returned. An unknown resource name adds nothing but still
  // passes through here.
  clampDuelResource(target);
  return { resource, amount: roundStored(amount, 3), basis, ratio };
}

const RANGES: readonly CombatRange[] = ['close', 'medium', 'far'];

/**
 * Any range that is not one of the three words, after trimming and lowering the case, becomes
 * medium. The statuses to clear are taken from the effect's target, while the move is credited to
 * the actor's side.
 */
export function setCombatRange({ effect, params, actor, target, battle, action }: ToolUse): AtomicOutcome {
  const written = textParam(params.range).trim().toLowerCase();
  const range = memberOf(RANGES, written) ?? 'medium';
  // Must be read before distanceState is replaced below, or the report would give the new range as
  // the old one.
  const fromRange = getExplicitDuelDistanceRange(battle) || battle.distanceState?.range || 'unknown';
  const unwanted = textsParam(params.clearStatusIds);
  // The ids are gathered before anything is removed, so the loop does not walk a list that is
  // being changed. Only ids the target holds are reported, each once, even if several statuses
  // share one.
  const clearedStatusIds = distinct(
    target.statusEffects.map(({ id }) => id).filter((id) => unwanted.includes(id)),
  );
  for (const id of clearedStatusIds) removeStatus(target, id);
  battle.distanceState = {
    range,
    changedRound: getDuelActionTurnNumber(battle),
    sourceActionId: action?.id || action?.actionId || effect.id,
    sourceSide: actor.side,
  };
  // The range is kept in three places on the battle, and they have to be written together to
  // agree.
  battle.engagementRange = range;
  battle.combatRange = range;
  return { fromRange, toRange: range, clearedStatusIds };
}

/**
 * The condition comes from the tool's own params, not from the effect's when list, which was
 * tested earlier. A false result is therefore still recorded and returned, not skipped.
 */
export function branchOnValue(use: ToolUse): AtomicOutcome {
  const condition = readThreshold(use.params);
  const matched = passesCustomAtomicCondition(condition, use);
  const state = getCustomAtomicState(use.battle);
  state.branches ??= {};
  // Keyed by the effect's id, so running the same effect again replaces its earlier record.
  state.branches[keyParam(use.effect.id, 'custom_branch')] = {
    matched,
    round: getDuelActionTurnNumber(use.battle),
    condition,
  };
  return { matched, condition };
}

/**
 * The event is logged for the side of the effect's target, which need not be the side that played
 * the card. The id falls back to that of the effect, then to a fixed word.
 */
export function emitBattleEvent({ effect, params, target, battle }: ToolUse): AtomicOutcome {
  const eventId = textParam(params.eventId, effect.id || 'custom_event');
  return {
    event: recordCustomAtomicEvent(battle, target.side, textParam(params.label, '特殊效果发动'), { eventId }),
  };
}
