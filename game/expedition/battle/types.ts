// The records of a night's battle: what the duel carries while it runs, and what the run keeps to start it again.
import type { DuelActivityContext, DuelBattle } from '../../duel/types.ts';
import type {
  BossMission,
  BossPreparationBuff,
  HistoryRewriteState,
  PartyCatalogEntry,
  VelinPartyMember,
} from '../types.ts';

/**
 * Where a fight stands when one of its battles begins. A fight is several battles when somebody takes over from a
 * fallen ally, when the party takes turns, or when the page was closed in the middle of it.
 */
export interface EncounterTerms {
  /** The member who must fight; empty where the player chooses. */
  forcedActor: string;
  guestActor: PartyCatalogEntry | null;
  phase: number;
  rotationIndex: number;
  rotationActors: string[];
  /** The rounds that earlier battles took, of the fight and of its phase. */
  roundOffset: number;
  phaseRoundOffset: number;
  cumulativeEnemyDamage: number;
  enemyCarryover: EnemyCarryover | null;
  playerCombatCarryover: PlayerCombatCarryover | null;
  bossBuff: BossPreparationBuff | null;
  fateHandoffUsed: boolean;
  /** The member who fell. */
  fateHandoffFrom: string;
}

export interface EncounterOptions extends Partial<EncounterTerms> {
  allowedIds?: string[];
  /** Of the member choice. */
  title?: string;
}

/** The run's record of its running battle. */
export interface VelinActiveEncounter extends Omit<EncounterTerms, 'forcedActor'> {
  encounterId: string;
  nodeId: string;
  actorId: string;
  forcedActorId: string;
  disableFateHandoff: boolean;
  phaseStartRound?: number;
  historyRewrite: HistoryRewriteState;
  startedAt: string;
  updatedAt?: string;
}

/** The next battle of a fight, which is due and has not begun. */
export interface PendingFateHandoff {
  nodeId: string;
  encounterId: string;
  options: Partial<EncounterTerms>;
}

/** The enemy as one battle leaves it to the next. */
export interface EnemyCarryover {
  hpRatio: number;
  ceRatio: number;
  bossDamageBudgetState: BossDamageBudgetState | null;
  bossMechanicState: CarriedBossState | null;
}

/** A boss extends these two with what it keeps, and holds them against its own shapes when they come back. */
export interface CarriedBossState {
  /** Of the mechanic. */
  id: string;
}
export interface PlayerCombatCarryover {
  schema: string;
}

export interface BossDamageBudgetState {
  /** The turn to which `dealtThisRound` belongs. */
  round: number;
  dealtThisRound: number;
  /** What was cut from blows and has not yet bought an opening. */
  overflowPressure: number;
  openings: number;
  totalOverflow: number;
}

/** One record for the whole battle, shared by reference. Each boss declares its own state into it. */
export interface VelinActivityContext
  extends DuelActivityContext,
    Omit<EncounterTerms, 'forcedActor' | 'guestActor' | 'enemyCarryover' | 'playerCombatCarryover'> {
  type: 'velin';
  cardKey: string;
  runId: string;
  nodeId: string;
  encounterId: string;
  actorId: string;
  forcedActorId: string;
  guestActor: VelinPartyMember | null;
  guestActorDefinition: PartyCatalogEntry | null;
  disableFateHandoff: boolean;

  phase: number;
  roundOffset: number;
  /** The battle's round at which the phase began. */
  phaseStartRound: number;

  bossMechanicId: string;
  bossMission: BossMission | null;
  historyRewrite: HistoryRewriteState;
  bossPreparationAppliedId?: string;
  bossDamageBudgetState?: BossDamageBudgetState;

  damageBoostRatio: number;
  initialEnemyHp: number;
  lastTrackedEnemyHp: number;
}

export interface VelinBattle extends DuelBattle {
  activityContext: VelinActivityContext;
  /** Its end has been written into the run. */
  __velinResultHandled?: boolean;
}

declare module '../../duel/types/resource.ts' {
  interface DuelStatusEffect {
    /** The night put it on: for all its battles, or for this one. */
    permanentForActivity?: boolean;
    temporaryForEncounter?: boolean;
    rankDeltas?: Record<string, number>;
  }
}
