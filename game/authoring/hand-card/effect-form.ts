// The form of one effect, for any tool of the table: its fields become an effect, and an effect fills them again.
// Whether the effect is acceptable is decided with the whole card.
import { type JsonRecord, readKey, recordOf } from '../../base/json.ts';
import { distinct, memberOf } from '../../base/lists.ts';
import { clamp, roundStored, toNumber } from '../../base/numbers.ts';
import { amountParam, lifetimeOf } from '../../duel/atomic-effects/parameters.ts';
import { normalizeAtomicEffect } from '../../duel/atomic-effects/protocol.ts';
import { readResourceName } from '../../duel/atomic-effects/resource-names.ts';
import { ATOMIC_TOOL_DEFINITIONS, type AtomicTrigger } from '../../duel/atomic-effects/tools.ts';
import { authoredText } from '../../duel/authored.ts';
import type { AtomicEffect } from '../../duel/types.ts';
import { CONDITION_SOURCE_LABELS } from '../character/labels.ts';
import {
  defaultEffectParams,
  type EffectToolDefinition,
  type EffectToolField,
  findEffectTool,
} from '../character/tools.ts';
import { findKnownIds } from '../effects/known-names.ts';
import { stableIdentifier } from '../effects/stable-id.ts';
import { accept, refuse } from '../pool-card/outcome.ts';
import type { Outcome } from '../pool-card/types.ts';

export interface EffectFields {
  tool: string;
  timing: string;
  target: string;
  /** By the key of the field: the state of a checkbox, the text of any other control. */
  params: Record<string, string | boolean>;
  /** A row without a source says nothing. */
  conditions: ConditionFields[];
}

export type ConditionFields = Record<'source' | 'operator' | 'threshold', string>;

/**
 * `replaced` is the entry that was opened: its id stays, and so does what its author left out or what the form cannot
 * show. `known` are the effects of the character's cards.
 */
export function readCustomDuelAtomicEffectForm(
  fields: EffectFields,
  id: string,
  replaced?: AtomicEffect,
  known: readonly AtomicEffect[] = [],
): Outcome<AtomicEffect> {
  const tool = findEffectTool(fields.tool);
  if (!tool) return refuse('tool', 'required', '请选择原子效果工具。');
  const params: JsonRecord = {};
  const opened = replaced?.tool === tool.id ? toEffectFields(replaced).params : undefined;
  for (const field of tool.fields) {
    const written = fields.params[field.key];
    const isLeftOut = opened?.[field.key] === written && !Object.hasOwn(replaced?.params ?? {}, field.key);
    if (written === undefined || isLeftOut) continue;
    if (field.type === 'number' && !Number.isFinite(Number(written)))
      return refuse(field.key, 'number', `${field.label}必须是有效数字。`);
    params[field.key] = readParam(field, written);
  }
  readNamesAsIds(params, known);
  if (opened && replaced) keepLifetime(params, replaced.params);
  const lost = findLostWait(params);
  if (lost) return refuse('activationDelayRounds', 'lost', lost);
  if (isStabilityChange(tool.id, params)) params.amount = roundStored(toNumber(params.amount) / 100, 6);
  const when = [
    ...fields.conditions.filter(({ source }) => source !== '').map(readCondition),
    ...(replaced?.when.filter((condition) => !conditionsInRows(replaced).includes(condition)) ?? []),
  ];
  const trigger = fields.timing || 'post-damage';
  return accept(
    normalizeAtomicEffect({
      id: replaced?.id || id,
      tool: tool.id,
      trigger,
      target: fields.target,
      when,
      params,
    }),
  );
}

/** It would be over before it begins, and never hold. */
export function findLostWait({ activationDelayRounds, expiresAfterRounds }: JsonRecord): string | undefined {
  const last = amountParam(expiresAfterRounds);
  return last > 0 && amountParam(activationDelayRounds) > last
    ? '还没生效就到期了：“延迟生效回合”不能大于“明确到期轮数”'
    : undefined;
}

/** Where the last round followed from the rounds and the wait before it, it still does, and goes with the wait. */
function keepLifetime(params: JsonRecord, before: JsonRecord): void {
  const { activationDelayRounds, expiresAfterRounds } = before;
  const isTyped = params.expiresAfterRounds !== expiresAfterRounds;
  if (activationDelayRounds && !isTyped && expiresAfterRounds === lifetimeOf(before))
    params.expiresAfterRounds = params.activationDelayRounds === 0 ? 0 : lifetimeOf(params);
}

export function toEffectFields(effect: AtomicEffect): EffectFields {
  const tool = findEffectTool(effect.tool);
  const rows = conditionsInRows(effect);
  const params = tool ? toParamFields(tool, effect.params) : {};
  // A counter without a cap does not stop at the usual one.
  if ('max' in params && effect.params.max === undefined) params.max = '';
  return {
    tool: effect.tool,
    timing: effect.trigger,
    target: effect.target,
    params,
    conditions: USUAL_THRESHOLDS.map((usual, row) => {
      const { source, operator, threshold } = recordOf(rows[row]);
      return {
        source: authoredText(source),
        operator: authoredText(operator) || '>=',
        threshold: authoredText(threshold ?? usual),
      };
    }),
  };
}

/** What the tool's controls show: the given values, and its defaults for the rest. */
export function toParamFields(tool: EffectToolDefinition, given: JsonRecord = {}): EffectFields['params'] {
  const params: JsonRecord = { ...defaultEffectParams(tool), ...given };
  if (isStabilityChange(tool.id, given)) params.amount = roundStored(toNumber(given.amount) * 100, 4);
  return Object.fromEntries(
    tool.fields.map(({ key, type }) => [
      key,
      type === 'checkbox' ? Boolean(params[key]) : authoredText(params[key]),
    ]),
  );
}

