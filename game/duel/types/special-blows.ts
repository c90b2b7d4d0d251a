// The blows that go a way of their own: over a whole side, fused from curses, as a black flash, as positive energy,
// and the general's at the end of a turn.
import type { DamageApplication, DamageMitigation, DuelSide, TargetReport } from '../types.ts';

/** A packet without damage says only the required fields. */
export interface AreaResult {
  aoe: true;
  damagePerTarget: number;
  targetCount: number;
  /** The same sum under both of its names. */
  totalApplied: number;
  applied: number;
  unitTargetCount?: number;
  unitApplications?: { target: Omit<TargetReport, 'intercepted'>; application: DamageApplication }[];
  characterApplication?: DamageApplication;
  defeatedUnits?: { id: string; name: string }[];
}

export interface FusedCurse {
  unitId: string;
  cardId: string;
  actionId: string;
  name: string;
  hp: number;
}

export interface FinisherMultiplier {
  hpMultiplier: number;
  cePoolScore: number;
  ceMultiplier: number;
  totalMultiplier: number;
}

export type FinisherPacket = FinisherConsumption | CopiedFinisher;

interface FinisherDamage {
  consumed: FusedCurse[];
  consumedCount: number;
  totalHp: number;
  damageFromHp: number;
  aoe?: true;
}

export interface FinisherConsumption extends FinisherDamage, Omit<FinisherMultiplier, 'totalMultiplier'> {
  damageMultiplier: number;
  uncappedDamageFromHp: number;
  characterMaxHpDamageRatio: number;
  damageCap?: number;
}

/** A copy has no curses to fuse. */
export interface CopiedFinisher extends FinisherDamage {
  bypassedSpecialResource: true;
  multiplier: { totalMultiplier: 1; copiedFallback: true };
  reason: 'ysmeer-arsenal-copy-special-resource-bypass';
}

interface SpecialBlowLogEntry {
  round: number;
  actorSide: DuelSide;
  actionId: string;
  cardId: string;
}

export type AreaReason = 'maximum-pomberly-aoe' | 'atomic_aoe' | 'range_adjustment_aoe';

export interface AreaLogEntry
  extends SpecialBlowLogEntry,
    Required<Pick<AreaResult, 'damagePerTarget' | 'targetCount' | 'totalApplied' | 'defeatedUnits'>> {
  reason: AreaReason;
  opponentSide: DuelSide;
}

export interface FinisherLogEntry
  extends SpecialBlowLogEntry,
    Omit<FinisherConsumption, 'consumedCount' | 'damageMultiplier'> {
  reason: 'maximum-pomberly-consume';
}

/** Among a card's `effects`. A number that is absent or 0 takes its default. */
export interface RavokaiBlackFlashEffects {
  ravokaiBlackFlash?: boolean;
  ravokaiBlackFlashBaseHpRatio?: number;
  ravokaiBlackFlashGrowthPerHit?: number;
  /** Below 0 there is no ceiling. */
  ravokaiBlackFlashMaxHpRatio?: number;
  ravokaiBlackFlashDamageMultiplier?: number;
  ravokaiBlackFlashTargetMaxHpDamageRatio?: number;
  ravokaiBlackFlashHpHealCurrentRatio?: number;
  ravokaiBlackFlashCeHealCurrentRatio?: number;
  ravokaiBlackFlashStabilityDelta?: number;
}

export interface RavokaiBlackFlashResult {
  directDamage: number;
  sourceDamage: number;
  baseRatio: number;
  damageMultiplier: number;
  maxHpRatio: number;
  targetMaxHpDamageRatio: number;
  uncappedDamage: number;
  damageCap?: number;
  stacksBefore: number;
  stacksAfter: number;
  hpHeal: number;
  ceHeal: number;
  previewOnly?: true;
  evaded?: true;
  /** Of one that hit: its `directDamage` is then what was left behind the defences. */
  directDamageBeforeDefense?: number;
}

export interface RctOutputResult {
  target: TargetReport;
  curseTarget: boolean;
  rctInstantKillImmune: boolean;
  /** A purge that no shell stopped. */
  instantKill: boolean;
  positiveEnergyShell?: { consumed: boolean; remaining: number };
  /** 0 for a purge. */
  healingAmount: number;
  healingScale: number;
  baseHealing: number;
  application: DamageApplication;
}

export interface RctOutputLogEntry
  extends Pick<RctOutputResult, 'curseTarget' | 'rctInstantKillImmune' | 'instantKill' | 'healingAmount'> {
  round: number;
  actorSide: DuelSide;
  actionId: string;
  targetSide: TargetReport['side'];
  targetType: TargetReport['type'];
  targetId: string;
  targetName: string;
  positiveEnergyShellBlocked: boolean;
  positiveEnergyShellRemaining: number;
  /** HP taken or given. */
  applied: number;
}

export interface BlimmerathTurnEndAttackResult {
  side: DuelSide;
  targetSide: DuelSide;
  unitId: string;
  damage: number;
  damageApplied: number;
  damageApplication: DamageApplication;
  damageMitigation?: DamageMitigation;
  instantKill: boolean;
  instantKillReason?: string;
  unitHpAfterRegen: number;
  targetHpAfter: number;
}

/** What a scenario makes of a card's blow: a scale, or the damage itself, which then holds. */
export interface DamageAdjustment {
  applied: boolean;
  scale?: number;
  multiplier?: number;
  damageAfter?: number;
  label?: string;
  detail?: string;
  reason?: string;
  /** The tower's boss also says how hard the blow was, and how it was led. */
  intensity?: string;
  paired?: boolean;
  pulled?: boolean;
}

export interface TowerInverseDamageAdjustment extends DamageAdjustment {
  applied: true;
  scale: number;
  multiplier: number;
  effectiveScale: number;
  damageBefore: number;
  damageAfter: number;
  label: string;
  detail: string;
}

export interface SpecialBlowFields {
  /** Newest first. */
  rctOutputLog?: RctOutputLogEntry[];
}
