// The life being drawn. The life-wheel engine resets it as one and restores it from the saved draft.
import type { JsonRecord } from '../base/json.ts';
import type { PeriodKey, WheelTask } from '../life-wheel/types.ts';

export const PLAY_MODES = ['random', 'semi'] as const;
export type PlayMode = (typeof PLAY_MODES)[number];

export type StrengthDistributionMode = 'modern' | 'legacy';

/** Story flags: absent until an answer writes them. */
export interface WheelStoryFlags {
  dead: boolean;
  skipPeriods: Set<PeriodKey>;
  [flag: string]: unknown;
}

export interface LifeWheelRunSlice {
  mainIndex: number;
  taskQueue: WheelTask[];
  currentTask: WheelTask | null;
  pendingResult: JsonRecord | null;
  isSpinning: boolean;
  /** Grows with every restart and draw; a scheduled step stops when it has changed. */
  spinToken: number;
  records: JsonRecord[];
  recordSeq: number;
  backtrackSnapshots: { recordId: number; snapshot: JsonRecord }[];
  answers: Record<string, JsonRecord>;
  flags: WheelStoryFlags;
  restoredLifeWheelDraft: JsonRecord | null;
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
    flags: { dead: false, skipPeriods: new Set() },
    restoredLifeWheelDraft: null,
    playMode: 'random',
    strengthDistributionMode: 'modern',
    aiFreeEnabled: false,
  };
}
