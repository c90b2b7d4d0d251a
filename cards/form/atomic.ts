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

/** This card's printed damage grows by so much for each point of the stock. */
export function damagePerPoint({ namespace = '', counterId }: Counter, points: number): ShortEffect {
  return tool('compute_action_value', {
    field: 'damage',
    mode: 'add',
    multiplier: points,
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

function sourceOf(what: Condition['source'] | Counter): Condition['source'] {
  if (typeof what === 'string') return what;
  if (what.namespace) throw new Error(`a comparison cannot read the shared counter ${what.counterId}`);
  return `counter:${what.counterId}`;
}
