// One draw from the player's hand to the accepted result. Between its steps time passes and anything may
// happen, a restart too: each step first looks whether its token is still the current one, else the draw ends.
import { state } from '../../state/state.ts';
import { contextAfterPicks, drawOne, planMultipleDraw } from '../odds/draw.ts';
import { type DrawContext, type DrawCycleRequest, lifeWheelPorts } from '../ports.ts';
import type { WeightedWheelOption, WheelDrawResult } from '../result-types.ts';
import type { WheelTask } from '../types.ts';
import {
  acceptAndAdvance,
  describeChoice,
  getAutoResultForTask,
  joinTexts,
  toChoiceResult,
} from './acceptance.ts';
import { saveDueLife, saveLifeWheelRunDraft } from './drafts.ts';
import { getSelectedIndexes } from './options-snapshot.ts';
import { recordSkip } from './records.ts';
import { showResult } from './result-card.ts';
import { advanceToNextTask, recordWheelDiagnostic } from './run.ts';

const { page, timing, competition } = lifeWheelPorts;

/** Draws the current task. The promise ends with the draw, whether it was accepted or abandoned. */
export async function drawCurrent(): Promise<void> {
  const task = state.currentTask;
  if (!task || state.isSpinning) return;
  recordWheelDiagnostic('wheel.draw.begin', {
    nodeId: task.type === 'end' ? '' : task.nodeId,
    type: task.type,
    spinToken: state.spinToken,
  });
  if (task.type === 'end' || !(await isDrawAllowed(task, 'first-draw')) || !canStillDraw(task)) return;
  if (task.type === 'choice') await drawChoiceTask(task);
  if (task.type === 'computed') await drawComputedTask(task);
  if (task.type === 'multiDraw') await drawMultipleWithAnimations(task, beginDraw('旋转中'));
  if (task.type === 'wheel') await drawWheel(task, beginDraw('旋转中'));
}

/** Freezes everything for this draw and answers its token. */
export function beginDraw(buttonText: string, result: WheelDrawResult | null = null): number {
  saveDueLife();
  state.isSpinning = true;
  state.pendingResult = result;
  state.spinToken += 1;
  page.stopResultSpeech();
  page.beginSpinModeSnapshot(state.spinToken);
  page.holdDrawButton(buttonText);
  return state.spinToken;
}

/** Whether the time has passed and the draw still goes on. */
export async function waitWithin(token: number, milliseconds: number): Promise<boolean> {
  await timing.wait(milliseconds);
  return state.spinToken === token;
}

export async function waitForWheelPreDelay(token: number, label = '等待中'): Promise<boolean> {
  const delay = timing.preDelayMs();
  if (delay > 0) page.holdDrawButton(label);
  return waitWithin(token, delay);
}

async function drawWheel(task: WheelTask, token: number): Promise<void> {
  if (!(await waitForWheelPreDelay(token))) return;
  const result = drawOne(task);
  if (!result) return passOverEmptyWheel(task);
  state.pendingResult = result;
  if (!(await spinTo(result, '旋转中', {}, token))) return;

  state.isSpinning = false;
  if (page.shouldWaitForAiFreeStrategy(task, result)) {
    const note = 'AI辅助已开启：抽取结果已固定，请填写或点击快速策略后确认。';
    showResult(result.text, getSelectedIndexes(result), { note });
    page.openAiFreeStrategy(task, result, token);
    return;
  }
  showResult(result.text, getSelectedIndexes(result));
  if (await waitWithin(token, timing.resultHoldMs())) acceptAndAdvance();
}

/** Turns the wheel to the result that is already certain. */
async function spinTo(
  result: WeightedWheelOption,
  buttonText: string,
  context: DrawContext,
  token: number,
): Promise<boolean> {
  page.holdDrawButton(buttonText);
  const duration = timing.spinDurationMs();
  const audio = await page.primeWheelAudio();
  if (state.spinToken !== token) return false;
  page.spinWheel(result.index, duration, context);
  page.playSpinSound(duration, audio);
  return waitWithin(token, duration);
}

/** A wheel on which nothing can come up must not hold the life up. */
function passOverEmptyWheel(task: WheelTask): void {
  state.isSpinning = false;
  page.clearSpinModeSnapshot();
  recordSkip(task, '没有可抽取的选项');
  advanceToNextTask();
  saveLifeWheelRunDraft();
  page.renderAll();
}

