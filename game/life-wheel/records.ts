// The lines of a life: one for every accepted result, one for every task that was passed over.
import { state } from '../state/state.ts';
import { isZeroCeBannedVeskTask, ZERO_CE_RECORD_REASON } from './ability-tasks.ts';
import { isZeroCursedEnergyHeavenlyRestriction } from './answers.ts';
import type { OptionEffectTrace } from './option-effect-types.ts';
import { createOptionsSnapshot, getResultAssistTrace } from './options-snapshot.ts';
import type { WheelDrawResult, WheelOptionsSnapshot, WheelRecord } from './result-types.ts';
import {
  getRunProfile,
  getStrengthDistributionMode,
  getStrengthDistributionModeLabel,
} from './run-profile.ts';
import type { WheelTask } from './types.ts';

/** Accepted and skipped records share one row of numbers without gaps. */
export function takeRecordId(): number {
  state.recordSeq += 1;
  return state.recordSeq;
}

/** Notes that a task was passed over, and why. Tasks without a title leave no trace. */
export function recordSkip(task: WheelTask, reason: string): void {
  if (!task.title) return;
  state.records.push({
    id: takeRecordId(),
    nodeId: task.nodeId,
    title: task.title,
    stage: task.stage ?? '',
    result: '跳过',
    why: task.condition ? `${reason}：${task.condition}` : reason,
    skipped: true,
    type: task.type,
    ...describeRun(),
    aiFreeEnabled: state.aiFreeEnabled,
    optionsSnapshot: createOptionsSnapshot(task),
  });
}

/** The record of an accepted result. The snapshot and the trace were taken before the flags changed. */
export function createRecord(
  id: number,
  task: WheelTask,
  result: WheelDrawResult,
  optionsSnapshot: WheelOptionsSnapshot,
  optionEffects: OptionEffectTrace | null,
): WheelRecord {
  // Without 咒力 the answer is kept, but it counts as passed over.
  const isDisabled = isZeroCursedEnergyHeavenlyRestriction() && isZeroCeBannedVeskTask(task);
  const influence = result.aiFreeInfluence;
  return {
    id,
    nodeId: task.nodeId,
    title: task.title ?? '',
    stage: task.stage ?? '',
    result: result.text,
    why: [task.why, isDisabled && ZERO_CE_RECORD_REASON].filter(Boolean).join('；'),
    type: task.type,
    ...(isDisabled ? { skipped: true, zeroCeDisabled: true } : {}),
    ...describeRun(),
    aiFreeEnabled: state.aiFreeEnabled,
    selectionMode: result.selectionMode ?? 'random',
    aiFreeInteraction: result.aiFreeInteraction ?? null,
    aiFreeInfluence: influence
      ? { summary: influence.summary, tags: influence.tags, weightBias: influence.weightBias }
      : null,
    aiFreeAssistTrace: getResultAssistTrace(result),
    aiFreeBridge: result.aiFreeBridge ?? null,
    optionEffects,
    optionsSnapshot,
  };
}

function describeRun(): Pick<
  WheelRecord,
  'runType' | 'runLabel' | 'strengthDistributionMode' | 'strengthDistributionLabel'
> {
  const profile = getRunProfile();
  return {
    runType: profile.type,
    runLabel: profile.publicLabel,
    strengthDistributionMode: getStrengthDistributionMode(),
    strengthDistributionLabel: getStrengthDistributionModeLabel(),
  };
}
