// Drawing from the wheels of a life: how its options weigh at this moment, and which of them comes up.
import { clamp, sum } from '../../base/numbers.ts';
import { state } from '../../state/state.ts';
import { getCountFrom } from '../answers.ts';
import { applyAiFreeWeightAdjustments } from '../free-action/free-action.ts';
import { type DrawContext, lifeWheelPorts } from '../ports.ts';
import type { WeightedWheelOption } from '../result-types.ts';
import { whileRunStandsStill } from '../run-memo.ts';
import { normalizeOptionText } from '../story/option-effects.ts';
import type { CurrentTask, TaskOption, WheelDefinition, WheelTask } from '../types.ts';
import { getTaskWheel } from '../wheel-data.ts';
import { buildWeightedOptions, drawMultipleNoRepeat, drawOnce } from './weighted-pick.ts';
import { getAdjustedWeight } from './weights.ts';

/** The wheel's options with the weights that this life gives them now. */
export function getWeightedOptions(
  wheel: WheelDefinition | null,
  task: WheelTask,
  context: DrawContext = {},
): WeightedWheelOption[] {
  const hooks = { context, normalizeOptionText, getAdjustedWeight, applyAiFreeWeightAdjustments };
  return whileRunStandsStill(() =>
    applyAdvancedTechniqueDrawProgression(task, buildWeightedOptions(wheel, task, hooks), context),
  );
}

/** One option of the task's wheel, or null when nothing can come up. */
export function drawOne(
  task: WheelTask,
  excludedTexts: ReadonlySet<string> = new Set(),
  context: DrawContext = {},
): WeightedWheelOption | null {
  const forced = consumeDebugForcedOption(task, excludedTexts, context);
  if (forced) return forced;
  const options = getWeightedOptions(getTaskWheel(task), task, context);
  return drawOnce(options, { excludedTexts });
}

export interface MultipleDrawPlan {
  /** What the answer of the counting wheel grants. */
  requestedCount: number;
  /** What the wheel can give of it. */
  drawCount: number;
  preventRepeat: boolean;
}

export function planMultipleDraw(
  task: WheelTask,
  requestedCount = getRequestedCount(task),
): MultipleDrawPlan {
  const preventRepeat = task.noRepeatScope === 'singlePool';
  // Advanced techniques weigh anew after every pick; what was drawn leaves by itself.
  if (!preventRepeat || task.nodeId === 'advancedTechniques')
    return { requestedCount, drawCount: requestedCount, preventRepeat };
  const candidates = getWeightedOptions(getTaskWheel(task), task).filter((option) => option.weight > 0);
  return { requestedCount, drawCount: Math.min(requestedCount, candidates.length), preventRepeat };
}

export function getRequestedCount(task: WheelTask): number {
  return task.countFrom ? getCountFrom(task.countFrom) : 0;
}

/** What the picks so far mean for the next one. */
export function contextAfterPicks(task: WheelTask, texts: readonly string[]): DrawContext {
  return task.nodeId === 'advancedTechniques' ? { selectedAdvancedTechniques: texts } : {};
}

/** All picks of a multiple draw at once. */
export function drawMultiple(task: WheelTask, count: number): WeightedWheelOption[] {
  const { drawCount, preventRepeat } = planMultipleDraw(task, count);
  const contextOf = (selected: readonly WeightedWheelOption[]): DrawContext =>
    contextAfterPicks(
      task,
      selected.map((option) => option.text),
    );
  return drawMultipleNoRepeat<WeightedWheelOption>(
    ({ selected }) => getWeightedOptions(getTaskWheel(task), task, contextOf(selected)),
    drawCount,
    {
      preventRepeat,
      pickOne: (options, settings, { selected, excludedTexts }) =>
        consumeDebugForcedOption(task, excludedTexts, contextOf(selected)) ?? drawOnce(options, settings),
    },
  );
}

const DOMAIN_EXPANSION = '领域展开';

/** Every advanced technique that a character has makes 领域展开 likelier in the next draw. */
export function applyAdvancedTechniqueDrawProgression(
  task: WheelTask,
  options: WeightedWheelOption[],
  context: DrawContext = {},
): WeightedWheelOption[] {
  if (task.nodeId !== 'advancedTechniques') return options;
  const known = [...(state.flags.advancedTechniques ?? []), ...(context.selectedAdvancedTechniques ?? [])];
  const selected = new Set(known.map((text) => text.trim()));
  const open = options.map((option) =>
    selected.has(option.text.trim()) ? reweigh(option, 0, 'advancedTechniqueAlreadySelected') : option,
  );

  const domain = open.find((option) => option.text === DOMAIN_EXPANSION);
  const isForced =
    state.flags.effortEffects?.forceDomainExpansion === true && !selected.has(DOMAIN_EXPANSION);
  if (!domain || (domain.weight <= 0 && !isForced)) return open;

  const chance = getDomainExpansionChanceForAdvancedDraw(selected.size + 1);
  const reweighDomain = (weight: number, reason: string): WeightedWheelOption[] =>
    open.map((option) => (option === domain ? reweigh(option, weight, reason) : option));
  if (chance === 0) return reweighDomain(0, 'domainExpansionFirstAdvancedDrawBlocked');
  if (chance === 1) {
    const weight = Math.max(1, domain.weight || domain.baseWeight || 1);
    return open.map((option) =>
      reweigh(option, option === domain ? weight : 0, 'domainExpansionAdvancedDrawGuarantee'),
    );
  }
  const others = sum(open.filter((option) => option !== domain).map((option) => Math.max(0, option.weight)));
  if (others === 0) return open;
  return reweighDomain((others * chance) / (1 - chance), 'domainExpansionAdvancedDrawProgression');
}

function reweigh(option: WeightedWheelOption, weight: number, adjustedReason: string): WeightedWheelOption {
  return Object.assign({}, option, { weight, adjusted: true, adjustedReason });
}

/** 12%, 25%, 35% and ten more for each draw after that, moved by effort. */
export function getDomainExpansionChanceForAdvancedDraw(drawNumber: number): number {
  const effort = state.flags.effortEffects;
  if (effort?.forceDomainExpansion) return 1;
  const step = Math.max(1, drawNumber);
  const chance = step === 1 ? 0.12 : 0.25 + 0.1 * (step - 2);
  return clamp(chance + (effort?.domainExpansionChanceBonus ?? 0), 0, 1);
}

/** The options that the debug view may force. */
export function getForceableOptions(
  task: CurrentTask | null,
  context: DrawContext = {},
): (WeightedWheelOption | (TaskOption & { index: number; weight: number }))[] {
  switch (task?.type) {
    case 'choice':
      return (task.options ?? []).map((option, index) => ({ ...option, index, weight: 1 }));
    case 'wheel':
    case 'multiDraw':
      return getWeightedOptions(getTaskWheel(task), task, context);
    default:
      return [];
  }
}

/** The forced option, once: the control is cleared when its option can be used, and waits otherwise. */
export function consumeDebugForcedOption(
  task: WheelTask,
  excludedTexts: ReadonlySet<string> = new Set(),
  context: DrawContext = {},
): WeightedWheelOption | null {
  if (!state.debugMode) return null;
  const wanted = lifeWheelPorts.page.readForcedOption();
  if (wanted === '') return null;
  const option = getForceableOptions(task, context).find(({ index }) => index === Number(wanted));
  if (!option || option.weight <= 0 || excludedTexts.has(option.text)) return null;
  lifeWheelPorts.page.clearForcedOption();
  return { baseWeight: 1, ...option };
}
