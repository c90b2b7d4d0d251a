// What the documents of direct battle must look like: schemas, the exact keys of a card, and its closed sets.
import { SCALING_COEFFICIENTS } from './coefficients.ts';
import type { BattleCard, BattleCardOperation, BattleCardStatus, BattleCharacter } from './types.ts';

export const BATTLE_SCHEMAS = {
  cards: 'vesk-battle-cards-direct-v1',
  characters: 'vesk-battle-characters-direct-v1',
  domains: 'vesk-battle-domains-direct-v1',
  rules: 'vesk-battle-rules-direct-v1',
} as const;

/** All but the second hit for damage; which coefficients count depends on it. */
export const CARD_SOURCES = ['攻击', '非攻击', '穿透攻击', '群体攻击', '术式'] as const;
export const CARD_RISKS = ['low', 'medium', 'high', 'critical'] as const;
export const ACCURACY_PROFILES = ['none', 'melee', 'technique_projectile', 'technique_area'] as const;
export const DOMAIN_ACTION_SCOPES = ['all', 'self', 'opponent'] as const;

/** What a card's status does, beside its name and its time. */
export const BATTLE_STATUS_NUMBERS = [
  'value',
  'outgoingScale',
  'incomingHpScale',
  'incomingCeScale',
  'hitRateModifier',
  'evasionBonus',
  'techniqueWeightScale',
  'domainLoadScale',
] as const;

export const REQUIRED_CARD_KEYS = [
  'id',
  'name',
  'type',
  'summary',
  'cost',
  'effect',
  'accuracy',
  'tags',
  'matchTags',
  'contexts',
  'requirements',
  'weight',
  'risk',
  'summon',
  'domain',
  'exclusive',
  'selection',
  'scaling',
] as const satisfies readonly (keyof BattleCard)[];

export const REQUIRED_CHARACTER_KEYS = [
  'id',
  'name',
  'stats',
  'traits',
  'cardTags',
  'domainId',
  'flags',
] as const satisfies readonly (keyof BattleCharacter)[];

/** The keys that a record must have, all of them and, beside the optional ones, no others. */
export interface KeySet {
  required: readonly string[];
  optional?: readonly string[];
}

/** By the path inside the card, in the order in which they are checked. */
export const DIRECT_CARD_OBJECT_SCHEMAS = {
  cost: { required: ['ap', 'ce', 'hp'], optional: ['affectedByEfficiency'] },
  effect: {
    required: [
      'damage',
      'damageType',
      'ceDamage',
      'stabilityDamage',
      'domainLoad',
      'domainPressure',
      'healing',
      'block',
      'shield',
      'effects',
      'special',
    ],
  },
  accuracy: { required: ['profile', 'hitRate', 'modifier', 'evasionAllowed', 'onMiss'] },
  'accuracy.onMiss': { required: ['damageScale', 'keepCard'] },
  requirements: {
    required: [
      'blocksOnHardClosePressure',
      'domainActive',
      'minFrame',
      'minVirtualMass',
      'mythicalBeastAmberState',
      'requiresOwnCurseSpiritUnit',
    ],
    optional: ['requiresLimitlessBlueRedConvergence'],
  },
  summon: {
    required: ['unitId', 'name', 'uniqueKey', 'lane', 'entryDamageDisabled', 'unit', 'guard', 'maintenance'],
  },
  domain: { required: ['id', 'action'] },
  exclusive: { required: ['characters', 'archetypes', 'variants'] },
  selection: {
    required: ['guaranteed', 'retention', 'ignoreLimit', 'doesNotCountTowardLimit', 'lockReason'],
  },
  scaling: { required: ['source', ...SCALING_COEFFICIENTS] },
} as const satisfies Record<string, KeySet>;

/** Records that may be null instead. */
export const NULLABLE_CARD_OBJECT_SCHEMAS = {
  'summon.unit': {
    required: [
      'hp',
      'damage',
      'block',
      'damageReductionRatio',
      'blockIgnoreRatio',
      'accuracyProfile',
      'damageType',
    ],
  },
  'summon.guard': { required: ['protectOwner', 'interceptsOpponentAttacks', 'priority'] },
  'summon.maintenance': { required: ['ceCost', 'mandatoryWhileAnyUnitTag'] },
} as const satisfies Record<string, KeySet>;

export const CARD_OPERATION_KEYS: KeySet = {
  required: [
    'cardIds',
    'condition',
    'consume',
    'delta',
    'duration',
    'family',
    'freeUse',
    'nonlethal',
    'op',
    'pool',
    'rangeAdjustment',
    'rangeAdjustmentDamageScale',
    'ratio',
    'resource',
    'sourceField',
    'stage',
    'stacking',
    'status',
    'statusId',
    'target',
    'timing',
    'unlockKey',
    'value',
  ] satisfies (keyof BattleCardOperation)[],
};

export const CARD_STATUS_KEYS: KeySet = {
  required: ['id', 'label', 'rounds', ...BATTLE_STATUS_NUMBERS] satisfies (keyof BattleCardStatus)[],
};

/** Keys of an older card format. They may stand nowhere in a card, however deep. */
export const FORBIDDEN_CARD_KEYS: ReadonlySet<string> = new Set([
  'runtime',
  'display',
  'availability',
  'distribution',
  'sourceActionId',
  'baseDamage',
  'baseCeCost',
  'baseBlock',
  'generatedBy',
  'runtimeReadPolicy',
  'importableFromMergedPackage',
  '特殊手札',
]);
