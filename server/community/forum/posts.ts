// The posts of the free discussion.
import { keysOf } from '../../../game/base/json.ts';
import { memberOf } from '../../../game/base/lists.ts';
import { TAG_LABELS } from '../../../game/community/forum.ts';
import { LIMITS } from '../../../game/community/limits.ts';
import { askingCard, requireCard } from '../../accounts/asking.ts';
import { type Answer, type Call, Refusal } from '../../http.ts';
import { limitedText, limitOf, newId, nextMoment, readWriting } from '../writing.ts';
import { describeItem, firstInOrder, MOST_COMPARED } from './items.ts';
import { latestPosts, latestPostsByTag, posts } from './store.ts';

/**
 * Lists posts and takes in new ones. A listing starts from the latest posts, of one tag if the
 * query names one, cuts them to as many as are worth comparing, and leaves the order and the final
 * count to `firstInOrder`. Publishing checks tag, title and body before it stores anything.
 */
export function listPosts(call: Call): Answer {
  const viewer = askingCard(call);
  const query = call.url.searchParams;
  const tag = query.get('tag');
  const asked = { order: query.get('sort'), count: limitOf(call, 50) };
  // An older post can be the liveliest, so `hot` compares up to 1000 even when 20 are asked for.
  // By date no more than those 20 are needed, since the listing already has the newest first.
  const compared = asked.order === 'hot' ? MOST_COMPARED : asked.count;
  const tagged = (tag ? latestPostsByTag(tag) : latestPosts()).slice(0, compared);
  const listed = firstInOrder('posts', tagged, ({ postId }) => postId, asked).map((post) => ({
    postId: post.postId,
    tag: post.tag,
    title: post.title,
    ...describeItem('posts', post.postId, post, viewer),
  }));
  return { body: { ok: true, posts: listed } };
}

export async function publishPost(call: Call): Promise<Answer> {
  const { cardId } = requireCard(call);
  const given = await readWriting(call);
  const tag = memberOf(keysOf(TAG_LABELS), given.tag);
  if (!tag) throw new Refusal(422, 'invalid-tag', '请选择讨论分类。');
  const title = limitedText(given.title, LIMITS.postTitle);
  const body = limitedText(given.body, LIMITS.postBody);
  const postId = newId();
  posts.set(postId, { postId, tag, title, body, cardId, createdAt: nextMoment() });
  return { body: { ok: true, postId } };
}
