// Every card is one record with all that a card can have, in this order; what a card does not have holds nothing.
// So all cards have one shape, and the rules, which read cards more than anything else, find each field at once.
// A spread may give its copy another shape: cards are made and copied here.
import { keysOf, pickFields, recordFor } from '../base/json.ts';
import { oncePerRecord } from '../base/remember.ts';
import type { DuelAction, HandCandidate, HeldCard, PlayedCard } from './types.ts';

/** All that a card can have, from the print to the blow. */
type CardRecord = HandCandidate & PlayedCard;

/** A copy of the card with these fields over it. */
export function copyCard<Card extends DuelAction, const Fields extends Partial<CardRecord>>(
  card: Card,
  fields: Fields,
): Card & Fields {
  // The fields go onto a fresh duplicate, so the card passed in stays as it was. With apCost 2 on
  // the card and apCost 1 in the fields, the copy says 1 and the original still says 2. A field
  // given as undefined also overwrites, which is how a value is taken off a copy. The copy is
  // shallow: lists and objects such as tags or effects are shared with the original unless the
  // fields replace them, so replace them and do not change them in place.
  return Object.assign(duplicate(card), fields);
}

/** A copy that says in these fields what was kept of them, and nothing where nothing was. */
export function restoreFields(
  card: HeldCard,
  fields: readonly (keyof HeldCard)[],
  kept: Partial<HeldCard>,
): HeldCard {
  // One entry is built for each listed field, even where nothing was kept, because Object.assign
  // carries an undefined value over but cannot carry a key that is absent. Take the fields apCost
  // and ceCost, a card with 0 and 5, and kept values of apCost 2 alone: the result has apCost 2
  // and an empty ceCost. Assigning kept directly would leave the 5 standing. Fields outside the
  // list keep what the card has now.
  return Object.assign(
    duplicate(card),
    recordFor(fields, (field) => kept[field]),
  );
}

/** The record of a card that was put together from parts or read from a document. It is made once, and shared. */
export const makeCard = oncePerRecord(fitShape);

/**
 * This signature hands the caller's own card type back, through makeCard as well. Being a function
 * declaration, fitShape can be named by makeCard before this point, but it reads BLANK and FIELDS,
 * which are set only further down. No card may be made or fitted before the module has run to its
 * end, or those reads throw.
 */
function fitShape<Card extends DuelAction>(card: Card): Card;
/**
 * The wider signature that does the work. It starts from a blank record and lays the card's known
 * fields over it, so keys come out in the order of layOut, whatever order the source had. A key
 * that layOut does not list is dropped here without a word.
 */
function fitShape(card: DuelAction): DuelAction {
  // BLANK is duplicated first because it is shared by every fitting, and writing on it would leak
  // one card's values into the next. The call does not run in a circle: duplicate comes back to
  // fitShape only for a card without LAST_FIELD, and BLANK has it.
  return Object.assign(duplicate(BLANK), pickFields(card, FIELDS));
}

/** Whoever gives cards a new field is told by the compiler to add it here. */
type CardShape = { [Field in keyof CardRecord]-?: CardRecord[Field] | undefined };

/**
 * For callers the copy has the type of the card that went in. The signature below describes what
 * is really built, a record with every key present, and this one spares duplicate a cast.
 */
function layOut<Card extends DuelAction>(card: Card): Card;
/**
 * The parameter is partial because many cards lack most of these fields. Reading an absent one
 * gives undefined, which is then written down as a key of its own. The return type allows
 * undefined as a value but does not allow a key to be left out, so the compiler checks the literal
 * against the card types.
 */
