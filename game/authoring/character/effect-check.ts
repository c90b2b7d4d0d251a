// The one gate between an authored effect and the duel: a known tool, called in full and with nothing besides.
import { isRecord, type JsonRecord, keysOf } from '../../base/json.ts';
import { memberOf } from '../../base/lists.ts';
import { readNumber } from '../../base/numbers.ts';
import { textParam } from '../../duel/atomic-effects/parameters.ts';
import { ATOMIC_EFFECT_SCHEMA, validateAtomicEffects } from '../../duel/atomic-effects/protocol.ts';
import { ATOMIC_TARGETS, ATOMIC_TOOL_DEFINITIONS } from '../../duel/atomic-effects/tools.ts';
import { authoredText } from '../../duel/authored.ts';
import { CONDITION_SOURCE_LABELS, OPERATOR_LABELS } from './labels.ts';
import {
  type EffectToolDefinition,
  type EffectToolField,
  type EffectToolId,
  findEffectTool,
} from './tools.ts';
import type { ValidationIssue } from './types.ts';

/**
 * Checks an authored effect of unknown shape and appends every complaint to a list that the caller
 * owns, so an effect passes when nothing was added for it. The entry point settles the shape and
 * the tool first, because the later checks need the tool's fields and triggers. After that,
 * invocation, parameters and conditions are checked independently, so one pass can gather many
 * issues. The duel's own validator runs last on the same effect, and its issues are moved to the
 * caller's path. The helpers share no state but the list, which they reach through a report
 * function bound to a path.
 */
export const AI_EFFECT_FIELDS = ['schema', 'id', 'tool', 'trigger', 'target', 'when', 'params'] as const;
const AI_EFFECT_CONDITION_FIELDS = ['source', 'namespace', 'counterId', 'operator', 'threshold'] as const;
/**
 * The operators follow the label table, so a comparison added there is accepted here as well.
 */
export const AI_EFFECT_CONDITION_OPERATORS = keysOf(OPERATOR_LABELS);
/** These name their counter in two further fields. */
const COUNTER_SOURCES = ['counter', 'self.counter'] as const;
/**
 * The labelled sources and the two bare counter forms. A source such as `counter:rage` is not in
 * this list; isConditionSource matches it by pattern.
 */
const AI_EFFECT_CONDITION_SOURCES = [...keysOf(CONDITION_SOURCE_LABELS), ...COUNTER_SOURCES];

/** Appends what is wrong with the effect, which stands at the path. */
export function validateRawAiEffect(effect: unknown, path: string, errors: ValidationIssue[]): void {
  // Nothing can be read from a value that is no object, so it gets a single issue at the path
  // itself.
  if (!isRecord(effect)) {
    errors.push({ path, code: 'type', message: 'effect 必须是对象' });
    return;
  }
  reportUnknownFields(effect, AI_EFFECT_FIELDS, path, errors);
  const report = reporter(path, errors);
  const tool = findEffectTool(effect.tool);
  // Without a known tool there are no triggers or fields to compare with, so the check ends here.
  // Unknown top-level fields have been reported by then.
  if (!tool) {
    report('tool', 'effect-tool', `AI 效果只能调用已登记管线：${textParam(effect.tool, '空')}`);
    return;
  }
  checkInvocation(effect, tool, report);
  // Parameters get their own reporter, so that under the path `effects.2` a bad amount is reported
  // at `effects.2.params.amount`.
  if (isRecord(effect.params)) checkParameters(effect.params, tool, reporter(`${path}.params`, errors));
  else report('params', 'type', '效果 params 必须是对象');
  // An empty list is valid and means no conditions, but a missing `when` is an issue. The index
  // becomes part of the path, as in `effects.2.when.0`.
  if (Array.isArray(effect.when))
    for (const [index, condition] of effect.when.entries())
      checkCondition(condition, `${path}.when.${index}`, errors);
  else report('when', 'type', 'when 必须是条件数组');
  // The duel's validator is handed a list of one, so its paths can begin with `atomicEffects[0].`.
  // That prefix is cut and report puts the caller's path in its place: `atomicEffects[0].target`
  // becomes `effects.2.target`. This step also runs after earlier complaints, so one field can be
  // listed twice, and the validator must cope with params or conditions of the wrong type.
  for (const issue of validateAtomicEffects([effect]).errors)
    report(issue.path.replace('atomicEffects[0].', ''), issue.code, issue.message);
}

/**
 * Looks only for fields too many, with one issue for each; a missing field is for the other checks
 * to find. Effects and their conditions both pass through here with their own lists.
 */
export function reportUnknownFields(
  record: Readonly<JsonRecord>,
  allowed: readonly string[],
  path: string,
  errors: ValidationIssue[],
): void {
  const report = reporter(path, errors);
  for (const key of Object.keys(record))
    if (!allowed.includes(key)) report(key, 'unknown-field', `AI 草稿包含未允许字段：${key}`);
}

/**
 * Accepts a listed source, or `counter:` followed by 1 to 80 word characters or hyphens.
 * `counter:rage-2` passes, while `counter:` and `counter:a.b` do not.
 */
function isConditionSource(source: unknown): boolean {
  return (
    memberOf(AI_EFFECT_CONDITION_SOURCES, source) !== undefined ||
    /^counter:[\w-]{1,80}$/.test(authoredText(source))
  );
}

/**
 * The field is relative to the path that reporter has bound, so callers pass `trigger` and not the
 * whole path.
 */
export type Report = (field: string, code: string, message: string) => void;

