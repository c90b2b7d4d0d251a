// The records of the hunt. Its turns are plain numbers, and an answer is given or not: there are no grades.
import type { VelinBattle } from '../../battle/types.ts';
import type { AvailableTactic } from '../contract/types.ts';
import type { HuntRules } from './mechanic.ts';

/** The fight as it stands. Every rule of the family is handed this. */
export interface Hunt {
  battle: VelinBattle;
  rules: HuntRules;
  state: DravmireInteraction;
  /** Counted over all battles of the fight. */
  turn: number;
}

export const RESPONSE_IDS = [
  'protect_target',
  'suppress_tool',
  'suppress_tool_attack',
  'block_exit',
  'read_feint',
  'close_distance',
] as const;

export type ResponseId = (typeof RESPONSE_IDS)[number];
export type HuntResponses = Record<ResponseId, boolean>;

export interface DravmireIntent {
  id: string;
  /** Several ids may stand for one behaviour. */
  kind: string;
  label: string;
  detail: string;
  /** The responses that answer it. */
  counterIds: string[];
  counterLabel: string;
  /** For the panel's hint; the document's counter rules decide. */
  ordinaryCounterCategories: string[];
  targetLabel?: string;
}

export interface ObjectiveCheck {
  current: number;
  target: number;
  done: boolean;
}

export type ObjectiveId =
  'rounds' | 'dravmireResponses' | 'protectedRounds' | 'toolOrFeint' | 'escapeInterruptions' | 'fullPressure';

export type ObjectiveProgress = Record<ObjectiveId, ObjectiveCheck> & { variant: string; complete: boolean };

/** All that the objectives look at. The counts are of turns. */
export interface HuntStanding {
  variant: string;
  pressure: number;
  maxPressure: number;
  /** The last turn that was settled. */
  roundResolved: number;
  successfulDravmireResponses: number;
  protectedRounds: number;
  toolSuppressedRounds: number;
  feintReadRounds: number;
  escapeInterruptedRounds: number;
}

export interface HuntReading {
  protecteeHp: number;
  pressure: number;
  escapeProgress: number;
  miracleMarks: number;
}

export interface DravmireInteraction extends HuntStanding {
  version: 1;
  /** `hp` counts hearts. */
  protectee: { label: string; hp: number; maxHp: number };
  escapeProgress: number;
  maxEscapeProgress: number;
  mentalState: '得意' | '狐疑' | '逃意';
  miracleMarks: { lit: number; total: number };
  heavyHitRounds: number;
  toolScoutedRound: number;
  /** The last settlement left the pressure full. */
  subdueWindow: boolean;
  objectiveProgress: ObjectiveProgress;
  history: {
    turn: number;
    dravmireIntentId: string;
    toolIntentId: string;
    responses: HuntResponses;
    before: HuntReading;
    after: HuntReading & { objectiveProgress: ObjectiveProgress };
    messages: string[];
  }[];

  /** The turn that is shown, and what it began with. */
  roundPrepared: number;
  dravmireIntent: DravmireIntent | null;
  toolIntent: DravmireIntent | null;
  miracleMarksAtTurnStart: number;
  availableTactics: AvailableTactic[];

  /** The turn that was answered, and how. */
  responseRound: number;
  responses: HuntResponses | null;
  selectedLabels: string[];
}

/** A summary for whoever reaches the fight through the published names. */
export interface DravmireInteractionView {
  schema: string;
  escortLabel: string;
  escortHearts: number;
  maxEscortHearts: number;
  protectedRounds: number;
  pressure: number;
  maxPressure: number;
  escapeRouteState: string;
  escapeRouteClosedRound: number;
  dravmireIntent: DravmireIntent | null;
  cursedToolIntent: DravmireIntent | null;
  cursedToolHpRatio: number;
  objectiveProgress: ObjectiveProgress;
  temporaryCardInjectionRound: number;
  /** Only a tactic that is applied directly writes these. */
  protected?: boolean;
  protectedRound?: number;
  cursedToolSuppressed?: boolean;
  cursedToolSuppressedRound?: number;
}

declare module '../../battle/types.ts' {
  interface VelinActivityContext {
    dravmireInteraction?: DravmireInteraction;
    dravmireInteractionState?: DravmireInteractionView;
    /** Set once a battle, with the stockpile. */
    dravmireInitialMiracles?: number;
  }
}
