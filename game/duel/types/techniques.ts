// What the technique families read on a card and mark on it, keep on a battle and file in a result.

import type { DisasterKind, TacticalKind } from '../counters/stock-kinds.ts';
import type { ScaledDamage } from '../special-abilities/types.ts';
import type {
  ArsenalDraw,
  BlackBirdActionFields,
  BlackBirdResult,
  BloodActionFields,
  BloodResult,
  CopyActionFields,
  CopyBladeResult,
  CopyMarks,
  DamageApplication,
  DuelSide,
  PerSide,
  ProjectionActionFields,
  ProjectionResult,
  StarRageActionFields,
  StarRageResult,
} from '../types.ts';

// On a card

export interface TechniqueActionFields
  extends StockActionFields,
    LifeDrainValues,
    BloodActionFields,
    StarRageActionFields,
    BlackBirdActionFields,
    ProjectionActionFields,
    CopyActionFields {
  weaponInventoryCurse?: { inventory?: AuthoredInventoryTool[] };
  kelzornOrbit?: { durationRounds?: number };
  /** "release_available", "normal" or "released", where its requirements do not say it. */
  mythicalBeastAmberState?: string;
}

/** What a card pays from a stock and adds to it. An authored maximum lifts nothing, so none is read. */
export interface StockActionFields extends TicketAndRopeAmounts {
  comedianHumorCost?: number;
  comedianHumorGain?: number;
  comedianColdGain?: number;
  comedianColdReduce?: number;
  /** May be negative. */
  comedianTabooGain?: number;
  wexmoorStanceCost?: number;
  wexmoorStanceGain?: number;
  /** Any text: the gate refuses a kind that it does not know. */
  disasterResourceKind?: string;
  disasterResourceCost?: number;
  disasterResourceGain?: number;
  tacticalResourceKind?: string;
  tacticalResourceCost?: number;
  tacticalResourceGain?: number;
  /** The gain is a burden, and may not pass the maximum. */
  tacticalResourceStrain?: boolean;
  /** Of disaster and tactical gains; anything but "onHit" gains at once. */
  resourceGainTiming?: string;
}

interface TicketAndRopeAmounts {
  drisquaneCost?: number;
  contractTicketCost?: number;
  contractTicketGain?: number;
}

/** Under a card's `requirements`. Rope and tickets are paid from here too; the others only have to be there. */
export interface TechniqueRequirements extends TicketAndRopeAmounts {
  comedianHumorCost?: number;
  wexmoorStanceCost?: number;
  disasterResourceCost?: number;
  minRecallVirtualMass?: number;
}

export interface LifeDrainValues {
  /** Share of the damage that comes back as HP, and the most that does; a cap of 0 is none. */
  lifeDrainHpRatio?: number;
  lifeDrainHpCap?: number;
  lifeDrainCeRestore?: number;
}

/** Among a card's `effects`. */
export interface TechniqueEffects extends LifeDrainValues, CopyMarks {
  /** Announces the slash for the next turn instead of striking. */
  karveltBoundWorldSlash?: boolean;
  karveltImmediateWorldSlash?: boolean;
  karveltSecondLifeBoundWorldSlash?: boolean;
  mythicalBeastAmberChargeDelta?: number;
  mythicalBeastAmberChargeDamageScale?: number;
  mythicalBeastAmberFractureDelta?: number;
}

export interface AuthoredInventoryTool {
  id?: string;
  label?: string;
  name?: string;
  bonusKind?: string;
  value?: number;
}

export interface InventoryTool {
  id: string;
  label: string;
  bonusKind: 'damageScale' | 'blockIgnoreRatio' | 'hitRateModifier';
  value: number;
}

/** The tool whose bonus a cursed-tool card carries. */
export interface WeaponLoadoutRuntime extends Pick<InventoryTool, 'bonusKind' | 'value'> {
  stateSide: DuelSide;
  unitId: string;
  equippedId: string;
  equippedLabel: string;
}

export interface TrackingScreenRuntime {
  activeTrackCount: number;
  trackIds?: string[];
  blockBonus: number;
  zoneControlApplied: boolean;
}

export interface AngelRuntime {
  active: true;
  vulnerable: boolean;
  techniqueTarget: boolean;
  /** An extinguishing card that met a vulnerable target. */
  enhanced: boolean;
}

// On a battle

export interface TechniqueFields {
  weaponInventoryCurseState?: PerSide<WeaponInventoryState>;
  kelzornOrbitState?: PerSide<OrbitState>;
  /** How many of the star-rage bird have been called. */
  starRagePelldryxSeq?: number;
  /** In the order in which they were promised. */
  ysmeerArsenalPending?: PerSide<ArsenalDraw[]>;
  /** Newest first. */
  miracleLog?: (MiraclePreventionResult & { round: number; source: string })[];
}

/** Every cycle writes it anew. All its rounds are turns. */
export interface WeaponInventoryState {
  ownerSide: DuelSide;
  unitId: string;
  uniqueSummonKey: string;
  inventory: InventoryTool[];
  equippedIndex: number;
  equipped: InventoryTool | null;
  pendingUses: number;
  maxPendingUses: 1;
  cycleCount: number;
  lastCycledRound: number;
  /** Whether the curse was alive at the last cycle. */
  active: boolean;
  lastConsumedRound?: number;
  lastConsumedBy?: string;
}

