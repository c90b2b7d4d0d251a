// The door for a model's reading of a free action. Whatever it says, all that comes in is ten weights and some lines.
import { messageOf } from '../../base/errors.ts';
import { isRecord, listOf, ownEntry, recordOf, recordsOf } from '../../base/json.ts';
import { memberOf } from '../../base/lists.ts';
import { clamp, toNumber } from '../../base/numbers.ts';
import { AI_FREE_BOUNDARY_TEXT } from '../../life-wheel/constants.ts';
import {
  buildAiFreeInfluence,
  formatAiFreeInfluenceSummary,
  getAiFreeInfluenceDisplayName,
  normalizeAiFreeText,
} from '../../life-wheel/free-action/free-action.ts';
import type { AiFreeInfluence, AiFreeTag } from '../../life-wheel/free-action/free-action-types.ts';
import type { WheelTask } from '../../life-wheel/types.ts';
import {
  AI_FREE_BIAS_KEYS,
  type AiFreeBiasKey,
  createEmptyAiFreeBias,
  STRONGEST_BIAS,
} from '../../state/story-flags.ts';
import { extractAnswer } from '../replies/answer.ts';
import { asAiProviderError, gateMessageOf, isAbortedRequest } from '../replies/error.ts';
import { redactAiFailureText } from '../replies/redaction.ts';
import { firstWords } from '../replies/reply-text.ts';
import type { AiResult } from '../types.ts';

/**
 * The limit for one tag. Several tags may lead to the same key, and their sum has its own limit,
 * STRONGEST_BIAS.
 */
const STRONGEST_TAG = 3;
/**
 * Applies separately to the understanding, the future influence and the hooks.
 */
const MOST_LINES = 5;

/** Fails when the reply holds no whole object: that is no reading without a leaning, but none at all. */
export function normalizeRemoteAiFreeInfluence(
  reply: AiResult,
  task: WheelTask,
  actionText: string,
  anchorText: string,
): AiFreeInfluence {
  const answer = extractAnswer(reply, '', '模型没有返回行动解析。');
  // Models wrap the reading differently: under influence, under analysis, or not at all, in which
  // case the answer itself is read.
  const analysis = recordOf(answer.influence || answer.analysis || answer);
  // Understanding entries serve as tags when no tags were sent. An empty list counts as sent, so
  // it gives no leaning.
  const tags = normalizeRemoteAiFreeTags(analysis.tags || analysis.systemUnderstanding);
  const weightBias = createEmptyAiFreeBias();
  // Plain assignment is enough, because the tags have already been merged to one per key. Keys
  // without a tag keep their value from the empty bias.
  for (const { key, amount } of tags) weightBias[key] = amount;
  // Kept as written for remoteAnalysis; the summary shown is normalised, and made from the tags if
  // the model gave none.
  const rawSummary = firstWords(analysis.summary);
  const { systemUnderstanding, futureInfluence, futureImpact, expansionHooks, bridgeHooks } = analysis;
  // The weights come from the tags alone. The understanding is read again with the wider limit and
  // is not merged, so it may name one key twice, each time with its reason, without moving a
  // weight.
  return buildAiFreeInfluence(task, actionText, normalizeAiFreeText(anchorText), {
    text: actionText,
    tags,
    weightBias,
    summary: normalizeAiFreeText(rawSummary || formatAiFreeInfluenceSummary(tags)),
    remoteAnalysis: {
      source: 'remote',
      provider: reply.provider,
      model: reply.model,
      confidence: readConfidence(analysis.confidence ?? answer.confidence),
      systemUnderstanding: readLeanings(systemUnderstanding || tags, STRONGEST_BIAS).slice(0, MOST_LINES),
      futureInfluence: readLines(futureInfluence || futureImpact),
      expansionHooks: readLines(expansionHooks || bridgeHooks || analysis.softExpansionHooks),
      riskControl: readLine(analysis.riskControl, analysis.boundaryNote),
      boundary: readLine(analysis.boundary) || AI_FREE_BOUNDARY_TEXT,
      rawSummary,
    },
  });
}

/**
 * Turns any thrown value into one sentence for the player. The order matters: a gate message comes
 * first, then an aborted request, then the status codes, and last the redacted text of the error
 * itself.
 */
