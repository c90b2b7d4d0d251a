// The course of a life: it begins, goes on task by task, and ends in one of three ways.

import { pickFields } from '../../base/json.ts';
import { lifeWheelRunSlice } from '../../state/life-wheel-run.ts';
import { state } from '../../state/state.ts';
import { lifeWheelPorts } from '../ports.ts';
import { runHasChanged, whileRunStandsStill } from '../run-memo.ts';
import { shouldRunPostEvaluation } from '../story/endings.ts';
import type { CurrentTask, WheelTask } from '../types.ts';
import { isTaskApplicable } from './conditions.ts';
import { clearLifeWheelRunDraft, saveLifeWheelRunDraft } from './drafts.ts';
import { expandTask, taskFromNode } from './flow.ts';
import {
  createEasterEggFinalSequenceDescriptor,
  createFinalSequenceDescriptor,
  decideNextAction,
  type Ending,
  getTerminalDescriptor,
} from './flow-transitions.ts';
import { recordSkip } from './records.ts';
import { canChangeStrengthDistributionMode, toStrengthDistributionMode } from './run-profile.ts';

export interface RestartOptions {
  /** Forgets the saved life as well. */
  clearDraft?: boolean;
  /** The competition slot for which this life is drawn. */
  competitionRunKey?: string;
  competitionDraftSlot?: number;
}

/** Begins a new life at its first task. Play mode and strength table stay as they were chosen. */
export function restart(options: RestartOptions = {}): void {
  const { page } = lifeWheelPorts;
  if (options.clearDraft) clearLifeWheelRunDraft();
  lifeWheelPorts.countUsage('flowStarts');
  abandonDraw();
  const kept = pickFields(state, ['spinToken', 'playMode', 'strengthDistributionMode', 'aiFreeEnabled']);
  Object.assign(state, lifeWheelRunSlice(), kept);
  if (options.competitionRunKey) {
    state.flags.competitionDraftRunKey = options.competitionRunKey;
    state.flags.competitionDraftSlot = Number(options.competitionDraftSlot ?? 0);
    state.flags.competitionDraftStartedAt = new Date(lifeWheelPorts.now()).toISOString();
  }
  page.hideExportBox();
  page.syncPlayMode();
  page.syncStrengthDistributionMode();
  advanceToNextTask();
  page.renderAll();
  saveLifeWheelRunDraft();
}

/** Ends the draw that may be going on: every step of it that is still to come finds another token and stops. */
export function abandonDraw(): void {
  state.spinToken += 1;
  lifeWheelPorts.page.stopResultSpeech();
  state.isSpinning = false;
  lifeWheelPorts.page.clearSpinModeSnapshot();
  state.pendingResult = null;
}

/** Makes the next task that applies the current one, or ends the life. */
export function advanceToNextTask(): void {
  const fromNodeId = getNodeId(state.currentTask);
  recordAdvanceBegin(fromNodeId);
  state.pendingResult = null;
  // What is passed over on the way leaves the character as it is.
  whileRunStandsStill(() => {
    while (!takeNextStep(fromNodeId));
  });
}

function recordAdvanceBegin(fromNodeId: string): void {
  recordWheelDiagnostic('wheel.advance.begin', {
    fromNodeId,
    mainIndex: state.mainIndex,
    queueLength: state.taskQueue.length,
    spinToken: state.spinToken,
  });
}

/** One step of the way; true once the life stands at a task or at its end. */
function takeNextStep(fromNodeId: string): boolean {
  switch (decideNextAction(state)) {
    case 'enqueue-final-sequence':
      enqueueFinalSequence();
      return false;
    case 'complete-death-final-sequence':
      return endLife('death', fromNodeId);
    case 'enqueue-easter-egg-final-sequence':
      enqueueEasterEggFinalSequence();
      return false;
    case 'complete-easter-egg-final-sequence':
      return endLife('easterEgg', fromNodeId);
    case 'consume-task-queue': {
      const task = state.taskQueue.shift();
      return task !== undefined && takeUp(task, 'queue', fromNodeId);
    }
    case 'consume-main-flow': {
      const task = taskFromNode(state.flow?.mainFlow[state.mainIndex] ?? '');
      state.mainIndex += 1;
      return task !== null && takeUp(task, 'main', fromNodeId);
    }
    case 'complete-main-flow':
      return endLife('complete', fromNodeId);
  }
}

/** Whether the task became the current one. If not, it was passed over or has unfolded into the queue. */
function takeUp(task: WheelTask, source: 'queue' | 'main', fromNodeId: string): boolean {
  if (task.timelinePeriod && state.flags.skipPeriods.has(task.timelinePeriod))
    return passOver(task, '该时期已被前序结果跳过', 'timeline-period-skipped', fromNodeId);
  if (!isTaskApplicable(task)) return passOver(task, '条件不满足', 'condition-false', fromNodeId);
  if (task.type === 'expand') {
    expandTask(task);
    recordAdvanceBegin(fromNodeId);
    return false;
  }
  state.currentTask = task;
  recordWheelDiagnostic('wheel.advance.commit', { fromNodeId, toNodeId: task.nodeId, source });
  return true;
}

function passOver(task: WheelTask, reason: string, reasonCode: string, fromNodeId: string): false {
  recordSkip(task, reason);
  recordWheelDiagnostic('wheel.advance.skip', { fromNodeId, skippedNodeId: task.nodeId, reasonCode });
  return false;
}

function endLife(ending: Ending, fromNodeId: string): true {
  if (!state.flags.usageCompletionRecorded) {
    state.flags.usageCompletionRecorded = true;
    lifeWheelPorts.countUsage('flowCompletions');
  }
  state.currentTask = getTerminalDescriptor(ending);
  recordWheelDiagnostic('wheel.advance.commit', { fromNodeId, toNodeId: ending, terminal: true });
  return true;
}

/** Death drops what was still to come; only the closing wheels remain. */
export function enqueueFinalSequence(): void {
  const { tasks } = createFinalSequenceDescriptor(state, {
    shouldRunPostEvaluation: shouldRunPostEvaluation(),
  });
  state.flags.finalSequenceStarted = true;
  runHasChanged();
  state.taskQueue = [...tasks];
}

export function enqueueEasterEggFinalSequence(): void {
  const { tasks } = createEasterEggFinalSequenceDescriptor(state);
  state.flags.easterEggFinalSequenceStarted = true;
  runHasChanged();
  state.taskQueue.push(...tasks);
}

/** Chooses the table of strength. Refused once the life has a visible result or a draw goes on. */
export function setStrengthDistributionMode(mode: unknown): boolean {
  const wanted = toStrengthDistributionMode(mode);
  const { page } = lifeWheelPorts;
  if (wanted !== state.strengthDistributionMode && !canChangeStrengthDistributionMode()) {
    page.syncStrengthDistributionMode();
    return false;
  }
  state.strengthDistributionMode = wanted;
  page.syncStrengthDistributionMode();
  page.renderAll();
  saveLifeWheelRunDraft();
  return true;
}

export function recordWheelDiagnostic(kind: string, detail: Readonly<Record<string, unknown>>): void {
  lifeWheelPorts.recordDiagnostic(kind, detail);
}

export function getNodeId(task: CurrentTask | null): string {
  return task && task.type !== 'end' ? task.nodeId : '';
}
