// An effect chain in words: in short for the player, in full for whoever wants to know, and as the lines it compiles to.
import { messageOf } from '../../base/errors.ts';
import { type JsonRecord, ownEntry, recordOf } from '../../base/json.ts';
import { toNumber } from '../../base/numbers.ts';
import { lifetimeOf } from '../../duel/atomic-effects/parameters.ts';
import { normalizeAtomicEffects } from '../../duel/atomic-effects/protocol.ts';
import { authoredText } from '../../duel/authored.ts';
import type { AtomicEffect } from '../../duel/types.ts';
import { TARGET_LABELS, TRIGGER_LABELS } from '../character/labels.ts';
import { type EffectToolField, findEffectTool } from '../character/tools.ts';
import { createAtomicEffectGraph } from '../effects/graph.ts';
import { InvalidGraphError } from '../effects/graph-check.ts';
import { serializeAtomicEffectDsl, writeCondition, writeValue } from '../effects/line-writer.ts';
import type { UnresolvedFragment } from '../effects/types.ts';
import { isSameCounter, listEffectDoubts, listEffectNotes } from './effect-doubts.ts';
import { isStabilityChange, toParamFields } from './effect-form.ts';

export interface EffectOutline {
  tool: string;
  /** 命中后 · 敌方 */
  occasion: string;
  /** Of the status, counter or summon; empty when the tool names nothing. */
  name: string;
  /** The values that say what it does, and those that its author has changed. */
  facts: [label: string, value: string][];
  remarks: string[];
}

/** `known` are the effects of all the character's cards; they know its counters by name. */
export function outlineEffect(
  effect: AtomicEffect,
  known: readonly AtomicEffect[] = [effect],
): EffectOutline {
  const { trigger, target, when, params } = effect;
  const name = authoredText(params.label ?? params.name);
  const fields = findEffectTool(effect.tool)?.fields ?? [];
  const isPostponed = RUN_AFTER_DAMAGE.includes(trigger) && effect.tool !== 'modify_damage';
  return {
    tool: toolLabel(effect),
    occasion: `${ownEntry(TRIGGER_LABELS, trigger) ?? trigger} · ${TARGET_LABELS[target]}`,
    name,
    facts: fields
      .filter((field) => isWorthTelling(field, effect, name !== ''))
      .map((field) => [
        isScheduledResource(field, params) ? '资源' : field.label.replace(/（.*/, ''),
        nameOf(tellValue(field, effect), known),
      ]),
    remarks: [
      ...(when.length > 0
        ? [`当${when.map((condition) => tellCondition(recordOf(condition), known)).join('且')}时`]
        : []),
      ...(isPostponed ? ['对战中在这张牌的伤害后结算'] : []),
      ...listEffectNotes(effect, known),
      ...listEffectDoubts(effect, known),
    ],
  };
}

export function formatCustomDuelAtomicEffect(effect: AtomicEffect): string {
  const params = Object.entries(effect.params).map(([key, value]) => `${key}=${spell(value)}`);
  const conditions = effect.when
    .map(recordOf)
    .map(({ source, operator, threshold }) => [source, operator, threshold].map(spell).join(' '));
  return [
    `${toolLabel(effect)} · ${effect.target} · ${effect.trigger}`,
    params.join('，'),
    conditions.length > 0 && `条件 ${conditions.join(' 且 ')}`,
  ]
    .filter(Boolean)
    .join('；');
}

export function previewEffectChain(
  chain: readonly AtomicEffect[],
  unresolved: readonly UnresolvedFragment[],
): string {
  if (chain.length === 0)
    return unresolved.map(({ text }) => `待解析｜${text}`).join('\n') || '暂无预设效果。';
  try {
    const graph = createAtomicEffectGraph(normalizeAtomicEffects(chain), {
      graphId: 'custom-duel-effect-preview',
    });
    const open = unresolved.map(
      ({ text, candidateTools }) => `待解析｜${text}｜候选：${candidateTools.join('、')}`,
    );
    return [serializeAtomicEffectDsl(graph), ...open].join('\n');
  } catch (error) {
    const issue = error instanceof InvalidGraphError ? error.issues[0] : undefined;
    return `无法编译：${issue?.message ?? messageOf(error, '未知错误')}`;
  }
}

