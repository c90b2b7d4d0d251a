// The effects that authors give their cards: brought into one form, checked, and described. What a tool does to
// a battle is the business of whoever carries it out.
import { isGiven, isRecord, type JsonRecord, recordOf } from '../../base/json.ts';
import { memberOf } from '../../base/lists.ts';
import { readNumber } from '../../base/numbers.ts';
import { authoredText, copyAuthored, copyAuthoredRecord } from '../authored.ts';
import { capForGain } from '../counters/definitions.ts';
import type { AtomicEffect } from '../types.ts';
import { amountParam, lifetimeOf, numberParam } from './parameters.ts';
import {
  ATOMIC_TARGETS,
  ATOMIC_TOOL_DEFINITIONS,
  ATOMIC_TOOL_IDS,
  ATOMIC_TRIGGERS,
  type AtomicToolId,
  findAtomicTool,
} from './tools.ts';

/**
 * Stamped on each normalized effect in place of whatever schema the author wrote.
 */
export const ATOMIC_EFFECT_SCHEMA = 'vesk.atomic-effect.v2';
const EFFECT_LIMIT = 24;
/** Far beyond what any tool reads. The workbench writes no text of more than 160 letters. */
const PARAMETER_LIMITS = { depth: 12, entries: 240, keys: 240, letters: 200 };

/** Older cards call the tool by this name and give it a status that it no longer has. */
const LEGACY_MODIFIER = 'bind_counter_modifier';
/** Of an older effect only the id says that it comes from a sentence, and so how long it holds or where it stops. */
const LEGACY_SENTENCE = /^source_.*-(?:status|counter)-\d/;

/**
 * `satisfies` makes a misspelt tool id fail to compile, while the set itself takes any string, so
 * an authored name can be tested before it is known to be a tool.
 */
const COUNTER_TOOLS: ReadonlySet<string> = new Set([
  'set_counter',
  'adjust_counter',
  'consume_counter',
  'register_counter_modifier',
] satisfies AtomicToolId[]);

export const isCounterTool = (tool: string): boolean => COUNTER_TOOLS.has(tool);

export interface AtomicEffectError {
  /** Such as `atomicEffects[2].params.slotId`. */
  path: string;
  code: string;
  message: string;
}

/**
 * `effects` holds the normalized effects even when some have errors, so `ok` must be read first.
 * An empty list, or a value that is no list, is `ok` with no effects.
 */
export interface AtomicEffectValidation {
  ok: boolean;
  schema: typeof ATOMIC_EFFECT_SCHEMA;
  effects: AtomicEffect[];
  errors: AtomicEffectError[];
}

/** Anything becomes an effect in canonical form; whether it makes sense is another question. */
export function normalizeAtomicEffect(
  raw: unknown,
  options: { index?: number; fallbackId?: string } = {},
): AtomicEffect {
  const source = recordOf(raw);
  const named = authoredText(source.tool);
  // `named` keeps the old spelling, because once the tool is renamed nothing else tells
  // `normalizeParameters` to drop the status.
  const tool = named === LEGACY_MODIFIER ? 'register_counter_modifier' : named;
  // Without an id or a fallback, the id is made from tool and position: a third entry with the
  // tool `add_status` becomes `add_status-2`, one without a tool `effect-2`. An authored trigger
  // is taken over unchecked, so that validation can name a wrong one, whereas an unlisted target
  // turns into `self` here and is never reported.
  return {
    schema: ATOMIC_EFFECT_SCHEMA,
    id: source.id
      ? authoredText(source.id)
      : options.fallbackId || `${tool || 'effect'}-${options.index ?? 0}`,
    tool,
    trigger:
      authoredText(source.trigger) ||
      authoredText(source.timing) ||
      (findAtomicTool(tool)?.defaultTrigger ?? 'post-damage'),
    target: memberOf(ATOMIC_TARGETS, source.target) ?? 'self',
    when: normalizeConditions(source),
    params: normalizeParameters(source, tool, named === LEGACY_MODIFIER),
  };
}

/** The first 24 entries; what is no list has none. */
export function normalizeAtomicEffects(rawEffects: unknown): AtomicEffect[] {
  if (!Array.isArray(rawEffects)) return [];
  // The cut comes before validation, so entries behind the limit yield neither effects nor errors.
  return rawEffects.slice(0, EFFECT_LIMIT).map((raw, index) => normalizeAtomicEffect(raw, { index }));
}

