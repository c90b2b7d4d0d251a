// What the forum's comments, posts and replies have in common: likes, replies, deleting and reporting.
import { keysOf } from '../../../game/base/json.ts';
import { record, text } from '../../../game/base/shape.ts';
import { type DebateReply, type ItemKind, REPORT_TYPES } from '../../../game/community/forum.ts';
import { LIMITS, type TextLimit } from '../../../game/community/limits.ts';
import { askingCard, requireCard } from '../../accounts/asking.ts';
import type { Account } from '../../accounts/store.ts';
import { openTable } from '../../disk.ts';
import { type Answer, type Call, Refusal, type Route, textOf } from '../../http.ts';
import { placeIn } from '../../listing.ts';
import {
  addComment,
  type Comment,
  commentsOn,
  findComment,
  forgetComments,
  removeComment,
} from '../comments.ts';
import { countLikes, forgetLikes, isLikedBy, setLike } from '../likes.ts';
import {
  found,
  isOwn,
  limitedText,
  limitOf,
  nextMoment,
  readWriting,
  requireOwn,
  signatureOf,
  WRITTEN,
  type Written,
} from '../writing.ts';
import { posts, targetOf } from './store.ts';

/**
 * Serves what is done alike to several kinds of forum item. The route makers take a kind, and
 * their routes find the item with `requireItem` before they touch its likes or replies. `targetOf`
 * turns kind and id into one name, under which both likes and replies are kept. A reply is itself
 * a stored comment with a name of its own, so the same code describes, likes and deletes it.
 */
type Viewer = Account | undefined;
type Item = Written & { body: string };

/**
 * The kind under whose target an item lies: a reply to comment `a` is kept under
 * `forum:comments:a`. Posts have a table of their own and so no entry.
 */
const PARENT_KINDS = { comments: 'topics', replies: 'comments', 'post-replies': 'posts' } as const;

/**
 * Only these kinds can be answered. The kinds that their replies get are no keys here, so threads
 * go one level deep.
 */
const REPLIES = {
  comments: { kind: 'replies', limit: LIMITS.commentReply },
  posts: { kind: 'post-replies', limit: LIMITS.postReply },
} as const satisfies Record<string, { kind: ItemKind; limit: TextLimit }>;
type RepliedKind = keyof typeof REPLIES;
const MOST_REPLIES = 200;

interface Report extends Written {
  target: string;
  reason: string;
}

const reports = openTable('forum-reports', record<Report>({ target: text, reason: text, ...WRITTEN }));

export function describeItem(kind: ItemKind, id: string, item: Item, viewer: Viewer) {
  const target = targetOf(kind, id);
  return {
    ...signatureOf(item),
    body: item.body,
    createdAt: item.createdAt,
    likeCount: countLikes(target),
    replyCount: commentsOn(target).length,
    viewerLiked: isLikedBy(target, viewer),
    canDelete: isOwn(item, viewer),
  };
}

/** Of so many, the latest, the liveliest are looked for. */
export const MOST_COMPARED = 1000;

/** The first few. Any other word than `hot` and `old` puts the newest first. */
export function firstInOrder<Entry extends Item>(
  kind: ItemKind,
  entries: readonly Entry[],
  idOf: (entry: Entry) => string,
  { order, count }: { order: string | null; count: number },
): Entry[] {
  const heatOf = (entry: Entry): number => {
    const target = targetOf(kind, idOf(entry));
    return countLikes(target) + commentsOn(target).length;
  };
  // Heat is likes plus replies: 3 and 2 make 5. Outside `hot` it is 0 for every entry, so the date
  // alone decides, and reversing then gives the oldest first.
  const placed = entries
    .map((entry) => ({
      entry,
      heat: order === 'hot' ? heatOf(entry) : 0,
      at: Date.parse(entry.createdAt),
    }))
    .sort((one, other) => other.heat - one.heat || other.at - one.at);
  if (order === 'old') placed.reverse();
  return placed.slice(0, count).map(({ entry }) => entry);
}

