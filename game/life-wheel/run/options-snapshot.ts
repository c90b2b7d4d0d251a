// The audit of a draw, kept with its record: every option with its chance, and how the life stood before.

import { roundTo, sum } from '../../base/numbers.ts';
import { state } from '../../state/state.ts';
import { buildAiFreeAssistTrace } from '../free-action/free-action.ts';
import type { AiFreeAssistTrace } from '../free-action/free-action-types.ts';
import { getRequestedCount, getWeightedOptions } from '../odds/draw.ts';
import type { SnapshotOption, WheelDrawResult, WheelOptionsSnapshot } from '../result-types.ts';
import { onceWhileStill, whileRunStandsStill } from '../run-memo.ts';
import { serializeFlags } from '../snapshots.ts';
import { getOptionEffectTrace } from '../story/option-effects.ts';
import { buildStrengthSnapshot } from '../strength/strength-snapshot.ts';
import type { WheelTask } from '../types.ts';
import { getTaskWheel } from '../wheel-data.ts';

/** Taken before the result changes anything; without a result, of a task that is passed over. */
export function createOptionsSnapshot(
  task: WheelTask,
  result: WheelDrawResult | null = null,
): WheelOptionsSnapshot {
  // Everything inside only describes the life. A change to the state in here would break the
  // premise on which values such as describeLife are shared.
  return whileRunStandsStill(() => {
    const influence = result?.aiFreeInfluence;
    const selectedIndexes = getSelectedIndexes(result);
    // Absent texts become empty strings and absent ids null, so a record has the same fields
    // whether the task was drawn or passed over.
    return {
      taskType: task.type,
      nodeId: task.nodeId,
      title: task.title ?? '',
      stage: task.stage ?? '',
      condition: task.condition ?? '',
      why: task.why ?? '',
      countFrom: task.countFrom ?? '',
      noRepeatScope: task.noRepeatScope ?? '',
      timelinePeriod: task.timelinePeriod ?? '',
      wheelId: task.wheelId ?? null,
      selectedText: result?.text ?? '',
      selectionMode: result?.selectionMode ?? 'random',
      aiFreeInteraction: result?.aiFreeInteraction ?? null,
      aiFreeInfluence: influence ? { summary: influence.summary, tags: influence.tags } : null,
      aiFreeAssistTrace: getResultAssistTrace(result),
      aiFreeBridge: result?.aiFreeBridge ?? null,
      selectedIndexes,
      requestedCount: task.type === 'multiDraw' ? getRequestedCount(task) : null,
      stateBefore: describeLife(),
      ...describeOptions(task, selectedIndexes, result?.text),
    };
  });
}

/** Tasks that are passed over one after the other share it. */
const describeLife = onceWhileStill(() => ({
  flags: serializeFlags(state.flags),
  strength: buildStrengthSnapshot(),
}));

/** The places of the drawn options on their wheel. */
export function getSelectedIndexes(result: WheelDrawResult | null | undefined): number[] {
  // A multi-draw yields one index for each result, in the order of the results. A single draw is
  // tested against undefined, because index 0 is a valid place.
  if (result?.results) return result.results.map((option) => option.index);
  return result?.index === undefined ? [] : [result.index];
}

/** The explanation of a free action, made from its influence when the result lacks one. */
export function getResultAssistTrace(result: WheelDrawResult | null): AiFreeAssistTrace | null {
  // A trace already on the result wins over one built anew.
  if (result?.aiFreeAssistTrace) return result.aiFreeAssistTrace;
  if (!result?.aiFreeInfluence) return null;
  // An empty anchor text counts as missing and gives way to the text of the result.
  return buildAiFreeAssistTrace(result.aiFreeInfluence, result.aiFreeInteraction?.anchorText || result.text);
}

type DescribedOptions = Pick<WheelOptionsSnapshot, 'options' | 'totalAdjustedWeight' | 'wheelTitle'>;

function describeOptions(task: WheelTask, selected: readonly number[], selectedText = ''): DescribedOptions {
  if (task.type === 'choice') return describeChoices(task, selected, selectedText);
  // Computed and expanding tasks have no wheel to describe, so their list of options stays empty,
  // as it does when no wheel is found.
  const wheel = task.type === 'wheel' || task.type === 'multiDraw' ? getTaskWheel(task) : null;
  if (!wheel) return { options: [] };

  const weighted = getWeightedOptions(wheel, task);
  // Negative weights count as zero. Weights of 3, 1 and -2 give a total of 4 and chances of 0.75,
  // 0.25 and 0, the last marked as not selectable.
  const total = sum(weighted.map((option) => Math.max(0, option.weight)));
  // The division happens only for a weight above zero, so a wheel whose total is 0 gives chances
  // of 0 and not NaN. Each chance is rounded by itself, so together they may miss 1 slightly:
  // three equal options give 0.333333 each.
  const options = weighted.map(
    ({ index, text, rawText = text, baseWeight, weight, adjusted = false }): SnapshotOption => ({
      index,
      text,
      rawText,
      baseWeight,
      adjustedWeight: roundTo(weight, 4),
      adjusted,
      selectable: weight > 0,
      probability: weight > 0 ? roundTo(weight / total, 6) : 0,
      selected: selected.includes(index),
      ...describeConsequences(task, text),
    }),
  );
  // The total is rounded only here, after the chances were worked out from the exact value.
  return { options, totalAdjustedWeight: roundTo(total, 4), wheelTitle: wheel.title };
}

function describeChoices(
  task: WheelTask,
  selected: readonly number[],
  selectedText: string,
): DescribedOptions {
  // A choice is not drawn, so its options all weigh 1 and carry no probability. The chosen one is
  // found by index or by text; two options with the same text would both be marked.
  const options = (task.options ?? []).map(
    ({ text, next = '' }, index): SnapshotOption => ({
      index,
      text,
      next,
      baseWeight: 1,
      adjustedWeight: 1,
      selectable: true,
      selected: selected.includes(index) || text === selectedText,
      ...describeConsequences(task, text),
    }),
  );
  // As each option weighs 1, the total is simply their number.
  return { options, totalAdjustedWeight: options.length };
}

function describeConsequences(
  task: WheelTask,
  text: string,
): Pick<SnapshotOption, 'resultTags' | 'optionEffects'> {
  // An option without a trace gets two empty lists. Of its effects only the types are recorded,
  // not their details.
  const trace = getOptionEffectTrace(task, text);
  return {
    resultTags: trace?.resultTags ?? [],
    optionEffects: trace?.effects.map((effect) => effect.type) ?? [],
  };
}
