// The layer of a run that knows stages, lanes, causal keys and boons.
import type { BattleModifier, BoonEffect, BoonTradeoff } from './config.ts';
import type { NodeType } from './run.ts';

export interface ExpeditionState {
  schema: string;
  runId: string;
  currentStageId: string;
  currentPlan: StagePlan | null;
  stageHistory: FinishedStage[];
  /** One for the whole night. */
  routeShift: RouteShift;
  causalKeys: Record<string, HeldCausalKey>;
  keyVictories: KeyVictory[];
  boons: Record<string, HeldBoon>;
  boonHistory: BoonRecord[];
}

/** How hard a stage is. Nothing but the stage decides it. */
export interface StageDangerSnapshot {
  stageId: string;
  stageOrder: number;
  label: string;
  location: string;
  danger: number;
  enemyBaseHp: number;
  enemyBaseCe: number;
  hpMultiplier: number;
  ceMultiplier: number;
  enemyOutgoingScale: number;
  techniqueChance: number;
  mainlineFloorHp: number;
  mainlineFloorCe: number;
  customCapHp: number;
  customCapCe: number;
}

export interface StagePlan {
  schema: string;
  id: string;
  stageId: string;
  stageLabel: string;
  stageOrder: number;
  routeId: string;
  selectedLaneId: string;
  /** The progress, which a route shift carries over to the other lane. */
  completedRouteNodes: number;
  lanes: ExpeditionLane[];
  seedKey: string;
}

export interface ExpeditionLane {
  id: string;
  label: string;
  subtitle: string;
  description: string;
  riskText: string;
  rewardText: string;
  /** The lane that follows the orders given in the field. */
  canonGuidance: boolean;
  battleModifier: BattleModifier;
  nodes: LaneNode[];
}

/** Becomes a node of the run when it is reached. */
export interface LaneNode {
  kind: 'expedition';
  expeditionGenerated: true;
  id: string;
  type: NodeType;
  action: string;
  encounterId: string;
  label: string;
  lane: string;
  routeArchetypeId: string;
  routeIndex: number;
  routeTotal: number;
  location: string;
  detail: string;
  causalKey: CausalKey | null;
}

/** What the dangerous end of a lane leaves: history can be rewritten only with enough of them. */
export interface CausalKey {
  id: string;
  kind: string;
  stageId: string;
  label: string;
}

export interface HeldCausalKey extends CausalKey {
  nodeId: string;
  acquiredAt: string;
}

export interface FinishedStage {
  stageId: string;
  laneId: string;
  completedAt: string;
}

export interface RouteShift {
  available: boolean;
  used: boolean;
  fromLaneId: string;
  toLaneId: string;
  stageId: string;
  usedAtNodeId: string;
}

export interface KeyVictory {
  encounterId: string;
  nodeId: string;
  stageId: string;
  completedAt: string;
}

export interface HeldBoon {
  id: string;
  label: string;
  stacks: number;
  effect: BoonEffect;
  tradeoff: BoonTradeoff;
}

export interface BoonRecord {
  id: string;
  label: string;
  stacks: number;
  encounterId: string;
  nodeId: string;
  stageId: string;
  acquiredAt: string;
}
