// What stands on the battlefield beside the two fighters.
import type { CombatAxis } from '../../character/mechanism-cards.ts';
import type {
  AreaLogEntry,
  DuelBaseStats,
  DuelSide,
  FinisherLogEntry,
  PelldryxLogEntry,
  PerSide,
  RawScore,
  UnitDutyLogEntry,
} from '../types.ts';

export type UnitControl = 'player_controlled' | 'neutral_uncontrolled' | 'neutral_berserk';
export type UnitSide = DuelSide | 'neutral';

/**
 * A summoned unit. Every value has one home: what changes in battle stands on the unit, what it was made with in
 * `unitStats`. A unit that has left play stays in the list, inactive.
 */
export interface BattlefieldUnit extends UnitMarks {
  id: string;
  cardId: string;
  actionId: string;
  name: string;
  label: string;
  /** "neutral" under the two neutral controls, else the owner's. */
  side: UnitSide;
  ownerSide: DuelSide;
  /** Empty for a neutral unit that still counts as its owner's; "neutral" for one that obeys nobody. */
  controllerSide: UnitSide | '';
  control: UnitControl;
  /** "shikigami_zone" or "battlefield". */
  placement: string;
  summonLane?: string;
  zoneLabel?: string;
  tags: string[];
  unitStats: UnitStats;
  hp: number;
  maxHp: number;
  damage: number;
  damageType: string;
  targetingRules: UnitTargetingRules;
  guardRules: UnitGuardRules;
  /** CE each turn; 0 is no upkeep. */
  maintenanceCeCost: number;
  uniqueSummonKey?: string;
  active: boolean;
  /** The card that called it, and the turn. */
  spawnedBy: string;
  spawnedRound: number;
  /** In turns, and the last of them; 0 never expires. */
  durationRounds: number;
  expiresAfterRound: number;
}

/** What befalls a unit later. Every round here is a turn. */
interface UnitMarks {
  defeated?: boolean;
  lastMaintenanceRound?: number;
  expiredRound?: number;
  dismissedRound?: number;
  dismissedReason?: 'maintenance-ce-shortage' | 'maintenance-virtual-mass-shortage';
  removedReason?: 'custom-atomic-destroy' | 'custom-atomic-recall';
  recalledRound?: number;
  maximumPomberlyConsumed?: boolean;
  consumedByActionId?: string;
  consumedRound?: number;
  blimmerathLastRegenRound?: number;
  /** In this turn the hand-sword tool neither strikes nor guards. */
  dravmireSuppressedRound?: number;
  /** The star-rage bird, which lives on virtual mass. */
  starRagePelldryx?: boolean;
  starRageMassAttackBuffRound?: number;
  starRageMassAttackBuffScale?: number;
}

/** What a card or a document says of a unit. */
export interface UnitStats {
  /** At its arrival; the HP and the damage of a standing unit are its own. */
  maxHp?: number;
  currentHp?: number;
  damage?: number;
  damageType?: string;
  control?: UnitControl;
  placement?: string;
  summonLane?: string;
  zoneLabel?: string;
  tags?: string[];
  uniqueSummonKey?: string;
  maintenanceCeCost?: number;
  guardPriority?: number;
  guardRules?: UnitGuardRules;
  targetingRules?: UnitTargetingRules;

  /** Taken off each hit, and the share of the rest that it does not take. */
  block?: number;
  damageReductionRatio?: number;
  /** Its own chance to dodge, as a share or a percentage; the first holds. */
  fixedEvasionRate?: number;
  evasionRate?: number;
  fixedEvasionLabel?: string;

  /** "cursed_tool_object" and "cursed_tool" mark a tool that lies on the field. */
  unitKind?: string;
  battlefieldObjectType?: string;

  actionsPerRound?: number;
  blockIgnoreRatio?: number;
  accuracyProfile?: string;
  evasionAllowed?: boolean;
  deterministicHit?: boolean;
  attackProfile?: UnitAttackProfile;
  /** Ranks by name, their scores, and the combat axes: as a fighter has them. */
  baseStats?: DuelBaseStats;
  raw?: Partial<Record<RawScore, number>>;
  axes?: Partial<Record<CombatAxis, number>>;

  blimmerathTurnEndHpRegen?: number;
  calvenneYsmeerDamageScale?: number;
  calvenneYsmeerCeRegenMultiplier?: number;
  calvenneYsmeerHpRegenMaxRatio?: number;
  /** How much of its summoner's strength the star-rage bird borrows. */
  cePoolDamageScale?: number;
  cePoolMaxMultiplier?: number;
  martialDamageScale?: number;
  martialMaxMultiplier?: number;
  dravmireHandSword?: boolean;
  /** The name by which authored effects find it. */
  customAtomicSummonId?: string;
}

export interface UnitAttackProfile {
  accuracyProfile?: string;
  attackType?: string;
  hitRateModifier?: number;
  damageScale?: number;
  blockIgnoreRatio?: number;
  curseDamageMultiplier?: number;
  deterministicHit?: boolean;
}

export interface UnitGuardRules {
  protectOwner?: boolean;
  interceptsOpponentAttacks?: boolean;
  neverCountsAsGuard?: boolean;
  priority?: number;
}

export interface UnitTargetingRules {
  neverCountsAsGuard?: boolean;
  interceptsOpponentAttacks?: boolean;
  guardPriority?: number;
  /** Whom its own attacks seek. */
  explicitTargetId?: string;
  selectionMode?: string;
  allowUnitInterception?: boolean;
  ignoreEnemyUnits?: boolean;
  /** "character_only" passes the enemy's units by. */
  summonUnitTargetMode?: string;
}

