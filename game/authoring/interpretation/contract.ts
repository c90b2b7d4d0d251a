// Tells the model which lines it may write, in the very labels that the line reader knows.

import {
  CONDITION_SOURCE_LABELS,
  OPERATOR_LABELS,
  TARGET_LABELS,
  TRIGGER_LABELS,
} from '../character/labels.ts';
import type { EffectToolField } from '../character/tools.ts';
import { listAtomicGraphToolOptions } from '../effects/catalogue.ts';

export type OcEffectDslContract = ReturnType<typeof buildOcEffectDslContract>;

export function buildOcEffectDslContract() {
  return {
    schema: 'vesk.oc-effect-dsl-contract.v1' as const,
    format: '当<条件>时｜<触发>｜<目标>｜<工具>〔<字段>=<值>；...〕；无条件时省略‘当...时｜’',
    triggers: entriesOf(TRIGGER_LABELS),
    targets: entriesOf(TARGET_LABELS),
    conditionSources: entriesOf(CONDITION_SOURCE_LABELS),
    operators: entriesOf(OPERATOR_LABELS),
    allowedTools: listAtomicGraphToolOptions().map((tool) => ({
      id: tool.id,
      label: tool.label,
      triggers: tool.triggers.map((trigger) => TRIGGER_LABELS[trigger]),
      targets: tool.targets.map((target) => TARGET_LABELS[target]),
      toolFields: tool.fields.map(describeField),
    })),
  };
}

function entriesOf(labels: Readonly<Record<string, string>>): { id: string; label: string }[] {
  return Object.entries(labels).map(([id, label]) => ({ id, label }));
}

/** Without the default: a number that the model copied from there would stand in no sentence. */
function describeField(field: EffectToolField) {
  return {
    key: field.key,
    label: field.label,
    type: field.type,
    ...(field.type === 'select' && { options: field.options }),
    ...(field.type === 'number' && { min: field.min, max: field.max }),
  };
}
