// The tools that count. With a namespace they count among the techniques' counters, without one in the runtime's
// own record, where a status shows the number.
import { ownEntry } from '../../../base/json.ts';
import { clamp } from '../../../base/numbers.ts';
import {
  amountParam,
  countParam,
  keyParam,
  numberParam,
  textParam,
} from '../../atomic-effects/parameters.ts';
import { adjustCounter, consumeCounter, setCounter } from '../../counters/state.ts';
import {
  type CounterAddress,
  readCounterAddress,
  syncCustomAtomicCounterModifiers,
} from '../../field/atomic-counters.ts';
import { getCustomAtomicState } from '../../field/atomic-state.ts';
import { removeStatus } from '../../statuses.ts';
import { getDuelActionTurnNumber } from '../../turns.ts';
import type { AtomicOutcome, DuelStatusEffect, LocalCounter } from '../../types.ts';
import type { ToolUse } from '../play.ts';
import { showValue } from './statuses.ts';

/**
 * Turns an effect's parameters into a changed count, or into a modifier that hangs on one. The
 * address read from the parameters decides the path: with a namespace the matching shared counter
 * function does the work, without one the count is worked out here and kept per side in the
 * battle's custom state. Both paths take their amount through the same table entry, so a kind of
 * change reads its parameter alike on either. The local path then mirrors the count in a status,
 * and a stored modifier is synced at once for the side it aims at.
 */
const CHANGES = {
  set: { shared: setCounter, read: ({ params }: ToolUse) => numberParam(params.value) },
  adjust: { shared: adjustCounter, read: ({ params }: ToolUse) => numberParam(params.amount) },
  consume: { shared: consumeCounter, read: ({ params }: ToolUse) => countParam(params.amount) },
};
type Change = keyof typeof CHANGES;

/**
 * changeLocal builds its status ids with this prefix and isCounterStatus knows them by it alone,
 * so no other status id may begin with it.
 */
const STATUS_PREFIX = 'customAtomicCounter:';

/** Its value is the count. */
export const isCounterStatus = ({ id }: DuelStatusEffect): boolean => id.startsWith(STATUS_PREFIX);

export function changeCounter(use: ToolUse, change: Change): AtomicOutcome {
  const address = readCounterAddress(use.params);
  return address.namespace ? changeShared(use, change, address) : changeLocal(use, change, address.counterId);
}

export function registerCounterModifier({ effect, params, actor, target, battle }: ToolUse): AtomicOutcome {
  const address = readCounterAddress(params);
  // The effect's own id comes first; the modifierId parameter counts only for an effect without a
  // usable one.
  const ownId = keyParam(effect.id) || keyParam(params.modifierId, 'customCounterModifier');
  // What the enemy lays on somebody must not take the place of his own, and two authors may choose one id.
  const modifierId = target === actor ? ownId : `${actor.side}:${ownId}`;
  // Stored under its id, so registering the same id again for the same side replaces the modifier
  // and does not add a second. This has to come before the sync below, which is handed only the
  // battle, the target and the counter id.
  getCustomAtomicState(battle).counterModifiers[target.side][modifierId] = {
    modifierId,
    ...address,
    label: textParam(params.label, '计数器修正'),
    hook: textParam(params.hook, 'persistent'),
    field: textParam(params.field, 'incomingHpScale'),
    offset: numberParam(params.offset),
    perCounter: numberParam(params.perCounter),
    minimum: numberParam(params.minimum),
    maximum: numberParam(params.maximum, 5),
    inactiveWhenZero: params.inactiveWhenZero !== false,
  };
  return {
    ...address,
    modifierId,
    synced: syncCustomAtomicCounterModifiers(battle, target, address.counterId),
  };
}

function changeShared(use: ToolUse, change: Change, { namespace, counterId }: CounterAddress): AtomicOutcome {
  const { effect, params, target, battle } = use;
  const { shared, read } = CHANGES[change];
  const { after, ok } = shared(battle, target.side, namespace, counterId, read(use), {
    source: effect.id || 'atomic-effect',
    activationDelayRounds: amountParam(params.activationDelayRounds),
    durationRounds: amountParam(params.durationRounds),
  });
  return { namespace, counterId, value: after, ok };
}

function changeLocal(use: ToolUse, change: Change, counterId: string): AtomicOutcome {
  const { params, target, battle } = use;
  const counters = getCustomAtomicState(battle).counters[target.side];
  // A counter that nobody has touched starts at 0 with a ceiling of 999. The entry stays in the
  // record when it falls to 0, so its label and ceiling outlast its status.
  const before = ownEntry(counters, counterId) ?? { id: counterId, label: '自定义层数', value: 0, max: 999 };
  const amount = CHANGES[change].read(use);
  // With 3 stored, "adjust" by 4 wants 7 and a ceiling of 5 makes it 5; "consume" of 5 wants -2
  // and ends at 0. Spending more than there is empties the counter and is not refused.
  const wanted = { set: amount, adjust: before.value + amount, consume: before.value - amount }[change];
  const max = countParam(params.max, before.max);
  const counter: LocalCounter = {
    ...before,
    label: textParam(params.label, before.label),
    value: clamp(wanted, 0, max),
    max,
    ...(change !== 'consume' && openWindow(use)),
  };
  counters[counterId] = counter;

  const { label, value } = counter;
  const id = `${STATUS_PREFIX}${counterId}`;
  if (value > 0) showValue(target, { id, label, value, max, category: '资源状态' }, battle);
  else removeStatus(target, id);
  return { counterId, value };
}

function openWindow({ params, battle }: ToolUse): { activationRound: number; expiresRound: number } {
  // On turn 5 with a delay of 1 and a duration of 3, the window opens on 6 and its last round is
  // 8, since the opening round counts too. Without a positive duration the last round is written
  // as 0. Setting and adjusting write the window anew, while consuming keeps the stored one.
  const activationRound = getDuelActionTurnNumber(battle) + amountParam(params.activationDelayRounds);
  const duration = numberParam(params.durationRounds);
  return { activationRound, expiresRound: duration > 0 ? activationRound + duration - 1 : 0 };
}