/** The unit that a card calls. */
export interface SummonSpec {
  unitCardId: string;
  unitName?: string;
  ownerSide?: DuelSide;
  control?: UnitControl;
  placement?: string;
  summonLane?: string;
  zoneLabel?: string;
  /** Cards that share it share the limit of one summon a battle. */
  uniqueSummonKey?: string;
  entryDamageDisabled?: boolean;
  durationRounds?: number;
  maintenanceCeCost?: number;
  requiresMaintenanceCardId?: string;
  unitStats?: UnitStats;
}

/** Of a card that keeps a summon going. */
export interface MaintenanceSpec {
  grantsState?: string;
  skipActiveTurn?: boolean;
  /** "all_remaining_ap" spends them all. */
  apCostMode?: string;
  /** The card stays in the hand only while a unit of that card id, or with that tag, is in play. */
  mandatoryWhileUnitActive?: string;
  mandatoryWhileAnyUnitTag?: string | null;
}

export interface MaintenanceResult {
  grantsState: string;
  skipActiveTurn: boolean;
  apCostMode: string;
}

/** Of the finisher that fuses its player's curses. */
export interface MaximumPomberlySpec {
  /** The curses that the player picked. */
  selection?: 'manual';
  unitIds?: string[];
  requiresPriorRoundUnits?: boolean;
  minUnits?: number;
  /** 0 is no limit. */
  maxUnits?: number;
  cooldownRounds?: number;
  hpMultiplier?: number;
  cePoolBonus?: boolean;
  cePoolBonusDivisor?: number;
  cePoolBonusMin?: number;
  cePoolBonusMax?: number;
  /** The most that it takes of a character's `maxHp`; 0 is no limit. */
  characterMaxHpDamageRatio?: number;
  /** What a copy deals, which has no curses to fuse; the first holds. */
  copiedFallbackDamage?: number;
  fallbackDamage?: number;
}

export interface UnitActionFields
  extends Pick<
    UnitStats,
    'calvenneYsmeerDamageScale' | 'calvenneYsmeerCeRegenMultiplier' | 'calvenneYsmeerHpRegenMaxRatio'
  > {
  calvenneYsmeerManifestationDurationRounds?: number;
  maximumPomberlySpec?: MaximumPomberlySpec;
  /** Its side's units attack after it, though it is not the last card of a plan. */
  resolveSummonAssist?: boolean;
  summonSpec?: SummonSpec;
  /** The general whom the card calls fights in its summoner's place. Only its presence is read. */
  blimmerathProxySpec?: object;
  unitStats?: UnitStats;
  guardRules?: UnitGuardRules;
  targetingRules?: UnitTargetingRules;
  maintenanceSpec?: MaintenanceSpec;
  summonEntryDamageDisabled?: boolean;
  /** Ids of the cards that come into the hand with the unit. */
  grantHandCardsOnSummon?: string[];
}

/** What a unit's own card may say beside its `unitStats`. */
export interface UnitTemplateFields
  extends Pick<UnitStats, 'baseStats' | 'raw' | 'axes' | 'attackProfile' | 'maintenanceCeCost'> {
  baseHp?: number;
}

/** The shikigami general that fights in its summoner's place. */
export interface BlimmerathProxyState {
  active: boolean;
  side: DuelSide;
  unitId: string;
  startedRound: number;
  ritualActionId: string;
  /** How often each kind of attack has reached the summoner, up to 4. */
  attackMemory: Record<string, number>;
  endedRound?: number;
  lastLockedAction?: { round: number; actionId: string; label: string };
}

/** The mark of a summon that a side has only once a battle. */
export interface OnceSummonRecord {
  unitId: string;
  unitName: string;
  actionId?: string;
  cardId?: string;
  round?: number;
  uniqueTenShadowsSummon?: true;
  unitCardId?: string;
  uniqueSummonKey?: string;
  oneShotManifestation?: true;
  oneShotStock?: true;
}

/** A unit has come. Only this kind of entry has no reason. */
export interface SummonedLogEntry {
  reason?: undefined;
  round: number;
  actorSide: DuelSide;
  actionId: string;
  cardId: string;
  unitCardId: string;
  unitId: string;
  unitName: string;
  control: UnitControl;
  maintenanceActionId: string;
  grantedHandCards: string[];
  maintenanceCeCost: number;
  uniqueTenShadowsSummon: boolean;
  uniqueYsmeerManifestationSummon: boolean;
  uniqueSummonKey: string;
  uniqueCurseSpiritSummon: boolean;
}

/** Whoever writes another kind of entry adds it here. */
export type SummonLogEntry =
  SummonedLogEntry | PelldryxLogEntry | UnitDutyLogEntry | AreaLogEntry | FinisherLogEntry;

export interface UnitFields {
  battlefieldUnits?: BattlefieldUnit[];
  /** Newest first. */
  summonLog?: SummonLogEntry[];
  blimmerathProxy?: PerSide<BlimmerathProxyState>;
  /** By summon key. */
  tenShadowsSummonState?: PerSide<Record<string, OnceSummonRecord>>;
  ysmeerManifestationSummonState?: PerSide<Record<string, OnceSummonRecord>>;
  curseSpiritSummonState?: PerSide<Record<string, OnceSummonRecord>>;
  /** The turn in which a side's units last attacked. */
  summonAssistState?: PerSide<number>;
  maximumPomberlyState?: PerSide<{ lastUsedRound: number }>;
}
