// The plaza's requests. Unlike forum and lobby, it has an account made for a card that has none yet.
import { anything } from '../../../game/base/shape.ts';
import {
  isCommentsReply,
  isFeedReply,
  isStoryReply,
  type LifeStory,
  type LifeStoryComment,
  type StoryText,
} from '../../../game/community/stories.ts';
import { ensureCurrentServerIdentity } from '../../login-card/server/identity.ts';
import { createRequester, uuidOr } from '../request.ts';

/** Also the place of a new story that is typed and not published yet. */
export const STORY_API_PATH = '/api/life-stories';

const storyRequest = createRequester((status) => `故事平台返回 HTTP ${status}`);

/**
 * An empty cursor adds nothing and leaves '?limit=20'; a cursor 'a+b' becomes '&cursor=a%2Bb'. No
 * identity goes along: the feed can be read without a card.
 */
export const readFeed = (cursor: string) =>
  storyRequest(`${STORY_API_PATH}?limit=20${cursor && `&cursor=${encodeURIComponent(cursor)}`}`, isFeedReply);

/**
 * Reading works without an identity, so a failure to get one becomes null and the story is still
 * asked for. The writing requests below let that failure through to their callers.
 */
export async function readStory(storyId: string): Promise<LifeStory> {
  const identity = await ensureCurrentServerIdentity().catch(() => null);
  return (await storyRequest(pathOf(storyId), isStoryReply, { identity })).story;
}

export async function readComments(storyId: string): Promise<LifeStoryComment[]> {
  return (await storyRequest(`${pathOf(storyId)}/comments?limit=50`, isCommentsReply)).comments ?? [];
}

export async function publishStory(body: StoryText): Promise<LifeStory> {
  const identity = await ensureCurrentServerIdentity();
  // Each call makes a new request id, so sending again after a failure goes out under another one.
  const request = { method: 'POST', identity, requestId: requestId('story'), body } as const;
  return (await storyRequest(STORY_API_PATH, isStoryReply, request)).story;
}

/**
 * Changes a story under its own path and, unlike publishing and commenting, carries no request id.
 */
export async function saveStory(storyId: string, body: StoryText): Promise<LifeStory> {
  const identity = await ensureCurrentServerIdentity();
  return (await storyRequest(pathOf(storyId), isStoryReply, { method: 'PATCH', identity, body })).story;
}

export async function sendComment(storyId: string, body: string): Promise<unknown> {
  const identity = await ensureCurrentServerIdentity();
  const request = { method: 'POST', identity, requestId: requestId('comment'), body: { body } } as const;
  // Any reply will do, since the caller ignores it and reads the comments again.
  return storyRequest(`${pathOf(storyId)}/comments`, anything, request);
}

export const pathOf = (storyId: string): string => `${STORY_API_PATH}/${encodeURIComponent(storyId)}`;

/**
 * The fallback joins the time in base 36 with random digits; slice(2) cuts off the leading '0.' of
 * the random number. The prefix stands in front either way, as in 'comment-…'.
 */
const requestId = (prefix: string): string =>
  `${prefix}-${uuidOr(() => `${Date.now().toString(36)}-${Math.random().toString(36).slice(2)}`)}`;
