// One call of a tool, with the words from which it came. Only what a tool does to the letter becomes a call.
import type { JsonRecord } from '../../../base/json.ts';
import { isList, memberOf } from '../../../base/lists.ts';
import {
  ATOMIC_TOOL_DEFINITIONS,
  type AtomicTarget,
  type AtomicToolId,
  type AtomicTrigger,
} from '../../../duel/atomic-effects/tools.ts';
import { findEffectTool } from '../../character/tools.ts';
import type { ToolCall } from '../graph.ts';
import type { Span } from './clause.ts';
import type { Frame } from './frames.ts';
import { isRefusal, type Refusal, refuse } from './limits.ts';
import type { Statement } from './statements/types.ts';

/** A statement with all that its sentence says about it. */
export interface Draft<Main extends Statement = Statement> {
  statement: Main;
  frame: Frame;
  modifiers: Modifier[];
  span: Span;
  /** Of its clause. */
  start: number;
  /** Of the words that name whom it meets. */
  target?: Span;
  rounds?: { value: number; span: Span };
  /** Of an effect before it, where it has none of its own. */
  sharedRounds?: Draft['rounds'];
  /** What comes over somebody every round. */
  status?: Extract<Statement, { is: 'status' }>;
}

export type Modifier = Extract<Statement, { is: 'modifier' }> & { span: Span };

export interface Recognition {
  /** Part of the node's id. */
  kind: string;
  call: ToolCall;
  findings: Finding[];
}

/** A value, and the words of the sentence that gave it. */
export interface Finding {
  field: string;
  rule: string;
  span: Span;
  value: string | number;
}

/** Nothing for what reads more like a story than like a rule. */
export type Compiled = Recognition[] | Refusal | undefined;

/** All of them, or the first that is none. */
export function joined(parts: readonly Compiled[]): Compiled {
  const recognitions: Recognition[] = [];
  for (const part of parts) {
    if (!part || isRefusal(part)) return part;
    recognitions.push(...part);
  }
  return recognitions;
}

/** Of the parts that are understood. */
export const callsIn = (parts: readonly Compiled[]): ToolCall[] =>
  parts.flatMap((part) => (isList(part) ? part.map(({ call }) => call) : []));

export interface CallOptions {
  target?: AtomicTarget;
  /** When the sentence names no moment. */
  usualTrigger?: AtomicTrigger;
  findings?: Finding[];
}

export function callTool(
  tool: AtomicToolId,
  params: JsonRecord,
  { frame: { moment, when }, span, target: targetSpan, statement }: Draft,
  { target = 'self', usualTrigger, findings = [] }: CallOptions = {},
): Recognition[] | Refusal {
  const { triggers, defaultTrigger, label } = ATOMIC_TOOL_DEFINITIONS[tool];
  // What is part of the blow counts for a hit alone, and has to be known before it.
  const isOfBlow = OF_THE_BLOW.includes(tool) && moment?.trigger === 'on-hit';
  const wanted = isOfBlow ? 'pre-damage' : (moment?.trigger ?? usualTrigger ?? defaultTrigger);
  const trigger = memberOf(triggers, wanted);
  if (!trigger) return refuse(`“${label}”不能在这个时机发生`);
  const tooMuch = UNBOUNDED.includes(tool) ? undefined : findOutOfRange(tool, params);
  if (tooMuch) return refuse(tooMuch);
  return [
    {
      kind: KINDS[tool] ?? tool,
      call: { tool, trigger, target, when: [...when], params },
      findings: [
        ...(moment
          ? [{ field: 'trigger', rule: `trigger-${moment.trigger}`, span: moment.span, value: trigger }]
          : []),
        ...(targetSpan
          ? [{ field: 'target', rule: `target-${target}`, span: targetSpan, value: target }]
          : []),
        ...(findings.length > 0 ? findings : [{ field: 'tool', rule: statement.is, span, value: tool }]),
      ],
    },
  ];
}

const KINDS: Partial<Record<AtomicToolId, string>> = { adjust_counter: 'counter', add_status: 'status' };
const OF_THE_BLOW: readonly AtomicToolId[] = ['modify_damage', 'compute_action_value'];
/** Their figures are taken as they stand. What a card cannot hold is refused when it is saved. */
const UNBOUNDED: readonly AtomicToolId[] = ['adjust_counter', 'add_status'];

export function findOutOfRange(tool: string, params: JsonRecord): string | undefined {
  for (const field of findEffectTool(tool)?.fields ?? []) {
    const value = params[field.key];
    if (field.type === 'number' && typeof value === 'number' && !(value >= field.min && value <= field.max))
      return `“${field.label.replace(/（.*/, '')}”只能在 ${field.min} 到 ${field.max} 之间`;
  }
  return undefined;
}
