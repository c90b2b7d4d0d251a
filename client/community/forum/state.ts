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
  posts: DebatePost[];
  selectedTopic: DebateTopic | undefined;
  selectedPost: DebatePost | undefined;
  /** Unsent comments and replies by the path that they go to: a like or a failed load redraws their boxes. */
  drafts: Map<string, string>;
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
  drafts: new Map(),
  initialized: false,
};
