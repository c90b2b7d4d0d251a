// The lines of a life: one for every accepted result, one for every task that was passed over.
import { state } from '../../state/state.ts';
import { isZeroCeBannedVeskTask, ZERO_CE_RECORD_REASON } from '../abilities/ability-tasks.ts';
import { isZeroCursedEnergyHeavenlyRestriction } from '../answers.ts';
import { lifeWheelPorts } from '../ports.ts';
import type { WheelDrawResult, WheelRecord } from '../result-types.ts';
import type { OptionEffectTrace } from '../story/option-effect-types.ts';
import type { WheelTask } from '../types.ts';
import { createOptionsSnapshot, getResultAssistTrace } from './options-snapshot.ts';
import {
  getRunProfile,
  getStrengthDistributionMode,
  getStrengthDistributionModeLabel,
} from './run-profile.ts';

type DrawAudit = Pick<WheelRecord, 'optionsSnapshot'>;

/** What could have come up, and how the life stood before: taken before the result changes anything. */
export function auditDraw(task: WheelTask, result?: WheelDrawResult): DrawAudit {
  return lifeWheelPorts.keepsAudits ? { optionsSnapshot: createOptionsSnapshot(task, result) } : {};
}

/** Accepted and skipped records share one row of numbers without gaps. */
export function takeRecordId(): number {
  state.recordSeq += 1;
  return state.recordSeq;
}

/** Notes that a task was passed over, and why. Tasks without a title leave no trace. */
export function recordSkip(task: WheelTask, reason: string): void {
  if (!task.title) return;
  const why = task.condition ? `${reason}：${task.condition}` : reason;
  const record = describeTask(takeRecordId(), task, '跳过', why, { skipped: true, type: task.type });
  state.records.push(Object.assign(record, auditDraw(task)));
}

/** The record of an accepted result. Its audit and its trace were taken before the flags changed. */
export function createRecord(
  id: number,
  task: WheelTask,
  result: WheelDrawResult,
  audit: DrawAudit,
  optionEffects: OptionEffectTrace | null,
): WheelRecord {
  // Without 咒力 the answer is kept, but it counts as passed over.
  const isDisabled = isZeroCursedEnergyHeavenlyRestriction() && isZeroCeBannedVeskTask(task);
  const why = [task.why, isDisabled && ZERO_CE_RECORD_REASON].filter(Boolean).join('；');
  const marks = { type: task.type, ...(isDisabled && ({ skipped: true, zeroCeDisabled: true } as const)) };
  const influence = result.aiFreeInfluence;
  const record = describeTask(id, task, result.text, why, marks);
  const traces = {
    selectionMode: result.selectionMode ?? 'random',
    aiFreeInteraction: result.aiFreeInteraction ?? null,
    aiFreeInfluence: influence
      ? { summary: influence.summary, tags: influence.tags, weightBias: influence.weightBias }
      : null,
    aiFreeAssistTrace: getResultAssistTrace(result),
    aiFreeBridge: result.aiFreeBridge ?? null,
    optionEffects,
  };
  return Object.assign(record, traces, audit);
}

/** What every record begins with: the task, what came of it, and the modes of the run. */
function describeTask(
  id: number,
  task: WheelTask,
  result: string,
  why: string,
  marks: Pick<WheelRecord, 'type' | 'skipped' | 'zeroCeDisabled'>,
): WheelRecord {
  const profile = getRunProfile();
  const { nodeId, title = '', stage = '' } = task;
  return Object.assign({ id, nodeId, title, stage, result, why }, marks, {
    runType: profile.type,
    runLabel: profile.publicLabel,
    strengthDistributionMode: getStrengthDistributionMode(),
    strengthDistributionLabel: getStrengthDistributionModeLabel(),
    aiFreeEnabled: state.aiFreeEnabled,
  });
}
