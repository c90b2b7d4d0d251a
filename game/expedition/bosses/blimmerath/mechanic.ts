// The exorcism of 布丽默拉: what the document says of it, and what its wheel remembers.
import {
  type GuestMechanic,
  type GuestSelection,
  type GuestState,
  readGuestStages,
} from '../contract/guest.ts';
import { mechanicReader, readNumbers } from '../contract/mechanic.ts';
import type { Phenomenon } from './phenomena.ts';

export const BLIMMERATH_ENCOUNTER_ID = 'morvane_death_battle';
export const BLIMMERATH_MECHANIC_ID = 'morvane_blimmerath_canon_exorcism';

const INITIAL_STATE = {
  wheelTurns: 0,
  analysisProgress: 0,
  maxAnalysisProgress: 4,
  /** What is left of a phenomenon that has hurt in one round, and in more. */
  adaptedDamageScale: 0.45,
  deepAdaptedDamageScale: 0.18,
};

export interface BlimmerathMechanic extends GuestMechanic {
  initialState: typeof INITIAL_STATE;
}

export const getMorvaneBlimmerathBossMechanic = mechanicReader((written): BlimmerathMechanic | null => {
  if (written.schema !== 'vesk.velin.morvane-blimmerath-boss.v1' || written.id !== BLIMMERATH_MECHANIC_ID)
    return null;
  const [first, ...later] = readGuestStages(written);
  if (!first || later.length < 2) return null;
  const initialState = readNumbers(written.initialState, INITIAL_STATE);
  return { id: BLIMMERATH_MECHANIC_ID, stages: [first, ...later], initialState };
});

export interface BlimmerathSelection extends GuestSelection {
  phenomena: Phenomenon[];
  usedDomain: boolean;
  usedFire: boolean;
}

export interface BlimmerathRound {
  key: string;
  round: number;
  stageId: string;
  selectedIds: string[];
  selectedLabels: string[];
  /** Those that took HP. */
  successfulPhenomena: Phenomenon[];
  usedDomain: boolean;
  usedFire: boolean;
  wheelTurns: number;
  analysisProgress: number;
  /** What a domain added after the round was counted. */
  externalHits?: { source: string; phenomenon: Phenomenon; damageApplied: number; hitKey: string }[];
}

export interface BlimmerathState extends GuestState<BlimmerathSelection> {
  /** In how many rounds each has hurt, up to three; in the order of their first. */
  adaptedPhenomena: Partial<Record<Phenomenon, number>>;
  wheelTurns: number;
  analysisProgress: number;
  maxAnalysisProgress: number;
  domainDeployed: boolean;
  domainCostRecorded: boolean;
  fireFinisherReleased: boolean;
  ritualAnchors: Record<'ysquell' | 'dravmire', { state: string; canAct: false }>;
  canonOutcomeReached: boolean;
  enemyHpAtTurnStart?: number;
  phenomenonHitKeys?: string[];
  history: BlimmerathRound[];
}

declare module '../../battle/types.ts' {
  interface VelinActivityContext {
    morvaneBlimmerathInteraction?: BlimmerathState;
  }
}