/** One spin for each pick; every pick may change how the next one weighs. */
export async function drawMultipleWithAnimations(task: WheelTask, token: number): Promise<void> {
  const { requestedCount, drawCount, preventRepeat } = planMultipleDraw(task);
  const results: WeightedWheelOption[] = [];
  const texts = (): string[] => results.map((option) => option.text);

  for (let step = 1; step <= drawCount; step += 1) {
    const context = contextAfterPicks(task, texts());
    if (task.nodeId === 'advancedTechniques') page.renderWheel(task, context);
    const result = drawOne(task, new Set(preventRepeat ? texts() : []), context);
    if (!result) break;
    results.push(result);
    if (!(await waitForWheelPreDelay(token, `等待中 ${step}/${drawCount}`))) return;
    if (!(await spinTo(result, `旋转中 ${step}/${drawCount}`, context, token))) return;
    showResult(result.text, [result.index], {
      accumulatedTexts: texts(),
      currentStep: step,
      totalSteps: drawCount,
    });
    if (!(await waitWithin(token, timing.resultHoldMs()))) return;
  }

  const text = joinTexts(results);
  state.pendingResult = { text, results, count: results.length, requestedCount };
  state.isSpinning = false;
  if (drawCount <= 0) {
    showResult(text, [], { currentStep: 0, totalSteps: 0 });
    if (!(await waitWithin(token, timing.resultHoldMs()))) return;
  }
  acceptAndAdvance();
}

export async function drawChoiceTask(task: WheelTask): Promise<void> {
  const result = getAutoResultForTask(task);
  if (result) await chooseChoiceOption(task, result.index ?? 0, { result, label: '随机选择结果' });
}

export interface ChoiceDetails {
  /** A result made beforehand, in place of the option's own. */
  result?: WheelDrawResult;
  label?: string;
  delayMs?: number;
}

export async function chooseChoiceOption(
  task: WheelTask | null,
  optionIndex: number,
  { result, label = '选择结果', delayMs = timing.choiceDelayMs() }: ChoiceDetails = {},
): Promise<void> {
  if (!task || state.isSpinning || !(await isDrawAllowed(task, 'first-choice')) || !canStillDraw(task))
    return;
  const option = result?.option ?? task.options?.[optionIndex];
  if (!option) return;
  recordWheelDiagnostic('wheel.choice.selected', {
    nodeId: task.nodeId,
    ...describeChoice(option, optionIndex),
    spinTokenBefore: state.spinToken,
  });
  const token = beginDraw('已选择', result ?? toChoiceResult(option, optionIndex));
  page.holdChoices(optionIndex);
  showResult(option.text, [optionIndex], { label });
  if (!(await waitWithin(token, delayMs))) {
    recordWheelDiagnostic('wheel.choice.token-mismatch', {
      nodeId: task.nodeId,
      optionIndex,
      expectedToken: token,
      actualToken: state.spinToken,
    });
    return;
  }
  state.isSpinning = false;
  acceptAndAdvance();
}

/** Confirms a computed result: the grade, which a competition card may take with it. */
export async function drawComputedTask(task: WheelTask | null): Promise<void> {
  if (!task || state.isSpinning) return;
  const result = getAutoResultForTask(task);
  if (!result) return;
  const token = beginDraw('已判定', result);
  // Another device may have filled the card since this life began for it: then the store says so.
  const isForCard = competition.isRosterOpen() || Boolean(state.flags.competitionDraftRunKey);
  const isStoring = task.nodeId === 'grade' && isForCard;
  if (isStoring) {
    const stored = (await askForCycle(task, 'grade-confirm')) && (await competition.storeCurrentResult()).ok;
    if (state.spinToken !== token) return;
    if (!stored) {
      state.isSpinning = false;
      page.clearSpinModeSnapshot();
      page.renderAll();
      return;
    }
  }
  showResult(result.text, getSelectedIndexes(result), { label: '判定结果' });
  if (!(await waitWithin(token, timing.choiceDelayMs()))) return;
  state.isSpinning = false;
  // The store has accepted the grade itself.
  if (isStoring) await competition.finishStoredResult();
  else acceptAndAdvance();
}

type Touched = Pick<WheelTask, 'nodeId' | 'title'>;

/** Competitions count draws. */
export async function isDrawAllowed(task: Touched, reason: DrawCycleRequest['reason']): Promise<boolean> {
  return competition.ensureDrawQuota() && (await askForCycle(task, reason));
}

/** Whether nothing else began while the competition was asked: a second tap draws nothing. */
export function canStillDraw(task: WheelTask): boolean {
  return state.currentTask === task && !state.isSpinning;
}

async function askForCycle(
  { nodeId: taskNodeId, title: taskTitle = '' }: Touched,
  reason: DrawCycleRequest['reason'],
): Promise<boolean> {
  const asking = competition.ensureDrawCycle({ reason, taskNodeId, taskTitle });
  const life = state.flags;
  const cycle = await asking;
  // The answer was for this life only. Another may have begun since: abandoned, or with another card.
  if (cycle.ok || cycle.skipped) return state.flags === life;
  page.alert(cycle.message || '抽数已达上限，不能继续抽取。');
  return false;
}
