// The player's free action: after a draw they write what the character means to do. It never changes the result
// just drawn; it is read as tendencies, and those make fitting results of later draws likelier.

import { trimFraction } from '../../base/format.ts';
import { appendLimited } from '../../base/lists.ts';
import { clamp } from '../../base/numbers.ts';
import { includesAny, normalizeText } from '../../base/text.ts';
import { state } from '../../state/state.ts';
import { AI_FREE_BIAS_KEYS, createEmptyAiFreeBias, STRONGEST_BIAS } from '../../state/story-flags.ts';
import { isBaseAttributeTask } from '../abilities/synergy.ts';
import { isHighRankText } from '../answers.ts';
import { AI_FREE_BOUNDARY_TEXT, AI_FREE_GROWTH_NODE_IDS, AI_FREE_MAX_TEXT_LENGTH } from '../constants.ts';
import type { WheelDrawResult, WheelRecord } from '../result-types.ts';
import type { WheelTask } from '../types.ts';
import { AI_FREE_TENDENCIES, type AiFreeTendency, matchesWords } from './free-action-tendencies.ts';
import type {
  AiFreeAssistTrace,
  AiFreeBias,
  AiFreeInfluence,
  AiFreeTag,
  AiFreeUnderstanding,
  ParsedAiFreeInfluence,
} from './free-action-types.ts';

/**
 * Takes any value, since texts from outside pass through here too. The text is normalised first
 * and cut afterwards, so the limit of 280 applies to the normalised form.
 */
export function normalizeAiFreeText(value: unknown): string {
  return normalizeText(value).slice(0, AI_FREE_MAX_TEXT_LENGTH);
}

// Understanding a strategy

/** Reads a strategy by its words. Words of the drawn result count too, but never alone. */
export function parseAiFreeInfluence(actionText: string, anchorText = ''): ParsedAiFreeInfluence {
  const text = normalizeAiFreeText(actionText);
  // The drawn result is searched along with the strategy, so its words can also trigger an
  // `unless`: a result with 对抗摩沃恩 keeps the strategy from counting as a wish for 摩沃恩.
  const searched = `${text} ${normalizeAiFreeText(anchorText)}`;
  // An empty strategy stops here. Otherwise the drawn result alone would give the life tendencies
  // that the player never expressed.
  const shown = text === '' ? [] : AI_FREE_TENDENCIES.filter(({ wishes }) => matchesWords(searched, wishes));
  // A tendency counts 1 however many of its words were found; 撤退 and 隐藏 together still give
  // survival 1.
  const tags = shown.map(({ key, readAs }) => ({ key, label: readAs, amount: 1 }));
  // `weightBias` starts from the empty set, so the tendencies that were not shown are present as
  // 0.
  return {
    text,
    tags,
    weightBias: { ...createEmptyAiFreeBias(), ...Object.fromEntries(shown.map(({ key }) => [key, 1])) },
    summary: text === '' ? '' : formatAiFreeInfluenceSummary(tags),
  };
}

/** The influence of a strategy on this task: as the AI service understood it, else by its words. */
export function buildAiFreeInfluence(
  task: WheelTask | null | undefined,
  actionText: string,
  anchorText: string,
  parsedInfluence: ParsedAiFreeInfluence | null = null,
): AiFreeInfluence {
  const parsed = parsedInfluence ?? parseAiFreeInfluence(actionText, anchorText);
  // The spread comes first so that the fields below win over it. A parsed influence with an empty
  // text takes the player's own words instead.
  return {
    ...parsed,
    text: normalizeAiFreeText(parsed.text || actionText),
    anchorText,
    taskNodeId: task?.nodeId ?? '',
    taskTitle: task?.title ?? '',
  };
}

/**
 * Keys can come from the AI service or a stored life, so an unknown one is possible. The two
 * functions below answer it with the key itself or a general sentence.
 */