/**
 * Of too many the latest are given, the oldest of them first: whoever has just written must see his reply. `before`, the
 * time of the first reply of a page, asks for the page before it.
 */
export const listReplies =
  (kind: RepliedKind): Route =>
  (call) => {
    const { id = '' } = call.params;
    requireItem(kind, id);
    const viewer = askingCard(call);
    const all = commentsOn(targetOf(kind, id));
    const before = call.url.searchParams.get('before');
    const end = before ? placeIn(all, ({ createdAt }) => createdAt >= before) : all.length;
    // `earlier` is both where the page starts and how many replies lie before it. With 450 replies
    // and a limit of 200 the last page holds 250 to 449; when `before` brings `end` to 250, the
    // next starts at 50, and the one after that at 0.
    const earlier = Math.max(0, end - limitOf(call, MOST_REPLIES));
    const replies = all.slice(earlier, end).map(
      (reply): DebateReply => ({
        replyId: reply.commentId,
        ...describeItem(REPLIES[kind].kind, reply.commentId, reply, viewer),
      }),
    );
    return { body: { ok: true, replies, total: all.length, earlier } };
  };

export const addReply =
  (kind: RepliedKind): Route =>
  async (call) => {
    const card = requireCard(call);
    const { body } = await readWriting(call);
    const { id = '' } = call.params;
    // Looked up only after the body has arrived: nothing waits between here and `addComment`, so
    // the thing cannot be deleted in the meantime and leave a reply without a parent.
    requireItem(kind, id);
    const { commentId } = addComment(targetOf(kind, id), card, limitedText(body, REPLIES[kind].limit));
    return { body: { ok: true, replyId: commentId } };
  };

export const toggleLike =
  (kind: ItemKind): Route =>
  (call) => {
    const card = requireCard(call);
    const { id = '' } = call.params;
    requireItem(kind, id);
    const target = targetOf(kind, id);
    setLike(target, card, !isLikedBy(target, card));
    return { body: { ok: true } };
  };

export const deleteItem =
  (kind: ItemKind): Route =>
  (call) => {
    const card = requireCard(call);
    const { id = '' } = call.params;
    const item = requireItem(kind, id);
    requireOwn(item, card);
    if ('commentId' in item) removeComment(item);
    else posts.delete(id);

    const target = targetOf(kind, id);
    // The likes of the replies go first, since `forgetComments` drops the list from which their
    // ids are read. The other two kinds have no replies.
    if (kind === 'comments' || kind === 'posts')
      for (const reply of commentsOn(target)) forgetLikes(targetOf(REPLIES[kind].kind, reply.commentId));
    forgetComments(target);
    forgetLikes(target);
    return { body: { ok: true } };
  };

/** A card's later report of the same thing takes the place of its earlier one. */
export async function reportItem(call: Call): Promise<Answer> {
  const { cardId } = requireCard(call);
  const body = await readWriting(call);
  const kind = keysOf(REPORT_TYPES).find((each) => REPORT_TYPES[each] === body.targetType);
  if (!kind) throw new Refusal(422, 'invalid-target', '无法举报这类内容。');
  const id = textOf(body, 'targetId');
  requireItem(kind, id);
  // With no upper limit here, too long a reason is cut to the maximum below instead of being
  // refused.
  const whole = limitedText(body.reason, { ...LIMITS.reportReason, max: Number.POSITIVE_INFINITY });
  const reason = whole.slice(0, LIMITS.reportReason.max);
  const target = targetOf(kind, id);
  reports.set(`${cardId} ${target}`, { target, reason, cardId, createdAt: nextMoment() });
  return { body: { ok: true } };
}

/**
 * A comment's id counts only under the right parent: asked for as `comments`, the id of a reply is
 * not found, because its target begins with `forum:comments:` and not with `forum:topics:`.
 */
function requireItem(kind: ItemKind, id: string): Item | Comment {
  return found(kind === 'posts' ? posts.get(id) : findComment(id, targetOf(PARENT_KINDS[kind], '')), '内容');
}
