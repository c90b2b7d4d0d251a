// A card as it is printed. Whatever its source (a template, a battle card, a domain, an author), it is this one record;
// what a source does not know is absent. It is shared and never changes: what becomes of it in somebody's hands is a
// copy, a `HeldCard`, and what becomes of that when it is played is another, a `PlayedCard`.
import type { JsonRecord } from '../../base/json.ts';
import type { CardScaling } from '../battle-cards/coefficients.ts';
import type { BattleDomainActionRuntime } from '../battle-cards/domain-actions.ts';
import type { BattleCard, BattleCardOperation, BattleCardSpecial, CardRisk } from '../battle-cards/types.ts';
import type {
  AtomicActionFields,
  DamageActionFields,
  DomainActionFields,
  DuelEffects,
  GauntletActionFields,
  TechniqueActionFields,
  TechniqueRequirements,
  TurnScales,
  UnitActionFields,
  UnitTemplateFields,
} from '../types.ts';

export interface DuelAction extends ActionFields {
  /** The key of pools, selections and logs. */
  id: string;
  /** What the card prints. */
  effect?: CardEffect;
}

export type DirectBattleCardDefinition = DuelAction &
  Required<Pick<DuelAction, 'effect' | 'cost' | 'contexts'>>;
export type DirectBattleCard = DirectBattleCardDefinition & Required<Pick<DuelAction, 'scaling'>>;

/**
 * What a card's id is looked up to: a battle card, or a card template, which has no `id` and may say its effects
 * on itself.
 */
export interface StoredCard
  extends ActionFields,
    TurnScales,
    UnitTemplateFields,
    Pick<DuelEffects, 'evasionBonus' | 'rangeAdjustmentDamageScale' | 'delayedSelfStatuses'> {
  id?: string;
  effect?: CardEffect;
}

/** All that a card may say. A battle card says its rarer things in `effect.special`, and is prepared with them. */
export interface ActionFields
  extends ActionIdentity,
    ActionOwnership,
    ActionPrice,
    ActionNumbers,
    ActionPreviewNumbers,
    ActionAccuracy,
    ActionRules,
    ActionSelection,
    GauntletActionFields,
    ActionMechanisms,
    BattleCardParts,
    PreparedCardMarks,
    ActionReview,
    AtomicActionFields,
    DamageActionFields,
    DomainActionFields,
    TacticCardFields,
    TechniqueActionFields,
    UnitActionFields {}

/** How a card is named and told of. Rules recognise cards by these words: see `actions/words.ts`. */
export interface ActionIdentity {
  actionId?: string;
  cardId?: string;
  /** The `id` of the battle card that it was made from. */
  sourceCardId?: string;
  draftCardId?: string;
  /** Templates have a label, battle cards a name, what is made of them both: ask `getActionLabel`. */
  label?: string;
  name?: string;
  displayName?: string;
  summary?: string;
  description?: string;
  effectSummary?: string;
  flavorSummary?: string;
  /** The first sentence of its entry in the battle log. */
  logTemplate?: string;
  /** What the log says of a blow that killed outright. */
  killTemplate?: string;
  /** "CONFIRMED" or "CANDIDATE". */
  status?: string;
  /** Its kind in a hand: "basic", "defense", "technique", "summon", "domain" ... */
  cardType?: string;
  /** A battle card's role, else the source that made it. */
  type?: string;
  tags?: string[];
  /** Where it may be offered: "normal", "domain", "trial_allowed" ... */
  contexts?: string[];
  /** What made it, where that was no document. */
  source?: string;
  rarity?: string;
  risk?: CardRisk;
}

/** Whose card it is, and what its holder has to be. */
export interface ActionOwnership {
  matchTags?: string[];
  /** The families that own it; both keys hold the same list. */
  specialHandTags?: string[];
  特殊手札?: string[];
  sourceTechniqueFamily?: string;
  techniqueName?: string;
  ownerOrRepresentative?: string;
  specialHandCard?: boolean;
  techniqueFeatureHand?: boolean;
  customDuelCard?: boolean;
  customCharacterId?: string;
  characterHints?: string[];
  exclusiveToCharacters?: string[];
  exclusiveToVariants?: string[];
  exclusiveToArchetypes?: string[];
  forbiddenArchetypes?: string[];
  requiredTraits?: string[];
  forbiddenTraits?: string[];
  requiresCe?: boolean;
  requiresInnateTechnique?: boolean;
  requiresDomainAccess?: boolean;
  requiresCursedTool?: boolean;
  requiresZeroCe?: boolean;
}

