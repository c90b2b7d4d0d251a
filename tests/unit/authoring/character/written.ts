// What an author might hand in.

import {
  defaultEffectParams,
  type EffectToolId,
  findEffectTool,
} from '../../../../game/authoring/character/tools.ts';
import type { JsonRecord } from '../../../../game/base/json.ts';
import { normalizeAtomicEffect } from '../../../../game/duel/atomic-effects/protocol.ts';

/** The tool as a fresh form offers it, with these parameters changed. */
export function effectOf(id: EffectToolId, params: JsonRecord = {}, changes: JsonRecord = {}): JsonRecord {
  const tool = findEffectTool(id);
  if (!tool) throw new Error(`the editor has no tool ${id}`);
  const written = {
    tool: id,
    timing: tool.defaultTiming,
    params: { ...defaultEffectParams(tool), ...params },
  };
  // `changes` go on after the normalizing, so a test can place a wrong trigger or broken params
  // that would otherwise be tidied away.
  return { ...normalizeAtomicEffect(written), ...changes };
}

/**
 * Changes replace whole top-level fields: `{ power: { defense: 30 } }` leaves no attack of 40
 * behind.
 */
export function attack(id: string, changes: JsonRecord = {}): JsonRecord {
  return {
    id,
    name: '瑟珀击',
    cardType: 'attack',
    cost: { ap: 1, ce: 12 },
    power: { attack: 40 },
    ...changes,
  };
}
