// The door for the cards that players write. They come from files, login cards and other people, so only the
// fields named here get in, each of its kind and within bounds. The marks that the rules leave on a card (a loan
// from the arsenal, a finished preparation, a technique's record) are not among them and cannot be forged.
import type { JsonRecord } from '../../../base/json.ts';
import { prepareDirectBattleCardRuntimeAction } from '../../actions/preparation.ts';
import { SCALING_COEFFICIENTS } from '../../battle-cards/coefficients.ts';
import { ACCURACY_PROFILES, CARD_RISKS } from '../../battle-cards/format.ts';
import type { BattleCard, BattleCardSummon } from '../../battle-cards/types.ts';
import type { DuelAction, HeldCard } from '../../types.ts';
import { EFFECT_NUMBERS, effects, operation, SHARED_RULES } from './effects.ts';
import {
  all,
  data,
  fields,
  flag,
  list,
  name,
  number,
  oneOf,
  type Reader,
  text,
  texts,
  whole,
} from './readers.ts';
import { restateAsBattleCard } from './workbench.ts';

/** Nothing for a card that the rules would refuse to prepare: it must not end the duel of whoever meets it. */
export function readAuthoredCard(written: Readonly<JsonRecord>, fallbackId: string): DuelAction | undefined {
  // Input that is no record reads as an empty card and goes on with the fallback id. `costCe` is
  // taken out here so that it cannot stay on the card as a price.
  const { costCe, ...read } = readCard(written) ?? {};
  // The first of the three ids that was given decides. If it trims to nothing, the fallback id is
  // used and the next one is not tried.
  const card = { ...read, id: (read.id ?? read.actionId ?? read.cardId)?.trim() || fallbackId };
  // The pool writes its verdict into `costCe`, so a price that stands only there moves.
  if (costCe !== undefined) card.ceCost ??= costCe;
  // The preparation is a trial: its result is thrown away and what counts is whether it throws. It
  // is given the restated card because that is the one handed out, so the trial has to cover that
  // form.
  try {
    const restated = restateAsBattleCard(card);
    prepareDirectBattleCardRuntimeAction(restated);
    return restated;
  } catch {
    // Errors of the restating end here too, and the caller cannot tell the causes apart.
    return undefined;
  }
}

/**
 * Nothing is filled in: a requirement that was not written stays absent instead of becoming false.
 * `domainActive` has a third answer, `any`, and so cannot be a plain flag.
 */
const requirements = fields({
  domainActive: oneOf([true, false, 'any']),
  ...all(flag, [
    'opponentDomainActive',
    'requiresDomainAccess',
    'requiresDomainCounter',
    'requiresMissingHp',
  ]),
  ...all(flag, [
    'blocksOnTechniqueImbalance',
    'blocksOnHardClosePressure',
    'requiresCursedTool',
    'requiresZeroCe',
  ]),
});

/**
 * Used in two places. Under `accuracy` a blank fills its gaps, while directly on the card it stays
 * as partial as it was written.
 */
const onMiss = fields({ ...all(number, ['damageScale', 'ceDamageScale', 'stabilityScale']), keepCard: flag });

/**
 * The type of a nested part without its null, so that each blank below has to be complete for its
 * part.
 */
type Part<Name extends keyof BattleCardSummon> = NonNullable<BattleCardSummon[Name]>;

/**
 * Each level has a blank of its own. `{ unit: { hp: 30 } }` becomes a summon whose unit has 30 HP,
 * no damage, no block and the accuracy profile `none`, while `guard` and `maintenance` stay null.
 * An empty `guard: {}` is not null, however: it becomes a guard with both flags off. `maxHp` has
 * no blank value and is absent unless written.
 */
const summon = whole<BattleCardSummon>(
  {
    unitId: null,
    name: null,
    uniqueKey: null,
    lane: null,
    entryDamageDisabled: false,
    unit: null,
    guard: null,
    maintenance: null,
  },
  fields({
    ...all(text, ['unitId', 'uniqueKey', 'lane']),
    name,
    entryDamageDisabled: flag,
    unit: whole<Part<'unit'>>(
      {
        hp: 0,
        damage: 0,
        block: 0,
        damageReductionRatio: 0,
        blockIgnoreRatio: 0,
        accuracyProfile: 'none',
        damageType: 'summon',
      },
      fields({
        ...all(number, ['hp', 'maxHp', 'damage', 'block', 'damageReductionRatio', 'blockIgnoreRatio']),
        accuracyProfile: oneOf(ACCURACY_PROFILES),
        damageType: text,
      }),
    ),
    guard: whole<Part<'guard'>>(
      { protectOwner: false, interceptsOpponentAttacks: false, priority: 0 },
      fields({ ...all(flag, ['protectOwner', 'interceptsOpponentAttacks']), priority: number }),
    ),
    maintenance: whole<Part<'maintenance'>>(
      { ceCost: 0, mandatoryWhileAnyUnitTag: null },
      fields({ ceCost: number, mandatoryWhileAnyUnitTag: text }),
    ),
  }),
);

/**
 * A value that its reader refuses counts as a gap, so `retention: 'forever'` ends as `none`.
 */
