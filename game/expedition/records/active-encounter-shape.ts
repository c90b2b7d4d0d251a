// What a stored run must hold to start its battle again. The state of a boss is held against that boss's own shape,
// when it is restored.
import {
  type FieldShapes,
  list,
  nullable,
  number,
  optional,
  partial,
  record,
  text,
  truth,
} from '../../base/shape.ts';
import type {
  BossDamageBudgetState,
  CarriedBossState,
  EncounterTerms,
  EnemyCarryover,
  PendingFateHandoff,
  PlayerCombatCarryover,
  VelinActiveEncounter,
} from '../battle/types.ts';
import { bossPreparationBuffShape } from '../document/shapes.ts';
import { historyRewriteShape } from '../run/shapes.ts';
import type { PartyCatalogEntry } from '../types.ts';

/**
 * Describes the two stored forms of a battle: the one that is running and the one that is due
 * after a handoff. Both are built on `TERMS`, which nests the shapes of guest, carryover and buff,
 * so a change there affects both.
 */
const GUEST = record<PartyCatalogEntry>({
  id: text,
  name: text,
  characterId: text,
  aliases: list(text),
  excludeAliases: list(text),
});

const BUDGET = record<BossDamageBudgetState>({
  round: number,
  dealtThisRound: number,
  overflowPressure: number,
  openings: number,
  totalOverflow: number,
});

const CARRYOVER = record<EnemyCarryover>({
  hpRatio: number,
  ceRatio: number,
  bossDamageBudgetState: nullable(BUDGET),
  bossMechanicState: nullable(record<CarriedBossState>({ id: text })),
});

/**
 * `forcedActor` is left out because the two users differ: a handoff stores it under that name,
 * while `recordBattle` writes `forcedActorId`.
 */
const TERMS: FieldShapes<Omit<EncounterTerms, 'forcedActor'>> = {
  guestActor: nullable(GUEST),
  phase: number,
  rotationIndex: number,
  rotationActors: list(text),
  roundOffset: number,
  phaseRoundOffset: number,
  cumulativeEnemyDamage: number,
  enemyCarryover: nullable(CARRYOVER),
  playerCombatCarryover: nullable(record<PlayerCombatCarryover>({ schema: text })),
  bossBuff: nullable(bossPreparationBuffShape),
  fateHandoffUsed: truth,
  fateHandoffFrom: text,
};

/**
 * The options are partial, since `settleTerms` fills in whatever is absent.
 */
export const pendingFateHandoffShape = record<PendingFateHandoff>({
  nodeId: text,
  encounterId: text,
  options: partial<EncounterTerms>({ ...TERMS, forcedActor: text }),
});

/**
 * Has to match what `recordBattle` writes. That function sets neither `phaseStartRound` nor
 * `updatedAt`, so a new record would not fit if they were required.
 */
export const activeEncounterShape = record<VelinActiveEncounter>({
  ...TERMS,
  encounterId: text,
  nodeId: text,
  actorId: text,
  forcedActorId: text,
  disableFateHandoff: truth,
  phaseStartRound: optional(number),
  historyRewrite: historyRewriteShape,
  startedAt: text,
  updatedAt: optional(text),
});
