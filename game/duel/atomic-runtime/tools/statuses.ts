// The tools that put statuses on a side, change them and take them off.

import type { JsonRecord } from '../../../base/json.ts';
import { memberOf } from '../../../base/lists.ts';
import { customAtomicActionHasTag } from '../../actions/atomic.ts';
import {
  amountParam,
  countParam,
  lifetimeOf,
  numberParam,
  textParam,
} from '../../atomic-effects/parameters.ts';
import { evaluateCustomAtomicFormula } from '../../field/atomic-conditions.ts';
import { COUNTER_MODIFIER_FIELDS } from '../../field/atomic-counters.ts';
import { findStatus, removeStatus, upsertDuelStatusEffect } from '../../statuses.ts';
import { getDuelActionTurnNumber } from '../../turns.ts';
import type { AtomicOutcome, DuelBattle, DuelResource, DuelStatusEffect } from '../../types.ts';
import { findActiveCustomAtomicStatus, selectedActionsOf, type ToolUse } from '../play.ts';

type TimedStatus = DuelStatusEffect & { value: number; rounds: number };

/** A status only has these when its author wrote them. */
const OPTIONAL_SCALES = ['incomingCeScale', 'techniqueWeightScale', 'domainLoadScale'] as const;

export function addStatus(use: ToolUse): AtomicOutcome {
  const { params } = use;
  const status: TimedStatus = {
    ...beginStatus(use, 'customAtomicStatus', '自定义状态'),
    rounds: withWait(roundsOf(use), use.params),
    outgoingScale: amountParam(params.outgoingScale, 1),
    incomingHpScale: amountParam(params.incomingHpScale, 1),
    hitRateModifier: numberParam(params.hitRateModifier),
    evasionBonus: numberParam(params.evasionBonus),
  };
  for (const scale of OPTIONAL_SCALES) if (scale in params) status[scale] = amountParam(params[scale], 1);
  // Statuses age before the cards of a turn, so only a fixed last turn gives this one all of its turns.
  if (params.durationStartsNextRound === true)
    status.expiresRound ??= getDuelActionTurnNumber(use.battle) + status.rounds;
  stack(status, use);
  return { statusId: status.id };
}

export function addComputedStatus(use: ToolUse): AtomicOutcome {
  const field = textParam(use.params.field, 'incomingHpScale');
  const value = evaluateCustomAtomicFormula(use.params, use);
  const status = beginStatus(use, 'customAtomicComputedStatus', '动态状态');
  const modifier = memberOf(COUNTER_MODIFIER_FIELDS, field);
  if (modifier) status[modifier] = value;
  if (field === 'value') status.value = Math.max(0, value);
  stack(status, use);
  return { statusId: status.id, field, value };
}

export function useRequiredStatus({ params, target, battle }: ToolUse): AtomicOutcome {
  const statusId = textParam(params.statusId);
  const status = findActiveCustomAtomicStatus(target, statusId, battle);
  const consumed = status !== undefined && params.consumeAfterUse === true;
  if (consumed) target.statusEffects = target.statusEffects.filter((other) => other !== status);
  return { statusId, found: status !== undefined, consumed };
}

export function dropStatus({ params, target }: ToolUse): AtomicOutcome {
  const statusId = textParam(params.statusId);
  removeStatus(target, statusId);
  return { statusId };
}

export function modifyStatus({ params, target }: ToolUse): AtomicOutcome {
  const statusId = textParam(params.statusId);
  const status = findStatus(target, statusId);
  if (status) {
    status.value = Math.max(0, (status.value ?? 0) + numberParam(params.amount));
    status.rounds = Math.max(status.rounds ?? 1, countParam(params.rounds));
  }
  return { statusId, found: status !== undefined };
}

/** A status that only shows a number, and stays until it is taken off. Unlike a renewed status, it may fall. */
export function showValue(
  holder: DuelResource,
  status: DuelStatusEffect & { value: number },
  battle: DuelBattle,
): void {
  upsertDuelStatusEffect(holder, { ...status, rounds: 999, displayOnly: true }, battle).value = status.value;
}

function beginStatus(use: ToolUse, id: string, label: string): TimedStatus {
  const { effect, params, actor, target, battle } = use;
  const delay = amountParam(params.activationDelayRounds);
  const lifetime = beginsBehindWait(params) ? 0 : numberParam(params.expiresAfterRounds);
  return {
    id: textParam(params.statusId, effect.id || id),
    label: textParam(params.label, label),
    value: amountParam(params.value, 1),
    rounds: withWait(countParam(params.rounds), params),
    category: target === actor ? '增益状态' : '减益状态',
    ...(delay > 0 && { triggerRound: getDuelActionTurnNumber(battle) + delay }),
    ...(lifetime > 0 && { expiresRound: getDuelActionTurnNumber(battle) + lifetime }),
  };
}

/** A status ages while it waits, and has one round at least behind its wait. */
function withWait(rounds: number, params: JsonRecord): number {
  const delay = amountParam(params.activationDelayRounds);
  return beginsBehindWait(params) ? rounds + delay : Math.max(rounds, delay + 1);
}

/** A fixed last turn would end it before the event that closes its last round. */
function beginsBehindWait(params: JsonRecord): boolean {
  const isWaiting = amountParam(params.activationDelayRounds) > 0;
  return isWaiting && numberParam(params.expiresAfterRounds) === lifetimeOf(params);
}

function roundsOf({ params, target, battle, missed }: ToolUse): number {
  const rounds = countParam(params.rounds);
  if (missed && params.applyOnMiss === true) return countParam(params.roundsOnMiss, rounds);
  const tag = textParam(params.opponentSelectedTag);
  const isAnswered = selectedActionsOf(battle, target.side).some((card) =>
    customAtomicActionHasTag(card, tag),
  );
  return isAnswered ? countParam(params.roundsOnOpponentSelected, rounds) : rounds;
}

/** "refresh" starts the status anew, "add" sums the values, and any other word keeps the greater. */
function stack(status: TimedStatus, { params, target, battle }: ToolUse): void {
  const stacking = textParam(params.stacking, 'refresh');
  const stored = upsertDuelStatusEffect(target, status, battle, { addValue: stacking === 'add' });
  if (stacking === 'refresh') Object.assign(stored, status);
}
