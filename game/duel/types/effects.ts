// What playing a card changes: one flat vocabulary for every action, whoever wrote it and in whichever form.
import type {
  CardEffect,
  DomainEffects,
  DuelStatusEffect,
  RavokaiBlackFlashEffects,
  TechniqueEffects,
} from '../types.ts';

/** The effects of a card that prints numbers repeat them. */
export interface DuelEffects
  extends CardEffect,
    TurnScales,
    ResourceChanges,
    StatusChanges,
    TurnRules,
    DomainEffects,
    RavokaiBlackFlashEffects,
    TechniqueEffects {}

/** With the card's mechanics. Its two lists hold the single statuses too, so whoever applies them reads only those. */
export type MergedEffects = DuelEffects &
  Required<Pick<DuelEffects, 'weightDeltas' | 'opponentWeightDeltas' | 'selfStatuses' | 'opponentStatuses'>>;

/** Factors for the rest of the player's turn; absent is 1. */
export interface TurnScales {
  outgoingScale?: number;
  incomingHpScale?: number;
  incomingCeScale?: number;
  /** On the three parts of the opponent's domain. */
  sureHitScale?: number;
  domainPressureScale?: number;
  manualAttackScale?: number;
  domainLoadScale?: number;
  /** On this card alone. */
  damageScale?: number;
}

/** What aims at the opponent lands with the blow. Stability is a share of 1. */
export interface ResourceChanges {
  stabilityDelta?: number;
  opponentStabilityDelta?: number;
  opponentDomainLoadDelta?: number;
  /** The share of the opponent's regeneration that is disturbed. */
  opponentRegenInterference?: number;
  /** HP lost by a player whose stability is low. */
  lowStabilityHpRecoil?: number;
  selfCeRestoreFlat?: number;
  selfHpCostFlat?: number;
  selfHpCostRatio?: number;
  selfHpCostNonlethal?: boolean;
  selfCounterOperations?: CardCounterOperation[];
  opponentCounterOperations?: CardCounterOperation[];
  /** By family of round events. */
  weightDeltas?: Record<string, number>;
  opponentWeightDeltas?: Record<string, number>;
}

/** The counter's own definition has the last word on its label, bounds and format. */
export interface CardCounterOperation {
  namespace?: string;
  counterId?: string;
  delta?: number;
  label?: string;
  min?: number;
  max?: number;
  format?: string;
}

export interface StatusChanges {
  selfStatus?: DuelStatusEffect;
  opponentStatus?: DuelStatusEffect;
  selfStatuses?: DuelStatusEffect[];
  opponentStatuses?: DuelStatusEffect[];
  delayedSelfStatuses?: DelayedStatus[];
  durationRounds?: number;
}

export interface DelayedStatus extends DuelStatusEffect {
  /** Turns from the play until it counts. */
  triggerDelayTurns?: number;
}

export interface TurnRules {
  activateDomain?: boolean;
  releaseDomain?: boolean;
  evasionBonus?: number;
  hitRateModifier?: number;
  /** The card's block lowers the damage of this turn. */
  blockToIncomingScale?: boolean;
  incomingHpReductionCap?: number;
  incomingHpReductionCapFromBloodHpCostMultiplier?: number;
  consumeOutgoingScaleOnDamage?: boolean;
  /** The next attack meets everybody on the other side, at this scale. */
  rangeAdjustment?: boolean;
  rangeAdjustmentDamageScale?: number;
  instantKillOnHit?: boolean;
  /** No guard steps in front of it. */
  bypassGuard?: boolean;
  requiresCursedTool?: boolean;
  specialConstitutionEffect?: string;
  rctOutputExternal?: boolean;
  rctOutputHealScale?: number;
  rctOutputInstantKillCurses?: boolean;
  /** Cards that enter the hand with the summoned unit. */
  grantHandCardsOnSummon?: string[];
  summonBlimmerathProxy?: boolean;
  maximumPomberlyConsumeCurseSpirits?: boolean;
  calvenneTruePureLoveCannon?: boolean;
  /** The companion's arsenal: opens it, and is played for nothing. */
  ysmeerArsenalNextTurnSpecialHand?: boolean;
  ysmeerArsenalFreeUse?: boolean;
}
