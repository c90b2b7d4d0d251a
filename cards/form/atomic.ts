// Gates, counters and effects that wait, for a card's `atomic`: they give a family an idea of its own without a
// rule of its own. `tool` reaches every tool; the others are its common uses.
import {
  ATOMIC_TOOL_DEFINITIONS,
  type AtomicTarget,
  type AtomicTrigger,
} from '../../game/duel/atomic-effects/tools.ts';
import type { AtomicTiming, CounterModifierField } from '../../game/duel/types.ts';
import type { Condition, Counter, Gate, ToolParameters } from './atomic-tools.ts';

export interface ShortEffect {
  /** Without one it is named after its card and its place there. */
  id?: string;
  tool: keyof ToolParameters;
  trigger: AtomicTrigger;
  target: AtomicTarget;
  when?: Condition[];
  params: object;
}

/** Left out, an effect runs at its tool's usual moment (after the damage, for most), on the holder, always. */
interface How {
  id?: string;
  trigger?: AtomicTiming;
  target?: 'self' | 'opponent';
  when?: Condition[];
}

type Visibility = Omit<Gate, 'reason'>;

export const ON_HIT = { trigger: 'on-hit' } as const satisfies How;
export const AT_OPPONENT = { target: 'opponent' } as const satisfies How;

/** For a gate: the card stays out of the hand until it can be played. */
export const HIDDEN = {
  hideWhenUnavailable: true,
  removeWhenUnavailable: true,
} as const satisfies Visibility;
/** For the gate of a finisher: hidden, and dealt as soon as it can be played. */
export const FINISHER = { ...HIDDEN, guaranteedWhenAvailable: true } as const satisfies Visibility;

export function tool<Tool extends keyof ToolParameters>(
  name: Tool,
  params: ToolParameters[Tool],
  how: How = {},
): ShortEffect {
  return {
    tool: name,
    trigger: ATOMIC_TOOL_DEFINITIONS[name].defaultTrigger,
    target: 'self',
    ...how,
    params,
  };
}

// Counters

export function counter(counterId: string, label: string, max: number): Counter {
  return { counterId, label, max };
}

export function gain(stock: Counter, amount: number, how?: How): ShortEffect {
  return tool('adjust_counter', { ...stock, amount }, how);
}

/** It is a gate too: with less in stock the card is refused. */
export function spend(stock: Counter, amount: number, visibility?: Visibility): ShortEffect {
  return tool('consume_counter', { ...stock, amount, ...visibility });
}

export function empty(stock: Counter): ShortEffect {
  return tool('set_counter', { ...stock, value: 0 });
}

/** From now on each point of the stock adds this much to a factor or a rate. Several cards may say it: it counts once. */
export function eachPointGives(stock: Counter, field: CounterModifierField, perCounter: number): ShortEffect {
  const isFactor = field.endsWith('Scale');
  const bounds = isFactor ? { offset: 1, minimum: 0 } : { offset: 0, minimum: -1 };
  const id = `${stock.counterId}_${field}`;
  return tool('register_counter_modifier', { ...stock, field, perCounter, ...bounds }, { id });
}

/**
 * This card's printed damage grows by so much for each point of the stock beyond the first `printedFor`. The CPU reads
 * only what is printed, so a finisher prints what it does at its gate.
 */
export function damagePerPoint(
  { namespace = '', counterId }: Counter,
  points: number,
  printedFor = 0,
): ShortEffect {
  return tool('compute_action_value', {
    field: 'damage',
    mode: 'add',
    multiplier: points,
    ...(printedFor > 0 && { offset: -points * printedFor }),
    sourceA: 'counter',
    sourceANamespace: namespace,
    sourceACounterId: counterId,
  });
}

// Conditions, for `when` and `needs`

type Comparison = Required<Pick<Condition, 'source' | 'operator' | 'threshold'>>;

/** A counter here is one of the family's own. */
export function atLeast(what: Condition['source'] | Counter, threshold: number): Comparison {
  return { source: sourceOf(what), operator: '>=', threshold };
}

export function below(what: Condition['source'] | Counter, threshold: number): Comparison {
  return { source: sourceOf(what), operator: '<', threshold };
}

// Gates

export function needs(comparison: Comparison, reason: string, visibility?: Visibility): ShortEffect {
  return tool('require_value', { ...comparison, reason, ...visibility });
}

/**
 * A gate on a technique's counter, which `needs` cannot read. It is a price that is asked only while it cannot be
 * paid, so nothing is ever taken.
 */
