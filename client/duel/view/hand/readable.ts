// A card explained in plain rows: what it does, its numbers, its statuses, its conditions and its risk.
import { formatNumber } from '../../../../game/base/format.ts';
import { distinct } from '../../../../game/base/lists.ts';
import { isDirectSchemaBattleCard } from '../../../../game/duel/cards/numbers/base-effect.ts';
import type { HandCardView } from '../../../../game/duel/hand/cards/view-model.ts';
import { formatSignedDuelDelta } from '../../../../game/duel/resources/log.ts';
import type {
  ActionRequirements,
  DuelAction,
  DuelEffects,
  DuelStatusEffect,
} from '../../../../game/duel/types.ts';

/** No list is empty. */
export type ReadableEffectPreview = Record<
  'descriptions' | 'numbers' | 'statuses' | 'conditions' | 'risks',
  string[]
>;

/**
 * The rows that the view brings come first, then those built here from the action's effects and
 * requirements. An action without either is read as having empty ones, so it adds nothing of its
 * own.
 */
export function getDuelReadableEffectPreview(view: HandCardView, action: DuelAction): ReadableEffectPreview {
  const { effects = {}, requirements = {} } = action;
  // The pattern is tied to the start of the row: 咒力消耗：3 and 基础咒力消耗：3 both go, while a row that
  // names the cost further on stays. The row is tested before it is trimmed.
  const lines = view.numericPreview.lines.filter((line) => !PRINTED_PRICE.test(line));
  const numbers = [...lines, ...buildDuelReadableEffectNumbers(effects)];
  const statuses = [...view.effectPreview.statusChanges, ...buildDuelReadableStatusChanges(effects)];
  return {
    descriptions: [getDuelCanonicalEffectDescription(view, action).trim()],
    numbers: orElse(numbers, '没有额外数值预览。'),
    statuses: orElse(statuses, '不直接添加持续状态。'),
    conditions: normalizeDuelReadableItems([
      view.available ? '当前状态：可以执行。' : view.availabilityMessage,
      ...view.conditionPreview,
      ...CONDITIONS.filter(([, holds]) => holds(requirements)).map(([row]) => row),
    ]),
    risks: normalizeDuelReadableItems([...view.riskPreview, `风险等级：${view.riskLabel}`]),
  };
}

/** What this turn makes of it, the player reads as 实付咒力. */
const PRINTED_PRICE = /^(基础)?咒力消耗：/;

/** The first of a card's texts that was written for players. */
export function getDuelCanonicalEffectDescription(
  { shortEffect }: Pick<HandCardView, 'shortEffect'>,
  { flavorSummary, summary, description }: DuelAction,
): string {
  // The order is the preference: a text that is missing, blank or full of machine talk is passed
  // over for the next one, and the fixed sentence stands in when none of the four will do.
  return (
    [flavorSummary, summary, shortEffect, description].find(isDuelHumanEffectDescription) ?? '暂无效果说明。'
  );
}

/**
 * For the few rows of a ticket. A battle card's summary opens with a picture, which would fill them, so here it comes
 * last. The printed block goes: the row above has the one that holds in this fighter's hand.
 */
export function getEffectAtAGlance(view: Pick<HandCardView, 'shortEffect'>, action: DuelAction): string {
  const text = getDuelCanonicalEffectDescription(view, action);
  if (!isDirectSchemaBattleCard(action)) return text;
  // 拳风压境。格挡 5，并抽 1 张牌。 splits into 拳风压境。 and the rest. The rest loses 格挡 5，并 and comes out as 抽 1
  // 张牌。拳风压境。 Without a match, as with a single sentence, both parts are undefined and the text is
  // returned whole.
  const [, picture, rule] = PICTURE_AND_RULE.exec(text) ?? [];
  return rule ? rule.replace(PRINTED_BLOCK, '') + picture : text;
}

/**
 * The picture is a first sentence without a digit. One that holds a number counts as a rule
 * already, so the text keeps its order. Something must follow it, and the text must end in 。 to
 * match.
 */
const PICTURE_AND_RULE = /^([^。\d]+。)(.+。)$/;
const PRINTED_BLOCK = /^格挡 \d+[，；。]并?/;

/** Trimmed, without empty rows, and each once. */
function normalizeDuelReadableItems(rows: readonly string[]): string[] {
  // Trimming comes before the comparison, so that rows differing only in outer spaces merge. The
  // filter removes the empty strings that the builders below hand over for whatever does not
  // apply.
  return distinct(rows.map((row) => row.trim()).filter(Boolean));
}

/**
 * A single hit rejects the whole text. The last alternative catches assignments such as
 * domain_load = 3. Without the g flag the pattern keeps no position between tests, so it can be
 * shared by all calls.
 */
