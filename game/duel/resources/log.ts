// The resource log, which players know as 残秽记录: every change with a title, a sentence and its numbers.
import { formatNumber } from '../../base/format.ts';
import type { JsonRecord } from '../../base/json.ts';
import { roundStored } from '../../base/numbers.ts';
import { includesAny } from '../../base/text.ts';
import { lookUp } from '../../registry/namespaces.ts';
import type { DuelBattle, DuelResourceLogEntry, LoggedSide } from '../types.ts';
import { DUEL_LOG_CATEGORY_LABELS } from '../vocabulary.ts';

/** The battle log's categories without its hands; one has a name of its own here. */
const { hand: _hands, ...SHARED_LABELS } = DUEL_LOG_CATEGORY_LABELS;
const RESOURCE_LOG_LABELS = Object.freeze({ ...SHARED_LABELS, controllerRedirect: '操控链裁定' });
export type ResourceLogCategory = keyof typeof RESOURCE_LOG_LABELS;

/** The answers to a domain. */
export const DUEL_DOMAIN_RESPONSE_ACTION_IDS: ReadonlySet<string> = new Set([
  'domain_clash',
  'simple_domain_guard',
  'hollow_wicker_basket_guard',
  'falling_blossom_emotion',
  'zero_ce_domain_bypass',
  'domain_survival_guard',
]);

/** What a writer tells of a change; the battle knows the rest. */
export interface ResourceChange {
  round?: number | undefined;
  side?: LoggedSide | undefined;
  title?: string;
  detail?: string;
  type?: string;
  category?: string;
  delta?: JsonRecord;
}

/** Puts the change at the front of both logs, as one record. */
export function recordDuelResourceChange(battle: DuelBattle, change: ResourceChange): void {
  const state = battle.resourceState;
  const category = inferDuelLogCategory(change);
  const entry: DuelResourceLogEntry = {
    round: change.round ?? battle.turnUnderWay ?? battle.round,
    side: change.side ?? '',
    title: change.title || '资源变化',
    detail: change.detail ?? '',
    type: category,
    category,
    categoryLabel: RESOURCE_LOG_LABELS[category],
    delta: change.delta ?? {},
    battleId: battle.battleId,
    seed: battle.seed,
  };
  state.resourceLog.unshift(entry);
  state.residualLog.unshift(entry);
  battle.resourceLog = state.resourceLog;
  battle.residualLog = state.residualLog;
}

/** In this order; the first whose words stand in title or detail is the category. */
const CATEGORY_WORDS: readonly (readonly [ResourceLogCategory, readonly string[]])[] = [
  ['meltdown', ['熔断', '崩解']],
  ['response', ['领域应对', '简易领域', '梅洛瓦', '薇诺拉', '零咒力必中规避', '域内求生']],
  ['verdict', ['裁定结果', '判决形成', '判决未形成', '判决倾向']],
  ['trialTarget', ['审判对象', '审判目标', '目标类型']],
  ['subphase', ['审判', '判决', '证据', '辩护', '赞德洛', 'jackpot', '规则子阶段']],
  ['domain', ['领域']],
  ['aiNarrative', ['AI', '叙事']],
  ['system', ['阈值', '互相试探', '系统']],
];

/** Signs of a category that the numbers give, whatever the words say. */
const CATEGORY_SIGNS: Partial<Record<ResourceLogCategory, (delta: JsonRecord, text: string) => boolean>> = {
  response: (delta) =>
    typeof delta.actionId === 'string' && DUEL_DOMAIN_RESPONSE_ACTION_IDS.has(delta.actionId),
  domain: (delta, text) =>
    /domain/i.test(text) || Boolean(delta.domainLoad || delta.domainActive || delta.domainProfile),
};

export function inferDuelLogCategory(change: ResourceChange): ResourceLogCategory {
  const delta = change.delta ?? {};
  const named = change.type ?? change.category ?? delta.type ?? delta.category;
  if (typeof named === 'string' && isCategory(named)) return named;
  const text = `${change.title ?? ''}${change.detail ?? ''}`;
  const found = CATEGORY_WORDS.find(
    ([category, words]) => includesAny(text, words) || CATEGORY_SIGNS[category]?.(delta, text),
  );
  return found?.[0] ?? 'resource';
}

const isCategory = (name: string): name is ResourceLogCategory => Object.hasOwn(RESOURCE_LOG_LABELS, name);

const SIDE_LABELS: Readonly<Partial<Record<LoggedSide, string>>> = { left: '我方', right: '对方' };

declare module '../../registry/namespaces.ts' {
  interface Namespaces {
    VeskDuelPerspectiveSideLabel: (side: LoggedSide) => string;
  }
}

/** As the viewer sees it, once the page or the server says who is looking on. */
export function getDuelResourceSideLabel(side: LoggedSide): string {
  return lookUp('VeskDuelPerspectiveSideLabel')?.(side) ?? SIDE_LABELS[side] ?? '战场';
}

/** "我方岚": the side and the fighter's name, as sentences of the log begin. */
export function nameFighter({ name }: { name: string }, side: LoggedSide): string {
  return `${getDuelResourceSideLabel(side)}${name}`;
}

/** +12.3, -28, and +0 for what rounds to nothing. */
export function formatSignedDuelDelta(change: number): string {
  if (Math.abs(change) < 0.05) return '+0';
  return `${change > 0 ? '+' : ''}${formatNumber(roundStored(change, 1))}`;
}
