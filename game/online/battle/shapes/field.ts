// What stands on the field, as a room sends it: the two fighters, their units, and the logs of what they did.
import { isRecord } from '../../../base/json.ts';
import {
  each,
  either,
  list,
  number,
  oneOf,
  optional,
  partial,
  record,
  type Shape,
  text,
  truth,
} from '../../../base/shape.ts';
import { CONSTITUTION_IDS } from '../../../character/constitutions.ts';
import { BATTLE_PANEL_STAT_KEYS } from '../../../duel/battle-cards/ranks.ts';
import type {
  BattlefieldUnit,
  BlimmerathProxyState,
  DuelCharacterProfile,
  DuelDomainGauge,
  DuelRandomLogEntry,
  DuelResource,
  DuelResourceLogEntry,
  DuelRoundLogEntry,
  DuelRoundMemo,
  DuelStatusEffect,
  InitiativeState,
  PowerChange,
  PreventedDamage,
  RoundDeed,
  SummonLogEntry,
  UnitStats,
} from '../../../duel/types.ts';
import { KARVELT_SLOTS } from '../../../gauntlet/challenge.ts';
import { maybeNumber, maybeText, maybeTruth, numbers, side, texts } from './common.ts';

/** Who the fighter is, every page knows by itself. */
type SentResource = Omit<DuelResource, 'characterCardProfile'>;

/**
 * Only `id` is required, so { id: 'x' } is already a valid effect. A field that is present must
 * still have its type, and `karveltCounterDefenseWindow` is either true or absent. A new effect
 * field needs an entry here if its type is to be checked.
 */
const statusEffect = record<DuelStatusEffect>({
  id: text,
  ...each(maybeText, 'label', 'category', 'source', 'actionId', 'sourceDomainName', 'sourceActionId'),
  ...each(maybeNumber, 'value', 'rounds', 'appliedTurn', 'triggerRound', 'expiresRound', 'expiresAfterRound'),
  ...each(maybeNumber, 'outgoingScale', 'incomingHpScale', 'incomingCeScale', 'domainLoadScale'),
  ...each(maybeNumber, 'techniqueWeightScale', 'evasionBonus', 'hitRateModifier', 'regenScaleBonus'),
  ...each(maybeNumber, 'stacks', 'max', 'remainingReduction', 'blockIgnoreRatio'),
  ...each(maybeNumber, 'frameGainPerDamage', 'maxFrameGain', 'gainedFrame', 'reflectTrueDamageRatio'),
  ...each(maybeTruth, 'displayOnly', 'miracleFollowupWindow', 'mythicalBeastAmberAoeFullDodge', 'duelShield'),
  ...each(maybeTruth, 'permanentForActivity', 'temporaryForEncounter', 'unconscious'),
  rankDeltas: optional(numbers),
  responseTier: maybeText,
  pressureScalePenalty: maybeNumber,
  statusType: optional(oneOf('abnormal')),
  karveltCounterDefenseWindow: optional(oneOf(true)),
  sourceSide: optional(side),
});

/**
 * `statusEffects` is a nested list, so one malformed effect refuses the whole fighter; the sparing
 * of good entries done by `entries` reaches only the list it is given. The current values are not
 * compared with their maximums. The constitutions are matched against the values of
 * `CONSTITUTION_IDS`, not its keys.
 */
export const resource = record<SentResource>({
  side,
  id: maybeText,
  ...each(text, 'profileId', 'name'),
  ...each(texts, 'specialHandTags', '特殊手札', 'explicitSpecialHandTags'),
  ...each(number, 'hp', 'maxHp', 'ce', 'maxCe', 'ceRegen', 'regenRatio', 'stability'),
  ...each(truth, 'isZeroCe', 'hasCe'),
  ...each(maybeNumber, 'temporaryHpOverCap', 'temporaryCeOverCap'),
  domain: record<DuelDomainGauge>({
    active: truth,
    ...each(number, 'load', 'threshold', 'meltdownRisk', 'turnsActive'),
    ...each(maybeText, 'name', 'label'),
  }),
  statusEffects: list(statusEffect),
  specialConstitutions: optional(list(oneOf(...Object.values(CONSTITUTION_IDS)))),
});

/**
 * Bare fields, because the two users differ in strictness: a fighter's changed profile needs all
 * six scores, while a unit's stats may give some of them.
 */
