// The effects that authors write for their cards, and what they leave on a battle. Every "round" in these records
// holds a turn, and 0 at either end of a window leaves that end open.
import type { JsonRecord } from '../../base/json.ts';
import type { AtomicTarget } from '../atomic-effects/tools.ts';
import type { DuelSide, HeldCard, PerSide, Verdict } from '../types.ts';

/** One effect that an author gave a card, in its canonical form; what it names may still be unknown. */
export interface AtomicEffect {
  schema: 'vesk.atomic-effect.v2';
  id: string;
  tool: string;
  trigger: string;
  target: AtomicTarget;
  /** All must hold; `AtomicCondition` records once the effect is valid. */
  when: unknown[];
  /** As the author wrote them: read them through `atomic-effects/parameters.ts`. */
  params: JsonRecord;
}

export interface AtomicCondition {
  /** What is compared: "self.ce", "opponent.hpRatio", "round", "counter" ... */
  source: string;
  /** ">=" when absent. */
  operator?: '>' | '>=' | '<' | '<=' | '==';
  threshold?: number;
  namespace?: string;
  counterId?: string;
}

// On a card

export interface AtomicActionFields {
  /** As authored; `getCustomAtomicEffects` reads them. */
  effectTools?: readonly unknown[];
  /** The workbench's own record of a player's card. */
  canonicalCard?: JsonRecord | null;
  atomicTargeting?: AtomicTargeting;
  /** Lower numbers are played earlier in their side's plan. */
  atomicResolvePriority?: number;
  /** "target-defense-only" leaves out every factor of the attacker. */
  atomicDamagePolicy?: string;
  /** Of a card that its holder only has through a borrowed technique. */
  temporaryTechniqueSlot?: string;
  temporaryTechniqueTag?: string;
}

export interface AtomicTargeting {
  /** "all-enemies" and "all-enemies-if-units" make an area attack; anything else hits one target. */
  scope: string;
  damageScale: number;
  sourceEffectId: string;
}

export type TransformedField =
  | 'cost'
  | 'effect'
  | 'effects'
  | 'scaling'
  | 'costCe'
  | 'ceCost'
  | 'apCost'
  | 'damage'
  | 'block'
  | 'hitRateModifier'
  | 'atomicTargeting'
  | 'type'
  | 'cardType'
  | 'accuracy'
  | 'accuracyProfile'
  | 'evasionAllowed'
  | 'atomicResolvePriority'
  | 'atomicDamagePolicy'
  | 'sixEyesRuntime';

/** What a card said before its effects first rewrote it. */
export interface AtomicTransformBase extends Pick<HeldCard, TransformedField> {}

// On a battle

export interface AtomicFields {
  customAtomicState?: CustomAtomicState;
  /** By holder and address: `left:namespace:counter`. */
  cardCounters?: Record<string, CardCounter>;
  /** Absent until a card sets a distance. */
  distanceState?: DistanceState | null;
  /** The range of `distanceState` under the two names that online rooms send. */
  engagementRange?: string;
  combatRange?: string;
}

/** What the fighters' own cards say of a counter that they name. */
export interface CardCounter {
  label: string;
  max: number;
}

export type CombatRange = 'close' | 'medium' | 'far';

export interface DistanceState {
  range: string;
  changedRound: number;
  sourceActionId: string;
  sourceSide: DuelSide;
}

/** Ids are written by players: look them up with `ownEntry`. */
export type AtomicSideMaps<Entry> = Record<DuelSide | 'neutral', Record<string, Entry>>;

export interface CustomAtomicState {
  schema: string;
  /** Of effects that name no namespace; the others count in `counterState`. */
  counters: AtomicSideMaps<LocalCounter>;
  counterModifiers: AtomicSideMaps<CounterModifierBinding>;
  timers: AtomicTimer[];
  turnEndEffects: AtomicTurnEndEntry[];
  delegations: PerSide<AtomicDelegation>;
  temporaryTechniqueTags: AtomicSideMaps<TemporaryTechniqueSlot>;
  /** Newest first, at most 40. */
  events: AtomicEvent[];
  /** By effect id. They are there to be shown; no rule reads them. */
  branches?: Record<string, AtomicBranch>;
}

