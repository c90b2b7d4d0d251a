// The account that the CPU leaves of its last choice.
import type { JsonRecord } from '../../base/json.ts';
import type { CpuComputeMode, CpuDifficulty } from '../../state/settings.ts';
import type { HandDiscardRecord } from '../types.ts';

export type { CpuComputeMode, CpuDifficulty };

export interface CpuFields {
  /** Each choice replaces it. */
  cpuPlannerLog?: CpuPlannerLog | CloudPlannerLog;
}

export type CpuStrategy = 'KILL' | 'DOMAIN' | 'TEMPO' | 'DEFENSE' | 'VALUE' | 'BALANCE';

export interface CpuPlannerLog {
  difficulty: CpuDifficulty;
  strategy: CpuStrategy;
  /** The plan, in its order. What was picked in the end may differ from it. */
  actionIds: string[];
  playableCount: number;
  targetSelections: number;
  /** A turn. */
  generatedAtRound: number;
  /** Either says why there was no search. */
  fastPath?: 'lethal-confirmed' | 'forced-domain-against-domain-user' | 'sub-phase-led';
  reason?: 'no-playable-hand-actions';

  difficultyLabel?: string;
  beamWidth?: number;
  scoreNoise?: number;
  /** Of a killing plan, its expected damage. */
  score?: number;
  /** Of a search: it did not take its best plan. */
  mistakeApplied?: boolean;
  selectedCount?: number;

  emergencyPlayableFallback?: string[];
  overflowAutoDiscarded?: HandDiscardRecord[];
  selectionFailures?: SelectionFailure[];
  finalSelectedCount?: number;

  /** Where the server was asked first, and failed. */
  source?: 'local-fallback';
  computeMode?: CpuComputeMode;
  cloudError?: string;
  latencyMs?: number;
}

/** Beside these stands whatever the server told of its choice. No rule reads that. */
export interface CloudPlannerLog extends JsonRecord {
  source: 'cloud';
  computeMode: CpuComputeMode;
  apiBase: string;
  latencyMs: number;
  selectionFailures: SelectionFailure[];
  finalSelectedCount: number;
}

export interface SelectionFailure {
  actionId: string;
  reason: string;
}