const RAW_SCORES = each(
  number,
  'cursedEnergyScore',
  'controlScore',
  'efficiencyScore',
  'bodyScore',
  'martialScore',
  'talentScore',
);

/** All of a fighter's profile that a card can change during a battle. */
export const PROFILE_CHANGES = {
  raw: record<DuelCharacterProfile['raw']>(RAW_SCORES),
  domainProfile: text,
  ...each(texts, 'traits', 'advancedTechniques', 'specialHandTags', 'explicitSpecialHandTags'),
  ...each(truth, 'hasInnateTechnique', 'hasDomainAccess'),
  techniqueFamilies: texts,
};

// Units

const control = oneOf('player_controlled', 'neutral_uncontrolled', 'neutral_berserk');
/**
 * Used both on the unit itself and inside its `unitStats`, so a change here affects both places.
 */
const guardRules = partial({
  ...each(truth, 'protectOwner', 'interceptsOpponentAttacks', 'neverCountsAsGuard'),
  priority: number,
});
/**
 * Repeats `neverCountsAsGuard` and `interceptsOpponentAttacks` from the guard rules, but the rank
 * is called `guardPriority` here and `priority` there. The two sets are checked apart and may
 * disagree.
 */
const targetingRules = partial({
  ...each(
    truth,
    'neverCountsAsGuard',
    'interceptsOpponentAttacks',
    'allowUnitInterception',
    'ignoreEnemyUnits',
  ),
  ...each(text, 'explicitTargetId', 'selectionMode', 'summonUnitTargetMode'),
  guardPriority: number,
});

/**
 * A unit may state any subset of these, down to an empty object. Mind the types inside: `axes` and
 * `raw` hold numbers, but `baseStats` holds texts under the panel's stat keys, so a number there
 * refuses the unit.
 */
const unitStats: Shape<UnitStats> = partial({
  ...each(number, 'maxHp', 'currentHp', 'damage', 'maintenanceCeCost', 'guardPriority', 'block'),
  ...each(number, 'damageReductionRatio', 'fixedEvasionRate', 'evasionRate', 'actionsPerRound'),
  ...each(number, 'blockIgnoreRatio', 'blimmerathTurnEndHpRegen', 'calvenneYsmeerDamageScale'),
  ...each(number, 'calvenneYsmeerCeRegenMultiplier', 'calvenneYsmeerHpRegenMaxRatio'),
  ...each(number, 'cePoolDamageScale', 'cePoolMaxMultiplier', 'martialDamageScale', 'martialMaxMultiplier'),
  ...each(text, 'damageType', 'placement', 'summonLane', 'zoneLabel', 'uniqueSummonKey', 'fixedEvasionLabel'),
  ...each(text, 'unitKind', 'battlefieldObjectType', 'accuracyProfile', 'customAtomicSummonId'),
  ...each(truth, 'evasionAllowed', 'deterministicHit', 'dravmireHandSword'),
  raw: partial(RAW_SCORES),
  axes: partial(each(number, 'vesk', 'body', 'insight', 'build')),
  baseStats: partial(each(text, ...BATTLE_PANEL_STAT_KEYS)),
  tags: texts,
  control,
  guardRules,
  targetingRules,
  attackProfile: partial({
    ...each(text, 'accuracyProfile', 'attackType'),
    ...each(number, 'hitRateModifier', 'damageScale', 'blockIgnoreRatio', 'curseDamageMultiplier'),
    deterministicHit: truth,
  }),
});

/**
 * The three sides differ in what they allow. `ownerSide` must be left or right, `side` may also be
 * neutral, and `controllerSide` may be blank besides. A unit with side 'neutral' and ownerSide
 * 'left' therefore passes, and still tells whose it was. `hp`, `maxHp` and `damage` are required
 * here even when `unitStats` has figures of the same kind. The reasons for dismissal and removal
 * are closed lists that must grow with the rules.
 */
