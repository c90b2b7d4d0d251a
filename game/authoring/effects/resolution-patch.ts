// The AI's answer, which puts tools in the place of unresolved words. It is taken whole or not at all: the first
// violation throws, with a message for the player, and the normalization that was handed in never changes.
import { copyJson, isRecord, type JsonRecord, listOf, recordOf } from '../../base/json.ts';
import { isList, memberOf } from '../../base/lists.ts';
import { readNumber } from '../../base/numbers.ts';
import { toSafeText } from '../../base/text.ts';
import { ATOMIC_TARGETS, ATOMIC_TOOL_DEFINITIONS } from '../../duel/atomic-effects/tools.ts';
import { authoredText } from '../../duel/authored.ts';
import { type EffectToolField, findEffectTool } from '../character/tools.ts';
import { copyRecord } from '../character/values.ts';
import { type ToolCall, toolNode } from './graph.ts';
import { InvalidGraphError, validateAtomicEffectGraph } from './graph-check.ts';
import { reportUnresolved } from './normalizer.ts';
import { requireNormalization } from './resolution-request.ts';
import {
  ATOMIC_RESOLUTION_PATCH_SCHEMA,
  type ChineseEffectNormalization,
  type ToolNode,
  type UnresolvedFragment,
} from './types.ts';

const MOST_NODES = 8;
const MOST_CONDITIONS = 4;
const TEXT_LIMIT = 160;
const AI_CONFIDENCE = 0.7;

/** Fragments that the patch leaves out stay unresolved. */
export function applyAtomicResolutionPatch(
  normalization: ChineseEffectNormalization,
  patch: unknown,
): ChineseEffectNormalization {
  requireNormalization(normalization);
  const { schema, resolutions } = recordOf(patch);
  if (schema !== ATOMIC_RESOLUTION_PATCH_SCHEMA) throw new Error('resolution patch schema is invalid');
  if (!isList(resolutions)) throw new Error('resolution patch resolutions must be an array');

  const patched = copyJson(normalization);
  const open = new Map(patched.unresolved.map((fragment) => [fragment.id, fragment]));
  for (const resolution of Array.from(resolutions, recordOf)) {
    const fragment = open.get(authoredText(resolution.unresolvedId));
    if (!fragment) throw new Error(`resolution target is not allowed: ${shown(resolution.unresolvedId)}`);
    replaceFragment(patched, fragment, readResolution(resolution, fragment));
    open.delete(fragment.id);
  }
  if (open.size === 0) requireValidGraph(patched);
  return { ...patched, ...reportUnresolved([...open.values()], '仍有') };
}

function replaceFragment(
  { graph, provenance }: ChineseEffectNormalization,
  { id, text, range }: UnresolvedFragment,
  nodes: readonly ToolNode[],
): void {
  const place = graph.roots.indexOf(id);
  if (place < 0) throw new Error(`resolution graph root is missing: ${id}`);
  delete graph.nodes[id];
  graph.roots.splice(place, 1, ...nodes.map((node) => node.id));
  for (const node of nodes) {
    graph.nodes[node.id] = node;
    provenance.push({
      field: `graph.nodes.${node.id}`,
      rule: 'ai-resolution-patch',
      range: { ...range },
      text,
      value: node.tool,
      confidence: AI_CONFIDENCE,
    });
  }
}

function requireValidGraph({ graph }: ChineseEffectNormalization): void {
  const { ok, errors } = validateAtomicEffectGraph(graph);
  if (ok) return;
  const reasons = errors.map(({ message }) => message).join('；');
  throw new InvalidGraphError(
    `AI 补丁未通过原子图校验：${reasons}`,
    errors,
    'invalid-atomic-resolution-patch',
  );
}

function readResolution(
  { action, nodes, node }: Readonly<JsonRecord>,
  fragment: UnresolvedFragment,
): ToolNode[] {
  if (action !== 'replace') throw new Error(`resolution action is not allowed: ${shown(action)}`);
  const given = isList(nodes) ? nodes : node ? [node] : [];
  if (given.length < 1 || given.length > MOST_NODES)
    throw new Error(`resolution nodes must contain 1 to ${MOST_NODES} tool nodes`);
  return Array.from(given, (raw, index) =>
    toolNode(`${fragment.id}-ai-${index + 1}`, normalizeResolutionNode(recordOf(raw), fragment)),
  );
}

function normalizeResolutionNode(
  node: Readonly<JsonRecord>,
  { candidateTools }: UnresolvedFragment,
): ToolCall {
  if (node.type !== 'tool') throw new Error('resolution node must be a tool');
  const tool = memberOf(candidateTools, node.tool);
  if (!tool) throw new Error(`tool is not allowed for this fragment: ${shown(node.tool)}`);

  const { triggers, defaultTrigger } = ATOMIC_TOOL_DEFINITIONS[tool];
  const trigger = memberOf(triggers, node.trigger || defaultTrigger);
  if (!trigger) throw new Error(`${tool} 不允许在 ${shown(node.trigger)} 触发`);
  const target = memberOf(ATOMIC_TARGETS, node.target || 'self');
  if (!target) throw new Error(`${tool} 的目标不合法：${shown(node.target)}`);

  const when = listOf(node.when)
    .slice(0, MOST_CONDITIONS)
    .map((condition, index) => readCondition(condition, `${tool}.when[${index}]`));
  return { tool, trigger, target, when, params: normalizeResolutionParams(recordOf(node.params), tool) };
}

function readCondition(condition: unknown, path: string): JsonRecord {
  if (!isRecord(condition) || !condition.source) throw new Error(`${path} 条件不完整`);
  if (condition.threshold !== undefined && !Number.isFinite(readNumber(condition.threshold)))
    throw new Error(`${path} 阈值必须是数字`);
  return copyRecord(condition);
}

/** Every field of the tool, and nothing else. */
function normalizeResolutionParams(given: Readonly<JsonRecord>, tool: string): JsonRecord {
  const fields = findEffectTool(tool)?.fields ?? [];
  const foreign = Object.keys(given).find((key) => !fields.some((field) => field.key === key));
  if (foreign !== undefined) throw new Error(`${tool} 包含未允许参数字段：${foreign}`);

  const params: JsonRecord = {};
  for (const field of fields) {
    const value = Object.hasOwn(given, field.key) ? given[field.key] : field.default;
    if (value === undefined) throw new Error(`${tool} 缺少参数：${field.key}`);
    params[field.key] = readParam(value, field, `${tool}.${field.key}`);
  }
  return params;
}

function readParam(value: unknown, field: EffectToolField, path: string): string | number | boolean {
  switch (field.type) {
    case 'number': {
      const number = readNumber(value);
      if (!Number.isFinite(number)) throw new Error(`${path} 参数必须是数字`);
      if (number < field.min || number > field.max)
        throw new Error(`${path} 参数超出 ${field.min} 到 ${field.max} 范围`);
      return number;
    }
    case 'checkbox':
      if (typeof value !== 'boolean') throw new Error(`${path} 参数必须是布尔值`);
      return value;
    case 'select': {
      const choice = authoredText(value);
      if (!field.options.some(([option]) => option === choice)) throw new Error(`${path} 参数不在合法选项内`);
      return choice;
    }
    case 'text':
      // A list of card ids becomes the text with commas that its field asks for.
      return toSafeText(value).slice(0, TEXT_LIMIT);
  }
}

const shown = (value: unknown): string => toSafeText(value) || '(empty)';