function layOut(card: Partial<CardRecord>): CardShape {
  // The order written here becomes the key order of a record, and FIELDS is taken from it, so this
  // literal is the one list to keep up. Each value is handed over as it is: nested lists and
  // objects are not copied. A new field needs a line here, since without it fitShape would drop
  // the field and a copy made by layOut would lose it.
  return {
    // How it is named and told of
    actionId: card.actionId,
    cardId: card.cardId,
    sourceCardId: card.sourceCardId,
    draftCardId: card.draftCardId,
    label: card.label,
    name: card.name,
    displayName: card.displayName,
    summary: card.summary,
    description: card.description,
    effectSummary: card.effectSummary,
    flavorSummary: card.flavorSummary,
    logTemplate: card.logTemplate,
    killTemplate: card.killTemplate,
    status: card.status,
    cardType: card.cardType,
    type: card.type,
    tags: card.tags,
    contexts: card.contexts,
    source: card.source,
    rarity: card.rarity,
    risk: card.risk,

    // Whose it is
    matchTags: card.matchTags,
    specialHandTags: card.specialHandTags,
    特殊手札: card.特殊手札,
    sourceTechniqueFamily: card.sourceTechniqueFamily,
    techniqueName: card.techniqueName,
    ownerOrRepresentative: card.ownerOrRepresentative,
    specialHandCard: card.specialHandCard,
    techniqueFeatureHand: card.techniqueFeatureHand,
    customDuelCard: card.customDuelCard,
    customCharacterId: card.customCharacterId,
    characterHints: card.characterHints,
    exclusiveToCharacters: card.exclusiveToCharacters,
    exclusiveToVariants: card.exclusiveToVariants,
    exclusiveToArchetypes: card.exclusiveToArchetypes,
    forbiddenArchetypes: card.forbiddenArchetypes,
    requiredTraits: card.requiredTraits,
    forbiddenTraits: card.forbiddenTraits,
    requiresCe: card.requiresCe,
    requiresInnateTechnique: card.requiresInnateTechnique,
    requiresDomainAccess: card.requiresDomainAccess,
    requiresCursedTool: card.requiresCursedTool,
    requiresZeroCe: card.requiresZeroCe,

    // What it costs
    cost: card.cost,
    apCost: card.apCost,
    ceCost: card.ceCost,
    ceCostRatio: card.ceCostRatio,
    costType: card.costType,
    ceCostMode: card.ceCostMode,
    zeroCeCostOverride: card.zeroCeCostOverride,
    hpCost: card.hpCost,
    selfHpCostFlat: card.selfHpCostFlat,
    selfHpCostRatio: card.selfHpCostRatio,
    selfHpCostNonlethal: card.selfHpCostNonlethal,

    // What it does
    damage: card.damage,
    block: card.block,
    shield: card.shield,
    healing: card.healing,
    ceDamage: card.ceDamage,
    stabilityDamage: card.stabilityDamage,
    domainPressure: card.domainPressure,
    domainLoadDelta: card.domainLoadDelta,
    damageType: card.damageType,
    effects: card.effects,
    scalingProfile: card.scalingProfile,
    durationRounds: card.durationRounds,
    blockIgnoreRatio: card.blockIgnoreRatio,
    defensePressure: card.defensePressure,
    stabilityRestore: card.stabilityRestore,
    baseShield: card.baseShield,
    baseHealing: card.baseHealing,
    baseHpRestore: card.baseHpRestore,
    baseCeRestore: card.baseCeRestore,
    baseCeDamage: card.baseCeDamage,
    baseStabilityDamage: card.baseStabilityDamage,
    baseStabilityRestore: card.baseStabilityRestore,
    baseDomainPressure: card.baseDomainPressure,
    baseDomainLoadDelta: card.baseDomainLoadDelta,
    baseDefensePressure: card.baseDefensePressure,
    baseEvidencePressure: card.baseEvidencePressure,
    baseJackpotGauge: card.baseJackpotGauge,
    baseCePoolScale: card.baseCePoolScale,
    baseCeControlScale: card.baseCeControlScale,
    basePhysicalScale: card.basePhysicalScale,
    specialHandCeControlDamageScale: card.specialHandCeControlDamageScale,
    disableCeControlDamageCorrection: card.disableCeControlDamageCorrection,

    // How surely
    accuracyProfile: card.accuracyProfile,
    baseHitRate: card.baseHitRate,
    hitRateModifier: card.hitRateModifier,
    evasionAllowed: card.evasionAllowed,
    onMiss: card.onMiss,

    // What sends it down a way of its own
    requirements: card.requirements,
    blockToIncomingScale: card.blockToIncomingScale,
    consumeOutgoingScaleOnDamage: card.consumeOutgoingScaleOnDamage,
    rangeAdjustment: card.rangeAdjustment,
    blackFlashEligible: card.blackFlashEligible,
    instantKillOnHit: card.instantKillOnHit,
    specialConstitutionEffect: card.specialConstitutionEffect,
    rctHealing: card.rctHealing,
    rctOutput: card.rctOutput,
    rctOutputExternal: card.rctOutputExternal,
    rctOutputHealScale: card.rctOutputHealScale,
    rctOutputInstantKillCurses: card.rctOutputInstantKillCurses,

    // How it is dealt and picked
    weight: card.weight,
    normalHandOnly: card.normalHandOnly,
    guaranteedPerTurn: card.guaranteedPerTurn,
    exclusiveHandSelection: card.exclusiveHandSelection,
    exclusiveSelection: card.exclusiveSelection,
    selectionLockReason: card.selectionLockReason,
    karveltCounterFor: card.karveltCounterFor,
    counterId: card.counterId,
    counterLabel: card.counterLabel,
    karveltSecondLifeIntent: card.karveltSecondLifeIntent,
    shrineBaseActionId: card.shrineBaseActionId,
    karveltCounteredBy: card.karveltCounteredBy,

    // What its holder finds
    costCe: card.costCe,
    available: card.available,
    unavailableReason: card.unavailableReason,
    riskLabel: card.riskLabel,

    // What documents and authors have written
    mechanicId: card.mechanicId,
    mechanicIds: card.mechanicIds,
    mechanismSpec: card.mechanismSpec,
    specialMechanism: card.specialMechanism,
    specialMechanismSpec: card.specialMechanismSpec,
    mechanismScript: card.mechanismScript,
    specialMechanismScript: card.specialMechanismScript,
    resourceSpec: card.resourceSpec,
    scaling: card.scaling,
    accuracy: card.accuracy,
    directRuntimePreparedVersion: card.directRuntimePreparedVersion,
    legacyAtomicMigrationVersion: card.legacyAtomicMigrationVersion,
    directEffectOperations: card.directEffectOperations,
    domainActionId: card.domainActionId,
    directDomainActionRuntime: card.directDomainActionRuntime,
    effectTools: card.effectTools,
    canonicalCard: card.canonicalCard,
    atomicTargeting: card.atomicTargeting,
    atomicResolvePriority: card.atomicResolvePriority,
    atomicDamagePolicy: card.atomicDamagePolicy,
    customAtomicTransformBase: card.customAtomicTransformBase,
    customAtomicTransformsApplied: card.customAtomicTransformsApplied,
    temporaryTechniqueSlot: card.temporaryTechniqueSlot,
    temporaryTechniqueTag: card.temporaryTechniqueTag,
    specialConstitutionPatched: card.specialConstitutionPatched,
    genericSpecialMechanismRuntime: card.genericSpecialMechanismRuntime,
    playableInHandBeta: card.playableInHandBeta,
    futureTemplate: card.futureTemplate,
    importableFromMergedPackage: card.importableFromMergedPackage,
    reviewStatus: card.reviewStatus,
    duplicateStatus: card.duplicateStatus,
    draftRole: card.draftRole,

    // Blows, domains and units
    inverseDamageCurve: card.inverseDamageCurve,
    targetPlan: card.targetPlan,
    bypassGuard: card.bypassGuard,
    karveltForcedHitRate: card.karveltForcedHitRate,
    sixEyesRuntime: card.sixEyesRuntime,
    bodyHopping: card.bodyHopping,
    specialResolution: card.specialResolution,
    domainSpecific: card.domainSpecific,
    domainName: card.domainName,
    domainClass: card.domainClass,
    domainProfileId: card.domainProfileId,
    domainRole: card.domainRole,
    role: card.role,
    domainOwnerSide: card.domainOwnerSide,
    targetSpecific: card.targetSpecific,
    targetClassProfileId: card.targetClassProfileId,
    hasLegalAgency: card.hasLegalAgency,
    hasSelfAwareness: card.hasSelfAwareness,
    canDefend: card.canDefend,
    canRemainSilent: card.canRemainSilent,
    notes: card.notes,
    trialSubjectType: card.trialSubjectType,
    trialEligibility: card.trialEligibility,
    verdictVocabulary: card.verdictVocabulary,
    selectedUnitIds: card.selectedUnitIds,
    unitStats: card.unitStats,
    targetingRules: card.targetingRules,
    guardRules: card.guardRules,
    calvenneYsmeerManifestationDurationRounds: card.calvenneYsmeerManifestationDurationRounds,
    maximumPomberlySpec: card.maximumPomberlySpec,
    resolveSummonAssist: card.resolveSummonAssist,
    summonSpec: card.summonSpec,
    blimmerathProxySpec: card.blimmerathProxySpec,
    maintenanceSpec: card.maintenanceSpec,
    summonEntryDamageDisabled: card.summonEntryDamageDisabled,
    grantHandCardsOnSummon: card.grantHandCardsOnSummon,
    calvenneYsmeerDamageScale: card.calvenneYsmeerDamageScale,
    calvenneYsmeerCeRegenMultiplier: card.calvenneYsmeerCeRegenMultiplier,
    calvenneYsmeerHpRegenMaxRatio: card.calvenneYsmeerHpRegenMaxRatio,
    id: card.id,
    effect: card.effect,
    selection: card.selection,
    domain: card.domain,
    summon: card.summon,
    exclusive: card.exclusive,
    disasterResourceGain: card.disasterResourceGain,
    tacticalResourceGain: card.tacticalResourceGain,
    resourceGainTiming: card.resourceGainTiming,
    atomicEffects: card.atomicEffects,
    dynamicResourceCost: card.dynamicResourceCost,
    domainActionScope: card.domainActionScope,

    // Techniques
    mythicalBeastAmberState: card.mythicalBeastAmberState,
    weaponInventoryCurse: card.weaponInventoryCurse,
    kelzornOrbit: card.kelzornOrbit,
    weaponInventoryLoadoutRuntime: card.weaponInventoryLoadoutRuntime,
    kelzornTrackingScreenRuntime: card.kelzornTrackingScreenRuntime,
    angelRuntime: card.angelRuntime,
    unpatched: card.unpatched,
    comedianHumorCost: card.comedianHumorCost,
    comedianHumorGain: card.comedianHumorGain,
    comedianColdGain: card.comedianColdGain,
    comedianColdReduce: card.comedianColdReduce,
    comedianTabooGain: card.comedianTabooGain,
    wexmoorStanceCost: card.wexmoorStanceCost,
    wexmoorStanceGain: card.wexmoorStanceGain,
    disasterResourceKind: card.disasterResourceKind,
    disasterResourceCost: card.disasterResourceCost,
    tacticalResourceKind: card.tacticalResourceKind,
    tacticalResourceCost: card.tacticalResourceCost,
    tacticalResourceStrain: card.tacticalResourceStrain,
    drisquaneCost: card.drisquaneCost,
    contractTicketCost: card.contractTicketCost,
    contractTicketGain: card.contractTicketGain,
    lifeDrainHpRatio: card.lifeDrainHpRatio,
    lifeDrainHpCap: card.lifeDrainHpCap,
    lifeDrainCeRestore: card.lifeDrainCeRestore,
    bloodConversion: card.bloodConversion,
    bloodResource: card.bloodResource,
    bloodRuntime: card.bloodRuntime,
    bloodCeCostRatio: card.bloodCeCostRatio,
    bloodHpCostRatio: card.bloodHpCostRatio,
    bloodCeCostReduction: card.bloodCeCostReduction,
    bloodCeToHpEfficiency: card.bloodCeToHpEfficiency,
    bloodHpToCeEfficiency: card.bloodHpToCeEfficiency,
    bloodConversionGainCapRatio: card.bloodConversionGainCapRatio,
    bloodCeToDamageScale: card.bloodCeToDamageScale,
    bloodCeToBaseDamageScale: card.bloodCeToBaseDamageScale,
    bloodHpToDamageScale: card.bloodHpToDamageScale,
    bloodHpToBaseDamageScale: card.bloodHpToBaseDamageScale,
    bloodOriginalDamageScale: card.bloodOriginalDamageScale,
    bloodOriginalBaseDamageScale: card.bloodOriginalBaseDamageScale,
    bloodHpCostContributesDamage: card.bloodHpCostContributesDamage,
    bloodOriginalBaseDamage: card.bloodOriginalBaseDamage,
    starRageEffect: card.starRageEffect,
    starRageRuntime: card.starRageRuntime,
    starRagePelldryxUnit: card.starRagePelldryxUnit,
    starRageMassCost: card.starRageMassCost,
    starRageSummonMassCost: card.starRageSummonMassCost,
    starRageRecallMassCost: card.starRageRecallMassCost,
    starRageMassGain: card.starRageMassGain,
    starRageRecallMassGain: card.starRageRecallMassGain,
    starRageConsumeAllMass: card.starRageConsumeAllMass,
    starRageOutgoingScale: card.starRageOutgoingScale,
    starRageIncomingScale: card.starRageIncomingScale,
    starRageIncomingReductionCap: card.starRageIncomingReductionCap,
    starRageDamageReductionCap: card.starRageDamageReductionCap,
    starRageBlackHoleBaseDamagePerMass: card.starRageBlackHoleBaseDamagePerMass,
    starRageBlackHoleBlockIgnorePerMass: card.starRageBlackHoleBlockIgnorePerMass,
    starRageBlackHoleBlockIgnoreOffset: card.starRageBlackHoleBlockIgnoreOffset,
    starRageBlackHoleSelfHpCostBaseRatio: card.starRageBlackHoleSelfHpCostBaseRatio,
    starRageBlackHoleSelfHpCostPerMassRatio: card.starRageBlackHoleSelfHpCostPerMassRatio,
    starRageBlackHoleSelfHpCostOffsetRatio: card.starRageBlackHoleSelfHpCostOffsetRatio,
    blackBirdSpec: card.blackBirdSpec,
    blackBirdRuntime: card.blackBirdRuntime,
    projectionSorcery: card.projectionSorcery,
    projectionRuntime: card.projectionRuntime,
    projectionDamageSettlementRatio: card.projectionDamageSettlementRatio,
    projectionSettleTurn: card.projectionSettleTurn,
    legacyCopyBladeDraw: card.legacyCopyBladeDraw,
    copyBladeResolvedTechnique: card.copyBladeResolvedTechnique,
    copyBladeSourceActionId: card.copyBladeSourceActionId,
    copyBladeOriginalCardId: card.copyBladeOriginalCardId,
    ysmeerArsenalNextTurnSpecialHand: card.ysmeerArsenalNextTurnSpecialHand,
    ysmeerArsenalCopiedSpecialResourceBypass: card.ysmeerArsenalCopiedSpecialResourceBypass,
    copyBladeCopiedTechnique: card.copyBladeCopiedTechnique,
    ysmeerArsenalCopyDamageScale: card.ysmeerArsenalCopyDamageScale,

    // In a hand
    targetId: card.targetId,
    primaryTargetId: card.primaryTargetId,
    targetSide: card.targetSide,
    primaryTargetSide: card.primaryTargetSide,
    targetTeamId: card.targetTeamId,
    allowUnitInterception: card.allowUnitInterception,
    dravmireTargetChoice: card.dravmireTargetChoice,
    dravmireTargetLabel: card.dravmireTargetLabel,
    dravmireTacticId: card.dravmireTacticId,
    towerTacticId: card.towerTacticId,
    pholbriTacticId: card.pholbriTacticId,
    abrevothTacticId: card.abrevothTacticId,
    ysquellGorvashTacticId: card.ysquellGorvashTacticId,
    selviqueSceneTacticId: card.selviqueSceneTacticId,
    handSource: card.handSource,
    cardInstanceId: card.cardInstanceId,
    drawnRound: card.drawnRound,
    lastUsedRound: card.lastUsedRound,
    expiresAfterRound: card.expiresAfterRound,
    retained: card.retained,
    generatedBy: card.generatedBy,
    generatedRound: card.generatedRound,
    playableGeneratedCard: card.playableGeneratedCard,
    noRefresh: card.noRefresh,
    retainedPermanent: card.retainedPermanent,
    retainedSpecialHand: card.retainedSpecialHand,
    executionSword: card.executionSword,
    doesNotCountTowardHandLimit: card.doesNotCountTowardHandLimit,
    ignoreHandSizeLimit: card.ignoreHandSizeLimit,
    ignoreHandLimit: card.ignoreHandLimit,
    ignoreHandSelectionLimit: card.ignoreHandSelectionLimit,
    ignoreSelectionLimit: card.ignoreSelectionLimit,
    doesNotCountTowardSelectionLimit: card.doesNotCountTowardSelectionLimit,
    fixedHandInjection: card.fixedHandInjection,
    randomHandInjection: card.randomHandInjection,
    randomHandInjectionChance: card.randomHandInjectionChance,
    blackBirdGuaranteedCategory: card.blackBirdGuaranteedCategory,
    domainHand: card.domainHand,
    domainPriority: card.domainPriority,
    skinCategory: card.skinCategory,
    ysmeerArsenalFreeUse: card.ysmeerArsenalFreeUse,
    ysmeerArsenalSourcePendingId: card.ysmeerArsenalSourcePendingId,
    ysmeerArsenalExpiresAfterRound: card.ysmeerArsenalExpiresAfterRound,
    originalCardId: card.originalCardId,
    ysmeerArsenalOriginalCeCost: card.ysmeerArsenalOriginalCeCost,
    canonFixedOutcomeHit: card.canonFixedOutcomeHit,
    characterWeight: card.characterWeight,
    characterCardArchetypes: card.characterCardArchetypes,
    selectedCount: card.selectedCount,
    selectedIndex: card.selectedIndex,
    selectedLast: card.selectedLast,
    action: card.action,
    characterCardProfile: card.characterCardProfile,
    effectText: card.effectText,
    selected: card.selected,
    selectionStatus: card.selectionStatus,
    legacyAp: card.legacyAp,

    // Bosses of the night
    abrevothResponseId: card.abrevothResponseId,
    gorvashResponseId: card.gorvashResponseId,
    idempotencyKey: card.idempotencyKey,
    interactionCategory: card.interactionCategory,
    pholbriResponseId: card.pholbriResponseId,
    requiresAnchorOpenings: card.requiresAnchorOpenings,
    selviqueResponseId: card.selviqueResponseId,
    starRageCePoolDamageScale: card.starRageCePoolDamageScale,
    starRageCePoolMaxMultiplier: card.starRageCePoolMaxMultiplier,
    starRageMartialDamageScale: card.starRageMartialDamageScale,
    starRageMartialMaxMultiplier: card.starRageMartialMaxMultiplier,
    towerIntensityDamage: card.towerIntensityDamage,
    towerResponseId: card.towerResponseId,
  };
}