export const unit = record<BattlefieldUnit>({
  ...each(text, 'id', 'cardId', 'actionId', 'name', 'label', 'placement', 'damageType', 'spawnedBy'),
  ...each(number, 'hp', 'maxHp', 'damage', 'maintenanceCeCost'),
  ...each(number, 'spawnedRound', 'durationRounds', 'expiresAfterRound'),
  ...each(maybeText, 'summonLane', 'zoneLabel', 'uniqueSummonKey', 'consumedByActionId'),
  ...each(maybeTruth, 'defeated', 'maximumPomberlyConsumed', 'starRagePelldryx'),
  ...each(maybeNumber, 'lastMaintenanceRound', 'expiredRound', 'dismissedRound', 'recalledRound'),
  ...each(maybeNumber, 'consumedRound', 'blimmerathLastRegenRound', 'dravmireSuppressedRound'),
  ...each(maybeNumber, 'starRageMassAttackBuffRound', 'starRageMassAttackBuffScale'),
  side: either(side, oneOf('neutral')),
  ownerSide: side,
  controllerSide: either(side, oneOf('neutral', '')),
  active: truth,
  tags: texts,
  control,
  unitStats,
  targetingRules,
  guardRules,
  dismissedReason: optional(oneOf('maintenance-ce-shortage', 'maintenance-virtual-mass-shortage')),
  removedReason: optional(oneOf('custom-atomic-destroy', 'custom-atomic-recall')),
});

/**
 * `startedRound` is always needed and `endedRound` may be missing. `attackMemory` is a dictionary
 * of numbers under free keys, and a locked action, if there is one, must come with its round, id
 * and label.
 */
export const proxy = record<BlimmerathProxyState>({
  active: truth,
  side,
  ...each(text, 'unitId', 'ritualActionId'),
  startedRound: number,
  endedRound: maybeNumber,
  attackMemory: numbers,
  lastLockedAction: optional(record({ round: number, actionId: text, label: text })),
});

// Logs

export const resourceLogEntry = record<DuelResourceLogEntry>({
  round: number,
  side: either(side, oneOf(...KARVELT_SLOTS, 'neutral', '')),
  ...each(text, 'title', 'detail', 'type', 'category', 'categoryLabel', 'battleId', 'seed'),
  delta: isRecord,
});

/**
 * Every field may be missing, but one that is present must have the right type: an entry without
 * `unitId` passes, and one whose `unitId` is a number does not.
 */
const summonedWhom = partial({
  ...each(text, 'reason', 'actionId', 'cardId', 'unitCardId', 'unitId', 'unitName', 'uniqueSummonKey'),
  round: number,
  actorSide: side,
});

/** The rules ask this log only who summoned whom. The rest of an entry is carried along unread. */
export const summonLogEntry = (value: unknown): value is SummonLogEntry => summonedWhom(value);

export const roundLogEntry = record<DuelRoundLogEntry>({ round: number, title: text, detail: text });

/**
 * The round may be missing, but a draw always needs its label and its value.
 */
export const draw = record<DuelRandomLogEntry>({ round: maybeNumber, label: text, value: number });

/**
 * Investments and tie scores are stored under left and right, while the cost and damage scales
 * belong to first and second. `firstSide` has to be read before a scale can be given to a fighter.
 */
export const initiative = record<InitiativeState>({
  ...each(side, 'firstSide', 'secondSide'),
  ...each(number, 'round', 'leftInvestment', 'rightInvestment', 'leftTieScore', 'rightTieScore'),
  ...each(number, 'firstCeCostScale', 'secondIncomingDamageScale'),
  reason: text,
});

/**
 * All eight figures are required, so a turn in which nothing was prevented has to send zeros.
 */
const prevented = record<PreventedDamage>(
  each(number, 'total', 'panel', 'scale', 'inverse', 'blocked', 'reduced', 'shield'),
);

const deed = record<RoundDeed>({ label: text, outcome: text, lost: number, own: number, at: number });
/**
 * Plain numbers with no range, so losses can be sent as negative values.
 */
const powerChange = record<PowerChange>(each(number, 'hp', 'ce', 'ceRegained'));

/**
 * The two sides lie flat under left and right prefixes, not in a `perSide` pair, so a new detail
 * needs two entries. `leftDelta` is text while `leftChange` holds the figures. One malformed deed
 * in either list refuses the whole memo, but `stateHash` and `resolutionId` may be left out.
 */
export const memo = record<DuelRoundMemo>({
  round: number,
  ...each(text, 'leftMiss', 'rightMiss', 'leftDelta', 'rightDelta'),
  ...each(list(deed), 'leftDeeds', 'rightDeeds'),
  ...each(powerChange, 'leftChange', 'rightChange'),
  ...each(prevented, 'leftMitigation', 'rightMitigation'),
  ...each(texts, 'leftStatuses', 'rightStatuses'),
  ...each(maybeText, 'stateHash', 'resolutionId'),
});
