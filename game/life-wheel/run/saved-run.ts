// The door through which a saved life comes back. What a draft leaves out gets its default; a life with a damaged
// field, or one that could not go on from where it stands, is not let in.
import { copyPlain, isRecord, type JsonRecord } from '../../base/json.ts';
import { memberOf } from '../../base/lists.ts';
import { dictionary, list, number, partial } from '../../base/shape.ts';
import { type LifeWheelRunSlice, PLAY_MODES } from '../../state/life-wheel-run.ts';
import { state } from '../../state/state.ts';
import {
  createEmptyAiFreeBias,
  createInitialFlowFlags,
  type WheelStoryFlags,
} from '../../state/story-flags.ts';
import type { WheelRecord } from '../result-types.ts';
import { type CurrentTask, PERIOD_KEYS, type WheelTask } from '../types.ts';
import { getTaskWheel } from '../wheel-data.ts';
import { toStrengthDistributionMode } from './run-profile.ts';
import { areFlagsSound, audit, drawResult, endTask, recordWithoutAudit, task } from './saved-shapes.ts';

type SavedRun = Omit<
  LifeWheelRunSlice,
  'pendingResult' | 'isSpinning' | 'spinToken' | 'backtrackSnapshots' | 'restoredLifeWheelDraft'
>;

const isSound = partial({
  mainIndex: number,
  taskQueue: list(task),
  records: list(recordWithoutAudit),
  recordSeq: number,
  answers: dictionary(drawResult),
});

export function readSavedRun(saved: JsonRecord): SavedRun | null {
  const { currentTask, playMode, strengthDistributionMode, aiFreeEnabled } = saved;
  const flags = restoreFlags(saved.flags);
  if (!isSound(saved) || !areFlagsSound(flags) || !canGoOnFrom(currentTask)) return null;
  const { mainIndex = 0, taskQueue = [], records = [], recordSeq = 0, answers = {} } = saved;
  if (!taskQueue.every(hasSomethingToDraw)) return null;
  return {
    mainIndex: Math.max(0, Math.trunc(mainIndex)),
    taskQueue,
    currentTask,
    records: records.map(withoutDamagedAudit),
    recordSeq: recordSeq || Math.max(0, ...records.map(({ id }) => id)),
    answers,
    flags,
    playMode: memberOf(PLAY_MODES, playMode) ?? 'random',
    strengthDistributionMode: toStrengthDistributionMode(
      strengthDistributionMode ?? state.strengthDistributionMode,
    ),
    aiFreeEnabled: Boolean(aiFreeEnabled),
  };
}

/** Living flags from their saved form. Flags that a later build begins with get their defaults. */
export function restoreFlags(serialized: unknown): WheelStoryFlags {
  const saved = isRecord(serialized) ? copyPlain(serialized) : {};
  const skipped: readonly unknown[] = Array.isArray(saved.skipPeriods) ? saved.skipPeriods : [];
  return {
    ...createInitialFlowFlags(),
    ...saved,
    ...(isRecord(saved.aiFreeWeightBias) ? {} : { aiFreeWeightBias: createEmptyAiFreeBias() }),
    skipPeriods: new Set(PERIOD_KEYS.filter((period) => skipped.includes(period))),
  };
}

function canGoOnFrom(current: unknown): current is CurrentTask {
  return endTask(current) || (task(current) && current.type !== 'expand' && hasSomethingToDraw(current));
}

function hasSomethingToDraw(waiting: WheelTask): boolean {
  switch (waiting.type) {
    case 'wheel':
    case 'multiDraw':
      return Boolean(getTaskWheel(waiting)?.items.length);
    case 'choice':
      return Boolean(waiting.options?.length);
    case 'computed':
      return Boolean(waiting.computedOption ?? waiting.options?.length);
    case 'expand':
      return waiting.expand !== undefined;
  }
}

/** A life goes on without the audit of a draw, so a damaged one costs no more than itself. */
function withoutDamagedAudit(record: Omit<WheelRecord, 'optionsSnapshot'>): WheelRecord {
  if ('optionsSnapshot' in record && !audit(record.optionsSnapshot)) delete record.optionsSnapshot;
  return record;
}
