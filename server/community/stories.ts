// The story plaza: lives that players have published, and what readers say to them.
import { record, text } from '../../game/base/shape.ts';
import { LIMITS } from '../../game/community/limits.ts';
import {
  type LifeStory,
  type LifeStorySummary,
  STORY_KIND,
  type StoryText,
} from '../../game/community/stories.ts';
import { askingCard, requireCard } from '../accounts/asking.ts';
import type { Account } from '../accounts/store.ts';
import { openTable } from '../disk.ts';
import type { Answer, Body, Call } from '../http.ts';
import { keepListing, placeIn } from '../listing.ts';
import type { Routes } from '../router.ts';
import { addComment, commentsOn } from './comments.ts';
import {
  found,
  isOwn,
  limitedText,
  limitOf,
  newestFirst,
  newId,
  nextMoment,
  readWriting,
  requireOwn,
  signatureOf,
  WRITTEN,
  type Written,
} from './writing.ts';

/**
 * Serves published life stories and the comments on them. Publishing and editing both pass their
 * texts through `storyTextOf` and end in `keep`, which stores the record and answers with it as
 * its author sees it; a reader gets the same form from `answerStory`. Comments are kept apart,
 * under a text made from the story's id. The handlers can be named here before they appear because
 * function declarations are hoisted.
 */
export const storyRoutes: Routes = {
  '/api/life-stories': { GET: listStories, POST: publishStory },
  '/api/life-stories/:id': { GET: readStory, PATCH: editStory },
  '/api/life-stories/:id/comments': { GET: listComments, POST: commentOnStory },
};

interface Story extends Written, StoryText {
  storyId: string;
}

const stories = openTable(
  'life-stories',
  record<Story>({
    storyId: text,
    title: text,
    excerpt: text,
    body: text,
    kind: text,
    ...WRITTEN,
  }),
);

const latestStories = keepListing(stories, { compare: newestFirst });

/** The cursor is the time of the last story given, so one that is published meanwhile shifts no page. */
function listStories(call: Call): Answer {
  const cursor = call.url.searchParams.get('cursor');
  const all = latestStories();
  // Finds the first story older than the cursor: times 5, 4, 3, 2 with cursor 4 start at the 3.
  // Comparing as text works because `toISOString` writes the times in one fixed form, and
  // `nextMoment` gives no time twice, so no twin is skipped.
  const from = cursor ? placeIn(all, ({ createdAt }) => createdAt < cursor) : 0;
  const page = all.slice(from, from + limitOf(call, 50));
  // Left out once the page reaches the end of the list, which tells the caller to stop.
  const nextCursor = from + page.length < all.length ? page.at(-1)?.createdAt : undefined;
  return { body: { ok: true, stories: page.map(summaryOf), nextCursor } };
}

function readStory(call: Call): Answer {
  return answerStory(requireStory(call), askingCard(call));
}

async function publishStory(call: Call): Promise<Answer> {
  const card = requireCard(call);
  // The texts are checked before an id or a time is taken, and a refusal here stores nothing.
  const written = storyTextOf(await readWriting(call));
  return keep({ storyId: newId(), ...written, cardId: card.cardId, createdAt: nextMoment() }, card);
}

async function editStory(call: Call): Promise<Answer> {
  const card = requireCard(call);
  const changes = await readWriting(call);
  // Read after the body has arrived, so that an edit builds on the latest record and not on one
  // from before the wait.
  const story = requireStory(call);
  requireOwn(story, card);
  // Fields that were not sent keep their old text. `storyTextOf` picks out just the four texts, so
  // a `cardId` or `createdAt` among the changes has no effect, and an edited story keeps its
  // author and its place in the list.
  return keep({ ...story, ...storyTextOf({ ...story, ...changes }) }, card);
}

/** Of too many the latest are given: whoever has just written must see his comment. */
function listComments(call: Call): Answer {
  // The negative `slice` takes from the end, where the newest comments are. It needs a count above
  // zero, since `slice(-0)` would give them all; `limitOf` sees to that by turning 0 or nonsense
  // into 50.
  const comments = commentsOn(targetOf(requireStory(call)))
    .slice(-limitOf(call, 50))
    .map((comment) => ({ ...signatureOf(comment), createdAt: comment.createdAt, body: comment.body }));
  return { body: { ok: true, comments } };
}

async function commentOnStory(call: Call): Promise<Answer> {
  const card = requireCard(call);
  const { body } = await readWriting(call);
  addComment(targetOf(requireStory(call)), card, limitedText(body, LIMITS.storyComment));
  return { body: { ok: true } };
}

const requireStory = ({ params }: Call): Story => found(stories.get(params.id ?? ''), '故事');

const targetOf = ({ storyId }: Story): string => `stories:${storyId}`;

/**
 * The kind falls back with `||` because `limitedText` gives an absent text as an empty one, which
 * `??` would let through.
 */
const storyTextOf = (given: Body): StoryText => ({
  title: limitedText(given.title, LIMITS.storyTitle),
  excerpt: limitedText(given.excerpt, LIMITS.storyExcerpt),
  body: limitedText(given.body, LIMITS.storyBody),
  kind: limitedText(given.kind, LIMITS.storyKind) || STORY_KIND,
});

function keep(story: Story, author: Account): Answer {
  stories.set(story.storyId, story);
  return answerStory(story, author);
}

/**
 * `canEdit` is false for a viewer without a card, as no story's `cardId` equals undefined.
 */
function answerStory(kept: Story, viewer: Account | undefined): Answer {
  const story: LifeStory = {
    ...summaryOf(kept),
    body: kept.body,
    kind: kept.kind,
    canEdit: isOwn(kept, viewer),
  };
  return { body: { ok: true, story } };
}

/**
 * Leaves out the body, so a page of the list does not carry whole stories. The comments are
 * counted anew for each answer, not stored with the story.
 */
const summaryOf = (story: Story): LifeStorySummary => ({
  storyId: story.storyId,
  title: story.title,
  excerpt: story.excerpt,
  ...signatureOf(story),
  publishedAt: story.createdAt,
  commentCount: commentsOn(targetOf(story)).length,
});
