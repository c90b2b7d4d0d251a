// A draft against which no check has anything to say, for tests to spoil.

import { getAiHandPipelineContract } from '../../../../game/authoring/drafts/contracts.ts';
import type { JsonRecord } from '../../../../game/base/json.ts';

export const SCHEMA = 'vesk.custom-character.ai-draft.v1';

/** The card that the request shows the model: it gains 烟尘, and its budget is 39.6. */
export function soundCard(changes: JsonRecord = {}): JsonRecord {
  return { ...getAiHandPipelineContract().cardShape, cardType: 'attack', ...changes };
}

export function soundEffect(tool: string, params: JsonRecord, target = 'self'): JsonRecord {
  return {
    schema: 'vesk.atomic-effect.v2',
    id: tool,
    tool,
    trigger: 'post-damage',
    target,
    when: [],
    params,
  };
}

export function soundDraft(changes: JsonRecord = {}, besides: JsonRecord = {}): JsonRecord {
  const suggestion = {
    displayName: '灰羽',
    visibleGrade: 'grade2',
    stage: 'custom',
    techniquePower: 'A',
    baseStats: { cursedEnergy: 'B', control: 'B', efficiency: 'B', body: 'B', martial: 'B', talent: 'B' },
    techniques: ['烟术'],
    domain: null,
    loadout: [],
    innateTraits: [],
    resources: [],
    cards: [soundCard()],
    summons: [],
    notes: '',
  };
  return { schema: SCHEMA, suggestion: { ...suggestion, ...changes }, ...besides };
}
