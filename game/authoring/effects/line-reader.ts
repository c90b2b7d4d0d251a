// Effect lines, as a player or the AI typed them, into a graph. Every line is read and every issue is listed.
import { keysOf, readKey } from '../../base/json.ts';
import { toNumber } from '../../base/numbers.ts';
import { toSafeText } from '../../base/text.ts';
import { authoredText } from '../../duel/authored.ts';
import type { AtomicCondition } from '../../duel/types.ts';
import {
  CONDITION_SOURCE_LABELS,
  OPERATOR_LABELS,
  TARGET_LABELS,
  TRIGGER_LABELS,
} from '../character/labels.ts';
import { EFFECT_TOOL_DEFINITIONS, type EffectToolDefinition } from '../character/tools.ts';
import type { ValidationIssue } from '../character/types.ts';
import { addRoot, emptyGraph, type ToolCall, toolNode } from './graph.ts';
import { validateAtomicEffectGraph } from './graph-check.ts';
import { readDecimal, readFieldList, splitTrimmed } from './line-fields.ts';
import { TOOL_DISPLAY_LABELS } from './line-writer.ts';
import type { AtomicEffectGraphDocument } from './types.ts';

export interface AtomicEffectDslParseResult {
  /** Of use only when there are no errors. */
  graph: AtomicEffectGraphDocument;
  errors: ValidationIssue[];
}

export function parseAtomicEffectDsl(
  text: unknown,
  options?: { graphId?: string },
): AtomicEffectDslParseResult {
  const graph = emptyGraph(authoredText(options?.graphId) || 'dsl-import', { source: 'chinese-dsl' });
  const errors: ValidationIssue[] = [];
  for (const [index, line] of splitTrimmed(toSafeText(text), '\n').entries()) {
    const call = readLine(line, (place, code, message) => {
      errors.push({ path: `lines.${index}${place}`, code, message });
    });
    if (call) addRoot(graph, toolNode(`${call.tool}-${index + 1}`, call));
  }
  return { graph, errors: errors.concat(validateAtomicEffectGraph(graph).errors) };
}

const TOOL_INPUT_ALIASES: ReadonlyMap<string, string> = new Map([
  [TOOL_DISPLAY_LABELS.gain, 'adjust_counter'],
  [TOOL_DISPLAY_LABELS.lose, 'adjust_counter'],
  [TOOL_DISPLAY_LABELS.consume, 'consume_counter'],
]);

/** The longer before the shorter that it contains. */
const OPERATOR_NAMES = ['大于等于', '小于等于', '大于', '小于', '等于', '>=', '<=', '==', '>', '<'];

type Complain = (place: string, code: string, message: string) => undefined;

function readLine(line: string, complain: Complain): ToolCall | undefined {
  const parts = splitLine(line);
  if (!parts) return complain('', 'dsl-syntax', `无法识别效果语句：${line}`);
  const tool = findToolNamed(parts.tool);
  if (!tool) return complain('.tool', 'dsl-tool', `未知中文工具：${parts.tool}`);

  const target = findId(TARGET_LABELS, parts.target);
  if (!target) complain('.target', 'dsl-target', `无法识别目标：${parts.target}`);
  const params = readFieldList(parts.fields, tool);
  if (parts.tool === TOOL_DISPLAY_LABELS.lose && 'amount' in params)
    params.amount = 0 - Math.abs(toNumber(params.amount));
  return {
    tool: tool.id,
    trigger: findId(TRIGGER_LABELS, parts.trigger) ?? parts.trigger,
    target: target ?? 'self',
    when: parts.conditions === undefined ? [] : parseDslConditions(parts.conditions, complain),
    params,
  };
}

interface LineParts {
  /** What stands between 当 and 时. */
  conditions?: string;
  trigger: string;
  target: string;
  tool: string;
  fields: string;
}

/** The conditions end at the first 时｜ behind which a whole effect still stands. */
function splitLine(line: string): LineParts | undefined {
  if (line.startsWith('当'))
    for (let end = line.indexOf('时｜', 2); end >= 0; end = line.indexOf('时｜', end + 1)) {
      const parts = splitEffect(line.slice(end + 2));
      if (parts) return { ...parts, conditions: line.slice(1, end) };
    }
  return splitEffect(line);
}

function splitEffect(text: string): LineParts | undefined {
  const head = /^([^｜]*)｜([^｜]*)｜/.exec(text);
  if (!head) return undefined;
  const [whole, trigger = '', target = ''] = head;
  const call = text.slice(whole.length);
  const opening = call.indexOf('〔');
  if (opening >= 0 && !call.endsWith('〕')) return undefined;
  const [tool, fields] = opening < 0 ? [call, ''] : [call.slice(0, opening), call.slice(opening + 1, -1)];
  return { trigger: trigger.trim(), target: target.trim(), tool: tool.trim(), fields };
}

function parseDslConditions(text: string, complain: Complain): AtomicCondition[] {
  if (text.trim() === '') complain('.when', 'dsl-condition', '条件前缀不能为空');
  return splitTrimmed(text, '且').flatMap(
    (part, index) =>
      readCondition(part, (message) => complain(`.when[${index}]`, 'dsl-condition', message)) ?? [],
  );
}

function readCondition(text: string, refuse: (message: string) => undefined): AtomicCondition | undefined {
  const name = OPERATOR_NAMES.find((candidate) => text.includes(candidate));
  const operator = name && findId(OPERATOR_LABELS, name);
  if (!name || !operator) return refuse(`无法识别条件运算符：${text}`);
  const place = text.indexOf(name);
  const reading = text.slice(0, place).trim();
  const amount = text.slice(place + name.length).trim();

  const source = findId(CONDITION_SOURCE_LABELS, reading);
  if (!source) return refuse(`无法识别条件读取值：${reading}`);
  const threshold = readDecimal(amount);
  if (threshold === undefined) return refuse(`条件阈值不是有效数字：${amount}`);
  return { source, operator, threshold };
}

function findToolNamed(name: string): EffectToolDefinition | undefined {
  const wanted = TOOL_INPUT_ALIASES.get(name) ?? name;
  return EFFECT_TOOL_DEFINITIONS.find(({ id, label }) => id === wanted || label === wanted);
}

/** By its label, or by the id itself. */
function findId<Id extends string>(labels: Readonly<Record<Id, string>>, name: string): Id | undefined {
  return keysOf(labels).find((id) => labels[id] === name) ?? readKey(labels, name);
}