/**
 * A browser keeps a literal with so many fields as a table that is slow to read and to copy, but not what is spread
 * from it. Node 20 does it the other way round.
 */
const isInBrowser = !('process' in globalThis);
/**
 * The mark by which duplicate knows a full record. Any key that layOut writes would serve, since
 * it writes all of them, even those holding undefined. The satisfies check makes the build fail if
 * the field is renamed or removed from the card types, where a plain string would go on compiling
 * and send every card through fitShape again and again.
 */
const LAST_FIELD = 'towerResponseId' satisfies keyof CardShape;

/**
 * The one way in which this module copies a card. The result is always a new object, which lets
 * copyCard, restoreFields and fitShape assign to it freely. It is a shallow copy, so what hangs
 * below the first level still belongs to both cards.
 */
function duplicate<Card extends DuelAction>(card: Card): Card {
  // The test asks whether the key is there, not whether it has a value, so a full record passes
  // with towerResponseId undefined. A loose card without the key is fitted first and then copied
  // once more, which costs two records. A card that carries the key is taken to be complete, so
  // one put together by hand goes through makeCard before it is copied.
  const record = LAST_FIELD in card ? card : fitShape(card);
  // For a full record both ways give the same keys and values, and only the speed differs. They
  // part over a key that layOut does not know: the spread would keep it, the literal would drop
  // it. Fields laid over a card must therefore be listed in layOut, or a copy would depend on
  // where the code runs.
  return isInBrowser ? { ...record } : layOut(record);
}

