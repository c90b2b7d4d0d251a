// What the staged bosses have in common: stages with their intents and tactic cards, and the state of one fight.
import type { VelinBattle } from '../../battle/types.ts';

export const RESPONSE_TIERS = ['best', 'safe', 'miss'] as const;
export type ResponseTier = (typeof RESPONSE_TIERS)[number];

export interface TacticDefinition {
  /** Of the card. */
  id: string;
  label: string;
  /** The tactic id, by which an intent names the card. */
  effect: string;
  /** These three are empty where the family's own is meant. */
  category: string;
  summary: string;
  idempotencyKey: string;
}

/** What a boss shows before it acts. What a family does not use stays empty. */
export interface BossIntent {
  id: string;
  label: string;
  detail: string;
  /** The tactic that answers it best, and those that only hold. */
  counterId: string;
  safeCounterIds: string[];
  /** An ordinary card of one of these kinds answers it best too. */
  ordinaryCounterCategories: string[];
  /** The boss's own cards that carry it out. */
  enemyCardNames: string[];
  enemyCardIds: string[];
  targetId: string;
}

export interface BossStage {
  id: string;
  roundStart: number;
  roundEnd: number;
  sceneLabel: string;
  displayName: string;
  publicRule: string;
  /** Factors on the damage that the player takes, by the grade of the answer. */
  responseIncomingScale: number;
  safeIncomingScale: number;
  missedIncomingScale: number;
  intents: BossIntent[];
  tacticalCards: TacticDefinition[];
}

export interface StagedMechanic {
  id: string;
  stages: readonly [BossStage, ...BossStage[]];
}

export interface OrdinaryMatch {
  actionId: string;
  label: string;
  categories: string[];
}

export interface SelectionGrade {
  expected: string;
  safeCounterIds: string[];
  responses: Record<string, boolean>;
  labels: string[];
  ordinaryMatches: OrdinaryMatch[];
  answered: boolean;
  responseTier: ResponseTier;
}

export interface ResponseWindow {
  key: string;
  stageId: string;
  expected: string;
  answered: boolean;
  responseTier: ResponseTier;
  incomingHpScale: number;
  pressureScalePenalty?: number;
  statusId: string;
}

export interface AvailableTactic {
  id: string;
  label: string;
  sourceId: string;
  category: string;
}

/** A family adds its meters as they stood after the turn. */
export interface SceneHistoryEntry {
  key: string;
  round: number;
  stageId: string;
  intentId: string;
  expected: string;
  answered: boolean;
  responseTier: ResponseTier;
  selectedLabels: string[];
  ordinaryMatches: OrdinaryMatch[];
  messages: string[];
}

/** What holds for one turn only. */
export interface TurnFields {
  /** The round keys of the last turn that was shown, answered and counted. */
  roundPreparedKey: string;
  responseKey: string;
  roundResolvedKey: string;
  publicIntents: BossIntent[];
  responseTier: ResponseTier;
  responses: Record<string, boolean>;
  selectedLabels: string[];
  ordinaryMatches: OrdinaryMatch[];
  responseWindow: ResponseWindow | null;
}

/** A family extends it with its meters. */
export interface SceneState extends TurnFields {
  schema: string;
  /** Of the mechanic. */
  id: string;
  stageIndex: number;
  stageId: string;
  stageLabel: string;
  successfulResponses: number;
  safeResponses: number;
  missedResponses: number;
  totalRounds: number;
  availableTactics: AvailableTactic[];
  history: SceneHistoryEntry[];
}

/** A fight as it stands. Every rule of a family is handed this. */
export interface Scene<
  Mechanic extends StagedMechanic = StagedMechanic,
  State extends SceneState = SceneState,
> {
  battle: VelinBattle;
  mechanic: Mechanic;
  state: State;
  stage: Mechanic['stages'][number];
  /** Counted over all battles of the fight. */
  turn: number;
}
