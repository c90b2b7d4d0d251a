// What is said under a thing: comments and replies alike. A target is any text that names that thing.
import { list, record, text } from '../../game/base/shape.ts';
import type { Account } from '../accounts/store.ts';
import { openTable } from '../disk.ts';
import { isOwn, newId, nextMoment, signatureOf, WRITTEN, type Written } from './writing.ts';

export interface Comment extends Written {
  commentId: string;
  target: string;
  body: string;
}

const threads = openTable(
  'community-comments',
  list(record<Comment>({ commentId: text, target: text, body: text, ...WRITTEN })),
);

/** Oldest first. */
export const commentsOn = (target: string): readonly Comment[] => threads.get(target) ?? [];

export function addComment(target: string, { cardId }: Account, body: string): Comment {
  const comment = { commentId: newId(), target, cardId, body, createdAt: nextMoment() };
  threads.set(target, [...commentsOn(target), comment]);
  return comment;
}

/** Only among the targets that begin so: one room's route must not reach the comments of another. */
export const findComment = (commentId: string | undefined, targetPrefix: string): Comment | undefined =>
  threads
    .all()
    .flat()
    .find((comment) => comment.commentId === commentId && comment.target.startsWith(targetPrefix));

export function removeComment({ target, commentId }: Comment): void {
  const others = commentsOn(target).filter((comment) => comment.commentId !== commentId);
  threads.set(target, others);
}

export const forgetComments = (target: string): void => threads.delete(target);

export const describeComment = (comment: Comment, viewer: Account | undefined) => ({
  commentId: comment.commentId,
  ...signatureOf(comment),
  body: comment.body,
  createdAt: comment.createdAt,
  canDelete: isOwn(comment, viewer),
});
