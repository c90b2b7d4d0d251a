// What a player decides besides drawing: the answer to a wheel about the person, which a half-custom life may
// choose, and after any draw what the character means to do. Both go on like a draw, under a token of their own.
import { state } from '../../state/state.ts';
import { HALF_CUSTOM_NODE_IDS } from '../constants.ts';
import {
  buildAiFreeAssistTrace,
  buildAiFreeInfluence,
  normalizeAiFreeText,
} from '../free-action/free-action.ts';
import type { ParsedAiFreeInfluence } from '../free-action/free-action-types.ts';
import { getWeightedOptions } from '../odds/draw.ts';
import { lifeWheelPorts } from '../ports.ts';
import type { WeightedWheelOption, WheelDrawResult } from '../result-types.ts';
import type { CurrentTask, WheelTask } from '../types.ts';
import { getTaskWheel } from '../wheel-data.ts';
import { acceptAndAdvance } from './acceptance.ts';
import { beginDraw, canStillDraw, isDrawAllowed, waitWithin } from './drawing.ts';
import { getSelectedIndexes } from './options-snapshot.ts';
import { showResult } from './result-card.ts';

const { page, timing } = lifeWheelPorts;

// Choosing in place of a draw

export function canHalfCustomTask(task: CurrentTask | null): task is WheelTask {
  return (
    state.playMode === 'semi' &&
    task?.type === 'wheel' &&
    HALF_CUSTOM_NODE_IDS.some((nodeId) => nodeId === task.nodeId)
  );
}

/** All options of the wheel, also those that no draw brings up. */
export function getHalfCustomOptions(task: WheelTask, wheel = getTaskWheel(task)): WeightedWheelOption[] {
  return getWeightedOptions(wheel, task);
}

/** Takes the option as if the wheel had stopped there. A competition counts it like any other choice. */
export async function applyHalfCustomSelection(task: WheelTask, optionIndex: number): Promise<void> {
  if (!canHalfCustomTask(task) || !canStillDraw(task)) return;
  if (!(await isDrawAllowed(task, 'first-choice')) || !canStillDraw(task)) return;
  const option = getHalfCustomOptions(task).find(({ index }) => index === optionIndex);
  if (!option) return;
  const result: WheelDrawResult = { ...option, customSelected: true, selectionMode: 'halfCustom' };
  const token = beginDraw('已自选', result);
  if (page.shouldWaitForAiFreeStrategy(task, result)) {
    state.isSpinning = false;
    const note = 'AI辅助已开启：自选结果已固定，请填写或点击快速策略后确认。';
    showResult(option.text, [optionIndex], { label: '自选结果', note });
    page.openAiFreeStrategy(task, result, token);
    return;
  }
  showResult(option.text, [optionIndex], { label: '自选结果' });
  await acceptAfterHold(token);
}

// Acting upon what was drawn

/** Only single draws of a wheel are acted upon, and never what an earlier action brought about. */
export function canAiFreeTask(
  task: CurrentTask | null,
  { aiFreeEnabled }: { aiFreeEnabled: boolean } = state,
): task is WheelTask {
  return aiFreeEnabled && task?.type === 'wheel' && !task.aiFreeBridge && getTaskWheel(task) !== null;
}

/** By the modes with which the draw began: the switch may not change its course. */
export function shouldWaitForAiFreeStrategy(task: WheelTask, result: WheelDrawResult | null): boolean {
  return (
    canAiFreeTask(task, state.spinModeSnapshot ?? state) &&
    Number.isInteger(result?.index) &&
    normalizeAiFreeText(result?.text) !== ''
  );
}

/** Writes the strategy beside the drawn result, which stays what it is, and lets the life go on. */
export async function confirmAiFreeStrategy(
  task: WheelTask,
  actionText: string,
  analysis: ParsedAiFreeInfluence,
): Promise<void> {
  const result = state.pendingResult;
  if (!result || !canStillDraw(task)) return;
  const anchorText = normalizeAiFreeText(result.text);
  const influence = buildAiFreeInfluence(task, actionText, anchorText, analysis);
  const trace = buildAiFreeAssistTrace(influence, anchorText);
  const token = beginDraw('已写入', {
    ...result,
    selectionMode: 'aiFree',
    aiFreeInteraction: {
      text: actionText,
      anchorText,
      summary: influence.summary,
      analysis: trace,
      sourceSelectionMode: result.selectionMode ?? 'random',
    },
    aiFreeInfluence: influence,
    aiFreeAssistTrace: trace,
  });
  showResult(formatAiFreeResultDisplay(anchorText, influence), getSelectedIndexes(result), {
    label: '行动策略结果',
    note: '行动策略已写入，进入下一步。',
  });
  await acceptAfterHold(token);
}

export function formatAiFreeResultDisplay(
  anchorText: string,
  { summary }: Pick<ParsedAiFreeInfluence, 'summary'>,
): string {
  return `合法主线结果：${anchorText}\n后续倾向：${summary || '暂未识别出明确倾向'}`;
}

async function acceptAfterHold(token: number): Promise<void> {
  if (!(await waitWithin(token, timing.resultHoldMs()))) return;
  state.isSpinning = false;
  acceptAndAdvance();
}