export interface LocalCounter {
  id: string;
  label: string;
  value: number;
  max: number;
  activationRound?: number;
  expiresRound?: number;
}

export type CounterModifierField = 'outgoingScale' | 'incomingHpScale' | 'hitRateModifier' | 'evasionBonus';

/** Lets a counter's value act on a scale or a rate of its side, for as long as the battle lasts. */
export interface CounterModifierBinding {
  modifierId: string;
  /** Empty for a local counter. */
  namespace: string;
  counterId: string;
  label: string;
  hook: string;
  /** What is no `CounterModifierField` acts on the damage taken. */
  field: string;
  offset: number;
  perCounter: number;
  minimum: number;
  maximum: number;
  inactiveWhenZero: boolean;
}

export interface AtomicTimer {
  id: string;
  ownerSide: DuelSide;
  target: AtomicTarget;
  triggerRound: number;
  effect: AtomicEffect;
}

export interface AtomicTurnEndEntry {
  id: string;
  ownerSide: DuelSide;
  queuedRound: number;
  effect: AtomicEffect;
}

export interface AtomicDelegation {
  controllerSide: DuelSide | 'neutral';
  expiresRound: number;
  sourceEffectId: string;
}

/** A technique that a side has borrowed. */
export interface TemporaryTechniqueGrant {
  slotId: string;
  tag: string;
  activationRound: number;
  expiresRound: number;
}

export interface TemporaryTechniqueSlot extends TemporaryTechniqueGrant {
  /** "formal-random" or "opponent". */
  source: string;
  sourceSide: DuelSide;
  grantedRound: number;
  effectId: string;
}

export interface AtomicEvent {
  round: number;
  side: DuelSide;
  label: string;
  delta: JsonRecord;
}

export interface AtomicBranch {
  matched: boolean;
  round: number;
  condition: AtomicCondition;
}

// While a card is played

/** A refusal also says what was missing. */
export interface CustomAtomicAvailability extends Verdict {
  conflictGroup?: string;
  statusId?: string;
  summonId?: string;
  presence?: 'present' | 'absent';
  source?: string;
  requiredValue?: number;
  namespace?: string;
  counterId?: string;
  required?: number;
  current?: number;
}

export interface AtomicHandPolicy extends Verdict {
  visible: boolean;
  guaranteed: boolean;
  removeWhenUnavailable: boolean;
}

export type AtomicTiming = 'availability' | 'pre-damage' | 'on-hit' | 'on-miss' | 'post-damage' | 'turn-end';

/** The effects of one play, sorted by the moment at which they run. */
export interface CustomAtomicRuntime {
  effects: readonly AtomicEffect[];
  applied: { id: string; tool: string; target: AtomicTarget; timing: AtomicTiming; forcedTiming?: true }[];
  skipped: {
    id: string;
    tool: string;
    reason: 'condition-false' | 'required-target-status-missing';
    statusId?: string;
  }[];
  pre: AtomicEffectReport[];
  onHit: AtomicEffect[];
  onMiss: AtomicEffect[];
  post: AtomicEffect[];
  turnEnd: AtomicEffect[];
  blocked: boolean;
  reason: string;
  /** Of a card that was blocked for want of stacks. */
  counterId?: string;
  required?: number;
  current?: number;
}

/** Each tool tells in its own words what it did. It is kept for logs and read by no rule. */
export type AtomicOutcome = Readonly<JsonRecord>;

export interface AtomicEffectReport {
  id: string;
  tool: string;
  result: AtomicOutcome;
}

export type AtomicQueueReport = { id: string; tool: string } & (
  | { queued: true; timing: 'turn-end' }
  | { queued: false; skipped: true; reason: 'missed' }
);

export interface AtomicTimerReport {
  timerId: string;
  result: AtomicOutcome;
}

/** The `customAtomic` of an action's result. */
export interface CustomAtomicReport extends Pick<CustomAtomicRuntime, 'applied' | 'skipped' | 'pre'> {
  post: (AtomicEffectReport | AtomicQueueReport)[];
  turnEnd?: AtomicEffectReport[];
  timers?: AtomicTimerReport[];
}