const selection = whole<BattleCard['selection']>(
  {
    guaranteed: false,
    retention: 'none',
    ignoreLimit: false,
    doesNotCountTowardLimit: false,
    lockReason: null,
  },
  fields({
    ...all(flag, ['guaranteed', 'ignoreLimit', 'doesNotCountTowardLimit']),
    retention: oneOf(['none', 'battle', 'permanent']),
    lockReason: text,
  }),
);

/** What a card may say on itself or in `effect.special`. The latter has no say in its name and its owner. */
const RULES = {
  ...SHARED_RULES,
  effects,
  blockIgnoreRatio: number,
  ...all(flag, ['blackFlashEligible', 'rctHealing', 'rctOutput']),
  ...all(text, ['mechanicId', 'mechanismScript', 'specialMechanismScript']),
  mechanicIds: texts,
  ...all(data, ['mechanismSpec', 'specialMechanism', 'specialMechanismSpec', 'resourceSpec']),
  ...all(text, ['disasterResourceKind', 'tacticalResourceKind', 'resourceGainTiming']),
  ...all(number, [
    'disasterResourceCost',
    'disasterResourceGain',
    'tacticalResourceCost',
    'tacticalResourceGain',
  ]),
  tacticalResourceStrain: flag,
  ...all(number, ['drisquaneCost', 'contractTicketCost', 'contractTicketGain']),
  ...all(number, ['comedianHumorCost', 'comedianHumorGain', 'comedianColdGain', 'comedianColdReduce']),
  ...all(number, ['comedianTabooGain', 'wexmoorStanceCost', 'wexmoorStanceGain']),
  ...all(number, ['bloodCeCostRatio', 'bloodHpCostRatio', 'starRageMassCost', 'starRageMassGain']),
};

/**
 * Takes the same rules as the card itself and adds three fields that are read only here. A dynamic
 * cost without a usable ratio gets 0, while its other fields stay absent.
 */
const special = fields({
  ...RULES,
  kind: text,
  atomicEffects: list(data),
  dynamicResourceCost: whole<NonNullable<DuelAction['dynamicResourceCost']>>(
    { ratio: 0 },
    fields({
      resource: text,
      basis: oneOf(['max', 'current']),
      ratio: number,
      mode: oneOf(['replace', 'add']),
      affectedByEfficiency: flag,
    }),
  ),
});

/**
 * The complete list of what may enter: a field of `HeldCard` that has no reader here is left out,
 * so a new one must be added before players can write it. Each field is judged alone, and a bad
 * value costs the card that field and not the rest. The result stays partial, except for the
 * records made with `whole`, which are complete once they are written at all. Constants such as
 * `special` and `selection` must be defined above, because this table is built while the module
 * loads.
 */
const readCard: Reader<Partial<HeldCard>> = fields({
  ...all(text, ['id', 'actionId', 'cardId', 'sourceCardId']),
  ...all(name, ['label', 'name', 'displayName']),
  ...all(text, ['summary', 'description', 'effectSummary', 'logTemplate']),
  ...all(text, ['type', 'cardType', 'status', 'source', 'rarity']),
  ...all(texts, ['tags', 'specialHandTags', '特殊手札', 'contexts']),
  risk: oneOf(CARD_RISKS),

  cost: fields({
    ...all(number, ['ap', 'ce', 'hp', 'ceRatio', 'minCe', 'flatCe']),
    ...all(flag, ['affectedByEfficiency', 'affectedByGlobalModifiers']),
  }),
  ...all(number, ['apCost', 'ceCost', 'costCe', 'ceCostRatio']),
  costType: text,

  ...EFFECT_NUMBERS,
  ...RULES,
  effect: fields({
    ...EFFECT_NUMBERS,
    domainLoad: number,
    damageType: text,
    effects: list(operation),
    special,
  }),
  scaling: fields({ ...all(number, SCALING_COEFFICIENTS), source: text }),
  ...all(text, ['damageType', 'scalingProfile']),
  ...all(number, ['baseCePoolScale', 'baseCeControlScale', 'basePhysicalScale', 'baseShield', 'baseHealing']),
  ...all(number, ['baseCeDamage', 'baseStabilityDamage', 'baseDomainPressure', 'baseDomainLoadDelta']),
  effectTools: list(data),
  canonicalCard: data,
  summon,
  domain: whole<BattleCard['domain']>({ id: null, action: null }, fields(all(text, ['id', 'action']))),

  accuracy: fields({
    profile: text,
    ...all(number, ['hitRate', 'modifier']),
    evasionAllowed: flag,
    onMiss: whole<BattleCard['accuracy']['onMiss']>({ damageScale: null, keepCard: false }, onMiss),
  }),
  accuracyProfile: text,
  baseHitRate: number,
  evasionAllowed: flag,
  onMiss,

  requirements,
  ...all(flag, ['requiresCe', 'requiresInnateTechnique', 'requiresDomainAccess', 'requiresZeroCe']),
  selection,
  weight: number,
  ...all(flag, ['domainSpecific', 'domainHand', 'normalHandOnly', 'guaranteedPerTurn', 'retainedPermanent']),
  ...all(flag, ['exclusiveHandSelection', 'ignoreHandSelectionLimit', 'doesNotCountTowardSelectionLimit']),
  selectionLockReason: text,
});
