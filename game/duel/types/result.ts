// What playing one card did, or why it was not played. The log, the round, the gauntlet and the expedition read a
// card's outcome here and nowhere else.
import type { CardCounterChange } from '../actions/counter-operations.ts';
import type { BattleCardSettlement } from '../battle-cards/settlement.ts';
import type { DuelCardFinalPreview } from '../cards/numbers/final-numbers.ts';
import type { SpecialActionResult } from '../constitutions/cards.ts';
import type { TacticActionModifiers, TacticDefenseModifiers } from '../tactics/modifiers.ts';
import type {
  AreaResult,
  AreaTarget,
  BattlefieldUnit,
  BlimmerathAdaptation,
  BodyHoppingState,
  CustomAtomicReport,
  CustomAtomicRuntime,
  DamageApplication,
  DamageMitigation,
  DamageTarget,
  DomainActionResult,
  DuelSide,
  EvasionResult,
  FinisherPacket,
  InverseDamageCurveResolution,
  InverseDamageCurveState,
  MaintenanceResult,
  PerSide,
  RavokaiBlackFlashResult,
  RctOutputResult,
  RecontractResolution,
  RefusedBlood,
  SummonAssist,
  SummonUpkeep,
  TechniqueResults,
  TowerInverseDamageAdjustment,
} from '../types.ts';

/** `blocked` tells the two apart. */
export type DuelActionOutcome = DuelActionResult | DuelActionRefusal;

/** Nothing was paid. Beside its reason it carries at most one word of the gate that refused. */
export interface DuelActionRefusal extends Pick<TechniqueResults, 'copyBlade'> {
  applied: false;
  blocked: true;
  reason: string;
  costCe: 0;
  hpCost: 0;
  duplicateSummonBlocked?: true;
  tacticalResourceKind?: string;
  bloodManipulation?: RefusedBlood;
  customAtomic?: CustomAtomicRuntime;
}

/** A pass and an announced world slash have no strike to tell of. */
export interface DuelActionResult extends ResourceDeltas, Partial<StrikeReport>, MechanicRecords {
  blocked?: never;
  /** What was really paid. A pass names no price in HP. */
  costCe: number;
  hpCost?: number;
  /** What was sent to the target, after all scales and the roll. */
  directDamage: number;
  mechanicsApplied: AppliedMechanic[];
  passTurn?: true;
  delayedWorldSlash?: true;
  /** Of a pass; any other card tells of them in `customAtomic`. */
  customAtomicTimers?: NonNullable<CustomAtomicReport['timers']>;
}

/** Measured from before the upkeep of the actor's units and the card's own price. */
export interface ResourceDeltas {
  actorCe: number;
  actorHp: number;
  actorStability: number;
  actorDomainLoad: number;
  opponentHp: number;
  opponentStability: number;
  opponentDomainLoad: number;
  domainActivated: boolean;
  domainReleased: boolean;
}

export interface AppliedMechanic {
  id: string;
  label: string;
  logTemplate: string;
}

/** What every card that is played to its end reports. */
export interface StrikeReport {
  directDamageBeforeScale: number;
  /** HP really taken, and what the target's own block, reduction and shields kept off. */
  damageApplied: number;
  damageBlocked: number;
  /** The healing that the card brings, and the HP that the actor really got back. */
  directHealing: number;
  actorHealing: number;
  instantKillOnHit: boolean;
  blackFlashTriggered: boolean;
  blackFlashLabel: string;
  guardIntercepted: boolean;
  tactic: TacticReport;
}

/** The actor's tactic, and the last two of the opponent's. */
export interface TacticReport
  extends Pick<
      TacticActionModifiers,
      'category' | 'damageScale' | 'ceCostScale' | 'healingScale' | 'blockScale' | 'hitRateBonus'
    >,
    Pick<TacticDefenseModifiers, 'incomingDamageScale' | 'evasionBonus'> {
  id: TacticActionModifiers['tacticId'];
  label: string;
}

/** A mechanic that took part files its record here, under its name. */
export interface MechanicRecords extends TechniqueResults {
  numericPreview?: DuelCardFinalPreview;
  /** These four are of a battle card. */
  directCard?: true;
  directScaling?: BattleCardSettlement['multipliers'];
  highCeActive?: boolean;
  directCeDamage?: number;
  directShield?: number;
  directCounters?: { self: CardCounterChange[]; opponent: CardCounterChange[] };
  blockIncomingHpScale?: number;
  healingBlockedByDefeat?: true;

