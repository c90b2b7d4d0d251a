// Every tool of the duel, with the editor's help and fields where the editor has it.
import { copyJson } from '../../base/json.ts';
import {
  ATOMIC_TARGETS,
  ATOMIC_TOOL_DEFINITIONS,
  ATOMIC_TOOL_IDS,
  type AtomicTarget,
  type AtomicToolDefinition,
  type AtomicToolId,
} from '../../duel/atomic-effects/tools.ts';
import { type EffectToolField, findEffectTool } from '../character/tools.ts';

export interface AtomicGraphToolOption extends AtomicToolDefinition {
  id: AtomicToolId;
  help: string;
  targets: readonly AtomicTarget[];
  fields: readonly EffectToolField[];
}

/** A copy that the caller may change. */
export function listAtomicGraphToolOptions(): AtomicGraphToolOption[] {
  return ATOMIC_TOOL_IDS.map((id) => {
    const { label, category, defaultTrigger, triggers } = ATOMIC_TOOL_DEFINITIONS[id];
    const { help = '', fields = [] } = findEffectTool(id) ?? {};
    return copyJson({ id, label, help, category, defaultTrigger, triggers, targets: ATOMIC_TARGETS, fields });
  });
}