function findTendency(key: string): AiFreeTendency | undefined {
  return AI_FREE_TENDENCIES.find((tendency) => tendency.key === key);
}

export function getAiFreeInfluenceDisplayName(key: string): string {
  return findTendency(key)?.name ?? key;
}

export function getAiFreeInfluenceExplanation(key: string): string {
  return findTendency(key)?.explanation ?? '该倾向会影响后续候选项权重。';
}

/** The five strongest; equal ones keep their order. */
export function getTopAiFreeInfluenceTags<Tag extends Pick<AiFreeTag, 'amount'>>(
  tags: readonly Tag[] = [],
): Tag[] {
  // `filter` makes a new array, so the sort leaves the caller's list alone. Tags at 0 or below are
  // dropped even when fewer than five remain.
  return tags
    .filter((tag) => tag.amount > 0)
    .sort((left, right) => right.amount - left.amount)
    .slice(0, 5);
}

export function formatAiFreeInfluenceSummary(
  tags: readonly Pick<AiFreeTag, 'key' | 'amount'>[] = [],
): string {
  return getTopAiFreeInfluenceTags(tags).map(formatAiFreeTag).join('，') || '暂未识别出明确倾向';
}

/** 保命撤退 +1.5 */
export function formatAiFreeTag({ key, amount }: Pick<AiFreeTag, 'key' | 'amount'>): string {
  return `${getAiFreeInfluenceDisplayName(key)} +${trimFraction(amount, 2)}`;
}

// Explaining it

type ExplainedInfluence = Partial<AiFreeInfluence>;

/**
 * Each part comes from the AI service where it gave something and from the local reading
 * otherwise. The parts fall back separately, so a trace can hold remote understanding beside local
 * future influence.
 */
export function buildAiFreeAssistTrace(
  influence: ExplainedInfluence,
  legalMainResult = '',
): AiFreeAssistTrace {
  const { remoteAnalysis = {} } = influence;
  const topTags = getTopAiFreeInfluenceTags(influence.tags);
  // The length is tested, not just the presence: an empty list from the service also falls back to
  // the local tags.
  const understood: readonly AiFreeUnderstanding[] = remoteAnalysis.systemUnderstanding?.length
    ? remoteAnalysis.systemUnderstanding
    : topTags;
  // The label is looked up anew from the key, so local and remote entries are named alike. Local
  // tags have no reason and get an empty one.
  const systemUnderstanding = understood.map(({ key, amount, reason = '' }) => ({
    key,
    label: getAiFreeInfluenceDisplayName(key),
    amount,
    display: formatAiFreeTag({ key, amount }),
    reason,
  }));
  const futureInfluence = remoteAnalysis.futureInfluence?.length
    ? remoteAnalysis.futureInfluence
    : topTags.map(({ key }) => getAiFreeInfluenceExplanation(key));
  // Five ideas are kept for the explanation, while a bridge wheel uses three at most.
  const expansionHooks = (remoteAnalysis.expansionHooks ?? []).slice(0, 5);
  const { provider, model } = remoteAnalysis;
  // Entries for missing ideas or a missing provider are falsy here and are filtered out before
  // joining, so they leave no blank lines.
  const analysis = [
    `系统理解：${systemUnderstanding.map(({ display }) => display).join('，') || '暂未识别出明确倾向'}`,
    `后续影响：${futureInfluence.join(' ') || '暂无明确后续权重倾向。'}`,
    expansionHooks.length > 0 && `软桥接：${expansionHooks.join('；')}`,
    `边界：${AI_FREE_BOUNDARY_TEXT}`,
    provider && `解析来源：远端 AI（${[provider, model].filter(Boolean).join(' / ')}）`,
  ];
  return {
    mode: 'AI自由辅助',
    legalMainResult: normalizeAiFreeText(legalMainResult || influence.anchorText),
    actionStrategy: normalizeAiFreeText(influence.text),
    summary: influence.summary || formatAiFreeInfluenceSummary(topTags),
    systemUnderstanding,
    futureInfluence,
    expansionHooks,
    remoteAnalysis,
    boundary: AI_FREE_BOUNDARY_TEXT,
    analysisText: analysis.filter(Boolean).join('\n'),
    narrativeUse: '最终 AI总结应把行动策略写成角色当时的主动意图和后续倾向，但不得覆盖合法主线结果。',
  };
}

