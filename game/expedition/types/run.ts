// One pass of one login card through the night. It is changed in place and saved whole.
import type { JsonRecord } from '../../base/json.ts';
import type { DuelCharacterCard } from '../../duel/types.ts';
import type { PendingFateHandoff, VelinActiveEncounter } from '../battle/types.ts';
import type { BattleRewardRule, FixedRouteEntry, RandomRouteSlot, ScoreType } from './config.ts';
import type { CausalKey, ExpeditionState, LaneNode } from './expedition.ts';
import type { HistoryRewriteState } from './history.ts';

export const NODE_TYPES = [
  'enter',
  'battle',
  'emergency',
  'rest',
  'accident',
  'event',
  'deathBattle',
] as const;
export type NodeType = (typeof NODE_TYPES)[number];

/** `queued` waits behind a stage's rest, `bypassed` was left by the route shift. */
export const NODE_STATUSES = ['current', 'completed', 'locked', 'queued', 'bypassed'] as const;
export type NodeStatus = (typeof NODE_STATUSES)[number];

export const RANKING_STATUSES = ['pending', 'conflict', 'memory-only', 'local-only', 'synced'] as const;
export type RankingStatus = (typeof RANKING_STATUSES)[number];

export type RunOutcome = 'clear' | 'failed';

export interface VelinRun {
  schema: string;
  contentVersion: string;
  runId: string;
  cardKey: string;
  /** Rises with every save. A copy that is behind was read before another tab played on. */
  revision?: number;
  selectedCharacterId: string;
  selectedCharacterName: string;
  startedAt: string;
  finishedAt?: string;
  outcome: 'active' | RunOutcome;

  /** Minutes after midnight; the clock only moves forward. */
  timeMinutes: number;
  /** The danger of the current stage, under its older name. */
  crisis: number;
  stageId?: string;
  stageIndex?: number;
  /** Always the sum of the ledger. */
  score: number;
  ledger: VelinScoreLedgerEntry[];

  /** The branch, or a step of the fixed chain that older runs follow. */
  route: string;
  branchId: string;
  routeHistory: string[];
  routeQueue: VelinRouteQueueEntry[];
  randomRemaining: number;
  currentObjective?: string;
  /** In the order of their making. At most one is current. */
  nodes: VelinRunNode[];
  /** The line under the route bar. */
  message: string;
  flags: VelinRunFlags;

  /** Nobody is ever taken off: who leaves is no longer `present`. */
  party: VelinPartyMember[];
  sharedBattleRewards: SharedBattleReward[];
  sharedDamageBoost: SharedDamageBoost;
  eventGrowthHistory: EventGrowthRecord[];

  expedition: ExpeditionState;
  historyRewrite: HistoryRewriteState;
  activeEncounter: VelinActiveEncounter | null;
  pendingFateHandoff?: PendingFateHandoff | null;

  /** The ending that the night is heading for, and at its settlement the one it had. */
  endingId: string;
  endingTitle?: string;
  endingResult?: string;
  rankingSync?: VelinRankingSync;
}

export type VelinRouteQueueEntry = LaneNode | RandomRouteSlot | FixedRouteEntry;

export interface VelinRunNode {
  id: string;
  type: NodeType;
  label: string;
  /** What a tap on it does. */
  action: string;
  status: NodeStatus;
  lane: string;
  detail: string;
  encounterId: string;
  routeId: string;
  timeMinutes: number;
  /** Stands in the clock's place where the hour is unknown. */
  timeLabel: string;
  location: string;
  risk: number;

  // A node of a stage's lane
  expeditionGenerated: boolean;
  expeditionPlanId: string;
  expeditionRouteIndex: number;
  expeditionRouteTotal: number;
  routeArchetypeId: string;
  causalKey: CausalKey | null;

  // The rest between two stages
  stageRestFor?: string;
  stageRestLabel?: string;
  resumeNodeId?: string;
}

