// What happens when a result counts: it becomes an answer and a record, the story remembers it, and the life
// goes on to its next task.
import { randomPick } from '../../base/random.ts';
import type { BacktrackSnapshot } from '../../state/life-wheel-run.ts';
import { state } from '../../state/state.ts';
import { applyAiFreeBridgeResult, enqueueAiFreeBridgeTasks } from '../free-action/bridge-tasks.ts';
import { applyAiFreeInfluence } from '../free-action/free-action.ts';
import { consumeDebugForcedOption, drawMultiple, drawOne, getRequestedCount } from '../odds/draw.ts';
import { lifeWheelPorts } from '../ports.ts';
import type { WeightedWheelOption, WheelDrawResult } from '../result-types.ts';
import { whileRunChanges } from '../run-memo.ts';
import { serializeFlags } from '../snapshots.ts';
import { enqueueEasterEggSubflow } from '../story/endings.ts';
import type { OptionEffectTrace } from '../story/option-effect-types.ts';
import { getOptionEffectTrace } from '../story/option-effects.ts';
import { updateFlags } from '../story/story-flags.ts';
import type { CurrentTask, TaskOption, WheelTask } from '../types.ts';
import { saveLifeOnceShown, saveLifeWheelRunDraft } from './drafts.ts';
import { auditDraw, createRecord, takeRecordId } from './records.ts';
import { advanceToNextTask, recordWheelDiagnostic } from './run.ts';

/** The pending result becomes part of the life. */
export function acceptAndAdvance({ render = true }: { render?: boolean } = {}): void {
  const { currentTask: task, pendingResult: result } = state;
  if (!task || task.type === 'end' || !result) {
    recordWheelDiagnostic('wheel.commit.missing-state', {
      hasTask: task !== null,
      hasResult: result !== null,
      spinToken: state.spinToken,
    });
    return;
  }
  const backtrackSnapshot = state.debugMode ? captureBacktrackSnapshot() : null;
  const recordId = takeRecordId();
  const audit = auditDraw(task, result);
  const optionEffects = getOptionEffectTrace(task, result.text);

  whileRunChanges(() => {
    writeAnswer(task, result, recordId, optionEffects);
    if (backtrackSnapshot) state.backtrackSnapshots.push({ recordId, snapshot: backtrackSnapshot });
    state.records.push(createRecord(recordId, task, result, audit, optionEffects));
    recordWheelDiagnostic('wheel.choice.committed', {
      nodeId: task.nodeId,
      recordId,
      selectionMode: result.selectionMode ?? 'random',
      spinToken: state.spinToken,
      ...describeChoice(result.option, result.index),
    });
    enqueueAiFreeBridgeTasks(task, result, recordId);
  });
  // Behind the record, for the first one locks the table of strength.
  lifeWheelPorts.page.clearSpinModeSnapshot();
  advanceToNextTask();
  if (!render) {
    saveLifeWheelRunDraft();
    return;
  }
  saveLifeOnceShown(); // before the drawing, which may fail
  lifeWheelPorts.page.renderAll();
}

/** Stores the answer and all that it means for the life. */
function writeAnswer(
  task: WheelTask,
  result: WheelDrawResult,
  recordId: number,
  optionEffects: OptionEffectTrace | null,
): void {
  state.answers[task.nodeId] = result;
  if (!task.aiFreeBridge) state.flags.lastResultText = result.text;
  lifeWheelPorts.countUsage('draws');
  if (task.type === 'choice' && result.option?.next === 'easterEggPool') {
    state.flags.enteredEasterEgg = true;
    enqueueEasterEggSubflow();
  }
  updateFlags(task, result.text, result, optionEffects);
  applyAiFreeInfluence(task, result, recordId);
  applyAiFreeBridgeResult(task, result, recordId);
}

/** The run as it stands. Rules change records and answers at their top alone, so the rest is shared. */
function captureBacktrackSnapshot(): BacktrackSnapshot {
  return {
    mainIndex: state.mainIndex,
    taskQueue: [...state.taskQueue],
    currentTask: state.currentTask,
    records: state.records.map((record) => ({ ...record })),
    recordSeq: state.recordSeq,
    answers: Object.fromEntries(Object.entries(state.answers).map(([id, answer]) => [id, { ...answer }])),
    flags: serializeFlags(state.flags),
  };
}

/** How diagnostics name an option: by its id or value when the data gives one, and by its place. */
export function describeChoice(option: object | undefined, index: number | undefined) {
  const { id, value }: { id?: unknown; value?: unknown } = option ?? {};
  return { optionId: id ?? value ?? '', optionIndex: index ?? null };
}

/** A result without anybody at the wheel, or null when nothing can come up. */
export function getAutoResultForTask(task: CurrentTask): WheelDrawResult | null {
  switch (task.type) {
    case 'choice':
      return chooseByChance(task);
    case 'computed': {
      const option = task.computedOption ?? task.options?.[0];
      if (!option) return null;
      return { index: 0, ...option, weight: 1, selectionMode: 'computed' };
    }
    case 'multiDraw': {
      const count = getRequestedCount(task);
      const results = drawMultiple(task, count);
      return { text: joinTexts(results), results, count };
    }
    case 'wheel':
      return drawOne(task);
    default:
      return null;
  }
}

function chooseByChance(task: WheelTask): WheelDrawResult | null {
  const options = task.options ?? [];
  const forced = consumeDebugForcedOption(task);
  const option = forced ? options[forced.index] : randomPick(lifeWheelPorts.random, options);
  return option ? toChoiceResult(option, options.indexOf(option)) : null;
}

export function toChoiceResult(option: TaskOption, index: number): WheelDrawResult {
  return { text: option.text, option, index, weight: 1 };
}

/** The one text of a multiple draw. */
export function joinTexts(results: readonly WeightedWheelOption[]): string {
  return results.map((option) => option.text).join('；') || '无';
}
