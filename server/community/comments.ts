// What is said under a thing: comments and replies alike. A target is any text that names that thing.
import { list, record, text } from '../../game/base/shape.ts';
import type { Account } from '../accounts/store.ts';
import { beforehand, openTable } from '../disk.ts';
import { isOwn, newestFirst, newId, nextMoment, signatureOf, WRITTEN, type Written } from './writing.ts';

/**
 * Each comment is held twice: on the disk in the pages of the table, and in memory in `threads`,
 * by target and by id. The first call of `known` builds the memory from the pages, and lookups are
 * answered from there. Adding, removing and forgetting change both sides within one call, without
 * waiting in between, so that the two stay alike.
 */
export interface Comment extends Written {
  commentId: string;
  target: string;
  body: string;
}

/** A thread lies on the disk in pages, or a new word would have all before it written down again. */
const PAGE_LENGTH = 100;
const pages = openTable(
  'community-comments',
  list(record<Comment>({ commentId: text, target: text, body: text, ...WRITTEN })),
);

/** A thread's first page has the target itself for its key. */
const firstOf = (pageKey: string): string => pageKey.split(' ')[0] ?? '';

interface Thread {
  comments: Comment[];
  pageKeys: string[];
}
interface Threads {
  byTarget: Map<string, Thread>;
  byId: Map<string, { comment: Comment; pageKey: string }>;
}
let threads: Threads | undefined;

function known(): Threads {
  if (threads) return threads;
  threads = { byTarget: new Map(), byId: new Map() };
  // The first comment is spread into the entry to give the page the date it is sorted by; an empty
  // page has none and is left out.
  const dated = pages
    .entries()
    .flatMap(([pageKey, page]) => (page[0] ? [{ pageKey, page, ...page[0] }] : []));
  // With its arguments swapped, `newestFirst` puts the oldest page first. `place` only appends, so
  // this order is what makes a thread run from old to new and its last key name the page that is
  // still being filled.
  for (const { pageKey, page } of dated.sort((one, other) => newestFirst(other, one)))
    for (const comment of page) place(threads, pageKey, comment);
  return threads;
}
beforehand(known);

function place({ byTarget, byId }: Threads, pageKey: string, comment: Comment): void {
  const thread = byTarget.get(firstOf(pageKey)) ?? { comments: [], pageKeys: [] };
  byTarget.set(firstOf(pageKey), thread);
  thread.comments.push(comment);
  if (thread.pageKeys.at(-1) !== pageKey) thread.pageKeys.push(pageKey);
  byId.set(comment.commentId, { comment, pageKey });
}

/** Oldest first. */
export const commentsOn = (target: string): readonly Comment[] =>
  known().byTarget.get(target)?.comments ?? [];

export function addComment(target: string, { cardId }: Account, body: string): Comment {
  const comment = { commentId: newId(), target, cardId, body, createdAt: nextMoment() };
  const last = known().byTarget.get(target)?.pageKeys.at(-1) ?? target;
  const page = pages.get(last) ?? [];
  const isFull = page.length >= PAGE_LENGTH;
  // A page of 99 takes one more under its old key; at 100 the new comment opens a page named by
  // the target, a space and its own id. `firstOf` cuts at that space, so a target must not contain
  // one.
  const pageKey = isFull ? `${target} ${comment.commentId}` : last;
  pages.set(pageKey, isFull ? [comment] : [...page, comment]);
  place(known(), pageKey, comment);
  return comment;
}

/** Only among the targets that begin so: one room's route must not reach the comments of another. */
export function findComment(commentId = '', targetPrefix: string): Comment | undefined {
  const comment = known().byId.get(commentId)?.comment;
  return comment?.target.startsWith(targetPrefix) ? comment : undefined;
}

/**
 * Needs the very object that `findComment` gave, since `indexOf` looks for it by identity. A
 * comment that is no longer known is passed over.
 */
export function removeComment(comment: Comment): void {
  const { byTarget, byId } = known();
  const thread = byTarget.get(comment.target);
  const { pageKey } = byId.get(comment.commentId) ?? {};
  if (!thread || !pageKey) return;
  const others = pages.get(pageKey)?.filter(({ commentId }) => commentId !== comment.commentId) ?? [];
  if (others.length > 0) pages.set(pageKey, others);
  else {
    pages.delete(pageKey);
    thread.pageKeys.splice(thread.pageKeys.indexOf(pageKey), 1);
  }
  thread.comments.splice(thread.comments.indexOf(comment), 1);
  byId.delete(comment.commentId);
}

export function forgetComments(target: string): void {
  const { byTarget, byId } = known();
  const { comments, pageKeys } = byTarget.get(target) ?? { comments: [], pageKeys: [] };
  for (const pageKey of pageKeys) pages.delete(pageKey);
  for (const { commentId } of comments) byId.delete(commentId);
  byTarget.delete(target);
}

export const describeComment = (comment: Comment, viewer: Account | undefined) => ({
  commentId: comment.commentId,
  ...signatureOf(comment),
  body: comment.body,
  createdAt: comment.createdAt,
  canDelete: isOwn(comment, viewer),
});
