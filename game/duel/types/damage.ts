// A blow on its way: whom it meets, whether it is evaded, and what is left of it.
import type { JsonRecord } from '../../base/json.ts';
import type {
  BattlefieldUnit,
  CounterState,
  DuelAction,
  DuelResource,
  DuelSide,
  EventEvasionLogEntry,
  KarveltSlot,
  MiraclePreventionResult,
  PerSide,
  UnitSide,
} from '../types.ts';

// Whom it meets

/** Where one packet of damage or healing lands. */
export type DamageTarget = CharacterTarget | UnitTarget;

interface TargetChoice {
  id: string;
  name: string;
  /** Chosen by id, by a plan or by a targeting rule. */
  explicit?: boolean;
  /** A unit took the packet in the character's place. */
  intercepted?: boolean;
  selectionMode?: string;
  /** Of a friend who could be healed. */
  hpRatio?: number;
}

export interface CharacterTarget extends TargetChoice {
  type: 'character';
  resource: DuelResource;
  /** A challenger of the gauntlet who is not on the field stands in a slot. */
  side: DuelSide | KarveltSlot;
}

export interface UnitTarget extends TargetChoice {
  type: 'unit';
  unit: BattlefieldUnit;
  side: UnitSide;
  isBlimmerathProxy?: true;
  /** Of a guard that intercepted: null unless it is a stocked curse. */
  curseSpiritGuardState?: CurseSpiritInterception | null;
}

/** Stands in a result for all whom an area attack met. Nothing is ever dealt to it. */
export interface AreaTarget extends TargetChoice {
  type: 'aoe';
  side: DuelSide;
}

/** Whom a played card or a unit's attack is meant for. */
export interface TargetPlan {
  /** The first two aim positive energy at the own side. */
  target?: 'self' | 'ally' | 'opponent';
  targetSide?: DuelSide;
  selectionMode?: string;
  primaryTargetSide?: DuelSide;
  primaryTargetId?: string;
  explicitTargetId?: string;
  targetTeamId?: string;
  allowUnitInterception?: boolean;
  selectedUnitIds?: string[];
  /** Of the plan that a hand makes for a card. */
  source?: string;
  actorSide?: DuelSide;
  teamModeReady?: boolean;
}

export interface CurseSpiritInterception {
  turn: number;
  count: number;
  unitId: string;
  unitName: string;
}

// Whether it is evaded

export type RolledAccuracyProfile =
  | 'melee'
  | 'weapon'
  | 'execution_sword'
  | 'world_slash'
  | 'technique_projectile'
  | 'technique_bind'
  | 'technique_area';
export type AccuracyProfile = RolledAccuracyProfile | 'none';

/** Only a checked result says more than the first five fields. */
export interface EvasionResult {
  checked: boolean;
  evaded: boolean;
  /** An accuracy profile, or the name of what decided in its place. */
  profile: string;
  hitRate: number;
  roll: number;
  attackerMartial?: number;
  defenderMartial?: number;
  martialDiff?: number;
  defenderEvasionBonus?: number;
  /** The shares that a miss keeps. */
  damageScaleOnMiss?: number;
  ceScaleOnMiss?: number;
  stabilityScaleOnMiss?: number;
  mythicalBeastAmberAoeFullDodge?: boolean;
  keepCardOnMiss?: boolean;
  /** Of a result that a scenario dictates. */
  applied?: boolean;
  canonicalNoHit?: boolean;
  reason?: string;
}

/** A card, or a round event by its profile and label, that is about to be rolled for. */
export interface EvasionQuestion {
  damage: number;
  action?: DuelAction;
  profile?: string;
  label?: string;
}

export interface UnitEvasionResult {
  checked: boolean;
  evaded: boolean;
  profile: 'unit_fixed_evasion';
  evasionRate: number;
  hitRate: number;
  roll: number;
  targetId?: string;
  targetName?: string;
}

/** A card that missed, or a unit that dodged by itself. */
export interface EvasionLogEntry {
  round: number;
  actionId: string;
  actionLabel: string;
  profile: string;
  hitRate: number;
  roll: number;
  actorSide: DuelSide | '';
  /** Of a card. */
  opponentSide?: DuelSide;
  /** Of a unit. */
  defenderSide?: UnitSide;
  evaded?: true;
  targetName?: string;
  detail?: string;
}

/** A word above a side, which the page shows until it expires. */
export interface FloatingCombatText {
  text: string;
  type: 'miss' | 'special';
  side: UnitSide | '';
  createdAt: number;
  expiresAt: number;
}

// What is left of it

/** What one packet did to one target. Amounts are kept to one decimal. */
export interface DamageApplication {
  targetType?: 'character' | 'unit' | 'aoe';
  targetId?: string;
  targetName?: string;
  /** HP really taken, or really given back. */
  applied: number;
  beforeHp?: number;
  afterHp?: number;
  overkill?: number;
  /** By this packet. */
  defeated?: boolean;

  /** Of a unit. */
  blocked?: number;
  reduced?: number;
  blockIgnored?: number;
  blockIgnoreRatio?: number;
  evaded?: true;
  evasion?: UnitEvasionResult;

  /** Of a character. */
  shieldAbsorbed?: number;
  miraclePrevention?: MiraclePreventionResult;
  activityDamageBudget?: DamageLimit;
  inverseDamageCurve?: InverseDamageCurveResolution;
  damageMitigation?: DamageMitigation;

