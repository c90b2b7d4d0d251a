// The night's document as it stands behind its reader: what the file leaves out has its default here. Times are
// minutes after midnight, ratios are fractions, scales multiply.
import type { MilestoneKind } from './history.ts';
import type { GrowthId, NodeType } from './run.ts';

export interface VelinIncidentConfig {
  version: string;
  startTimeMinutes: number;
  curtainDecisionTimeMinutes: number;
  initialCrisis: number;
  expeditionDesign: ExpeditionRules;
  crisisScaling: { namedRankStepInterval: number; accidentSwingPerLevel: number };
  nodeDurationMinutes: Record<NodeType, number>;
  randomNode: RandomNodeRules;
  routeRandomCounts: Record<string, number>;
  rewards: {
    postBattle: { recoverHpRatio: number; recoverCeRatio: number };
    regularBattle: BattleRewardRule;
    emergencyBattle: BattleRewardRule;
    rest: { recoverRatio: number };
  };
  eventGrowthEnabled: boolean;
  eventGrowth: Partial<Record<GrowthId, GrowthChoice>>;
  bossPreparationBuffs: BossPreparationBuff[];
  score: ScoreRules;
  openingParty: PartyCatalogEntry[];
  reinforcements: PartyCatalogEntry[];
  additionalParty: PartyCatalogEntry[];
  branches: Record<string, Branch>;
  routeSequences: Record<string, (FixedRouteEntry | RandomRouteSlot)[]>;
  /** By the action of their node. */
  storyEvents: Record<string, StoryEvent>;
  encounters: Record<string, VelinEncounter> & { regular: VelinEncounter };
  historyRewrite: {
    milestones: Record<string, MilestoneDefinition>;
    bossObjectives: Record<string, BossMission>;
    endings: EndingDefinition[];
  };
}

// Stages, lanes and boons

export const DANGER_FIELDS = [
  'enemyBaseHp',
  'enemyBaseCe',
  'enemyHpMultiplier',
  'enemyCeMultiplier',
  'enemyOutgoingScale',
  'techniqueChance',
  'mainlineFloorHp',
  'mainlineFloorCe',
  'customCapHp',
  'customCapCe',
] as const;
export type DangerField = (typeof DANGER_FIELDS)[number];

export type EnemyArchetype = 'regular' | 'elite' | 'boss';

export interface ExpeditionRules {
  /** The first entry of each list is for danger 1. */
  stageDangerDefaults: Record<DangerField, number[]>;
  enemyArchetypeMultipliers: Record<EnemyArchetype, { hp: number; ce: number; outgoing: number }>;
  bossDamageBudget: BossDamageBudgetRules;
  stages: Stage[];
  /** Actions that belong to another stage than their route does. */
  actionStageMap: Record<string, string>;
  routeArchetypes: RouteArchetype[];
  boonPool: Boon[];
}

/** Shares of the boss's greatest 体势. */
export interface BossDamageBudgetRules {
  singleHitRatio: number;
  perRoundRatio: number;
  overflowOpeningRatio: number;
  openingBonusRatio: number;
  maxStoredOpenings: number;
}

export interface Stage extends Partial<Record<DangerField, number>> {
  id: string;
  /** Stages of the same order are alternatives. */
  order: number;
  danger: number;
  label: string;
  location: string;
  routeIds: string[];
}

export interface BattleModifier {
  incomingHpScale?: number;
  outgoingScale?: number;
}

export interface RouteArchetype {
  id: string;
  label: string;
  subtitle: string;
  description: string;
  riskText: string;
  rewardText: string;
  canonGuidance: boolean;
  nodeCount: [least: number, most: number];
  nodePool: { id: NodeType; weight: number }[];
  nodeLabels: Partial<Record<NodeType, string[]>>;
  nodeDescription: string;
  battleModifier: BattleModifier;
  /** Empty for a lane that leaves no key. */
  causalKeyKind: string;
  causalKeyLabel: string;
  causalNodeType: NodeType;
  causalTestDescription: string;
}

export const TRADEOFF_SCALES = ['maxHpScale', 'maxCeScale', 'outgoingScale', 'incomingHpScale'] as const;
export type BoonTradeoff = Partial<Record<(typeof TRADEOFF_SCALES)[number], number>>;

export interface BoonEffect extends BoonTradeoff {
  techniqueWeightScale?: number;
  mechanicResponseScale?: number;
  restRecoveryBonus?: number;
}

export interface Boon {
  id: string;
  label: string;
  description: string;
  maxStacks: number;
  effect: BoonEffect;
  tradeoff: BoonTradeoff;
}

// Chance, rewards and score

export interface RandomNodeRules {
  battleWeight: number;
  restWeight: number;
  emergencyUpgradeChance: number;
  regularTechniqueChance: number;
  techniqueChancePerCrisis: number;
  regularTechniqueChanceMax: number;
}

