// What cards have left behind for later turns, as a room sends it.
import { isRecord } from '../../../base/json.ts';
import {
  anything,
  dictionary,
  each,
  either,
  list,
  nullable,
  number,
  oneOf,
  optional,
  partial,
  record,
  type Shape,
  text,
  truth,
} from '../../../base/shape.ts';
import { ATOMIC_TARGETS } from '../../../duel/atomic-effects/tools.ts';
import type {
  ActionPointState,
  ArsenalDraw,
  AtomicBranch,
  AtomicCondition,
  AtomicDelegation,
  AtomicEffect,
  AtomicEvent,
  AtomicSideMaps,
  AtomicTimer,
  AtomicTurnEndEntry,
  CounterModifierBinding,
  CustomAtomicState,
  DistanceState,
  HandLockMessage,
  InventoryTool,
  InverseDamageCurveState,
  LocalCounter,
  OnceSummonRecord,
  OrbitState,
  OrbitTrack,
  SpecialRuntimeRoot,
  TemporaryTechniqueSlot,
  WeaponInventoryState,
} from '../../../duel/types.ts';
import { maybeNumber, maybeText, numbers, perSide, side } from './common.ts';

export const distance = record<DistanceState>({
  range: text,
  changedRound: number,
  sourceActionId: text,
  sourceSide: side,
});

/**
 * An unlocked card is recorded by the value true and by nothing else. A card that is still locked
 * has to be missing from the dictionary, because false is refused.
 */
export const abilityState = record<SpecialRuntimeRoot>({
  counters: perSide(dictionary(record({ value: number }))),
  unlockedCards: perSide(dictionary(oneOf(true))),
  injectedCards: perSide(list(record({ cardId: text, reason: text, abilityId: text, entry: text }))),
  weightDeltas: perSide(numbers),
});

export const constitutionMarks = partial(each(truth, 'physicalAwakeningUsed', 'morvaneAppealUsed'));

export const handLock = record<HandLockMessage>({ round: number, message: text, sourceDomainName: text });

/**
 * The two rounds that plan the draw are required, while `consumedRound` and the drawn card may be
 * missing, so a draw that has not been used yet passes.
 */
export const arsenalDraw = record<ArsenalDraw>({
  side,
  consumed: truth,
  ...each(text, 'id', 'actionId', 'label'),
  ...each(number, 'createdRound', 'triggerRound'),
  ...each(maybeNumber, 'consumedRound', 'expiresAfterRound'),
  ...each(maybeText, 'drawnCardId', 'drawnName'),
});

export const actionPoints = record<ActionPointState>({
  ...each(number, 'current', 'max', 'base', 'spent', 'round'),
  carryOver: truth,
});

// Of techniques that go on over several turns, or that a battle sees once

export const calledOnce = dictionary(
  record<OnceSummonRecord>({
    ...each(text, 'unitId', 'unitName'),
    ...each(maybeText, 'actionId', 'cardId', 'unitCardId', 'uniqueSummonKey'),
    round: maybeNumber,
    ...each(optional(oneOf(true)), 'uniqueTenShadowsSummon', 'oneShotManifestation', 'oneShotStock'),
  }),
);

/**
 * The schema name is matched exactly, version included. A curve written under another version is
 * refused, not converted.
 */
export const inverseCurve = record<InverseDamageCurveState>({
  schema: oneOf('vesk.duel.inverse-damage-curve.v1'),
  side,
  ...each(text, 'sourceCardId', 'statusId'),
  ...each(number, 'activatedRound', 'lowMax', 'mediumMax', 'lowScale', 'mediumScale', 'highScale'),
});

export const lastUse = record<{ lastUsedRound: number }>({ lastUsedRound: number });

/**
 * Shared by the orbit and each of its tracks, so every track states its own duration, start and
 * expiry beside those of the whole.
 */
const ORBIT_SPAN = each(number, 'durationRounds', 'expiresAfterRound', 'startedRound');
/**
 * `activeTrackCount` is taken as sent and is not checked against the `active` flags in `tracks`.
 * Code that changes a track has to keep the two in step.
 */
export const orbit = record<OrbitState>({
  ...ORBIT_SPAN,
  ownerSide: side,
  sourceActionId: text,
  ...each(number, 'lastRefreshedRound', 'activeTrackCount'),
  tracks: list(
    record<OrbitTrack>({
      ...ORBIT_SPAN,
      ...each(text, 'id', 'label', 'unitId', 'unitUniqueKey'),
      active: truth,
    }),
  ),
});