/** An entry made from words may have a trigger that the form does not offer by itself; it can keep it. */
export function offerTimings(
  tool: EffectToolDefinition,
  current: string,
  kept?: string,
): { timings: AtomicTrigger[]; chosen: AtomicTrigger } {
  const own = memberOf(ATOMIC_TOOL_DEFINITIONS[tool.id].triggers, kept);
  const timings = distinct([...(tool.timings ?? EDITOR_TIMINGS), ...(own ? [own] : [])]);
  return { timings, chosen: own ?? memberOf(timings, current) ?? tool.defaultTiming ?? 'post-damage' };
}

/** The duel counts stability from 0 to 1; players read and write it in percent. */
export function isStabilityChange(tool: string, params: JsonRecord): boolean {
  return [tool, params.scheduledTool].includes('adjust_resource') && params.resource === 'stability';
}

/** The field that names what the tool makes, and the one that holds its id. */
export function findNamedId({ fields }: EffectToolDefinition): { name: string; id: string } | undefined {
  const name = fields.find(({ key }) => key === 'label' || key === 'name')?.key;
  const id = fields.find(({ key }) => key in ID_PREFIXES)?.key;
  return name && id ? { name, id } : undefined;
}

/**
 * The id that a sentence gives to this name, so that cards from the form and from words mean the same thing by it,
 * and two things of different names never share one. An id that the player has chosen stays.
 */
export function offerId(tool: EffectToolDefinition, id: string, oldName: string, name: string): string {
  const key = findNamedId(tool)?.id ?? '';
  const isOffered = id === defaultEffectParams(tool)[key] || id === idOf(key, oldName);
  return isOffered ? idOf(key, name) : id;
}

/** Of two timers with one id the later replaces the earlier. */
export function withOwnTimer(effect: AtomicEffect, others: readonly AtomicEffect[]): AtomicEffect {
  const taken = others.map(({ params }) => params.timerId);
  if (effect.tool !== 'schedule_effect' || !taken.includes(effect.params.timerId)) return effect;
  let count = 2;
  while (taken.includes(`${effect.params.timerId}_${count}`)) count += 1;
  return { ...effect, params: { ...effect.params, timerId: `${effect.params.timerId}_${count}` } };
}

const ID_PREFIXES: Readonly<Record<string, string>> = {
  counterId: 'counter',
  sourceACounterId: 'counter',
  sourceBCounterId: 'counter',
  growthCounterId: 'counter',
  statusId: 'status',
  requiredTargetStatusId: 'status',
  timerId: 'timer',
  summonId: 'summon',
  eventId: 'event',
};

const idOf = (key: string, name: string): string => stableIdentifier(ID_PREFIXES[key] ?? key, name.trim());

/** Who writes 灼烧 where an id belongs means what bears that name, unless a card has 灼烧 for an id. */
export function readNamesAsIds(params: JsonRecord, known: readonly AtomicEffect[]): void {
  const ids = findKnownIds(known);
  for (const key of Object.keys(ID_PREFIXES)) {
    const written = authoredText(params[key]);
    if (!/[\u3400-\u9fff]/.test(written) || isIdOf(known, written)) continue;
    const id = idOf(key, written);
    params[key] = ids.get(id) ?? id;
    const namespace = key.replace(/CounterId$/, 'Namespace');
    if (namespace !== key) params[namespace] ||= 'custom';
  }
  readScheduledName(params, known);
}

/** A delayed effect has one field for its resource and for its status. */
function readScheduledName(params: JsonRecord, known: readonly AtomicEffect[]): void {
  const written = authoredText(params.resource);
  if (params.scheduledTool === 'adjust_resource') params.resource = readResourceName(written);
  if (params.scheduledTool !== 'add_status') return;
  const status: JsonRecord = { statusId: written };
  readNamesAsIds(status, known);
  params.resource = status.statusId;
  if (status.statusId !== written && params.label === UNNAMED_TIMER) params.label = written;
}

const UNNAMED_TIMER = findEffectTool('schedule_effect')?.fields.find(({ key }) => key === 'label')?.default;

const isIdOf = (known: readonly AtomicEffect[], written: string): boolean =>
  known.some(({ params }) => Object.keys(ID_PREFIXES).some((key) => params[key] === written));

export const EFFECT_TEXT_FIELD_LENGTH = 100;

const EDITOR_TIMINGS: readonly AtomicTrigger[] = ['pre-damage', 'post-damage', 'turn-end'];
/** One for each row. */
const USUAL_THRESHOLDS = [0.5, 1];

function readParam(field: EffectToolField, written: string | boolean): string | number | boolean {
  if (field.type === 'checkbox') return written === true;
  if (field.type === 'number') return clamp(Number(written), field.min, field.max);
  return String(written).trim().slice(0, EFFECT_TEXT_FIELD_LENGTH);
}

function readCondition({ source, operator, threshold }: ConditionFields) {
  return { source, operator: operator || '>=', threshold: toNumber(threshold) };
}

function conditionsInRows({ when }: AtomicEffect): unknown[] {
  return when
    .filter((condition) => readKey(CONDITION_SOURCE_LABELS, authoredText(recordOf(condition).source)))
    .slice(0, USUAL_THRESHOLDS.length);
}
