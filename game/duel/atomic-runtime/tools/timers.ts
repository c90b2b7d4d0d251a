// The tools that put an effect off to a later turn. A timer belongs to whoever set it, whomever it aims at.
import type { JsonRecord } from '../../../base/json.ts';
import { countParam, numberParam, textParam } from '../../atomic-effects/parameters.ts';
import { normalizeAtomicEffect } from '../../atomic-effects/protocol.ts';
import { readResourceName } from '../../atomic-effects/resource-names.ts';
import { getCustomAtomicState } from '../../field/atomic-state.ts';
import { findStatus, removeStatus } from '../../statuses.ts';
import { getDuelActionTurnNumber } from '../../turns.ts';
import type { AtomicOutcome, AtomicTimer, DuelBattle, DuelResource } from '../../types.ts';
import type { ToolUse } from '../play.ts';
import { showValue } from './statuses.ts';

/**
 * Keeps effects that wait for a later turn in the battle's list of timers, and shows each on its
 * owner as a countdown status. Scheduling wraps the payload as an effect of its own, replaces the
 * owner's timer of the same id and writes the countdown; advancing and cancelling find the timer
 * by id and owner side. This id ties a timer to its status, so all that write, recount, name or
 * remove a countdown must build it here.
 */
export const timerStatusId = (timerId: string): string => `customAtomicTimer:${timerId}`;

export function scheduleEffect(use: ToolUse): AtomicOutcome {
  const { effect, params, actor, battle } = use;
  // This is the target as the effect states it, not the fighter in ToolUse. The timer and its
  // payload both carry it on.
  const { target } = effect;
  const timerId = textParam(params.timerId, effect.id || 'custom_timer');
  const tool = textParam(params.scheduledTool, 'emit_battle_event');
  const timer: AtomicTimer = {
    id: timerId,
    ownerSide: actor.side,
    target,
    triggerRound: getDuelActionTurnNumber(battle) + countParam(params.delayRounds),
    effect: normalizeAtomicEffect({
      id: `${timerId}:payload`,
      tool,
      target,
      params: payloadOf(tool, params),
    }),
  };
  // Before the push, so that scheduling an id again moves the timer instead of doubling it. The
  // other side's timer of the same id stays.
  dropTimer(timerId, use);
  getCustomAtomicState(battle).timers.push(timer);
  showCountdown(timer, textParam(params.label, timerId), use);
  return { timerId, triggerRound: timer.triggerRound };
}

export function advanceTimer(use: ToolUse): AtomicOutcome {
  const timerId = textParam(use.params.timerId, 'custom_timer');
  for (const timer of getCustomAtomicState(use.battle).timers) {
    if (!isOwn(timer, timerId, use)) continue;
    // Brings the turn nearer: on turn 5 a timer due on 9, advanced by 2, is due on 7 and shows 2.
    // It may land in the past, where the countdown shows 0.
    timer.triggerRound -= countParam(use.params.amount);
    showCountdown(timer, timerId, use);
  }
  return { timerId };
}

export function cancelTimer(use: ToolUse): AtomicOutcome {
  const timerId = textParam(use.params.timerId, 'custom_timer');
  dropTimer(timerId, use);
  removeStatus(use.actor, timerStatusId(timerId));
  return { timerId };
}

/**
 * Must match the ending that showCountdown writes, full-width brackets included, or recounting
 * leaves the old number and nameTimer returns it with the name.
 */
const COUNTDOWN = /（\d+回合）$/;

/** Brings the status that shows a waiting timer up to this turn. */
export function recountTimer(
  { id, triggerRound }: AtomicTimer,
  owner: DuelResource,
  battle: DuelBattle,
): void {
  const status = findStatus(owner, timerStatusId(id));
  if (!status?.label) return;
  status.value = triggerRound - getDuelActionTurnNumber(battle);
  // Only the ending is exchanged, "（3回合）" for "（2回合）"; the name before it stays as it was
  // scheduled.
  status.label = status.label.replace(COUNTDOWN, `（${status.value}回合）`);
}

/** As its countdown calls it. */
export function nameTimer(timerId: string, owner: DuelResource): string {
  // A timer whose countdown is gone, or has nothing but the ending for a label, is called by its
  // id.
  return findStatus(owner, timerStatusId(timerId))?.label?.replace(COUNTDOWN, '') || timerId;
}

/** The editor has one set of fields for every timer, so `resource` also names the status. */
function payloadOf(tool: string, { resource, amount, label, timerId }: JsonRecord): JsonRecord {
  if (tool === 'adjust_resource')
    return { resource: readResourceName(textParam(resource, 'hp')), amount: numberParam(amount) };
  if (tool === 'add_status')
    return {
      statusId: textParam(resource, 'custom_status'),
      label: textParam(label, '预约状态'),
      value: numberParam(amount, 1),
      rounds: 2,
    };
  // Whatever other tool was scheduled gets only these two fields, because the editor's values have
  // no reading for it here.
  return { eventId: textParam(timerId, 'custom_event'), label: textParam(label, '预约效果发动') };
}

const isOwn = (timer: AtomicTimer, timerId: string, { actor }: ToolUse): boolean =>
  timer.id === timerId && timer.ownerSide === actor.side;

function dropTimer(timerId: string, use: ToolUse): void {
  const state = getCustomAtomicState(use.battle);
  // Puts a new list in place of the old one, so a loop over the old list is not disturbed by a
  // timer dropped meanwhile.
  state.timers = state.timers.filter((timer) => !isOwn(timer, timerId, use));
}

function showCountdown({ id, triggerRound }: AtomicTimer, name: string, { actor, battle }: ToolUse): void {
  const value = Math.max(0, triggerRound - getDuelActionTurnNumber(battle));
  showValue(
    actor,
    { id: timerStatusId(id), label: `${name}（${value}回合）`, value, category: '倒计时' },
    battle,
  );
}