  /** Only of a card that had damage to scale. */
  damageScale?: DamageScaleSummary;
  towerInverseDamageAdjustment?: TowerInverseDamageAdjustment;
  /** Only where it was checked. */
  evasion?: EvasionResult;
  damageTarget?: TargetReport;
  damageApplication?: DamageApplication;
  damageMitigation?: DamageMitigation;
  /** What the defender's curve made of the blow, and the curve that this card laid. */
  inverseDamageCurve?: InverseDamageCurveResolution;
  inverseDamageCurveActivated?: InverseDamageCurveState;

  /** These three say that a window was spent, also on a miss. */
  blackFlashDamageBefore?: number;
  blackFlashDamageBonus?: number;
  blackFlashSourceActionId?: string;
  ravokaiBlackFlash?: RavokaiBlackFlashResult;

  rangeAdjustment?: { aoe: true; damageScale: number; result: AreaResult };
  atomicAoe?: { aoe: true; scope: string; damageScale: number; result?: AreaResult };
  maximumPomberly?: FinisherPacket & { aoeResult?: AreaResult };
  reverseCursedTechniqueOutput?: RctOutputResult;
  specialResolution?: RecontractResolution;
  specialConstitution?: SpecialActionResult;
  bodyHopping?: BodyHoppingState;

  summon?: SummonReport;
  maintenance?: MaintenanceResult;
  summonUpkeep?: SummonUpkeep;
  summonAssist?: SummonAssist;
  blimmerathProxy?: RitualReport;
  blimmerathAdaptation?: BlimmerathAdaptation;

  domainSpecific?: DomainActionResult;
  customAtomic?: CustomAtomicReport;
}

/** Names the target, and holds on to neither its resource nor its unit. */
export interface TargetReport extends Pick<DamageTarget | AreaTarget, 'type' | 'id' | 'name' | 'side'> {
  intercepted: boolean;
  selectionMode: string;
}

export interface SummonReport
  extends Pick<BattlefieldUnit, 'side' | 'ownerSide' | 'control' | 'hp' | 'maxHp' | 'damage'> {
  unitId: string;
  unitName: string;
  maintenanceActionId: string;
  grantedHandCards: string[];
}

export type RitualReport =
  { active: true; side: DuelSide; unitId: string; name: string } | { active: false; reason: string };

/** Every factor between a card's base damage and what it sent. An optional one stands only where it counted. */
export interface DamageScaleSummary {
  pendingOutgoingScale: number;
  activeStatusOutgoingScale: number;
  /** The card's own, with those of a boss and of an area attack. */
  effectDamageScale: number;
  activityBossMechanicScale?: number;
  activityBossMechanicReason?: string;
  tacticDamageScale: number;
  tacticId: TacticActionModifiers['tacticId'];
  initiativeCostScale?: number;
  initiativeDefenseScale?: number;
  rangeAdjustment?: true;
  rangeAdjustmentDamageScale?: number;
  calvenneYsmeerManifestDamageScale?: number;
  calvenneTruePureLoveCannonCePoolScale?: number;
  atomicDamagePolicy?: 'target-defense-only';
  unopposedDomainAttackScale?: number;
  unopposedDomainDefenseScale?: number;
  towerInverseScale?: number;
  towerInverseEffectiveScale?: number;
  towerInverseReason?: string;
  towerInverseDamageBefore?: number;
  towerInverseDamageAfter?: number;

  defenderIncomingHpScale: number;
  defenderCardBlockScale: number;
  effectiveDefenderCardBlockScale: number;
  blockIgnoreRatio?: number;
  /** The defender's reduction budget before this blow. */
  defenderIncomingHpReductionCap?: number;
  panelDefensePreventedDamage: number;
  total: number;
  cappedIncomingHpReduction?: number;
  uncappedIncomingHpReduction?: number;
  remainingIncomingHpReductionCap?: number;
  damageBeforeDefenderScale: number;
  damageAfterDefenderScale: number;
  defenderPreventedDamage: number;

  damageAfterDefenderScaleBeforeInverse?: number;
  damageAfterInverseDamageCurve?: number;
  inverseDamageCurveTier?: InverseDamageCurveResolution['tier'];
  inverseDamageCurveScale?: number;
}

// A locked defence

export interface PrimedCard {
  actionId: string;
  label: string;
  blockScale: number;
  incomingHpScale: number;
  reductionCap: number;
}

export interface DefensePriming {
  /** At least one card had a defence. */
  applied: boolean;
  primed: true;
  side: DuelSide;
  actions: PrimedCard[];
}

export interface DefensePrimeState {
  turn: number;
  sides: PerSide<DefensePriming>;
  /** By `side:card`: how many such cards have their defence in the context already. */
  consumable: Record<string, number>;
}

export interface SettlementFields {
  defensePrimeState?: DefensePrimeState | undefined;
  /** Newest first, at most eight. */
  towerBossMechanicErrors?: { actionId: string; mechanicId: string; message: string }[];
}
