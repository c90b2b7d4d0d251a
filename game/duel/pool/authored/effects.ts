// What a player's card may do: the runtime effects, and the operations in which a battle card says them.
import { recordFor } from '../../../base/json.ts';
import { memberOf } from '../../../base/lists.ts';
import type { BattleCardOperation, BattleCardStatus } from '../../battle-cards/types.ts';
import type { DelayedStatus, DuelEffects } from '../../types.ts';
import {
  all,
  fields,
  flag,
  list,
  number,
  numbersByName,
  type Reader,
  text,
  texts,
  whole,
} from './readers.ts';

/**
 * The inner arrays are there for grouping. `as const` keeps the names as literal types, which the
 * typed records made from them need. The same table serves the card, its `effect` and the runtime
 * effects, so a name added here is accepted in all three.
 */
export const EFFECT_NUMBERS = all(number, [
  ...['damage', 'block', 'shield', 'healing', 'ceDamage', 'stabilityDamage'],
  ...['domainPressure', 'domainLoadDelta'],
] as const);

/** These may stand on the card as well as among its effects. */
export const SHARED_RULES = {
  ...all(number, [
    'selfHpCostFlat',
    'selfHpCostRatio',
    'durationRounds',
    'hitRateModifier',
    'rctOutputHealScale',
  ]),
  ...all(number, ['lifeDrainHpRatio', 'lifeDrainHpCap', 'lifeDrainCeRestore']),
  ...all(flag, [
    'selfHpCostNonlethal',
    'blockToIncomingScale',
    'consumeOutgoingScaleOnDamage',
    'rangeAdjustment',
  ]),
  ...all(flag, ['instantKillOnHit', 'requiresCursedTool', 'rctOutputExternal', 'rctOutputInstantKillCurses']),
};

/**
 * Used both for the readers and for the nulls that fill a battle card's status, so a new name gets
 * its reader and its blank together.
 */
const STATUS_NUMBERS = [
  ...['value', 'outgoingScale', 'incomingHpScale', 'incomingCeScale', 'hitRateModifier', 'evasionBonus'],
  ...['techniqueWeightScale', 'domainLoadScale'],
] as const;

const STATUS_FIELDS = { ...all(text, ['id', 'label']), ...all(number, ['rounds', ...STATUS_NUMBERS]) };

/**
 * The delay belongs to the runtime statuses alone; a status inside an operation does not take it.
 */
const readStatusFields = fields({ ...STATUS_FIELDS, triggerDelayTurns: number });

/**
 * A status without an id answers nothing, and in a list it is then left out. Its other fields are
 * passed on as written, with no defaults.
 */
const status: Reader<DelayedStatus> = (value) => {
  const { id, ...rest } = readStatusFields(value) ?? {};
  return id ? { id, ...rest } : undefined;
};

/**
 * These are readers of the runtime effects and also the words that `flagPath` accepts, so a flag
 * added here can be set by an operation too.
 */
const EFFECT_FLAGS = ['activateDomain', 'releaseDomain', 'bypassGuard'] as const;

/**
 * Just the effects that were written come back. The plural status fields also take a single
 * status, since `list` wraps it; the singular ones do not take a list.
 */
export const effects: Reader<DuelEffects> = fields({
  ...EFFECT_NUMBERS,
  ...SHARED_RULES,
  ...all(flag, EFFECT_FLAGS),
  ...all(number, ['outgoingScale', 'damageScale', 'incomingHpScale', 'incomingCeScale', 'evasionBonus']),
  ...all(number, ['sureHitScale', 'domainPressureScale', 'manualAttackScale', 'domainLoadScale']),
  ...all(number, ['incomingHpReductionCap', 'rangeAdjustmentDamageScale', 'selfCeRestoreFlat']),
  ...all(number, ['stabilityDelta', 'opponentStabilityDelta', 'lowStabilityHpRecoil']),
  ...all(number, ['opponentDomainLoadDelta', 'opponentRegenInterference']),
  ...all(number, ['evidencePressureDelta', 'defensePressureDelta', 'jackpotGaugeDelta']),
  ...all(numbersByName, ['weightDeltas', 'opponentWeightDeltas']),
  ...all(status, ['selfStatus', 'opponentStatus']),
  ...all(list(status), ['selfStatuses', 'opponentStatuses', 'delayedSelfStatuses']),
});

const OPERATION_TEXTS = [
  ...['family', 'pool', 'resource', 'stage', 'stacking', 'statusId', 'target', 'timing', 'unlockKey'],
] as const;
const OPERATION_NUMBERS = ['delta', 'duration', 'ratio', 'value', 'rangeAdjustmentDamageScale'] as const;
const OPERATION_FLAGS = ['freeUse', 'nonlethal', 'rangeAdjustment'] as const;

/** An operation sets the effect that its path names to true, so the path must name one that is a flag. */
const flagPath: Reader<string> = (value) => {
  // Only the last part of the path counts: `effects.bypassGuard` gives `bypassGuard`.
  // `effects.damage` names a number, so it answers nothing and `sourceField` stays null.
  const name = text(value)?.split('.').at(-1);
  return memberOf(EFFECT_FLAGS, name);
};

/**
 * Every field is present in the result, null where nothing usable was written. `condition` and
 * `consume` have a blank but no reader, so they are null whatever the card says. A status that is
 * written gets an empty label and 0 rounds where those are missing, and here one without an id is
 * kept.
 */
export const operation = whole<BattleCardOperation>(
  {
    op: '',
    ...recordFor([...OPERATION_TEXTS, ...OPERATION_NUMBERS, ...OPERATION_FLAGS], () => null),
    ...recordFor(['cardIds', 'condition', 'consume', 'sourceField', 'status'] as const, () => null),
  },
  fields({
    ...all(text, ['op', ...OPERATION_TEXTS]),
    ...all(number, OPERATION_NUMBERS),
    ...all(flag, OPERATION_FLAGS),
    cardIds: texts,
    sourceField: flagPath,
    status: whole<BattleCardStatus>(
      { id: '', label: '', rounds: 0, ...recordFor(STATUS_NUMBERS, () => null) },
      fields(STATUS_FIELDS),
    ),
  }),
);