/**
 * This runs while the module loads and must stay below isInBrowser and LAST_FIELD. settleShape
 * calls duplicate, which reads both, and a const cannot be read before its own line has run. From
 * here on BLANK serves only as a template to be duplicated and as the source of the field names.
 */
const BLANK = settleShape();
/**
 * The names are read off the blank record, so there is no second list that could fall behind
 * layOut. This works because the record has each key even though the values are empty. The cast
 * tells the type checker that optional fields are present as well.
 */
const FIELDS = keysOf(BLANK as Required<DuelAction>);

/**
 * V8 gives the first records of a literal a shape each, and throws compiled rules away whenever a field holds a kind
 * of value that is new to it. A few records that nobody sees go through all of that at once.
 */
function settleShape(): DuelAction {
  // An id alone is enough, as layOut fills in the other keys with undefined. That makes LAST_FIELD
  // present from the start, so the duplicates below never turn to fitShape. They must not:
  // fitShape reads BLANK, which is still being made at this moment, and the module would fail to
  // load.
  let blank: DuelAction = layOut({ id: '' });
  // Each run copies the copy before it, and only the last one is kept. Going through duplicate
  // matters, because it takes the spread or the literal just as it will for real cards, so the
  // records warmed up here are built the way the later ones are.
  for (let run = 0; run < 64; run += 1) blank = duplicate(blank);
  // Each field holds a number, then a string, then undefined; apCost, for example, goes from 0 to
  // an empty string to undefined. The undefined has to come last, because this record becomes
  // BLANK and a value left behind would turn up in cards that lack the field. Object.assign does
  // the writing, as it does in copyCard, and no key is added, since the names come from the record
  // itself.
  for (const field of keysOf(blank as Required<DuelAction>))
    for (const value of [0, '', undefined]) Object.assign(blank, { [field]: value });
  // The loop above has emptied the id along with the rest, so it is put back to what the record
  // began with. The other fields stay undefined. A fitted card lays its own id over this one.
  return Object.assign(blank, { id: '' });
}