/** The duel has no moment of their own for these. */
const RUN_AFTER_DAMAGE = ['turn-start', 'before-receive-damage', 'after-receive-damage', 'summon-defeated'];

/** These are told also when they hold their default. */
const TELLING_KEYS = [
  ...[
    'resource',
    'amount',
    'rounds',
    'delayRounds',
    'priority',
    'delta',
    'source',
    'operator',
    'threshold',
    'mode',
    'field',
  ],
  ...[
    'stage',
    'family',
    'scope',
    'range',
    'pool',
    'cardType',
    'controllerSide',
    'maxHp',
    'attack',
    'defense',
  ],
];

const toolLabel = ({ tool }: AtomicEffect): string => findEffectTool(tool)?.label ?? tool;

/** Of what bears the id; any other value stays. */
function nameOf(value: string, known: readonly AtomicEffect[]): string {
  const named = known.find(
    ({ params }) => params.label && [params.statusId, params.counterId].includes(value),
  );
  return named ? authoredText(named.params.label) : value;
}

/** A counter goes by the name that a card has given it. */
function tellCondition(condition: JsonRecord, known: readonly AtomicEffect[]): string {
  if (!condition.counterId) return writeCondition(condition);
  const label = known.find(({ params }) => isSameCounter(params, condition))?.params.label;
  return writeCondition({ ...condition, source: authoredText(label) || '这项计数' });
}

const spell = (value: unknown): string => (typeof value === 'boolean' ? String(value) : writeValue(value));

function isWorthTelling(field: EffectToolField, { tool, params }: AtomicEffect, isNamed: boolean): boolean {
  const value = params[field.key];
  if (value === undefined || value === '') return false;
  // Ids are for the duel; they are told only where nothing else says what is meant.
  if (field.type === 'text')
    return (!isNamed && field.key.endsWith('Id')) || isScheduledResource(field, params);
  // The resource itself says what will happen.
  if (field.key === 'scheduledTool' && value === 'adjust_resource') return false;
  // A counter that falls has no use for its cap.
  if (field.key === 'max') return toNumber(params.amount) >= 0;
  // A wait and the rounds behind it say the same.
  if (field.key === 'expiresAfterRounds') return value !== field.default && value !== lifetimeOf(params);
  const isMainValue =
    field === findEffectTool(tool)?.fields[0] || (field.key === 'value' && tool !== 'add_status');
  return isMainValue || TELLING_KEYS.includes(field.key) || value !== field.default;
}

const isScheduledResource = ({ key }: EffectToolField, params: JsonRecord): boolean =>
  key === 'resource' && params.scheduledTool === 'adjust_resource';

function tellValue(field: EffectToolField, effect: AtomicEffect): string {
  const value = effect.params[field.key];
  if (effect.tool === 'schedule_effect' && field.type === 'text') {
    const resources = findEffectTool('adjust_resource')?.fields[0];
    return resources ? tellValue(resources, { ...effect, tool: 'adjust_resource' }) : writeValue(value);
  }
  if (field.type === 'select') return field.options.find(([id]) => id === value)?.[1] ?? writeValue(value);
  if (field.type !== 'number') return writeValue(value);
  const sign = field.key === 'amount' && field.min < 0 && toNumber(value) > 0 ? '+' : '';
  const tool = findEffectTool(effect.tool);
  const isPercent = tool && field.key === 'amount' && isStabilityChange(tool.id, effect.params);
  return sign + (isPercent ? `${toParamFields(tool, effect.params).amount}%` : writeValue(value));
}
