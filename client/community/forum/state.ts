// What the forum remembers while the page lives. Nothing of it is stored.
import type { DebatePost, DebateTopic } from '../../../game/community/forum.ts';

export type ForumView = 'topics' | 'posts';

interface DebateForumState {
  view: ForumView;
  commentSort: string;
  postSort: string;
  /** Empty for all tags. */
  tag: string;
  topics: DebateTopic[];
  posts: readonly DebatePost[];
  selectedTopic: DebateTopic | undefined;
  selectedPost: DebatePost | undefined;
  /** The comment and the post that the player has just written. They stand first until he orders or filters anew. */
  justWritten: { commentId?: string | undefined; postId?: string | undefined };
  /** The post of which the status line has said that it is published. */
  announcedPostId: string | undefined;
  /** The page of the selected post's replies that is open: those before this time. Empty for the latest. */
  repliesBefore: string;
  initialized: boolean;
}

export const forum: DebateForumState = {
  view: 'topics',
  commentSort: 'hot',
  postSort: 'new',
  tag: '',
  topics: [],
  posts: [],
  selectedTopic: undefined,
  selectedPost: undefined,
  justWritten: {},
  announcedPostId: undefined,
  repliesBefore: '',
  initialized: false,
};
