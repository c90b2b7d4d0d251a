// The records of the story plaza as the server tells them, and how a story is offered and laid out.
import { list, nullable, number, optional, partial, record, text, truth } from '../base/shape.ts';
import { LIMITS } from './limits.ts';

export const STORY_KIND = 'finalBiography';
/**
 * Below the 240 that `LIMITS.storyExcerpt` allows, so the cut in `draftOf` never shortens an
 * excerpt made here.
 */
const OWN_EXCERPT_LENGTH = 180;

export interface LifeStorySummary {
  storyId: string;
  title: string;
  excerpt?: string;
  authorNickname?: string;
  publishedAt?: string;
  commentCount?: number;
}

export interface LifeStory extends LifeStorySummary {
  body: string;
  kind?: string;
  canEdit?: boolean;
}

export interface LifeStoryComment {
  body: string;
  authorNickname?: string;
  createdAt?: string;
}

/** What the author sends, to publish a story or to change it. */
export interface StoryText {
  title: string;
  excerpt: string;
  body: string;
  kind: string;
}

const summary = {
  storyId: text,
  title: text,
  excerpt: optional(text),
  authorNickname: optional(text),
  publishedAt: optional(text),
  commentCount: optional(number),
};

/**
 * The cursor may be null as well as text.
 */
export const isFeedReply = partial({
  stories: list(record<LifeStorySummary>(summary)),
  nextCursor: nullable(text),
});

export const isStoryReply = record<{ story: LifeStory }>({
  story: record<LifeStory>({ ...summary, body: text, kind: optional(text), canEdit: optional(truth) }),
});

export const isCommentsReply = partial({
  comments: list(
    record<LifeStoryComment>({ body: text, authorNickname: optional(text), createdAt: optional(text) }),
  ),
});

/**
 * Fills what the generated story lacks. Title and excerpt are cut to their limits, while the body
 * is only trimmed.
 */
export function draftOf(generated: Partial<StoryText & { characterName: string }>): StoryText {
  const body = generated.body?.trim() ?? '';
  // An empty title falls back as a missing one does, and a blank name gives "未命名人物的人生故事".
  const title = generated.title || `${generated.characterName?.trim() || '未命名人物'}的人生故事`;
  // Runs of whitespace shrink to one space before the cut, so paragraph breaks do not use up the
  // 180 characters.
  const excerpt = generated.excerpt || body.replace(/\s+/g, ' ').slice(0, OWN_EXCERPT_LENGTH);
  return {
    title: title.slice(0, LIMITS.storyTitle.max),
    excerpt: excerpt.slice(0, LIMITS.storyExcerpt.max),
    body,
    kind: generated.kind || STORY_KIND,
  };
}

/**
 * A body of 799 characters fails and one of 800 passes, but only with exactly this kind.
 */
export const isWorthPublishing = ({ body, kind }: StoryText): boolean =>
  body.length >= LIMITS.storyBody.min && kind === STORY_KIND;

/** A single line break stays inside its paragraph. */
export function paragraphsOf(body: string): string[] {
  // "a\n\nb\nc" gives "a" and "b\nc". Breaks with spaces between them do not split.
  const paragraphs = body
    .split(/(?:\r?\n){2,}/)
    .map((piece) => piece.trim())
    .filter(Boolean);
  // A blank body leaves no pieces and comes back whole, so the list is never empty.
  return paragraphs.length > 0 ? paragraphs : [body];
}