/** Appends to the list, with every field below that path. */
export function reporter(path: string, errors: ValidationIssue[]): Report {
  // An empty path adds no leading dot: the field `tool` stays `tool`, whereas under `effects.0` it
  // becomes `effects.0.tool`.
  return (field, code, message) => errors.push({ path: path ? `${path}.${field}` : field, code, message });
}

/**
 * The three comparisons do not depend on one another, so a call can earn up to three issues. Valid
 * triggers differ by tool and come from the duel's definitions, not from the `timings` that the
 * editor offers; the targets are one list for all tools.
 */
function checkInvocation(
  { schema, trigger, target }: JsonRecord,
  { id }: EffectToolDefinition,
  report: Report,
): void {
  if (schema !== ATOMIC_EFFECT_SCHEMA)
    report('schema', 'effect-schema', `原子效果 schema 必须是 ${ATOMIC_EFFECT_SCHEMA}`);
  if (!memberOf(ATOMIC_TOOL_DEFINITIONS[id].triggers, trigger))
    report('trigger', 'effect-trigger', `${id} 不允许在 ${textParam(trigger, '空')} 执行`);
  if (!memberOf(ATOMIC_TARGETS, target))
    report('target', 'effect-target', `不可用的效果目标：${textParam(target, '空')}`);
}

/** Their counter is shown to the players by its label. */
export const NAMING_TOOLS: readonly EffectToolId[] = ['set_counter', 'adjust_counter', 'consume_counter'];
const ID_PARAMETERS = ['statusId', 'requiredTargetStatusId', 'groupId'];

/**
 * Compares in both directions: what is given must be a field of the tool, and a field without a
 * preset must be given. Rules that a field's type cannot express, for counter names and
 * identifiers, follow at the end.
 */
function checkParameters(params: JsonRecord, { id, fields }: EffectToolDefinition, report: Report): void {
  for (const [key, value] of Object.entries(params)) {
    const field = fields.find((candidate) => candidate.key === key);
    if (field) checkValue(value, field, report);
    else report(key, 'unknown-effect-param', `${id} 不支持参数：${key}`);
  }
  // Of the field kinds only a select can lack a preset, so only such a select is demanded. For
  // `adjust_resource`, leaving out `resource` is reported here, but leaving out `amount` is not,
  // since it has a preset of 10.
  for (const { key, default: preset } of fields)
    if (preset === undefined && !Object.hasOwn(params, key))
      report(key, 'effect-param-required', `${id} 缺少参数：${key}`);
  // One character between U+3400 and U+9FFF is enough, so a label may mix Chinese with digits or
  // Latin letters. A missing label fails too, although its field has a preset.
  if (NAMING_TOOLS.includes(id) && !/[\u3400-\u9fff]/.test(authoredText(params.label)))
    report('label', 'counter-label-zh', '计数器必须提供可显示的中文名称');
  // An identifier that is missing or blank is passed over, because a field such as
  // `requiredTargetStatusId` may be left open. Whatever is filled in must match the pattern from
  // end to end.
  for (const key of ID_PARAMETERS)
    if (params[key] && !/^[\w.-]{1,80}$/.test(authoredText(params[key])))
      report(key, 'effect-param-id', `${key} 只能使用 1 到 80 位字母、数字、点、下划线或连字符`);
}

/**
 * Applies the one rule that belongs to the field's kind. Text fields have none here, and a
 * number's `step` is not enforced: 0.015 passes where the step is 0.01.
 */
function checkValue(value: unknown, field: EffectToolField, report: Report): void {
  const { key } = field;
  // Both bounds are included. The test is a negated "inside the range" because comparisons with
  // NaN are false: `value < min || value > max` would let NaN through.
  if (field.type === 'number' && !(readNumber(value) >= field.min && readNumber(value) <= field.max))
    report(key, 'effect-param-range', `${key} 必须在 ${field.min} 到 ${field.max} 之间`);
  if (field.type === 'checkbox' && typeof value !== 'boolean')
    report(key, 'effect-param-type', `${key} 必须是布尔值`);
  if (field.type === 'select' && !field.options.some(([option]) => option === value))
    report(key, 'effect-param-enum', `${key} 不在允许范围内`);
}

/**
 * Mirrors the check of the effect: a condition that is no object gets one issue and ends there,
 * and otherwise every part is judged, so one condition can bring several issues.
 */
function checkCondition(condition: unknown, path: string, errors: ValidationIssue[]): void {
  if (!isRecord(condition)) {
    errors.push({ path, code: 'type', message: 'when 条件必须是对象' });
    return;
  }
  const { source, namespace, counterId, operator, threshold } = condition;
  const report = reporter(path, errors);
  reportUnknownFields(condition, AI_EFFECT_CONDITION_FIELDS, path, errors);
  if (!isConditionSource(source)) report('source', 'condition-source', '条件只能读取受控资源、回合或计数器');
  // Only the bare forms `counter` and `self.counter` need the two extra fields; `counter:rage`
  // names its counter in the source itself. Blanks count as missing. The issue stands on the
  // condition rather than on a field, since either of the two may be the one that is absent.
  if (memberOf(COUNTER_SOURCES, source) && !(textParam(namespace).trim() && textParam(counterId).trim()))
    errors.push({
      path,
      code: 'condition-counter-ref',
      message: '正式计数器条件必须同时提供 namespace 与 counterId',
    });
  if (!memberOf(AI_EFFECT_CONDITION_OPERATORS, operator))
    report('operator', 'condition-operator', '条件比较符不可用');
  // Any finite threshold is accepted; NaN and the infinities are not.
  if (!Number.isFinite(readNumber(threshold)))
    report('threshold', 'condition-threshold', '条件阈值必须是数字');
}