export function validateAtomicEffects(rawEffects: unknown): AtomicEffectValidation {
  const effects = normalizeAtomicEffects(rawEffects);
  const seen = new Set<string>();
  const errors = effects.flatMap((effect, index) => {
    // Asked before the id is added, so the first holder of an id passes and only later ones are
    // reported: of `a`, `b`, `a`, the third alone is a duplicate.
    const isRepeated = seen.has(effect.id);
    seen.add(effect.id);
    return [...findProblems(effect, isRepeated)].map(([field, code, message]) => ({
      path: `${pathOf(index)}.${field}`,
      code,
      message,
    }));
  });
  return { ok: errors.length === 0, schema: ATOMIC_EFFECT_SCHEMA, effects, errors };
}

export function describeAtomicEffects(rawEffects: unknown) {
  const validation = validateAtomicEffects(rawEffects);
  const tools = validation.effects.map(({ id, tool, trigger, target, params, schema }, index) => {
    const definition = findAtomicTool(tool);
    return {
      id,
      tool,
      label: definition?.label ?? '未知工具',
      category: definition?.category ?? 'unknown',
      trigger,
      target,
      params: copyAuthoredRecord(params, PARAMETER_LIMITS),
      schema,
      valid: !validation.errors.some(({ path }) => path.startsWith(pathOf(index))),
    };
  });
  return { ...validation, tools };
}

function normalizeConditions(source: JsonRecord): unknown[] {
  // A list in `when` wins even if it is empty. The single `condition` is read only when `when` is
  // no list.
  const conditions = Array.isArray(source.when)
    ? source.when
    : isRecord(source.condition)
      ? [source.condition]
      : [];
  // An entry that is no data stays in the list as nothing, so that the checks can point at it.
  return conditions
    .slice(0, PARAMETER_LIMITS.entries)
    .map((condition) => copyAuthored(condition, PARAMETER_LIMITS) ?? null);
}

function normalizeParameters(source: JsonRecord, tool: string, isLegacyModifier: boolean): JsonRecord {
  const params = copyAuthoredRecord(recordOf(source.params), PARAMETER_LIMITS);
  if (isLegacyModifier) delete params.statusId;
  // Without a namespace the counter is one of the card's own.
  if (isCounterTool(tool) && !params.namespace) params.legacyCustomCounter = true;
  // What follows fills gaps in older effects alone. The test reads the authored id, not the one
  // that normalization may have generated; `source_x-counter-1` matches.
  if (!LEGACY_SENTENCE.test(authoredText(source.id))) return params;
  const isWaiting = amountParam(params.activationDelayRounds) > 0;
  // A delay of 2 with 3 rounds gives 2 + 3 - 1 = 4. An expiry that the author wrote is kept,
  // except 0, which counts as missing.
  if (isWaiting && !params.expiresAfterRounds) params.expiresAfterRounds = lifetimeOf(params);
  // The cap follows from the gain, and an amount that is no number counts as a gain of 1.
  if (tool === 'adjust_counter' && !isGiven(params.max))
    params.max = capForGain(numberParam(params.amount, 1));
  return params;
}

/**
 * Error paths are built with this and matched with it again in `describeAtomicEffects`. The
 * closing bracket matters there: without it, errors of effect 12 would also mark effect 1 as
 * invalid.
 */
const pathOf = (index: number): string => `atomicEffects[${index}]`;

/** Where, as a code for programs, and in words for authors. */
type Problem = readonly [field: string, code: string, message: string];

/**
 * Yields every problem it finds instead of stopping at the first. Fields are relative to the
 * effect; `validateAtomicEffects` puts the effect's path in front.
 */
function* findProblems(effect: AtomicEffect, isRepeated: boolean): Generator<Problem> {
  const { id, tool, trigger, when, params } = effect;
  const definition = findAtomicTool(tool);
  // Normalization fills in a missing id, so this is met only when an authored id comes out as
  // empty text.
  if (id === '') yield ['id', 'missing-id', '原子效果缺少 id'];
  if (isRepeated) yield ['id', 'duplicate-id', `重复的原子效果 id：${id}`];
  if (!definition) yield ['tool', 'unknown-tool', `未知原子工具：${tool || '(empty)'}`];
  if (!ATOMIC_TRIGGERS.some((known) => known === trigger))
    yield ['trigger', 'unknown-trigger', `未知触发器：${trigger}`];
  // Skipped for an unknown tool, which has no list of triggers. A known tool with an unknown
  // trigger gets both this problem and the one above.
  if (definition && !definition.triggers.some((allowed) => allowed === trigger))
    yield ['trigger', 'unsupported-tool-trigger', `${tool} 不允许在 ${trigger} 触发`];
  for (const [index, condition] of when.entries()) yield* findConditionProblems(condition, `when[${index}]`);
  if (isCounterTool(tool) && !params.counterId)
    yield ['params.counterId', 'missing-counter-id', '计数器工具缺少 counterId'];
  for (const { tool: owner, field, isSound, code, message } of PARAMETER_RULES)
    if (owner === tool && !isSound(params[field])) yield [`params.${field}`, code, message];
}

