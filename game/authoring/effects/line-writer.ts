// Effects in Chinese, one a line: 当己方体力比例小于0.5时｜伤害前｜己方｜修改本次伤害〔伤害倍率=1.5〕
import { isRecord, ownEntry, recordOf } from '../../base/json.ts';
import { isList } from '../../base/lists.ts';
import { readNumber } from '../../base/numbers.ts';
import { authoredText } from '../../duel/authored.ts';
import type { AtomicEffect } from '../../duel/types.ts';
import {
  CONDITION_SOURCE_LABELS,
  OPERATOR_LABELS,
  TARGET_LABELS,
  TRIGGER_LABELS,
} from '../character/labels.ts';
import { findEffectTool } from '../character/tools.ts';
import { compileAtomicEffectGraph } from './graph.ts';
import { InvalidGraphError, validateAtomicEffectGraph } from './graph-check.ts';

/** A line says which way a counter moves. */
export const TOOL_DISPLAY_LABELS = { gain: '增加计数', lose: '减少计数', consume: '消耗计数' } as const;

/** Throws an `InvalidGraphError`. */
export function serializeAtomicEffectDsl(graph: unknown): string {
  const { ok, errors } = validateAtomicEffectGraph(graph);
  if (!ok) throw new InvalidGraphError('cannot serialize invalid atomic effect graph', errors);
  return compileAtomicEffectGraph(graph).map(writeLine).join('\n');
}

function writeLine(effect: AtomicEffect): string {
  const { when, trigger, target } = effect;
  const prefix = when.length > 0 ? `当${when.map(writeCondition).join('且')}时｜` : '';
  return `${prefix}${labelOf(TRIGGER_LABELS, trigger)}｜${TARGET_LABELS[target]}｜${nameTool(effect)}${writeFields(effect)}`;
}

export function writeCondition(condition: unknown): string {
  // Without an operator the duel compares with ">=".
  const { source, operator = '>=', threshold } = recordOf(condition);
  return (
    labelOf(CONDITION_SOURCE_LABELS, source) + labelOf(OPERATOR_LABELS, operator) + writeValue(threshold)
  );
}

function nameTool({ tool, params }: AtomicEffect): string {
  if (tool === 'consume_counter') return TOOL_DISPLAY_LABELS.consume;
  if (tool === 'adjust_counter') return TOOL_DISPLAY_LABELS[readNumber(params.amount) < 0 ? 'lose' : 'gain'];
  return findEffectTool(tool)?.label ?? tool;
}

function writeFields({ tool, params }: AtomicEffect): string {
  const fields = findEffectTool(tool)?.fields;
  const entries = Object.entries(params).map(
    ([key, value]) => `${fields?.find((field) => field.key === key)?.label ?? key}=${writeValue(value)}`,
  );
  return entries.length > 0 ? `〔${entries.join('；')}〕` : '';
}

export function writeValue(value: unknown): string {
  if (typeof value === 'boolean') return value ? '是' : '否';
  if (isList(value)) return value.map(writeValue).join(',');
  // No field holds a record, so this is only for the eye.
  return isRecord(value) ? JSON.stringify(value) : authoredText(value);
}

function labelOf(labels: Readonly<Record<string, string>>, id: unknown): string {
  return ownEntry(labels, authoredText(id)) ?? authoredText(id);
}