export interface VelinRunFlags extends BossOutcomeFlags {
  curtainDecision?: boolean;
  ketrowNews?: boolean;
  introCompleted?: boolean;
  pendingStageRest?: PendingStageRest;
  /** By the id of the stage that was entered. */
  stageRestChoices?: Record<string, StageRestChoice>;
  combinedRouteBonusesGranted?: boolean;
  bossInteractionTutorialSeen?: boolean;
  bossInteractionTutorialChoice?: 'viewed' | 'skipped';
}

/** What the scripted scenes leave behind. They are kept for the record; a boss that reads its own checks it. */
export interface BossOutcomeFlags {
  pholbriOutcome?: JsonRecord;
  abrevothOutcome?: JsonRecord;
  ysquellGorvashOutcome?: JsonRecord;
  burraskFlashoverInteraction?: JsonRecord;
  burraskFlashoverOutcome?: JsonRecord;
  morvaneBurraskOutcome?: JsonRecord;
  morvaneBlimmerathOutcome?: JsonRecord;
  fenstrowSelviqueOutcome?: JsonRecord;
  selviqueFinaleOutcome?: JsonRecord;
}

export interface PendingStageRest {
  fromStageId: string;
  toStageId: string;
  toStageLabel: string;
  stageOrder: number;
}

export interface StageRestChoice {
  stageId: string;
  choice: 'sharpen' | 'recover';
  label: string;
  affectedMembers: number;
  damageBoostRatio: number;
  at: string;
}

export interface VelinPartyMember {
  /** "player" for the login card's character. */
  id: string;
  name: string;
  /** Candidates are offered at the start, guests fight one scene; neither ever stands in the party. */
  role: 'player' | 'ally' | 'candidate' | 'guest';
  card: DuelCharacterCard;
  present: boolean;
  /** Null until `initializeMemberResources` has derived them from the card. */
  currentHp: number | null;
  maxHp: number | null;
  currentCe: number | null;
  maxCe: number | null;
  baseMaxHp?: number;
  baseMaxCe?: number;
  battles: number;
  /** A mirror of the party's boost. */
  damageBoostRatio: number;
  damageBoostStacks: number;
  /** How many of the run's rewards this member has had. */
  sharedBattleRewardCount: number;
  eventGrowth: Record<GrowthId, number>;
  guest?: boolean;
  persistResources?: boolean;
  incapacitated?: boolean;
  evacuated?: boolean;
  canonicalInjury?: CanonicalInjury;
}

/** A member whose 体势 and CE are known. */
export interface ReadyMember extends VelinPartyMember {
  currentHp: number;
  maxHp: number;
  currentCe: number;
  maxCe: number;
}

export const GROWTH_IDS = ['cursedEnergy', 'ceControl', 'martial'] as const;
export type GrowthId = (typeof GROWTH_IDS)[number];

/** A wound that the story deals. */
export interface CanonicalInjury {
  id?: string;
  injury?: string;
  hpRatioCap?: number;
  persistsUntil?: string;
  sourceEncounterId?: string;
  incapacitatedInScene?: boolean;
  gameplayAbstraction?: boolean;
}

export interface SharedDamageBoost {
  ratio: number;
  stacks: number;
}

export interface SharedBattleReward {
  id: string;
  nodeType: string;
  /** The rule as it stood at the time; older records lack some of its fields. */
  reward: Partial<BattleRewardRule>;
  actorId: string;
  at: string;
  damageBoostInferredFromLegacy?: boolean;
}

export interface EventGrowthRecord {
  nodeId: string;
  nodeLabel: string;
  choice: GrowthId;
  label: string;
  memberId: string;
  at: string;
}

export interface VelinScoreLedgerEntry {
  id: string;
  /** Empty for the bonus of a cleared night. */
  nodeId: string;
  type: ScoreType;
  points: number;
  crisis: number;
  at: string;
}

/** How far a settled run has come on its way to the board. */
export interface VelinRankingSync {
  status: RankingStatus;
  queuedAt?: string;
  syncedAt?: string;
  endpoint?: string;
  durableOutbox?: boolean;
  lastAttemptAt?: string;
  lastError?: string;
}
