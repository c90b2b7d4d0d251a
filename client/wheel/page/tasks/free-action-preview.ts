// What the player sees while writing a free action: how it is understood, and what it will not change.
import { AI_FREE_BOUNDARY_TEXT } from '../../../../game/life-wheel/constants.ts';
import {
  formatAiFreeTag,
  getAiFreeInfluenceExplanation,
  getTopAiFreeInfluenceTags,
  normalizeAiFreeText,
} from '../../../../game/life-wheel/free-action/free-action.ts';
import type {
  AiFreeUnderstanding,
  ParsedAiFreeInfluence,
} from '../../../../game/life-wheel/free-action/free-action-types.ts';
import { html, type Markup } from '../../../page/markup.ts';

/**
 * What is known of the request, apart from the influence itself. Without a status the preview has
 * no badge and goes straight to the leanings.
 */
export interface AiFreePreviewState {
  status?: 'idle' | 'loading' | 'remote' | 'error';
  /** Of a failure. */
  message?: string;
}

/**
 * Badge and body are drawn from the same two arguments and nothing is remembered between calls, so
 * the caller must pass the full picture each time.
 */
export function renderAiFreeAnalysisPreview(
  influence: Partial<ParsedAiFreeInfluence>,
  meta: AiFreePreviewState = {},
): Markup {
  return html`<div class="ai-free-analysis-title">AI解析${renderBadge(influence, meta)}</div>${renderBody(influence, meta)}`;
}

function renderBadge(
  { remoteAnalysis }: Partial<ParsedAiFreeInfluence>,
  { status }: AiFreePreviewState,
): Markup | null {
  if (status === 'loading') return html`<span class="ai-free-analysis-status">正在连接远端 AI</span>`;
  if (status === 'error') return html`<span class="ai-free-analysis-status error-text">远端解析不可用</span>`;
  // Only a finished answer that names its provider gets a badge. Idle, a missing status and an
  // answer without a provider have none.
  if (status !== 'remote' || !remoteAnalysis?.provider) return null;
  // The status remote says only that the request brought an answer. That answer may still have
  // been made locally, and its source tells, so this is checked before a provider is credited.
  if (remoteAnalysis.source === 'local_fallback')
    return html`<span class="ai-free-analysis-status">本地 fallback</span>`;
  // Empty parts are dropped before joining, so an answer without a model shows the provider alone
  // and no trailing slash.
  const source = [remoteAnalysis.provider, remoteAnalysis.model].filter(Boolean).join(' / ');
  return html`<span class="ai-free-analysis-status">远端 AI：${source}</span>`;
}

function renderBody(
  influence: Partial<ParsedAiFreeInfluence>,
  { status, message }: AiFreePreviewState,
): Markup {
  // While loading or after a failure the influence may hold nothing but its text, so the analysis
  // needs a default before its fields are taken out below.
  const { remoteAnalysis = {}, tags } = influence;
  // The order of these checks matters. Empty text wins over every status. Loading and failure come
  // before the tags are looked at, because an influence without tags would otherwise be reported
  // as a strategy with no clear leaning.
  if (!normalizeAiFreeText(influence.text)) return note('填写行动策略后，系统会显示它将如何影响后续剧情。');
  if (status === 'loading')
    return html`${note('正在把行动策略发送到远端 AI；解析完成前不会用本地关键词决定后续倾向。')}${boundary}`;
  if (status === 'error')
    return html`${block('系统理解', message || '远端 AI 解析失败。')}${block(
      '后续影响',
      '未取得远端解析结果，本次不会把本地关键词结果当作 AI解析写入流程。',
    )}${boundary}`;

  const topTags = getTopAiFreeInfluenceTags(tags);
  if (topTags.length === 0)
    return html`${block('系统理解', explainNoLeaning(influence))}${block('后续影响', '暂无明确后续权重倾向。')}${boundary}`;

  // The wording of the analysis is preferred. An empty list counts like a missing one, and the
  // strongest tags stand in for it: as entries to describe, and through their explanations as the
  // future effects.
  const { systemUnderstanding, futureInfluence, expansionHooks = [] } = remoteAnalysis;
  const understood: readonly AiFreeUnderstanding[] = systemUnderstanding?.length
    ? systemUnderstanding
    : topTags;
  const future = futureInfluence?.length
    ? futureInfluence
    : topTags.map(({ key }) => getAiFreeInfluenceExplanation(key));
  // Long answers are cut to keep the preview short: of seven effects the first five are listed,
  // and at most four hooks. The block for hooks appears only when there are some, while the
  // boundary closes every preview of a written strategy.
  return html`${block('系统理解', understood.slice(0, 5).map(describe))}${block(
    '后续影响',
    future.slice(0, 5),
  )}${expansionHooks.length > 0 && block('软桥接钩子', expansionHooks.slice(0, 4))}${boundary}`;
}

/** Other words would not help a player whose strategy no model has read. */
function explainNoLeaning({ summary = '', remoteAnalysis }: Partial<ParsedAiFreeInfluence>): string {
  // A local reading explains itself in its summary, so that is shown instead of advice to write
  // more.
  return remoteAnalysis?.source === 'local_fallback'
    ? summary
    : '远端 AI 暂未识别出明确倾向；可补充你的目标、风险处理、资源使用和收束方式。';
}

/**
 * An entry without a reason is shown as its tag alone, with no colon left hanging.
 */
function describe(entry: AiFreeUnderstanding): string {
  return [formatAiFreeTag(entry), entry.reason].filter(Boolean).join('：');
}

function note(text: string): Markup {
  return html`<p class="ai-free-analysis-empty">${text}</p>`;
}

/** One sentence, or a list of them. */
function block(heading: string, content: string | readonly string[]): Markup {
  // The type decides the form: a string becomes a paragraph, an array a list with one item for
  // each entry.
  const body =
    typeof content === 'string'
      ? html`<p>${content}</p>`
      : html`<ul class="ai-free-analysis-list">${content.map((item) => html`<li>${item}</li>`)}</ul>`;
  return html`<div class="ai-free-analysis-block"><strong>${heading}</strong>${body}</div>`;
}

/**
 * Built once when the module loads and shared by all previews. It may stand below the functions
 * that use it because they read it only when called.
 */
const boundary = html`<div class="ai-free-analysis-block"><strong>边界</strong><p class="ai-free-boundary-note">${AI_FREE_BOUNDARY_TEXT}</p></div>`;
