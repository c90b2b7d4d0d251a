// The atomic tools that a shipped card may use, each with the parameters that the duel reads of it.
import type { AtomicCondition, CombatRange, CounterModifierField } from '../../game/duel/types.ts';

export interface ToolParameters {
  require_value: Gate & Required<Pick<Condition, 'source' | 'operator' | 'threshold'>>;
  require_status: Gate & { statusId: string; consumeAfterUse?: boolean };
  /** `summonId` is the unit's `id`. */
  require_summon: Gate & { summonId: string; owner?: 'self' | 'opponent'; presence?: 'present' | 'absent' };
  selection_rule: {
    mode: 'solo' | 'conflict-group' | 'permit-conflict-group';
    groupId?: string;
    reason: string;
  };

  set_counter: Counter & CounterWindow & { value: number };
  adjust_counter: Counter & CounterWindow & { amount: number };
  consume_counter: Counter & Omit<Gate, 'reason'> & { amount: number };
  register_counter_modifier: Omit<Counter, 'max'> & {
    field: CounterModifierField;
    offset: number;
    perCounter: number;
    minimum?: number;
    maximum?: number;
  };

  /** `requiredTargetStatusId` is looked for on the effect's target. */
  modify_damage: {
    multiplier?: number;
    flat?: number;
    penetrationRatio?: number;
    penetrationAdd?: number;
    requiredTargetStatusId?: string;
  };
  compute_action_value: Formula & {
    field: 'damage' | 'block' | 'costCe' | 'evasionBonus' | 'hitRateModifier' | 'incomingHpScale';
    mode: 'set' | 'add' | 'multiply' | 'min' | 'max';
    /** The holder's ranks leave the number as it is. */
    finalFormula?: boolean;
  };
  set_targeting: { scope: 'all-enemies' | 'all-enemies-if-units'; damageScale?: number };
  /** Lower numbers are played earlier in the turn; other cards have 0. */
  set_action_order: { priority: number };
  set_damage_policy: { policy: 'target-defense-only' };
  pay_hp_cost: { amount?: number; ratio?: number; nonlethal?: boolean };

  adjust_resource: Lands & { resource: Resource; amount?: number; basis?: 'current' | 'max'; ratio?: number };
  add_status: StatusTerms &
    Partial<Record<CounterModifierField | 'incomingCeScale', number>> & { durationStartsNextRound?: boolean };
  add_computed_status: StatusTerms & Formula & { field: CounterModifierField | 'value' };
  modify_status: Lands & { statusId: string; amount?: number; rounds?: number };
  remove_status: Lands & { statusId: string };

  /** A second timer of the same id replaces the first. For `add_status`, `resource` is the status's id. */
  schedule_effect: Lands & { timerId: string; label: string; delayRounds: number; amount: number } & (
      | { scheduledTool: 'adjust_resource'; resource: Resource }
      | { scheduledTool: 'add_status'; resource: string }
    );
  advance_timer: { timerId: string; amount: number };
  cancel_timer: { timerId: string };

  grant_card: { cardId: string };
  remove_card: Lands & { cardId: string };
  transform_card: { cardId: string; replacementCardId: string };
  grant_temporary_technique_tag: {
    source: 'opponent' | 'formal-random';
    poolPolicy: 'formal-technique-v1';
    slotId: string;
    durationRounds: number;
    durationStartsNextRound?: boolean;
    emptySourceReason?: string;
  };

  update_summon: { summonId: string; hpDelta?: number; attackDelta?: number; defenseDelta?: number };
  recall_summon: { summonId: string };
  destroy_summon: { summonId: string };
  set_combat_range: { range: CombatRange; clearStatusIds?: string[] };
  /** A line in the resource log, and nothing else. */
  emit_battle_event: { label: string };
}

/** Without a namespace it is the family's own, and shows as a status while it is above 0. */
export interface Counter {
  namespace?: string;
  counterId: string;
  label: string;
  max?: number;
}

/** Counters are read on the holder's side only. */
export interface Condition extends AtomicCondition {
  source: Source;
}

export interface Gate {
  /** What the player reads on the refused card. */
  reason: string;
  hideWhenUnavailable?: boolean;
  guaranteedWhenAvailable?: boolean;
  removeWhenUnavailable?: boolean;
}

type Source =
  | 'round'
  | 'selection.count'
  | 'self.ce'
  | `${'self' | 'opponent'}.${'hpRatio' | 'ceRatio'}`
  | `self.${'cursedEnergy' | 'control' | 'efficiency' | 'martial'}Score`
  | 'counter'
  | `counter:${string}`;

type Resource = 'hp' | 'ce' | 'stability' | 'domainLoad';

/** offset + multiplier × A × B, held between `minimum` (0) and `maximum`. */
interface Formula {
  offset?: number;
  multiplier?: number;
  sourceA?: Source;
  sourceANamespace?: string;
  sourceACounterId?: string;
  sourceAExponent?: number;
  sourceB?: Source;
  minimum?: number;
  maximum?: number;
}

interface Lands {
  /** What aims at the opponent is otherwise lost with a miss. */
  applyOnMiss?: boolean;
}

interface StatusTerms extends Lands {
  statusId: string;
  label: string;
  rounds: number;
  value?: number;
  activationDelayRounds?: number;
  expiresAfterRounds?: number;
  stacking?: 'refresh' | 'add' | 'max';
}

interface CounterWindow extends Lands {
  activationDelayRounds?: number;
  durationRounds?: number;
}
