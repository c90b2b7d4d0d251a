// What summoned units do by themselves: they come, are paid for, and attack at the end of their side's turn.
import type {
  BattlefieldUnit,
  DamageApplication,
  DamageMitigation,
  DamageTarget,
  DuelSide,
  HandCard,
} from '../types.ts';

export interface SummonResult {
  unit: BattlefieldUnit;
  maintenanceCard: HandCard | null;
  grantedHandCards: HandCard[];
}

/** Every `round` here is a turn. */
export interface SummonUpkeep {
  round: number;
  side: DuelSide;
  paid: { id: string; name: string; costCe?: number; costVirtualMass?: number }[];
  dismissed: {
    id: string;
    name: string;
    requiredCe?: number;
    availableCe?: number;
    requiredVirtualMass?: number;
    availableVirtualMass?: number;
  }[];
}

export interface SummonAssist {
  round: number;
  side: DuelSide;
  /** Of all attacks, also of those that the two lists leave out. */
  damage: number;
  stabilityShock: number;
  attacks: SummonAttack[];
  units: { id: string; name: string; damage: number; actionsPerRound: number }[];
}

export interface UnitHitRate {
  hitRate: number;
  attackerMartial: number;
  defenderMartial: number;
  attackerTacticHitBonus: number;
  /** The three below together. A unit borrows none of them from its owner. */
  defenderEvasionBonus: number;
  defenderActionEvasionBonus: number;
  defenderStatusEvasionBonus: number;
  defenderTacticEvasionBonus: number;
}

/** One attack of a unit. A suppressed one has neither a target nor a hit rate. */
export interface SummonAttack extends Partial<UnitHitRate> {
  unitId: string;
  unitName: string;
  /** From 1. */
  attackIndex: number;
  attackType: string;
  /** The unit's own damage, what it sent, and what arrived. */
  base: number;
  damage: number;
  damageApplied: number;
  damageScale: number;
  stabilityShock: number;
  evaded: boolean;
  roll?: number;
  deterministicHit?: true;
  domainDamageScale?: number;
  activityBossMechanicScale?: number;
  activityBossMechanicReason?: string;
  unitHpAfterRegen?: number;
  instantKill?: true;
  instantKillReason?: string;
  blockIgnoreRatio?: number;
  target?: {
    type: DamageTarget['type'];
    id: string;
    name: string;
    intercepted: boolean;
    selectionMode: string;
  };
  damageApplication?: DamageApplication;
  damageMitigation?: DamageMitigation;
  suppressed?: true;
  suppressedReason?: string;
}

export type UnitDutyLogEntry =
  | { reason: 'duration-expired'; round: number; unitId: string; unitName: string; ownerSide: DuelSide }
  | ({ reason: 'summon-maintenance-upkeep'; actorSide: DuelSide } & Omit<SummonUpkeep, 'side'>)
  | ({ reason: 'friendly-summon-assist'; actorSide: DuelSide } & Omit<
      SummonAssist,
      'side' | 'stabilityShock'
    >);
