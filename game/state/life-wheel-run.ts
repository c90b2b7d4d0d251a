// The life being drawn. The life-wheel engine resets it as one and restores it from the saved draft.
import type { WheelDrawResult, WheelRecord } from '../life-wheel/result-types.ts';
import type { CurrentTask, WheelTask } from '../life-wheel/types.ts';
import { createInitialFlowFlags, type WheelStoryFlags } from './story-flags.ts';

export const PLAY_MODES = ['random', 'semi'] as const;
export type PlayMode = (typeof PLAY_MODES)[number];

export type StrengthDistributionMode = 'modern' | 'legacy';

/** How the run stood before one record was written; the debug view goes back to it. */
export interface BacktrackSnapshot {
  mainIndex: number;
  taskQueue: WheelTask[];
  currentTask: CurrentTask | null;
  records: WheelRecord[];
  recordSeq: number;
  answers: Record<string, WheelDrawResult>;
  flags: Record<string, unknown>;
}

export interface LifeWheelRunSlice {
  mainIndex: number;
  taskQueue: WheelTask[];
  currentTask: CurrentTask | null;
  pendingResult: WheelDrawResult | null;
  isSpinning: boolean;
  /** Grows with every restart and draw; a scheduled step stops when it has changed. */
  spinToken: number;
  records: WheelRecord[];
  recordSeq: number;
  backtrackSnapshots: { recordId: number; snapshot: BacktrackSnapshot }[];
  /** The latest result under each node id. */
  answers: Record<string, WheelDrawResult>;
  flags: WheelStoryFlags;
  restoredLifeWheelDraft: { savedAt: string; buildVersion: string; recordCount: number } | null;
  playMode: PlayMode;
  strengthDistributionMode: StrengthDistributionMode;
  aiFreeEnabled: boolean;
}

export function lifeWheelRunSlice(): LifeWheelRunSlice {
  return {
    mainIndex: 0,
    taskQueue: [],
    currentTask: null,
    pendingResult: null,
    isSpinning: false,
    spinToken: 0,
    records: [],
    recordSeq: 0,
    backtrackSnapshots: [],
    answers: {},
    flags: createInitialFlowFlags(),
    restoredLifeWheelDraft: null,
    playMode: 'random',
    strengthDistributionMode: 'modern',
    aiFreeEnabled: false,
  };
}