export interface ActionPrice {
  cost?: ActionCost;
  apCost?: number;
  /** As printed. What it costs its holder now is the verdict's `costCe`. */
  ceCost?: number;
  ceCostRatio?: number;
  /** "percentage" and "zero_ce" decide a price; the others describe one. */
  costType?: string;
  ceCostMode?: string;
  zeroCeCostOverride?: boolean;
  hpCost?: number;
  selfHpCostFlat?: number;
  selfHpCostRatio?: number;
  /** False: the price in HP may kill. */
  selfHpCostNonlethal?: boolean;
}

export interface ActionCost {
  ap?: number;
  ce?: number;
  hp?: number;
  /** A share of the holder's `maxCe`, and two floors under it. */
  ceRatio?: number;
  minCe?: number;
  flatCe?: number;
  affectedByEfficiency?: boolean;
  /** False: an author has fixed the price against every discount. */
  affectedByGlobalModifiers?: boolean;
}

/** What a card does, before anybody's strength counts. */
export interface EffectNumbers {
  damage?: number;
  block?: number;
  shield?: number;
  healing?: number;
  ceDamage?: number;
  /** In hundredths of the target's stability. */
  stabilityDamage?: number;
  domainPressure?: number;
  domainLoadDelta?: number;
}

/** Where both stand, the number of `effect` holds over the action's own: ask `getRuntimeActionNumber`. */
export interface CardEffect extends EffectNumbers {
  damageType?: string;
  domainLoad?: number;
  effects?: BattleCardOperation[];
  special?: CardSpecial;
}

/** Its `effects` win over what the card's operations come to. */
export interface CardSpecial extends ActionFields {
  /** "咒具" makes the card a cursed tool. */
  kind?: string;
}

export interface ActionNumbers extends EffectNumbers {
  /** What playing it changes, in the one vocabulary that settlement reads. */
  effects?: DuelEffects;
  damageType?: string;
  scalingProfile?: string;
  durationRounds?: number;
  /** The share of the target's defence that does not count. */
  blockIgnoreRatio?: number;
  defensePressure?: number;
  stabilityRestore?: number;
}

/** What the preview of a card without `scaling` starts from. */
export interface ActionPreviewNumbers {
  baseShield?: number;
  baseHealing?: number;
  baseHpRestore?: number;
  baseCeRestore?: number;
  baseCeDamage?: number;
  baseStabilityDamage?: number;
  baseStabilityRestore?: number;
  baseDomainPressure?: number;
  baseDomainLoadDelta?: number;
  baseDefensePressure?: number;
  baseEvidencePressure?: number;
  baseJackpotGauge?: number;
  baseCePoolScale?: number;
  baseCeControlScale?: number;
  basePhysicalScale?: number;
  specialHandCeControlDamageScale?: number;
  disableCeControlDamageCorrection?: boolean;
}

export interface ActionAccuracy {
  accuracyProfile?: string;
  /** Without one, the two fighters' martial arts decide. */
  baseHitRate?: number;
  hitRateModifier?: number;
  evasionAllowed?: boolean;
  onMiss?: OnMiss;
}

/** What is left of a card that was evaded. */
export interface OnMiss {
  /** Null is 0; absent leaves it to the accuracy profile. */
  damageScale?: number | null;
  ceDamageScale?: number;
  stabilityScale?: number;
  keepCard?: boolean;
}

/** What sends a card down a way of its own. */
export interface ActionRules {
  requirements?: ActionRequirements;
  blockToIncomingScale?: boolean;
  consumeOutgoingScaleOnDamage?: boolean;
  rangeAdjustment?: boolean;
  blackFlashEligible?: boolean;
  instantKillOnHit?: boolean;
  specialConstitutionEffect?: string;
  /** Reverse cursed technique: on oneself, or put out to heal another and destroy a curse. */
  rctHealing?: boolean;
  rctOutput?: boolean;
  rctOutputExternal?: boolean;
  rctOutputHealScale?: number;
  rctOutputInstantKillCurses?: boolean;
}

