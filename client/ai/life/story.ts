// The tab AI总结: this life, told as a story.
import { tellLifeLocally } from '../../../game/ai/life/local-story.ts';
import {
  type AiNarrativeRequest,
  buildAiNarrativePayload,
  readAiNarrativeKind,
} from '../../../game/ai/life/story-context.ts';
import {
  buildLifeStoryDraft,
  describeStoryReply,
  type LifeStoryDraft,
  readStoryBlocks,
  type StoryBlock,
} from '../../../game/ai/life/story-reply.ts';
import { AI_LOGIN_REQUIRED_MESSAGE, asAiProviderError } from '../../../game/ai/replies/error.ts';
import { getEffectiveIdentity } from '../../../game/life-wheel/answers.ts';
import type { WheelRecord } from '../../../game/life-wheel/result-types.ts';
import { state } from '../../../game/state/state.ts';
import { holdButton, releaseButton } from '../../page/busy-button.ts';
import { els } from '../../page/elements.ts';
import { html, type Markup, show } from '../../page/markup.ts';
import { announce } from '../../platform/page-events.ts';
import { AI_REQUEST_TIMEOUT_MS } from '../limits.ts';
import { buildAiFailureMessage } from '../service/failure-messages.ts';
import { hasLoginCardForAi } from '../service/identity.ts';
import { requestAiGoverned } from '../service/pipeline.ts';
import { getAiProviderMode, getAiProviderSettings } from '../service/provider-settings.ts';
import { updateAiNarrativeStatus } from '../settings/panel.ts';
import { saveAiProviderSettings } from '../settings/saving.ts';

/**
 * Tells the current life as a story and shows it in the panel, with the status line reporting
 * progress or the reason for a refusal. The saved settings and the chosen kind form the request,
 * the pipeline's reply is split into blocks and drawn, and a draft is announced to the page if one
 * can be built. The last story is remembered for its life, so a failed attempt puts it back in
 * place of the waiting text. With the AI off, a story told on this device can stand in.
 */
export async function generateAiNarrative(): Promise<void> {
  if (!hasLoginCardForAi()) return refuse(AI_LOGIN_REQUIRED_MESSAGE);
  const button = els.generateAiNarrativeBtn;
  let request: AiNarrativeRequest | undefined;
  try {
    holdButton(button);
    // Saved before anything is built, so the mode and token settings read further on are those in
    // the form.
    saveAiProviderSettings();
    request = buildAiNarrativePayload(readAiNarrativeKind(els.aiNarrativeKind?.value));
    if (request.storyFacts.opening) await tellStory(request);
    else refuse('当前还没有有效抽取记录，先跑完或至少抽取一段流程。');
  } catch (error) {
    const { reasonCode } = asAiProviderError(error);
    const isTurnedAway = reasonCode === 'daily-quota-exceeded' || reasonCode === 'login-card-required';
    const isLocal = getAiProviderMode() === 'off' && !isTurnedAway;
    // A local story needs a finished request, the AI off and an error other than login or quota.
    // In the remaining cases the last story of this life is shown again.
    refuse(buildAiFailureMessage(error), request && isLocal ? tellLocally(request) : lastStory());
  } finally {
    releaseButton(button, hasLoginCardForAi());
  }
}

/**
 * The local teller cannot audit the logic, so for that kind the text first says that no check took
 * place.
 */
function tellLocally({ kind }: AiNarrativeRequest): string {
  const story = tellLifeLocally(state.records, getEffectiveIdentity());
  return kind === 'logicAudit' ? `流程合理性检查要由 AI 来做，这一次没有检查。\n\n${story}` : story;
}

const NO_STORY = '后端没有返回叙事内容。';

async function tellStory(request: AiNarrativeRequest): Promise<void> {
  // Taken before the wait: if another life begins meanwhile, the story is still filed under the
  // one it tells.
  const { records } = state;
  const isOff = getAiProviderMode() === 'off';
  updateAiNarrativeStatus(
    isOff
      ? '正在使用本地 fallback 整理记录，不会调用 API。'
      : '正在通过统一 AI 路径构造 prompt 并调用当前 Provider。',
  );
  renderAiNarrativeOutput('生成中...');
  // The output limit is at least 4800 tokens: a setting of 3000 is raised to 4800, one of 8000
  // stays. The local text goes along as fallback, and with the AI off a remote failure is not to
  // throw.
  const reply = await requestAiGoverned('article_summary', request, {
    timeoutMs: AI_REQUEST_TIMEOUT_MS,
    maxPromptTokens: 12_000,
    maxOutputTokens: Math.max(4800, getAiProviderSettings().maxOutputTokens),
    throwOnRemoteFailure: !isOff,
    localFallbackText: tellLocally(request),
  });
  const story = (reply.markdown || reply.text).trim();
  // Text of nothing but white space counts as no story, and what was remembered stays untouched.
  if (story === '')
    return refuse(`AI人生总结失败：${reply.incompleteReason || NO_STORY}`, lastStory() || NO_STORY);
  renderAiNarrativeOutput(story);
  lastStories.set(records, story);
  const draft = buildLifeStoryDraft(story, request);
  if (draft) announce('vesk-life-story-generated', draft);
  // A reply that was cut short is still shown and kept, but its status is marked as an error.
  updateAiNarrativeStatus(
    describeStoryReply(reply, request.kindLabel, state.debugMode),
    Boolean(reply.incompleteReason),
  );
}

/** By the records of its life. It may have been paid for, so it stays on the page until there is another. */
const lastStories = new WeakMap<readonly WheelRecord[], string>();
/**
 * Looked up by the identity of the records array, so a life with a new array starts without a
 * story. The weak map does not keep old arrays alive.
 */
const lastStory = (): string => lastStories.get(state.records) ?? '';

/**
 * The default is evaluated at each call, so a refusal without a text of its own brings back the
 * latest story and clears the waiting text.
 */
function refuse(reason: string, instead = lastStory()): void {
  renderAiNarrativeOutput(instead);
  updateAiNarrativeStatus(reason, true);
}

function renderAiNarrativeOutput(markdown: string): void {
  show(els.aiNarrativeOutput, html`${readStoryBlocks(markdown).map(renderBlock)}`);
}

function renderBlock({ kind, text }: StoryBlock): Markup {
  if (kind === 'heading') return html`<h2>${text}</h2>`;
  return kind === 'bullet' ? html`<p class="ai-bullet">${text}</p>` : html`<p>${text}</p>`;
}

/**
 * Adds the event's name and payload to the page's event types, so that announce is checked against
 * LifeStoryDraft.
 */
declare module '../../platform/page-events.ts' {
  interface PageEvents {
    'vesk-life-story-generated': LifeStoryDraft;
  }
}