/** The turns on which the tracks count, first and last included. */
interface OrbitSpan {
  startedRound: number;
  durationRounds: number;
  expiresAfterRound: number;
}

export interface OrbitState extends OrbitSpan {
  ownerSide: DuelSide;
  sourceActionId: string;
  lastRefreshedRound: number;
  tracks: OrbitTrack[];
  activeTrackCount: number;
}

export interface OrbitTrack extends OrbitSpan {
  id: string;
  label: string;
  /** Empty when the summon failed. */
  unitId: string;
  unitUniqueKey: string;
  active: boolean;
}

/** What the mechanic of the boss who stocks miracles may say; absent or 0 takes the default. */
export interface MiracleHuntSettings {
  miracleShockIncomingHpScale?: number;
  miracleShockOutgoingScale?: number;
  weakTargetThreshold?: number;
  weakTargetDamageMultiplier?: number;
  fenstrowRatioFollowupMultiplier?: number;
  finiteMiracles?: boolean;
  disableActiveMiracleCards?: boolean;
}

export interface BossMechanicDamageScale {
  scale: number;
  /** Empty when nothing applies. */
  reason: string;
  /** What the adapting general has adapted to. */
  phenomenon?: string;
  phenomenonLabel?: string;
}

// In a result

/** Each stands only when its step had something to tell. */
export interface TechniqueResults {
  weaponInventoryCurse?: WeaponCycleResult | WeaponLoadoutUse;
  kelzornOrbit?: OrbitResult | TrackingScreenRuntime;
  drisquane?: { lengthBefore: number; lengthAfter: number; cost: number; maxLength: number };
  contractTickets?: ContractTicketResult;
  comedian?: Record<'before' | 'after' | 'delta', ComedianState>;
  wexmoorGuard?: StockChange;
  directDomainAction?: DirectDomainActionResult;
  disasterResource?: StockResult<DisasterKind>;
  tacticalHumanResource?: StockResult<TacticalKind>;
  lifeDrain?: LifeDrainResult;
  bloodManipulation?: BloodResult;
  starRage?: StarRageResult;
  blackBirdManipulation?: BlackBirdResult;
  projectionSorcery?: ProjectionResult;
  mythicalBeastAmber?: AmberSummary & { chargeDamage?: ScaledDamage | undefined };
  copyBlade?: CopyBladeResult;
  ysmeerArsenalPending?: ArsenalDraw;
  /** Of a copy that dealt less for the stock that it did without. */
  ysmeerArsenalCopiedSpecialResourceBypass?: { damageScale: number; bloodExcluded: boolean };
}

/** `specialRuntime`: its rules ran, and neither released nor cracked it. */
export interface AmberSummary {
  released?: true;
  fractureBefore?: number;
  fractureAfter?: number;
  specialRuntime?: true;
}

export interface StockChange {
  before: number;
  after: number;
  delta: number;
}

/** A payment whose gain may wait for the hit. An evaded card keeps its `pendingGain` and never gets it. */
export interface StockResult<Kind> extends StockChange {
  kind: Kind;
  cost: number;
  gain: number;
  gainTiming: 'onHit' | 'onUse';
  appliedGain: number;
  pendingGain: number;
  max: number;
}

export interface ContractTicketResult {
  ticketsBefore: number;
  ticketsAfter: number;
  /** What was really spent. */
  cost: number;
  /** What the card promises, also where the stock cannot hold it. */
  gain: number;
  maxTickets: number;
}

export interface ComedianState {
  humor: number;
  cold: number;
  taboo: number;
}

export interface WeaponCycleResult
  extends Pick<WeaponInventoryState, 'unitId' | 'equipped' | 'pendingUses' | 'cycleCount' | 'active'> {
  /** This cycle summoned the curse. */
  created: boolean;
  inventorySize: number;
}

export interface WeaponLoadoutUse extends Omit<WeaponLoadoutRuntime, 'stateSide'> {
  pendingUses: number;
  consumed: true;
}

export interface OrbitResult extends Omit<OrbitSpan, 'startedRound'> {
  createdUnitIds: string[];
  unitIds: string[];
  trackIds: string[];
  activeTrackCount: number;
}

export interface DirectDomainActionResult {
  domainId: string;
  actionId: string;
  /** The change that was really made. */
  selfStabilityDelta: number;
  automaticDamage: number;
  automaticDamageApplied: number;
  damageApplication?: DamageApplication;
}

export interface LifeDrainResult {
  active: true;
  triggered: boolean;
  damageApplied: number;
  hpRatio: number;
  hpCap: number;
  hpRestored: number;
  ceRestored: number;
  reason: 'damage_drain' | 'no_applied_damage' | 'non_character_target' | 'actor_defeated';
}

export interface MiraclePreventionResult {
  triggered: true;
  side: DuelSide;
  beforeStock: number;
  afterStock: number;
  hpBeforeDamage: number;
  attemptedDamage: number;
  /** Where the damage had left the HP: 0 or below. */
  attemptedHp: number;
  hpAfter: 1;
  preventedLethalDamage: number;
}