const MACHINE_TALK = /基础结算：|系数：|特殊机制：|\b(undefined|null|nan|todo)\b|[{}]|[a-z][a-z\d]*_\w+\s*=/i;

function isDuelHumanEffectDescription(text = ''): boolean {
  return text.trim() !== '' && !MACHINE_TALK.test(text);
}

/**
 * Emptiness is judged after the clean-up, since the builders return blank rows rather than leaving
 * them out. Judged before it, the fallback would never show.
 */
function orElse(rows: readonly string[], fallback: string): string[] {
  const told = normalizeDuelReadableItems(rows);
  return told.length > 0 ? told : [fallback];
}

/**
 * A factor of 1.25 gives +25%, and 0.8 gives -20%. Rounding comes before the test for zero, so
 * 1.004 reads 不变 and not 0%.
 */
function formatDuelEffectMultiplier(factor: number): string {
  const percent = Math.round((factor - 1) * 100);
  return percent ? `${percent > 0 ? '+' : ''}${percent}%` : '不变';
}

/**
 * No change gives an empty text, and its row disappears later. A factor of 1 differs: it keeps its
 * row and says 不变.
 */
const formatDelta = (change: number): string => (change ? formatSignedDuelDelta(change) : '');
/**
 * The change is a fraction here: 0.05 is passed on as 5 before the percent sign is added.
 */
const formatShare = (change: number): string => (change ? `${formatSignedDuelDelta(change * 100)}%` : '');

/**
 * Rows appear in this order. The format must suit the unit of the field: a factor around 1, a
 * plain amount or a fraction. The const assertion keeps the field names literal, so that each can
 * index the effects.
 */
const NUMBERS = [
  ['outgoingScale', '本回合输出', formatDuelEffectMultiplier],
  ['incomingHpScale', '承受体势损耗', formatDuelEffectMultiplier],
  ['incomingCeScale', '承受咒力损耗', formatDuelEffectMultiplier],
  ['sureHitScale', '必中压力', formatDuelEffectMultiplier],
  ['domainPressureScale', '领域压力', formatDuelEffectMultiplier],
  ['manualAttackScale', '手动攻击压力', formatDuelEffectMultiplier],
  ['domainLoadScale', '领域负荷增长', formatDuelEffectMultiplier],
  ['domainLoadDelta', '领域负荷', formatDelta],
  ['opponentDomainLoadDelta', '对方领域负荷', formatDelta],
  ['stabilityDelta', '自身稳定', formatShare],
  ['opponentStabilityDelta', '对方稳定', formatShare],
] as const;

/**
 * An absent, NaN or infinite value yields an empty row instead of a printed NaN. The result is as
 * long as the table, and orElse thins it out.
 */
function buildDuelReadableEffectNumbers(effects: DuelEffects): string[] {
  return NUMBERS.map(([field, label, format]) => {
    const value = effects[field];
    const text = value !== undefined && Number.isFinite(value) ? format(value) : '';
    return text && `${label}：${text}`;
  });
}

function buildDuelReadableStatusChanges(effects: DuelEffects): string[] {
  return [
    effects.activateDomain ? '展开领域，进入维持状态。' : '',
    effects.releaseDomain ? '主动解除领域。' : '',
    describeStatus(effects.selfStatus, '自身'),
    describeStatus(effects.opponentStatus, '对方'),
  ];
}

/**
 * A status without a label is not mentioned at all. One with a label but no positive number of
 * rounds is told without its duration.
 */
function describeStatus(status: DuelStatusEffect | undefined, target: string): string {
  if (!status?.label) return '';
  const { label, rounds = 0 } = status;
  return `${target}获得「${label}」${rounds > 0 ? `，持续 ${formatNumber(rounds)} 回合` : ''}。`;
}

/**
 * domainActive has three telling values, and when it is left out no row about it appears. Hence
 * the strict comparisons: a loose test for false would make a missing value demand that the domain
 * be closed.
 */
const CONDITIONS: readonly (readonly [row: string, holds: (asks: ActionRequirements) => unknown])[] = [
  ['需要我方领域已经展开。', (asks) => asks.domainActive === true],
  ['需要我方尚未展开领域。', (asks) => asks.domainActive === false],
  ['领域展开与否均可使用。', (asks) => asks.domainActive === 'any'],
  ['需要对方领域正在压制。', (asks) => asks.opponentDomainActive],
  ['需要角色具备领域展开条件。', (asks) => asks.requiresDomainAccess],
  ['术式失衡时不可使用。', (asks) => asks.blocksOnTechniqueImbalance],
  ['需要零咒力或绕过必中捕捉的条件。', (asks) => asks.requiresZeroCeBypass],
  ['缺少稳定反领域手段时才会进入该选择。', (asks) => asks.requiresNoDomainResponse],
];
