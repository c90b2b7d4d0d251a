// What a fight at the tower keeps in its battle. Both fights have one record; a meter of the other fight stays at 0.
import { dictionary, list, nullable, number, oneOf, record, text, truth } from '../../../base/shape.ts';
import { intentShape } from '../contract/state.ts';
import type { BossIntent } from '../contract/types.ts';
import { SEANCE_ID, type TowerMechanic } from './mechanic.ts';

const INTENSITIES = ['light', 'medium', 'heavy'] as const;
export type Intensity = (typeof INTENSITIES)[number];

export interface SampledHit {
  id: string;
  damage: number;
  intensity: Intensity;
}

/** A turn's cards as 珂洛温 meets them. */
export interface InverseSelection {
  attacks: SampledHit[];
  toadWeakPincer: boolean;
  lastMomentPull: boolean;
  /** The heavy hit that is pulled; empty without one. */
  pullbackActionId: string;
  strongWeakPair: boolean;
}

export interface TowerResponseWindow {
  turn: number;
  phase: number;
  expected: string;
  answered: boolean;
  incomingHpScale: number;
  /** Empty where the answer changes nothing. */
  statusId: string;
}

export interface TowerMeters {
  ritualProgress: number;
  ritualInterference: number;
  /** How often the grandson was pushed back. */
  vesselInstability: number;
  huntLock: number;
  deductionClues: number;
  anchorOpenings: number;
}

interface TowerTurnRecord extends TowerMeters {
  turn: number;
  phase: number;
  publicIntentIds: string[];
  responses: Record<string, boolean>;
  messages: string[];
}

interface TurnFields {
  responseRound: number;
  /** While the ritual runs the granny's and then the grandson's; else one. */
  publicIntents: BossIntent[];
  responses: Record<string, boolean>;
  selectedLabels: string[];
  inverseSelection: InverseSelection | null;
}

interface OfferedTactic {
  id: string;
  label: string;
  sourceId: string;
  requiresAnchorOpenings: number;
}

export interface TowerState extends TowerMeters, TurnFields {
  schema: string;
  /** Of the mechanic. */
  id: string;
  phase: number;
  /** The last turn that was shown, and the last that was counted. The hunt counts its turns anew. */
  roundPrepared: number;
  roundResolved: number;
  availableTactics: OfferedTactic[];
  responseWindow: TowerResponseWindow | null;
  history: TowerTurnRecord[];

  phaseTransitionReady: boolean;
  maxHuntLock: number;
  phaseRoundsCompleted: number;

  techniqueRevealed: boolean;
  lastOpeningTurn: number;
}

export function newTowerState(mechanic: TowerMechanic): TowerState {
  const seance = mechanic.id === SEANCE_ID ? mechanic : undefined;
  return {
    schema: 'vesk.velin.tower-boss.interaction.state.v1',
    id: mechanic.id,
    phase: 1,
    roundPrepared: 0,
    roundResolved: 0,
    ...blankTowerTurn(),
    availableTactics: [],
    responseWindow: null,
    history: [],
    ritualProgress: seance?.phase1.ritual.initialProgress ?? 0,
    ritualInterference: 0,
    vesselInstability: 0,
    phaseTransitionReady: false,
    huntLock: seance?.phase2.initialHuntLock ?? 0,
    maxHuntLock: seance?.phase2.maxHuntLock ?? 0,
    phaseRoundsCompleted: 0,
    deductionClues: 0,
    anchorOpenings: 0,
    techniqueRevealed: false,
    lastOpeningTurn: 0,
  };
}

export function blankTowerTurn(): TurnFields {
  return { responseRound: 0, publicIntents: [], responses: {}, selectedLabels: [], inverseSelection: null };
}

export const METER_SHAPES = {
  ritualProgress: number,
  ritualInterference: number,
  vesselInstability: number,
  huntLock: number,
  deductionClues: number,
  anchorOpenings: number,
};

export const towerStateShape = record<TowerState>({
  ...METER_SHAPES,
  schema: text,
  id: text,
  phase: number,
  roundPrepared: number,
  roundResolved: number,
  responseRound: number,
  publicIntents: list(intentShape),
  responses: dictionary(truth),
  selectedLabels: list(text),
  inverseSelection: nullable(
    record<InverseSelection>({
      attacks: list(record<SampledHit>({ id: text, damage: number, intensity: oneOf(...INTENSITIES) })),
      toadWeakPincer: truth,
      lastMomentPull: truth,
      pullbackActionId: text,
      strongWeakPair: truth,
    }),
  ),
  availableTactics: list(
    record<OfferedTactic>({ id: text, label: text, sourceId: text, requiresAnchorOpenings: number }),
  ),
  responseWindow: nullable(
    record<TowerResponseWindow>({
      turn: number,
      phase: number,
      expected: text,
      answered: truth,
      incomingHpScale: number,
      statusId: text,
    }),
  ),
  history: list(
    record<TowerTurnRecord>({
      ...METER_SHAPES,
      turn: number,
      phase: number,
      publicIntentIds: list(text),
      responses: dictionary(truth),
      messages: list(text),
    }),
  ),
  phaseTransitionReady: truth,
  maxHuntLock: number,
  phaseRoundsCompleted: number,
  techniqueRevealed: truth,
  lastOpeningTurn: number,
});

declare module '../../battle/types.ts' {
  interface VelinActivityContext {
    towerInteraction?: TowerState;
  }
  interface VelinBattle {
    /** From the switch until the round has heard of it. */
    towerPhaseTransitionedThisRound?: boolean;
  }
}