export function buildAiFreeAnalysisFailureMessage(caught: unknown): string {
  const error = asAiProviderError(caught);
  const said = redactAiFailureText(messageOf(caught));
  const gate = gateMessageOf(error);
  if (gate) return gate;
  if (isAbortedRequest(error)) return '远端 AI 解析超过 60 秒，已中断。当前不会用本地关键词替代正式解析。';
  if (error.status === 404)
    return '远端 Worker 尚未部署 /api/ai-free-analysis，AI自由辅助暂不能确认行动策略。';
  // Unlike 404, which has a fixed sentence, a reached limit shows the service's own words if there
  // are any.
  if (error.status === 429) return said || '远端 AI 解析请求达到限制，请稍后再试。';
  return said || '远端 AI 解析失败。当前不会用本地关键词替代正式解析。';
}

/**
 * Several words lead to one key, so separate tags can meet: rescue and protect both count for
 * highSchool and are added up later.
 */
const KEY_ALIASES: Readonly<Record<string, AiFreeBiasKey>> = {
  highschool: 'highSchool',
  high_school: 'highSchool',
  school: 'highSchool',
  rescue: 'highSchool',
  protect: 'highSchool',
  curse: 'ulmstrad',
  curses: 'ulmstrad',
  curseSpirit: 'ulmstrad',
  self: 'selfTeam',
  independent: 'selfTeam',
  investigate: 'investigation',
  intel: 'investigation',
  survive: 'survival',
  retreat: 'survival',
  attack: 'aggression',
  aggressive: 'aggression',
  bind: 'binding',
  vow: 'binding',
  heal: 'healing',
  recovery: 'healing',
};

function normalizeAiFreeInfluenceKey(written: string): AiFreeBiasKey | undefined {
  // The real keys are tried before the aliases. A word found in neither gives undefined, and the
  // entry that holds it is dropped.
  return memberOf(AI_FREE_BIAS_KEYS, written) ?? ownEntry(KEY_ALIASES, written);
}

/**
 * Adds up the tags that share a key. With rescue at 3 and protect at 2, highSchool gets 5, or
 * STRONGEST_BIAS if that is lower. A Map keeps a key's first position, so the tags stay in the
 * order in which the model first named them.
 */
function normalizeRemoteAiFreeTags(entries: unknown): AiFreeTag[] {
  const tags = new Map<AiFreeBiasKey, AiFreeTag>();
  for (const { key, label, amount } of readLeanings(entries, STRONGEST_TAG)) {
    const total = (tags.get(key)?.amount ?? 0) + amount;
    tags.set(key, { key, label, amount: Math.min(total, STRONGEST_BIAS) });
  }
  return [...tags.values()];
}

/** An amount that is no number moves nothing. */
function readLeanings(entries: unknown, strongest: number) {
  return recordsOf(entries).flatMap((entry) => {
    const key = normalizeAiFreeInfluenceKey(firstWords(entry.key, entry.id, entry.name).trim());
    // An entry without an amount counts as 1. For tags, 8 becomes 3, and -2 becomes 0, which drops
    // the entry, so a model can strengthen a leaning but not push one below zero.
    const amount = clamp(toNumber(entry.amount ?? entry.weight ?? entry.score ?? 1), 0, strongest);
    if (!key || amount === 0) return [];
    const reason = readLine(entry.reason, entry.evidence, entry.note);
    return { key, label: getAiFreeInfluenceDisplayName(key), amount, reason };
  });
}

/**
 * Accepts plain texts and records alike. Blank lines are removed before the cut, so they do not
 * take one of the five places.
 */
function readLines(entries: unknown): string[] {
  return listOf(entries)
    .map((entry) => (isRecord(entry) ? readLine(entry.text, entry.summary, entry.hook) : readLine(entry)))
    .filter(Boolean)
    .slice(0, MOST_LINES);
}

/**
 * Gives one normalised line from the candidate places, which stand in order of preference.
 */
function readLine(...places: unknown[]): string {
  return normalizeAiFreeText(firstWords(...places));
}

/** Some models say "high", others 0.8. */
function readConfidence(written: unknown): string {
  // A number is turned into text here, before readLine, so 0.8 becomes "0.8" and the field is text
  // in both cases.
  return typeof written === 'number' ? String(written) : readLine(written);
}