export function needsStock(stock: Counter, amount: number, visibility?: Visibility): ShortEffect {
  const { namespace = '', counterId } = stock;
  const lacking = { source: 'counter', namespace, counterId, operator: '<', threshold: amount } as const;
  return { ...spend(stock, amount, visibility), when: [lacking] };
}

export function needsStatus(
  target: 'self' | 'opponent',
  statusId: string,
  reason: string,
  visibility?: Visibility,
): ShortEffect {
  return tool('require_status', { statusId, reason, ...visibility }, { target });
}

export function needsUnit(summonId: string, reason: string, visibility?: Visibility): ShortEffect {
  return tool('require_summon', { summonId, presence: 'present', reason, ...visibility });
}

/** Without this, or a duration, a summon can be stacked every turn. */
export function needsNoUnit(summonId: string, reason: string): ShortEffect {
  return tool('require_summon', { summonId, presence: 'absent', reason, ...HIDDEN });
}

/** `label` stays on the holder as a status once the card is used. */
export function oncePerBattle(counterId: string, label: string): ShortEffect[] {
  const used = counter(counterId, label, 1);
  return [needs(below(used, 1), '本场已经用过', HIDDEN), gain(used, 1)];
}

/** Played in turn 1, a card of `onceIn(3, …)` comes back in turn 4. Meanwhile `label` stands on the holder. */
export function onceIn(rounds: number, counterId: string, label: string): ShortEffect[] {
  const resting = counter(counterId, label, 1);
  return [
    needs(below(resting, 1), label, HIDDEN),
    tool('set_counter', { ...resting, value: 1, durationRounds: rounds }),
    // A counter's own status would outlast the counter.
    tool('remove_status', { statusId: `customAtomicCounter:${counterId}` }),
    tool('add_status', { statusId: counterId, label, rounds }),
  ];
}

/** Of the cards that name a group, one can be played in a turn. */
export function oneOf(groupId: string, reason: string): ShortEffect {
  return tool('selection_rule', { mode: 'conflict-group', groupId, reason });
}

// The blow, and later

export function strongerAgainst(statusId: string, multiplier: number): ShortEffect {
  return tool('modify_damage', { multiplier, requiredTargetStatusId: statusId }, AT_OPPONENT);
}

/** After a hit the opponent loses HP some turns later, past every defence. Playing it again restarts the wait. */
export function hurtLater(wound: { label: string; rounds: number; damage: number }): ShortEffect {
  // The log shows a timer's id, so the label is the id.
  const { label, rounds: delayRounds, damage } = wound;
  return tool(
    'schedule_effect',
    { timerId: label, label, delayRounds, scheduledTool: 'adjust_resource', resource: 'hp', amount: -damage },
    AT_OPPONENT,
  );
}

/** The holder regains HP some turns later. Playing it again restarts the wait. */
export function healLater(cure: { label: string; rounds: number; healing: number }): ShortEffect {
  const { label, rounds: delayRounds, healing: amount } = cure;
  const payload = { scheduledTool: 'adjust_resource', resource: 'hp', amount } as const;
  return tool('schedule_effect', { timerId: label, label, delayRounds, ...payload });
}

/** A status that waits, and then holds from so many turns after this one until so many. */
export function statusLater(
  status: Omit<ToolParameters['add_status'], 'rounds'>,
  { from, until = from }: { from: number; until?: number },
  how?: How,
): ShortEffect {
  const window = { rounds: until + 1, activationDelayRounds: from, expiresAfterRounds: until };
  return tool('add_status', { ...status, ...window }, how);
}

/** This card's printed damage grows by `points` for each 1 of the source; a share runs from 0 to 1. */
export function damageBy(sourceA: Condition['source'], points: number): ShortEffect {
  return tool('compute_action_value', { field: 'damage', mode: 'add', sourceA, multiplier: points });
}

/** This card's printed damage grows with the share of his HP that a side has lost, by `points` at the most. */
export function damageByWounds(side: 'self' | 'opponent', points: number): ShortEffect {
  const formula = { sourceA: `${side}.hpRatio`, offset: points, multiplier: -points } as const;
  return tool('compute_action_value', { field: 'damage', mode: 'add', ...formula });
}

/** Before the holder's other cards of the turn, which then cannot take away what this one needs. */
export function playedFirst(): ShortEffect {
  return tool('set_action_order', { priority: -1 });
}

function sourceOf(what: Condition['source'] | Counter): Condition['source'] {
  if (typeof what === 'string') return what;
  if (what.namespace) throw new Error(`a comparison cannot read the shared counter ${what.counterId}`);
  return `counter:${what.counterId}`;
}
