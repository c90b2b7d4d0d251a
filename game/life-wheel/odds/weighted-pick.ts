// Drawing by weight, once or several times, from any list of options. It knows nothing of a life.
import type { JsonRecord } from '../../base/json.ts';
import type { Random } from '../../base/random.ts';
import { toSafeText } from '../../base/text.ts';
import { createHelper } from '../helper-module.ts';
import { lifeWheelPorts } from '../ports.ts';
import type { WeightedWheelOption } from '../result-types.ts';
import type { WheelDefinition, WheelOption, WheelTask } from '../types.ts';

export interface DrawSettings<Option> {
  /** The fields that hold an option's weight and text. */
  weightKey?: string;
  textKey?: string;
  excludedTexts?: Iterable<string>;
  rng?: Random;
  /** For several draws: what came up cannot come up again. */
  preventRepeat?: boolean;
  pickOne?: (
    options: readonly Option[],
    settings: DrawSettings<Option>,
    progress: DrawProgress<Option>,
  ) => Option | null;
}

export interface DrawProgress<Option> {
  selected: Option[];
  excludedTexts: Set<string>;
  preventRepeat?: boolean;
}

/** A written weight. Whatever is not a number above 0 counts as 1. */
export function parseWeight(value: unknown): number {
  const weight = Number(value);
  return Number.isFinite(weight) && weight > 0 ? weight : 1;
}

function readOptionWeight(option: WheelOption, fallback?: unknown): number {
  return parseWeight(Object.hasOwn(option, 'weight') ? option.weight : fallback);
}

function weightOf(option: object, { weightKey = 'weight' }: { weightKey?: string }): number {
  return Number((option as JsonRecord)[weightKey]) || 0;
}

function textOf(option: object, { textKey = 'text' }: { textKey?: string }): string {
  return toSafeText((option as JsonRecord)[textKey]);
}

function normalizeWeightedOptions<Option extends object>(
  options: readonly Option[],
  settings: DrawSettings<Option> = {},
) {
  const totalWeight = options.reduce((total, option) => total + weightOf(option, settings), 0);
  return {
    totalWeight,
    options: options.map((option) => ({
      ...option,
      normalizedWeight: totalWeight > 0 ? weightOf(option, settings) / totalWeight : 0,
    })),
  };
}

export interface WeightHooks<Context> {
  context?: Context;
  /** The text that players see. */
  normalizeOptionText?: (
    task: WheelTask,
    text: string,
    option: WheelOption,
    index: number,
    context: Context | undefined,
  ) => string;
  getAdjustedWeight?: (
    task: WheelTask,
    option: WheelOption,
    index: number,
    baseWeight: number,
    context: Context | undefined,
  ) => number;
  applyAiFreeWeightAdjustments?: (
    task: WheelTask,
    text: string,
    weight: number,
    baseWeight: number,
    context: Context | undefined,
  ) => number;
}

/** The wheel's options as they weigh now. */
export function buildWeightedOptions<Context>(
  wheel: WheelDefinition | null,
  task: WheelTask,
  hooks: WeightHooks<Context> = {},
): WeightedWheelOption[] {
  const { context, normalizeOptionText, getAdjustedWeight, applyAiFreeWeightAdjustments } = hooks;
  return (wheel?.items ?? []).map((option, index) => {
    const baseWeight = parseWeight(option.weight);
    const text = normalizeOptionText?.(task, option.text, option, index, context) ?? option.text;
    const ruled = getAdjustedWeight?.(task, option, index, baseWeight, context) ?? baseWeight;
    const weight = applyAiFreeWeightAdjustments?.(task, text, ruled, baseWeight, context) ?? ruled;
    const adjusted = Math.abs((Number(weight) || 0) - baseWeight) > 0.001;
    // Not a spread: this runs for every option of every draw, and engines copy it a hundred times faster.
    return Object.assign({}, option, { rawText: option.text, text, index, baseWeight, weight, adjusted });
  });
}

function buildCandidatePool<Option extends object>(
  options: readonly Option[],
  settings: DrawSettings<Option> = {},
): Option[] {
  const excluded = new Set(settings.excludedTexts);
  return options.filter(
    (option) =>
      weightOf(option, settings) > 0 && !(excluded.size > 0 && excluded.has(textOf(option, settings))),
  );
}

/** On the border between two options the earlier one wins. */
function weightedPick<Option extends object>(
  options: readonly Option[],
  settings: DrawSettings<Option> = {},
): Option | null {
  const total = options.reduce((sum, option) => sum + weightOf(option, settings), 0);
  if (total <= 0) return null;
  let cursor = (settings.rng ?? lifeWheelPorts.random)() * total;
  for (const option of options) {
    cursor -= weightOf(option, settings);
    if (cursor <= 0) return option;
  }
  return options.at(-1) ?? null;
}

/** One option among those that can come up, or null when none can. */
export function drawOnce<Option extends object>(
  options: readonly Option[],
  settings: DrawSettings<Option> = {},
): Option | null {
  return weightedPick(buildCandidatePool(options, settings), settings);
}

/** Several draws in a row; it ends early when nothing can come up any more. */
export function drawMultipleNoRepeat<Option extends object>(
  source: readonly Option[] | ((progress: DrawProgress<Option>) => readonly Option[]),
  count: unknown,
  settings: DrawSettings<Option> = {},
): Option[] {
  const { preventRepeat = false, pickOne = drawOnce } = settings;
  const selected: Option[] = [];
  const excludedTexts = new Set(settings.excludedTexts);
  for (let pass = 0; pass < (Number(count) || 0); pass += 1) {
    const progress = { selected: [...selected], excludedTexts: new Set(excludedTexts) };
    const options = typeof source === 'function' ? source(progress) : source;
    const passSettings = preventRepeat ? { ...settings, excludedTexts } : settings;
    const option = pickOne(options, passSettings, { ...progress, preventRepeat });
    if (!option) break;
    selected.push(option);
    if (preventRepeat) excludedTexts.add(textOf(option, settings));
  }
  return selected;
}

export const VeskLifeWheelRandom = createHelper(
  {
    namespace: 'VeskLifeWheelRandom',
    version: '0.1.0-random-weight-repeat-candidate',
    layer: 'life-wheel-random',
    behavior: 'random-weight-repeat-helper-candidate',
  },
  {
    parseWeight,
    readOptionWeight,
    normalizeWeightedOptions,
    buildWeightedOptions,
    buildCandidatePool,
    weightedPick,
    drawOnce,
    drawMultipleNoRepeat,
  },
);