/**
 * An entry that is no record is reported once, since it has no fields to look at; this is where
 * the `null` entries kept by `normalizeConditions` come to light.
 */
function* findConditionProblems(condition: unknown, path: string): Generator<Problem> {
  if (!isRecord(condition)) {
    yield [path, 'invalid-condition', '条件必须是对象'];
    return;
  }
  if (!condition.source) yield [`${path}.source`, 'missing-source', '条件缺少 source'];
  // The threshold may be left out, but one that is given must read as a finite number.
  if (condition.threshold !== undefined && !Number.isFinite(readNumber(condition.threshold)))
    yield [`${path}.threshold`, 'invalid-number', '条件阈值必须是有限数值'];
}

/**
 * `isSound` is also called when the field is missing, with `undefined`, so each rule decides for
 * itself whether absence is allowed.
 */
interface ParameterRule {
  tool: AtomicToolId;
  field: string;
  isSound: (value: unknown) => boolean;
  code: string;
  message: string;
}

const isOneOf =
  (...words: string[]) =>
  (value: unknown): boolean =>
    words.includes(authoredText(value));
/** The first word stands for a value that is missing. */
const isAbsentOrOneOf =
  (...words: string[]) =>
  (value: unknown): boolean =>
    !value || words.includes(authoredText(value));
const isFilled = (value: unknown): boolean => authoredText(value).trim() !== '';
/**
 * Fractions pass; 0, negative numbers and whatever does not read as a finite number fail.
 */
const isPositive = (value: unknown): boolean => Number.isFinite(readNumber(value)) && readNumber(value) > 0;

/**
 * Each row is checked on its own, so one effect can break several, and problems come in the order
 * of the rows. Tools without a row have no parameter checks here except the `counterId` of counter
 * tools.
 */
const PARAMETER_RULES: readonly ParameterRule[] = [
  {
    tool: 'grant_temporary_technique_tag',
    field: 'source',
    isSound: isOneOf('formal-random', 'opponent'),
    code: 'invalid-temporary-technique-source',
    message: '临时术式标签 source 必须是 formal-random 或 opponent',
  },
  {
    tool: 'grant_temporary_technique_tag',
    field: 'poolPolicy',
    isSound: isOneOf('formal-technique-v1'),
    code: 'invalid-temporary-technique-pool',
    message: '临时术式标签必须使用 formal-technique-v1 池',
  },
  {
    tool: 'grant_temporary_technique_tag',
    field: 'slotId',
    isSound: isFilled,
    code: 'missing-temporary-technique-slot',
    message: '临时术式标签缺少 slotId',
  },
  {
    tool: 'grant_temporary_technique_tag',
    field: 'durationRounds',
    isSound: isPositive,
    code: 'invalid-temporary-technique-duration',
    message: '临时术式标签 durationRounds 必须是正数',
  },
  {
    tool: 'require_summon',
    field: 'summonId',
    isSound: isFilled,
    code: 'missing-required-summon-id',
    message: '要求召唤单位缺少 summonId',
  },
  {
    tool: 'require_summon',
    field: 'owner',
    isSound: isAbsentOrOneOf('self', 'opponent'),
    code: 'invalid-required-summon-owner',
    message: '要求召唤单位 owner 必须是 self 或 opponent',
  },
  {
    tool: 'require_summon',
    field: 'presence',
    isSound: isAbsentOrOneOf('present', 'absent'),
    code: 'invalid-required-summon-presence',
    message: '要求召唤单位 presence 必须是 present 或 absent',
  },
  {
    tool: 'set_damage_policy',
    field: 'policy',
    isSound: isOneOf('target-defense-only'),
    code: 'invalid-damage-policy',
    message: '当前仅支持 target-defense-only 伤害结算策略',
  },
];

export const atomicProtocol = Object.freeze({
  schema: ATOMIC_EFFECT_SCHEMA,
  triggers: ATOMIC_TRIGGERS,
  targets: ATOMIC_TARGETS,
  tools: ATOMIC_TOOL_DEFINITIONS,
  toolIds: ATOMIC_TOOL_IDS,
  normalizeAtomicEffect,
  normalizeAtomicEffects,
  validateAtomicEffects,
  describeAtomicEffects,
});

/**
 * Adds only a type to the registry's interface; no value is assigned by this declaration.
 */
declare module '../../registry/namespaces.ts' {
  interface Namespaces {
    VeskDuelAtomicProtocol: typeof atomicProtocol;
  }
}