/** Null, as battle cards write it, demands nothing. */
export interface ActionRequirements extends TechniqueRequirements {
  /** It is a domain's own move. */
  domainSpecific?: boolean;
  /** Of the own domain; "any" demands nothing. */
  domainActive?: boolean | 'any' | null;
  opponentDomainActive?: boolean;
  requiresDomainAccess?: boolean;
  requiresDomainCounter?: boolean;
  /** The one answer to a domain that the holder must have. */
  requiresDomainClash?: boolean;
  requiresSimpleDomain?: boolean;
  requiresHollowWickerBasket?: boolean;
  requiresFallingBlossomEmotion?: boolean;
  requiresZeroCeBypass?: boolean;
  requiresNoDomainResponse?: boolean;
  blocksOnTechniqueImbalance?: boolean;
  blocksOnHardClosePressure?: boolean | null;
  requiresMissingHp?: boolean;
  requiresCursedTool?: boolean;
  requiresZeroCe?: boolean;
  minFrame?: number | null;
  minVirtualMass?: number | null;
  mythicalBeastAmberState?: string | null;
  requiresOwnCurseSpiritUnit?: boolean | null;
  requiresLimitlessBlueRedConvergence?: boolean | null;
}

/** How a card is dealt, kept and picked. */
export interface ActionSelection {
  /** Where it comes from. In a hand, how it came there: "draw", "retained", "fixed-injection", "trial-replacement" ... */
  handSource?: string;
  /** Of a card that came outside the draw: what made it. */
  generatedBy?: string;
  playableGeneratedCard?: boolean;
  weight?: number;
  normalHandOnly?: boolean;
  domainHand?: boolean;
  /** How it is painted, where its own words would mislead. */
  skinCategory?: string;

  /** It stays in the hand when it is played. A special card does so only as `retainedSpecialHand`. */
  noRefresh?: boolean;
  retainedPermanent?: boolean;
  retainedSpecialHand?: boolean;
  executionSword?: boolean;
  /** It takes no room in the hand. */
  doesNotCountTowardHandLimit?: boolean;
  ignoreHandSizeLimit?: boolean;
  ignoreHandLimit?: boolean;
  /** It takes none of the turn's picks. */
  ignoreHandSelectionLimit?: boolean;
  ignoreSelectionLimit?: boolean;
  doesNotCountTowardSelectionLimit?: boolean;

  guaranteedPerTurn?: boolean;
  /** Must be played alone, and the sentence that says so. */
  exclusiveHandSelection?: boolean;
  exclusiveSelection?: boolean;
  selectionLockReason?: string;
  /** The gauntlet boss's move that this card answers. */
  karveltCounterFor?: string;
}

/** Mechanics of `mechanic-templates.json`, and mechanisms as authors write them: those are read when played. */
export interface ActionMechanisms {
  mechanicId?: string;
  mechanicIds?: string[];
  mechanismSpec?: JsonRecord;
  specialMechanism?: JsonRecord;
  specialMechanismSpec?: JsonRecord;
  mechanismScript?: string;
  specialMechanismScript?: string;
  resourceSpec?: JsonRecord;
}

/** What a battle card keeps of itself, shared with its document. */
export interface BattleCardParts
  extends Partial<Pick<BattleCard, 'summon' | 'domain' | 'exclusive' | 'selection'>>,
    Pick<BattleCardSpecial, 'atomicEffects' | 'dynamicResourceCost' | 'domainActionScope'> {
  scaling?: CardScaling;
  /** An authored effect may write a part of it, with a profile of its own. */
  accuracy?: Partial<Omit<BattleCard['accuracy'], 'profile'>> & { profile?: string };
}

/** What preparing a battle card leaves on it. */
export interface PreparedCardMarks {
  directRuntimePreparedVersion?: string;
  legacyAtomicMigrationVersion?: string;
  directEffectOperations?: BattleCardOperation[];
  domainActionId?: string;
  directDomainActionRuntime?: BattleDomainActionRuntime;
}

/** A document may hold cards that nobody is dealt. */
export interface ActionReview {
  playableInHandBeta?: boolean;
  futureTemplate?: boolean;
  importableFromMergedPackage?: boolean;
  reviewStatus?: string;
  duplicateStatus?: string;
  draftRole?: string;
}

/** What bosses' tactic cards say. */
export interface TacticCardFields extends BossTacticMarks {
  interactionCategory?: string;
  idempotencyKey?: string;
  /** Of the tactic that seizes the curtain's nails. */
  requiresAnchorOpenings?: number;
}

/** Which of a boss's tactics a card is: one field for each family of bosses. */
export interface BossTacticMarks {
  dravmireTacticId?: string;
  towerTacticId?: string;
  pholbriTacticId?: string;
  abrevothTacticId?: string;
  ysquellGorvashTacticId?: string;
  selviqueSceneTacticId?: string;
  /** The same id again, as the answer that the card gives. */
  towerResponseId?: string;
  pholbriResponseId?: string;
  abrevothResponseId?: string;
  gorvashResponseId?: string;
  selviqueResponseId?: string;
}
