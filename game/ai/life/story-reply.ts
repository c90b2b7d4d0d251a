// A story as it comes back: its paragraphs, what is said about it, and the draft that the plaza is offered.
import type { AiResult } from '../types.ts';
import type { AiNarrativeRequest } from './story-context.ts';

export interface StoryBlock {
  kind: 'heading' | 'bullet' | 'paragraph';
  text: string;
}

/**
 * The kind is a single literal because buildLifeStoryDraft returns null for the others.
 */
export interface LifeStoryDraft {
  kind: 'finalBiography';
  characterName: string;
  title: string;
  excerpt: string;
  body: string;
}

/** Of Markdown only headings and bullets are read; everything else stays the text that it is. */
export function readStoryBlocks(markdown: string): StoryBlock[] {
  const blocks: StoryBlock[] = [];
  // The paragraph that further plain lines still join. It is the same object that was pushed to
  // blocks, so adding to its text changes the result as well.
  let open: StoryBlock | undefined;
  for (const line of markdown.split('\n').map((raw) => raw.trim())) {
    // Needs one to three hashes, or a single dash or asterisk, then a space and some text. "## 童年"
    // is a heading, while "#### 童年" and "**童年**" stay paragraph text.
    const [, mark, text] = /^(#{1,3}|[-*])\s+(.+)$/.exec(line) ?? [];
    if (mark && text) blocks.push({ kind: mark.startsWith('#') ? 'heading' : 'bullet', text });
    // A heading, a bullet or an empty line ends the paragraph. The lines "a", "b", "", "c"
    // therefore give two paragraphs, "a b" and "c".
    if (mark || line === '') open = undefined;
    else if (open) open.text += ` ${line}`;
    else {
      open = { kind: 'paragraph', text: line };
      blocks.push(open);
    }
  }
  return blocks;
}

/** Only a whole life is worth publishing. */
export function buildLifeStoryDraft(story: string, request: AiNarrativeRequest): LifeStoryDraft | null {
  // The check on kind also narrows its type to the literal that the draft demands. An empty story
  // gives null, not an empty draft.
  const { kind, storyFacts } = request;
  const body = story.trim();
  if (kind !== 'finalBiography' || body === '') return null;
  const characterName = storyFacts.identity.name.trim() || '未命名人物';
  // Marks are removed and white space is collapsed before the cut, so the 180 characters are spent
  // on readable text. The body keeps its Markdown.
  const excerpt = body
    .replace(/[#*_>`~[\]()]/g, '')
    .replace(/\s+/g, ' ')
    .slice(0, 180);
  return { kind, characterName, title: `${characterName}的人生故事`, excerpt, body };
}

/**
 * Optional parts may be false, undefined or empty, and the filter drops them before the rest is
 * joined with "；" and closed with "。". Provider, model and token details appear in debug mode
 * alone.
 */
export function describeStoryReply(reply: AiResult, kindLabel: string, debugMode: boolean): string {
  const parts = [
    `人生经历记录已生成。类型：${kindLabel}`,
    reply.localFallback ? '本地 fallback，未消耗 API token' : '已调用玩家配置的 AI Provider',
    ...(debugMode ? describeOrigin(reply) : []),
    reply.incompleteReason && `注意：内容可能没有完整生成，可以重试一次（${reply.incompleteReason}）`,
  ];
  return `${parts.filter(Boolean).join('；')}。`;
}

/**
 * Returns a mixed list of strings and falsy values and relies on describeStoryReply to filter it.
 * The comparison with 0 keeps a clean-up that left nothing over from being reported as a remainder
 * of 0.
 */
function describeOrigin({ provider, model, promptMetadata: prompt, ...marks }: AiResult) {
  const { fallbackUsed, narrativeQuality, styleGuard } = marks;
  return [
    `服务：${provider || 'unknown'}`,
    `模型：${model || 'unknown'}`,
    prompt && `估算 token：${prompt.estimatedPromptTokens}`,
    prompt?.trimmed && '上下文已裁剪',
    fallbackUsed && '已使用回退服务',
    narrativeQuality?.rewritten && '已做人话改写',
    styleGuard?.rewritten && '已做禁库清理',
    styleGuard && styleGuard.remainingViolations > 0 && `禁库剩余 ${styleGuard.remainingViolations}`,
  ];
}