/** For records that kept no explanation of their own; null for records without a free action. */
export function buildAiFreeAssistTraceFromRecord(record: WheelRecord): AiFreeAssistTrace | null {
  // Only the free-action mode passes. The parts read below may still be absent, hence a fallback
  // for each.
  if (record.selectionMode !== 'aiFree') return null;
  const { aiFreeInteraction: interaction, aiFreeInfluence: influence } = record;
  const anchorText = interaction?.anchorText || record.result;
  return buildAiFreeAssistTrace(
    {
      text: interaction?.text ?? '',
      anchorText,
      summary: interaction?.summary || influence?.summary || '',
      tags: influence?.tags ?? [],
      weightBias: influence?.weightBias ?? createEmptyAiFreeBias(),
    },
    anchorText,
  );
}

// Remembering it

const REMEMBERED_INFLUENCES = 30;

/** Writes a confirmed free action into the life. Results without one change nothing. */
export function applyAiFreeInfluence(
  task: WheelTask,
  result: WheelDrawResult | null | undefined,
  recordId: number,
): void {
  // The influence on the result is what marks a confirmed free action here; the selection mode is
  // not asked.
  const influence = result?.aiFreeInfluence;
  if (!influence) return;
  const { flags } = state;
  const { nodeId, title = '', stage = '' } = task;
  const { text, summary, tags } = influence;
  const anchorText = influence.anchorText || result.text;
  // A trace already on the result is reused, so the histories keep the explanation that came with
  // it.
  const trace = result.aiFreeAssistTrace ?? buildAiFreeAssistTrace(influence, anchorText);

  // Stays set, so `applyAiFreeWeightAdjustments` keeps bending later draws even after the free
  // action is switched off.
  flags.aiFreeModeUsed = true;
  flags.aiFreeInteractionCount = (flags.aiFreeInteractionCount ?? 0) + 1;
  flags.aiFreeLastInfluence = summary;
  // Two histories are kept with the same limit: this one holds the reading of the strategy, the
  // timeline below holds the stage and the drawn result.
  flags.aiFreeInfluences = appendLimited(
    flags.aiFreeInfluences,
    { recordId, nodeId, title, anchorText, text, summary, tags, analysis: trace },
    REMEMBERED_INFLUENCES,
  );
  flags.aiFreeAssistTimeline = appendLimited(
    flags.aiFreeAssistTimeline,
    { recordId, nodeId, title, stage, result: result.text, trace },
    REMEMBERED_INFLUENCES,
  );

  // The checks below need the raised totals, so this must come before them. They judge the whole
  // life, not only this action: an earlier training leaning still sets the flag.
  const bias = raiseAiFreeBias(influence.weightBias);
  if (bias.training > 0 || bias.investigation > 0) flags.hiddenStrengthEligibleEvent = true;
  // The order of the tendencies decides, not their strength: with `highSchool` at 1 and `morvane`
  // at 4 the hint is 澜塾方.
  const leaning = AI_FREE_TENDENCIES.find(({ key, faction }) => faction && bias[key] > 0)?.faction;
  // Without a leaning towards a side, or once the faction is locked, an earlier hint stays as it
  // was.
  if (leaning && !flags.factionLocked) flags.aiFreeFactionHint = leaning;
}

/** How the life leans now; a restored life may lack some of the ten. */
export function getAiFreeBias(): AiFreeBias {
  // Stored values overwrite the zeros, and missing keys stay 0. The result is a fresh object, so
  // changing it does not change the life.
  return { ...createEmptyAiFreeBias(), ...state.flags.aiFreeWeightBias };
}