/** An ordinary battle gives the flat amounts, any other the shares. */
export interface BattleRewardRule {
  maxHpFlat: number;
  maxCeFlat: number;
  recoverHpFlat: number;
  recoverCeFlat: number;
  maxHpRatio: number;
  maxCeRatio: number;
  recoverHpRatio: number;
  recoverCeRatio: number;
  damageBoostRatio: number;
}

export interface GrowthChoice {
  label: string;
  description: string;
  maxHpRatio: number;
  recoverHpRatio: number;
  maxCeRatio: number;
  recoverCeRatio: number;
  damageBoostRatio: number;
  techniqueWeightScalePerStack: number;
}

/** Holds for one boss battle. */
export interface BossPreparationBuff {
  id: string;
  label: string;
  description: string;
  /** Whole rank steps, by the name of a base stat. */
  rankDeltas: Record<string, number>;
  outgoingDamageRatio: number;
  maxHpRatio: number;
  maxCeRatio: number;
  ceRegenRatio: number;
  requiresCe: boolean;
}

export const SCORE_TYPES = [
  'enter',
  'battle',
  'rest',
  'accident',
  'event',
  'emergency',
  'namedEmergency',
  'deathBattle',
  'clearBonus',
] as const;
export type ScoreType = (typeof SCORE_TYPES)[number];

export interface ScoreRules extends Record<ScoreType, number> {
  crisisMultiplierPerLevel: number;
  remainingHpBonusMax: number;
  efficiencyBonusMax: number;
  battleEntryBonusPerPoints: number;
  battleEntryMaxResourceRatioPerStep: number;
}

// The story

/** Somebody of the story, and how to find their card in the pool. Guests are written the same way. */
export interface PartyCatalogEntry {
  id: string;
  name: string;
  /** Empty where only the aliases find the card. */
  characterId: string;
  aliases: string[];
  excludeAliases: string[];
}

export interface Branch {
  code: string;
  title: string;
  subtitle: string;
  objective: string;
  tone: string;
  risk: number;
  /** Empty for a branch that ends in a fork. */
  ending: string;
}

export interface FixedRouteEntry {
  kind?: undefined;
  type: NodeType;
  label: string;
  action: string;
  encounterId: string;
  lane: string;
  timeMinutes?: number;
  timeLabel: string;
  location: string;
  detail: string;
}

/** Stands for some random nodes, on a route that has no stage and so no lanes. */
export interface RandomRouteSlot {
  kind: 'random';
  countFrom: string;
  count?: number;
  lane: string;
  location: string;
  randomIndex?: number;
  randomTotal?: number;
}

export interface StoryEvent {
  title: string;
  body: string;
  effects: StoryEffects;
  /** The night ends here, as cleared. */
  ending: boolean;
}

export interface StoryEffects {
  crisisSet?: number;
  crisisDelta?: number;
  addParty: string[];
  leaveParty: string[];
  incapacitateParty: string[];
  recoverAllRatio: number;
}

export interface RewriteGate {
  minimumCausalKeys: number;
  requiredKeyKinds: string[];
  minimumCompletedStages: number;
  requiredStageIds: string[];
}

export interface MilestoneDefinition {
  kind?: MilestoneKind;
  label: string;
  effect: string;
  rewriteGate?: RewriteGate;
}

/** The stakes of a boss battle. Only the first is shown. */
export interface BossMission {
  originalOutcome: string;
  objective: string;
  failure: string;
  historyChange: string;
}

export interface EndingDefinition {
  id: string;
  title: string;
  priority: number;
  default: boolean;
  /** Milestones, all of which must be held as rewrites. */
  conditions: string[];
  result: string;
}

// The enemies

/** An empty text, an empty list and a count of 0 say that the record does not set it. */
export interface VelinEncounter {
  label: string;
  rank: string;
  rankByCrisis: string[];
  rankVariance: number;
  fixedRank: boolean;
  technique: string;
  /** One of them is drawn. Those that the document only names have an empty tag. */
  randomTechniques: { name: string; tag: string }[];
  specialHandTags: string[];
  named: boolean;
  boss: boolean;
  hpMultiplier: number;
  ceMultiplier: number;
  stageHpScale: number;
  stageCeScale: number;
  ceRegenRatio?: number;

  forcedActor: string;
  actors: string[];
  guestActor?: PartyCatalogEntry;

  rule: string;
  surviveRounds: number;
  roundsPerActor: number;
  roundLimit: number;
  minHpRatio: number;
  requiredDamageRatio: number;
  phaseAtHpRatio: number;
  surviveRoundsAfterPhase: number;
  firstName: string;
  secondName: string;
  firstRank: string;
  secondRank: string;
  bossMechanic?: EncounterMechanic;
}

/** The whole block as it is written. These are the fields that the night reads; the rest its boss reads itself. */
export interface EncounterMechanic {
  id: string;
  schema?: string;
  /** `aim` is how the fight is won: see what is coming, stand, and wait for the one moment. */
  briefing?: { eyebrow?: string; title?: string; intro?: string; aim?: string };
  fixedOutcome?: { allowFateHandoff?: boolean };
}
