// Likes and comments, on a published character or on its story.

import { memberOf } from '../../../game/base/lists.ts';
import { LIMITS } from '../../../game/community/limits.ts';
import { OC_TARGET_TYPES } from '../../../game/community/lobby.ts';
import { wholeNumber } from '../../../game/login-card/fields.ts';
import { askingCard, requireCard } from '../../accounts/asking.ts';
import { type Answer, type Call, Refusal, type Route } from '../../http.ts';
import { addComment, commentsOn, describeComment, findComment, removeComment } from '../comments.ts';
import { setLike } from '../likes.ts';
import { found, isOwn, limitedText, limitOf, readWriting, requireOwn } from '../writing.ts';
import { askedCharacter, describeSummary, TARGET_PREFIX, targetOf } from './store.ts';

/**
 * Lets players like and discuss a published character or its story, the `type` in the address
 * choosing between them. `askedTarget` turns the address into the text under which likes and
 * comments are kept, so reading and writing meet in the same place. Liking one's own work is
 * refused, commenting on it is not.
 */
const MOST_COMMENTS = 50;

export const like: Route = (call) => react(call, true);
export const unlike: Route = (call) => react(call, false);

export const listComments: Route = (call) => {
  const viewer = askingCard(call);
  // Newest first, so `offset` counts back from the latest comment. `toReversed` makes a copy and
  // leaves the kept order alone.
  const comments = commentsOn(askedTarget(call)).toReversed();
  const offset = wholeNumber(call.url.searchParams.get('offset'));
  const page = comments.slice(offset, offset + limitOf(call, MOST_COMMENTS));
  const items = page.map((comment) => describeComment(comment, viewer));
  return { body: { ok: true, items, total: comments.length } };
};

export const postComment: Route = async (call) => {
  const card = requireCard(call);
  const { body } = await readWriting(call);
  const comment = addComment(askedTarget(call), card, limitedText(body, LIMITS.characterComment));
  return { body: { ok: true, comment: describeComment(comment, card) } };
};

export const deleteComment: Route = (call) => {
  const card = requireCard(call);
  const comment = found(findComment(call.params.commentId, TARGET_PREFIX), '评论');
  // The comment's own writer is meant: owning the character gives no right to remove what others
  // say about it.
  requireOwn(comment, card);
  removeComment(comment);
  return { body: { ok: true } };
};

function react(call: Call, active: boolean): Answer {
  const card = requireCard(call);
  const oc = askedCharacter(call);
  if (isOwn(oc, card)) throw new Refusal(403, 'own-work', '不能给自己的作品点赞。');
  const { isFirst } = setLike(askedTarget(call), card, active);
  // The summary is made after `setLike`, so its like counts and score already include this change.
  // `scoreAwarded` is false for an unlike and for a like given again.
  return { body: { ok: true, reaction: { active, scoreAwarded: isFirst, item: describeSummary(oc) } } };
}

function askedTarget(call: Call): string {
  // An unknown type becomes undefined here and is refused below, after the character has been
  // looked up, so a missing character is reported first.
  const type = memberOf(OC_TARGET_TYPES, call.params.type);
  return targetOf(askedCharacter(call), found(type, '互动对象'));
}
