// One effect of a model's card, brought into the form that the duel reads.
import { isGiven, isRecord, type JsonRecord, ownEntry, readKey } from '../../../base/json.ts';
import { memberOf } from '../../../base/lists.ts';
import { normalizeAtomicEffect } from '../../../duel/atomic-effects/protocol.ts';
import {
  ATOMIC_TARGETS,
  ATOMIC_TOOL_DEFINITIONS,
  type AtomicTarget,
  type AtomicTrigger,
} from '../../../duel/atomic-effects/tools.ts';
import { type ConditionOperator, OPERATOR_LABELS } from '../../character/labels.ts';
import { type EffectToolDefinition, findEffectTool } from '../../character/tools.ts';
import { clampInteger, slug, text } from '../../character/values.ts';
import { copyDraftRecord } from '../copy.ts';
import type { AiDraftRepairEntry } from '../types.ts';
import { noteRepair } from './report.ts';
import { coerceAiEffectFieldValue, parseAiNumericValue } from './values.ts';

/**
 * A word found here still has to be among the tool's own triggers, so "end" gives turn-end only
 * for a tool that lists it, and otherwise the tool's default.
 */
const TRIGGER_ALIASES: Readonly<Record<string, AtomicTrigger>> = {
  before: 'pre-damage',
  pre: 'pre-damage',
  after: 'post-damage',
  post: 'post-damage',
  end: 'turn-end',
};

/**
 * Asked only after the real target names. A word that is missing from both falls to self, so a new
 * word for an enemy needs a row here, or the effect would turn on its own user.
 */
const TARGET_ALIASES: Readonly<Record<string, AtomicTarget>> = {
  enemy: 'opponent',
  target: 'opponent',
  foe: 'opponent',
  敌方: 'opponent',
  全体敌方: 'all-enemies',
};

const OPERATOR_ALIASES: Readonly<Record<string, ConditionOperator>> = {
  gte: '>=',
  gt: '>',
  lte: '<=',
  lt: '<',
  eq: '==',
  大于等于: '>=',
  大于: '>',
  小于等于: '<=',
  小于: '<',
  等于: '==',
};

/** What is no record, or names no tool that authors may use, is left for the check to refuse. */
export function repairAiEffectInvocation(
  raw: unknown,
  index: number,
  repairs: AiDraftRepairEntry[],
): unknown {
  if (!isRecord(raw)) return raw;
  const path = `effects.${index}`;
  // These three may hold the tool's name under another key. Taking them off here keeps them out of
  // the effect that is returned when no tool is found.
  const { pipeline, type, operation, ...effect } = copyDraftRecord(raw);
  // The first that is not empty wins: with no tool, { type: 'add_status' } is read as add_status,
  // and the change is noted. A tool that is filled in hides the other three.
  const named = text(effect.tool || pipeline || type || operation, 80);
  if (!effect.tool && named) noteRepair(repairs, `${path}.tool`, 'effect-tool-alias', effect.tool, named);
  const tool = findEffectTool(named);
  // Without a tool there are no triggers or fields to read by, so trigger, target and parameters
  // stay as they were written.
  if (!tool) return { ...effect, tool: named };

  const trigger = readTrigger(effect.trigger || effect.timing || effect.phase, tool);
  noteRepair(repairs, `${path}.trigger`, 'normalized-trigger', effect.trigger ?? effect.timing, trigger);
  const target = readTarget(effect.target);
  noteRepair(repairs, `${path}.target`, 'normalized-target', effect.target, target);
  // Just these six fields go on; whatever else stood on the effect ends here. The fallback id
  // counts from one while the path counts from zero: the first add_status offers add_status-1
  // under effects.0.
  return normalizeAtomicEffect({
    id: slug(effect.id, `${tool.id}-${index + 1}`),
    tool: tool.id,
    trigger,
    target,
    when: listOrSingle(effect.when, isRecord(effect.condition) && effect.condition).map(repairCondition),
    params: repairParams(effect, tool, `${path}.params`, repairs),
  });
}

/** A model that has only one of a kind likes to write it under the singular. Mere prose there is kept for the check. */
export function listOrSingle(list: unknown, single: unknown): unknown[] {
  // Any array wins, even an empty one, so the single value counts only where there is no list at
  // all.
  if (Array.isArray(list)) return list;
  return single ? [single] : [];
}

function readTrigger(value: unknown, tool: EffectToolDefinition): AtomicTrigger {
  const { triggers, defaultTrigger } = ATOMIC_TOOL_DEFINITIONS[tool.id];
  const written = text(value, 40);
  // The alias is tried before the word itself, and the tool's list decides on the outcome.
  return memberOf(triggers, ownEntry(TRIGGER_ALIASES, written) ?? written) ?? defaultTrigger;
}

/** "ally", "owner", "自身" and "己方" need no row: every other word means oneself. */
function readTarget(value: unknown): AtomicTarget {
  const written = text(value, 40);
  return memberOf(ATOMIC_TARGETS, written) ?? ownEntry(TARGET_ALIASES, written) ?? 'self';
}

/**
 * The repaired operator and threshold replace those of the spread. { operator: 'lt', threshold:
 * '30%' } becomes < and 30, not 0.3, because no field maximum is passed to the parser. An unknown
 * operator becomes >=, and a threshold without a number 0.
 */
function repairCondition(condition: unknown): unknown {
  if (!isRecord(condition)) return condition;
  const written = text(condition.operator, 20);
  return {
    ...condition,
    operator: readKey(OPERATOR_LABELS, written) ?? ownEntry(OPERATOR_ALIASES, written) ?? '>=',
    threshold: parseAiNumericValue(condition.threshold) ?? 0,
  };
}

/** Takes the parameters that stand beside the effect's own fields off the effect. */
function repairParams(
  effect: JsonRecord,
  tool: EffectToolDefinition,
  path: string,
  repairs: AiDraftRepairEntry[],
): JsonRecord {
  // Where the effect has a params record, it is filled in place; otherwise a new one is begun.
  const params = isRecord(effect.params) ? effect.params : {};
  for (const field of tool.fields) {
    const { key } = field;
    // A value already inside params wins over one that stands beside it.
    if (params[key] === undefined && effect[key] !== undefined) {
      params[key] = effect[key];
      delete effect[key];
      noteRepair(repairs, `${path}.${key}`, 'moved-flat-param', undefined, params[key]);
    }
    // The default stands in for undefined only, so a null that the model wrote goes on to the
    // conversion.
    const written = params[key] === undefined ? field.default : params[key];
    // With neither a value nor a default the key stays absent, rather than being present and
    // undefined.
    if (written === undefined) continue;
    // The field decides what a number means: "30%" becomes 0.3 where the maximum is 1, but 30
    // where it is 100. A default that converts to itself leaves no note.
    params[key] = coerceAiEffectFieldValue(written, field);
    noteRepair(repairs, `${path}.${key}`, 'coerced-param', written, params[key]);
  }
  // Runs after the loop: if the tool has such a field and the loop has moved the value, it is gone
  // from the effect by now. One that still stands there overrides the value in params.
  if (isGiven(effect.durationRounds)) params.durationRounds = clampInteger(effect.durationRounds, 0, 99);
  return params;
}
