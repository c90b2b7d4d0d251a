// Options with consequences beyond their text: a shipped document lists them by wheel and option. It is indexed
// once; a matched record then travels with its answer as a trace. What a trace does to the life stands in
// apply-option-effects.ts.
import type { JsonRecord } from '../../base/json.ts';
import { oncePerText } from '../../base/remember.ts';
import { normalizeText } from '../../base/text.ts';
import { getTechniqueProfileByText } from '../../character/hand-tags/technique-hand-tags.ts';
import { state } from '../../state/state.ts';
import type { WheelTask } from '../types.ts';
import { formatWheelCode } from '../wheel-data.ts';
import type {
  OptionEffectIndex,
  OptionEffectRecord,
  OptionEffectsDocument,
  OptionEffectTrace,
  OptionEffectType,
  OptionResultTag,
} from './option-effect-types.ts';

type TaskIdentity = Partial<Pick<WheelTask, 'wheelId' | 'title'>> | null | undefined;

export function buildOptionEffectIndex(
  document: OptionEffectsDocument | null | undefined,
): OptionEffectIndex {
  const index: OptionEffectIndex = new Map();
  for (const written of document?.records ?? []) {
    const wheelId = normalizeOptionEffectWheelId(written.wheelId);
    const optionText = normalizeOptionEffectText(written.optionText);
    if (!wheelId || !optionText) continue;
    const record = normalizeOptionEffectRecord({ ...written, wheelId, optionText }, document);
    index.set(optionEffectKey(wheelId, optionText), [record]);
    index.set(optionText, [...(index.get(optionText) ?? []), record]);
  }
  return index;
}

/** Keeps the tags and effects that the document allows; an empty list allows everything. */
function normalizeOptionEffectRecord(
  record: OptionEffectRecord,
  document: OptionEffectsDocument | null | undefined,
): OptionEffectTrace {
  const isAllowed = (name: string, allowed: readonly string[] = []): boolean =>
    allowed.length === 0 || allowed.includes(name);
  return {
    wheelId: record.wheelId,
    wheelTitle: record.wheelTitle ?? '',
    optionText: record.optionText,
    resultTags: (record.resultTags ?? []).filter((tag) => isAllowed(tag, document?.allowedResultTags)),
    effects: (record.effects ?? []).filter(
      (effect) => effect && isAllowed(effect.type, document?.allowedEffectTypes),
    ),
    evidenceStatus: record.evidenceStatus ?? 'unknown',
    activationStatus: record.activationStatus ?? 'active',
  };
}

function optionEffectKey(wheelId: string, optionText: string): string {
  return `${wheelId}\n${optionText}`;
}

/** W062 for 62, "62" and "W62"; empty for a value without a number. */
export function normalizeOptionEffectWheelId(value: unknown): string {
  const code = formatWheelCode(value);
  return /^W\d/.test(code) ? code : '';
}

function normalizeOptionEffectText(value: unknown): string {
  return normalizeText(value);
}

/** The wheel's own record of the option, else the one that its text alone makes certain. */
function getOptionEffectRecord(task: TaskIdentity, text: string): OptionEffectTrace | null {
  const sameText = findRecordsOfText(text);
  if (!sameText) return null;
  const wheelId = normalizeOptionEffectWheelId(task?.wheelId);
  const own =
    wheelId && state.optionEffectIndex.get(optionEffectKey(wheelId, normalizeOptionEffectText(text)))?.[0];
  if (own) return own;
  if (sameText.length === 1) return sameText[0] ?? null;
  return sameText.find((record) => task?.title && record.wheelTitle === task.title) ?? null;
}

const findRecordsOfText = oncePerText(
  (text) => state.optionEffectIndex.get(normalizeOptionEffectText(text)),
  () => state.optionEffectIndex,
);

export function getOptionEffectTrace(task: TaskIdentity, text: string): OptionEffectTrace | null {
  const record = getOptionEffectRecord(task, text);
  return record && !record.wheelTitle ? { ...record, wheelTitle: task?.title ?? '' } : record;
}

export function hasOptionResultTag(
  task: TaskIdentity,
  text: string,
  tag: OptionResultTag,
  trace: OptionEffectTrace | null = getOptionEffectTrace(task, text),
): boolean {
  return trace?.resultTags.includes(tag) ?? false;
}

/** The field of the first effect of that type that has it. */
function getOptionEffectValue(
  trace: OptionEffectTrace | null,
  type: OptionEffectType,
  field = 'value',
): unknown {
  return getOptionEffectValues(trace, type, field)[0];
}

export function getOptionEffectValues(
  trace: OptionEffectTrace | null,
  type: OptionEffectType,
  field = 'value',
): unknown[] {
  const effects: readonly Readonly<JsonRecord>[] = trace?.effects ?? [];
  return effects.filter((effect) => effect.type === type && field in effect).map((effect) => effect[field]);
}

export function getOptionEffectWeightPolicy(trace: OptionEffectTrace | null): string {
  return String(getOptionEffectValue(trace, 'weightPolicy') ?? '');
}

/** The option's text as players read it; the wheel data keeps its own words. */
export function normalizeOptionText(
  task: Pick<WheelTask, 'nodeId'> | null | undefined,
  text: string,
): string {
  switch (task?.nodeId) {
    case 'grade':
      return /不[入如]评级/.test(text) ? '辅助人员' : text;
    case 'innateTechnique':
    case 'familyInnateTechnique':
      return getTechniqueProfileByText(text)?.displayName || text;
    default:
      return text;
  }
}
