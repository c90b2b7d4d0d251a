// The catalogue of effect tools, as the editor and the AI are given it.
import { copyJson, deepFreeze, keysOf } from '../../base/json.ts';
import { ATOMIC_EFFECT_SCHEMA } from '../../duel/atomic-effects/protocol.ts';
import {
  ATOMIC_TARGETS,
  ATOMIC_TOOL_DEFINITIONS,
  type AtomicTrigger,
} from '../../duel/atomic-effects/tools.ts';
import type { EffectToolField } from './tools/fields.ts';
import { type EffectToolId, TOOL_ROWS } from './tools/table.ts';

export type { EffectToolField, EffectToolId };

export interface EffectToolDefinition {
  id: EffectToolId;
  label: string;
  help: string;
  /** Both stand on a tool whose timing the editor fixes. Which triggers are valid is for the duel to say. */
  defaultTiming?: AtomicTrigger;
  timings?: readonly AtomicTrigger[];
  fields: readonly EffectToolField[];
}

export const EFFECT_TOOL_DEFINITIONS: readonly EffectToolDefinition[] = deepFreeze(
  keysOf(TOOL_ROWS).map((id) => {
    const { help, timing, fields } = TOOL_ROWS[id];
    const { label } = ATOMIC_TOOL_DEFINITIONS[id];
    return { id, label, help, ...(timing && { defaultTiming: timing, timings: [timing] }), fields };
  }),
);

export function findEffectTool(id: unknown): EffectToolDefinition | undefined {
  return EFFECT_TOOL_DEFINITIONS.find((tool) => tool.id === id);
}

/** What a fresh form shows for the tool: each default, and the first choice of a select that has none. */
export function defaultEffectParams(tool: EffectToolDefinition): Record<string, string | number | boolean> {
  return Object.fromEntries(tool.fields.map((field) => [field.key, presetOf(field)]));
}

/** A copy that the caller may change. */
export function getEffectToolDefinitions(): EffectToolDefinition[] {
  return EFFECT_TOOL_DEFINITIONS.map(copyJson);
}

/** The same, with the terms on which the AI may call each tool. */
export function listEffectTools() {
  return getEffectToolDefinitions().map((tool) => ({
    ...tool,
    enabledForAi: true,
    invocationShape: '{schema,id,tool,trigger,target,when,params}',
    schema: ATOMIC_EFFECT_SCHEMA,
    allowedTriggers: [...ATOMIC_TOOL_DEFINITIONS[tool.id].triggers],
    allowedTargets: [...ATOMIC_TARGETS],
    strictParameters: true,
  }));
}

function presetOf(field: EffectToolField): string | number | boolean {
  return field.type === 'select' ? (field.default ?? field.options[0]?.[0] ?? '') : field.default;
}