  instantKill?: boolean;
  instantKillAttempted?: true;
  reason?: string;
  positiveEnergyShellBlocked?: true;

  /** Of an area attack. */
  targetCount?: number;
  unitTargetCount?: number;
  characterApplied?: number;
  defeatedUnits?: { id: string; name: string }[];
}

/** What a scenario lets through of a blow against its boss. */
export interface DamageLimit {
  /** It cut the blow, or spent an opening on it. */
  applied: boolean;
  damage: number;
  preventInstantKill: boolean;
  requestedDamage?: number;
  overflow?: number;
  gainedOpenings?: number;
  openings?: number;
  reason?: string;
}

/** Which defence took how much of a packet. */
export interface DamageMitigation extends Partial<StandardPacketFactors> {
  targetSide: DamageTarget['side'];
  targetType: 'character' | 'unit' | 'aoe' | '';
  targetId: string;
  targetName: string;
  incomingBeforeDefense: number;
  afterScaleDefense: number;
  panelDefensePrevented: number;
  scalePrevented: number;
  inversePrevented: number;
  inverseAmplified: number;
  blocked: number;
  reduced: number;
  shieldAbsorbed: number;
  /** The last three together. */
  targetPrevented: number;
  /** What the inverse curve adds is not set against it. */
  totalPrevented: number;
  /** Of a card's own damage. */
  applied?: number;
}

/** What only the account of a standard packet says. */
export interface StandardPacketFactors {
  afterPanelDefense: number;
  afterInverseDamageCurve: number;
  bodyResistanceRatio: number;
  defensePenetrationRatio: number;
  defenderCardBlockScale: number;
  effectiveDefenderCardBlockScale: number;
  defenderIncomingScale: number;
  pendingOutgoingScale: number;
  activeStatusOutgoingScale: number;
  tacticDamageScale: number;
  domainStateScale: number;
  sureHitDefenseScale: number;
  additionalDefenderScale: number;
  /** Only where a reduction budget was drawn on. */
  cappedIncomingHpReduction?: number;
}

/** Blows up to `lowMax` are weak, up to `mediumMax` middling, and strong above it. */
export interface InverseDamageCurveSpec {
  /** The curve acts while its holder has this status. */
  statusId: string;
  lowMax: number;
  mediumMax: number;
  lowScale: number;
  mediumScale: number;
  highScale: number;
}

export interface InverseDamageCurveState extends InverseDamageCurveSpec {
  schema: 'vesk.duel.inverse-damage-curve.v1';
  side: DuelSide;
  sourceCardId: string;
  activatedRound: number;
}

export interface InverseDamageCurveResolution {
  schema: InverseDamageCurveState['schema'];
  applied: true;
  tier: 'low' | 'medium' | 'high';
  statusId: string;
  sourceCardId: string;
  damageBefore: number;
  damageAfter: number;
  scale: number;
  prevented: number;
  amplified: number;
}

/** What a mind that changes bodies would take along. */
export interface BodyHoppingState {
  schema: 'vesk.duel.body-hopping-state.v1';
  side: DuelSide;
  currentHost: { id: string; name: string; maxHp: number; maxCe: number };
  transferPrepared: true;
  preparedRound: number;
  sourceCardId: string;
  preservedResource: {
    ce: number;
    ceRatioCap: number;
    stability: number;
    domainLoad: number;
    counters: NonNullable<CounterState['sides'][DuelSide]>;
  };
  techniqueSnapshot: {
    sourceHostId: string;
    techniqueTags: string[];
    domainId: string;
    hasInnateTechnique: boolean;
  };
  switchCost: { ap: number; ce: number; hpRatio: number };
}

/** What the general has learnt of an attack that reached its summoner. */
export interface BlimmerathAdaptation {
  actionKey: string;
  actionLabel: string;
  countBefore: number;
  countAfter: number;
  damageScale: number;
  originalDamage: number;
  adaptedDamage: number;
  originalStabilityShock: number;
  adaptedStabilityShock: number;
}

export interface BlimmerathDefeat {
  side: DuelSide;
  actorName: string;
  hpBefore: 1;
  hpAfter: number;
  defeated: true;
}

export interface RecontractResolution {
  id: 'recontract_unfinished_ten_shadows_domain';
  treatedAsSureHit: boolean;
  damageBefore: number;
  damageAfter: number;
  damageMultiplier: number;
  reason: string;
}

export interface DamageActionFields {
  bypassGuard?: boolean;
  /** As their authors wrote them: they are read when the card is played. */
  inverseDamageCurve?: JsonRecord;
  bodyHopping?: JsonRecord;
  specialResolution?: {
    unfinishedTenShadowsDomainRule?: {
      damageMultiplier?: number;
      treatedAsSureHit?: boolean;
      reason?: string;
    };
  };
}

export interface DamageFields {
  /** Newest first. */
  evasionLog?: (EvasionLogEntry | EventEvasionLogEntry)[];
  floatingCombatText?: FloatingCombatText | null;
  curseSpiritGuardInterceptState?: PerSide<CurseSpiritInterception>;
  inverseDamageCurve?: PerSide<InverseDamageCurveState>;
  bodyHoppingState?: PerSide<BodyHoppingState>;
}