/**
 * `bonusKind` tells which of three figures `value` stands for, so the number cannot be read
 * without it.
 */
const inventoryTool = record<InventoryTool>({
  ...each(text, 'id', 'label'),
  bonusKind: oneOf('damageScale', 'blockIgnoreRatio', 'hitRateModifier'),
  value: number,
});
/**
 * `equipped` repeats a whole tool and does not point into `inventory`; null says that none is
 * equipped. `maxPendingUses` can only be 1, so raising that limit in the rules means changing this
 * shape as well.
 */
export const weaponInventory = record<WeaponInventoryState>({
  ownerSide: side,
  ...each(text, 'unitId', 'uniqueSummonKey'),
  inventory: list(inventoryTool),
  equipped: nullable(inventoryTool),
  ...each(number, 'equippedIndex', 'pendingUses', 'cycleCount', 'lastCycledRound'),
  maxPendingUses: oneOf(1),
  active: truth,
  lastConsumedRound: maybeNumber,
  lastConsumedBy: maybeText,
});

// Of authored effects

const target = oneOf(...ATOMIC_TARGETS);

/** Conditions and parameters are read by the tool that runs them. */
const effect = record<AtomicEffect>({
  schema: oneOf('vesk.atomic-effect.v2'),
  ...each(text, 'id', 'tool', 'trigger'),
  target,
  when: list(anything),
  params: isRecord,
});

/**
 * Both rounds may be absent, unlike those of a borrowed technique, which must state when it starts
 * and when it expires.
 */
const localCounter = record<LocalCounter>({
  ...each(text, 'id', 'label'),
  ...each(number, 'value', 'max'),
  ...each(maybeNumber, 'activationRound', 'expiresRound'),
});

/**
 * The limits and the step are plain numbers; that `minimum` lies below `maximum` is not tested
 * here.
 */
const counterModifier = record<CounterModifierBinding>({
  ...each(text, 'modifierId', 'namespace', 'counterId', 'label', 'hook', 'field'),
  ...each(number, 'offset', 'perCounter', 'minimum', 'maximum'),
  inactiveWhenZero: truth,
});

const borrowedTechnique = record<TemporaryTechniqueSlot>({
  ...each(text, 'slotId', 'tag', 'source', 'effectId'),
  ...each(number, 'activationRound', 'expiresRound', 'grantedRound'),
  sourceSide: side,
});

/**
 * Used for the condition stored with a branch. The `when` list of an effect does not go through it
 * and accepts any entries.
 */
const condition = record<AtomicCondition>({
  source: text,
  operator: optional(oneOf('>', '>=', '<', '<=', '==')),
  threshold: maybeNumber,
  ...each(maybeText, 'namespace', 'counterId'),
});

/**
 * The outer `schema` may be any text, while the effects inside timers and turn-end entries must
 * name their exact version. Timers wait for a `triggerRound`; turn-end entries only note the round
 * in which they were queued. `branches` alone may be missing, so all the other collections have to
 * be sent even when they are empty.
 */
export const atomicState = record<CustomAtomicState>({
  schema: text,
  counters: sideMaps(localCounter),
  counterModifiers: sideMaps(counterModifier),
  temporaryTechniqueTags: sideMaps(borrowedTechnique),
  timers: list(record<AtomicTimer>({ id: text, ownerSide: side, target, triggerRound: number, effect })),
  turnEndEffects: list(
    record<AtomicTurnEndEntry>({ id: text, ownerSide: side, queuedRound: number, effect }),
  ),
  delegations: perSide(
    record<AtomicDelegation>({
      controllerSide: either(side, oneOf('neutral')),
      expiresRound: number,
      sourceEffectId: text,
    }),
  ),
  events: list(record<AtomicEvent>({ round: number, side, label: text, delta: isRecord })),
  branches: optional(dictionary(record<AtomicBranch>({ matched: truth, round: number, condition }))),
});

/**
 * A function declaration on purpose of order: `atomicState` calls it above while the module loads,
 * which a `const` at this place would make throw.
 */
function sideMaps<Entry>(entry: Shape<Entry>): Shape<AtomicSideMaps<Entry>> {
  // Has a third map for 'neutral', which `perSide` does not know. All three are named, so a state
  // without neutral entries looks like { left: {…}, right: {…}, neutral: {} }.
  return record<AtomicSideMaps<Entry>>(each(dictionary(entry), 'left', 'right', 'neutral'));
}