/** Adds to the tendencies of the life and answers how it leans then. */
export function raiseAiFreeBias(amounts: Partial<AiFreeBias>): AiFreeBias {
  const bias = getAiFreeBias();
  // Missing amounts add 0. The clamp keeps a total from growing past the strongest bias or falling
  // below 0.
  for (const key of AI_FREE_BIAS_KEYS) bias[key] = clamp(bias[key] + (amounts[key] ?? 0), 0, STRONGEST_BIAS);
  state.flags.aiFreeWeightBias = bias;
  return bias;
}

// Bending later draws

/** An option that nothing else allows stays out, however much the life leans towards it. */
export function applyAiFreeWeightAdjustments(
  task: WheelTask,
  optionText: string,
  adjustedWeight: number,
  baseWeight: number,
): number {
  // Zero, negative and non-finite weights go back unchanged. The final clamp would otherwise turn
  // a negative weight into 0 and an infinite one into a finite limit or NaN.
  if (!Number.isFinite(adjustedWeight) || adjustedWeight <= 0) return adjustedWeight;
  // Past use or the current switch is enough; only when both are missing are the tendencies
  // ignored.
  if (!state.flags.aiFreeModeUsed && !state.aiFreeEnabled) return adjustedWeight;
  let weight = adjustedWeight;
  for (const tendency of AI_FREE_TENDENCIES) {
    const bias = Math.min(STRONGEST_BIAS, state.flags.aiFreeWeightBias[tendency.key] ?? 0);
    // Factors of different tendencies multiply, so an option can be favoured by one and held back
    // by another.
    if (bias > 0 && concernsTask(tendency, task)) weight *= getLeaning(tendency, optionText, bias);
  }
  // The ceiling is six times the larger of the two weights. An option lowered from 1 to 0.5 by
  // other rules may thus still rise to 6, not just to 3.
  return clamp(weight, 0, 6 * Math.max(adjustedWeight, baseWeight));
}

function getLeaning({ favours, avoids }: AiFreeTendency, text: string, bias: number): number {
  // `highRanks` also favours options that `isHighRankText` accepts, such as ranks from A upwards,
  // even without a listed word.
  const isFavoured = matchesWords(text, favours) || (favours.highRanks && isHighRankText(text));
  // The boost grows with the bias: 4 points at a step of 0.25 double the weight. The cap keeps the
  // factor at 3.4 or less.
  const boost = isFavoured ? 1 + Math.min(2.4, bias * favours.step) : 1;
  const isAvoided = avoids !== undefined && matchesWords(text, avoids);
  // The floor of 0.25 keeps an avoided option possible. At a bias of 6 and a step of 0.14 the
  // plain result would be 0.16. An option on both lists gets the product, so survival at 1 gives
  // 未死 1.25 × 0.86 = 1.075.
  return isAvoided ? boost * Math.max(0.25, 1 - bias * avoids.step) : boost;
}

const OUTCOME_WORDS = ['结果', '影响', '战局', '阵营', '是否参加', '后', '结局', '大势'];

/**
 * Tendencies without `onlyOn` act on every wheel. The outcome check searches title and node id but
 * leaves out the stage, unlike the check for bridges.
 */
function concernsTask({ onlyOn }: AiFreeTendency, task: WheelTask): boolean {
  if (onlyOn === 'growth') return isAiFreeGrowthTask(task);
  if (onlyOn === 'outcome') return includesAny(`${task.title ?? ''} ${task.nodeId}`, OUTCOME_WORDS);
  return true;
}

/**
 * Base attributes are asked separately because the set of growth ids does not list ones such as
 * `cursedEnergy` or `body`.
 */
function isAiFreeGrowthTask(task: WheelTask): boolean {
  return isBaseAttributeTask(task) || AI_FREE_GROWTH_NODE_IDS.has(task.nodeId);
}
