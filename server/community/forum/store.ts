// The forum's topics and posts on the disk. Comments, replies and likes lie with those of the whole community.
import { list, oneOf, record, text } from '../../../game/base/shape.ts';
import { type ItemKind, SIDES, type Side } from '../../../game/community/forum.ts';
import { openTable } from '../../disk.ts';
import { keepListing } from '../../listing.ts';
import { newestFirst, WRITTEN, type Written } from '../writing.ts';

export interface Topic extends Written {
  topicId: string;
  title: string;
  background: string;
  proStatement: string;
  conStatement: string;
  votes: Vote[];
}

interface Vote {
  cardId: string;
  side: Side;
}

export interface Post extends Written {
  postId: string;
  tag: string;
  title: string;
  body: string;
}

export const topics = openTable(
  'forum-topics',
  record<Topic>({
    topicId: text,
    title: text,
    background: text,
    proStatement: text,
    conStatement: text,
    votes: list(record<Vote>({ cardId: text, side: oneOf(...SIDES) })),
    ...WRITTEN,
  }),
);

export const latestTopics = keepListing(topics, { compare: newestFirst });

export const posts = openTable(
  'forum-posts',
  record<Post>({ postId: text, tag: text, title: text, body: text, ...WRITTEN }),
);

export const latestPosts = keepListing(posts, { compare: newestFirst });
export const latestPostsByTag = keepListing(posts, { groupOf: ({ tag }) => tag, compare: newestFirst });

/** The name under which a thing is liked and answered. */
export const targetOf = (kind: ItemKind | 'topics', id: string): string => `forum:${kind}:${id}`;
