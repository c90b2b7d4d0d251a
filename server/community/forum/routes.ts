// The forum's addresses.
import { keysOf } from '../../../game/base/json.ts';
import { REPORT_TYPES } from '../../../game/community/forum.ts';
import type { Routes } from '../../router.ts';
import { addReply, deleteItem, listReplies, reportItem, toggleLike } from './items.ts';
import { listPosts, publishPost } from './posts.ts';
import { addStanceComment, listStanceComments, listTopics, proposeTopic, vote } from './topics.ts';

/**
 * Maps the forum's addresses to their handlers; the handlers shared by several kinds are made
 * here, one for each kind.
 */
const FORUM = '/api/debate-forum';

/**
 * The entries at the end are built from the keys of `REPORT_TYPES`: a key `posts` gives
 * `/posts/:id` for deleting and `/posts/:id/like` for liking. They are spread last, so an equal
 * address above would lose its whole entry to them.
 */
export const forumRoutes: Routes = {
  [`${FORUM}/topics`]: { GET: listTopics, POST: proposeTopic },
  [`${FORUM}/topics/:id/vote`]: { POST: vote },
  [`${FORUM}/topics/:id/comments`]: { GET: listStanceComments, POST: addStanceComment },
  [`${FORUM}/comments/:id/replies`]: { GET: listReplies('comments'), POST: addReply('comments') },
  [`${FORUM}/posts`]: { GET: listPosts, POST: publishPost },
  [`${FORUM}/posts/:id/replies`]: { GET: listReplies('posts'), POST: addReply('posts') },
  [`${FORUM}/reports`]: { POST: reportItem },
  ...Object.fromEntries(
    keysOf(REPORT_TYPES).flatMap((kind) => [
      [`${FORUM}/${kind}/:id`, { DELETE: deleteItem(kind) }],
      [`${FORUM}/${kind}/:id/like`, { POST: toggleLike(kind) }],
    ]),
  ),
};
