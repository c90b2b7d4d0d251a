// The forum's records as the server tells them, and the little arithmetic of its votes.
import { list, number, oneOf, optional, partial, record, text, truth } from '../base/shape.ts';

export const SIDES = ['pro', 'con'] as const;
export type Side = (typeof SIDES)[number];

export const TAG_LABELS = {
  chat: '闲聊',
  character: '角色设计',
  battle: '对战',
  story: '剧情',
  suggestion: '建议',
} as const;

/** What can be liked, deleted and reported: its word in a path, and its word in a report. */
export const REPORT_TYPES = {
  comments: 'comment',
  replies: 'reply',
  posts: 'post',
  'post-replies': 'post_reply',
} as const;
export type ItemKind = keyof typeof REPORT_TYPES;

interface Signed {
  authorNickname: string;
  authorPublicId: string;
  createdAt?: string;
}

export interface DebateTopic extends Signed {
  topicId: string;
  status: string;
  title: string;
  background: string;
  proStatement: string;
  conStatement: string;
  proVotes?: number;
  conVotes?: number;
  participantCount?: number;
  commentCount?: number;
  viewerVote?: Side | undefined;
}

export interface DebateItem extends Signed {
  body: string;
  likeCount?: number;
  viewerLiked?: boolean;
  canDelete?: boolean;
}

export interface DebateComment extends DebateItem {
  commentId: string;
  side?: string;
  replyCount?: number;
}

/** To a comment or to a post. */
export interface DebateReply extends DebateItem {
  replyId: string;
}

export interface DebatePost extends DebateItem {
  postId: string;
  tag: string;
  title: string;
  replyCount?: number;
}

const count = optional(number);
const signed = { authorNickname: text, authorPublicId: text, createdAt: optional(text) };
const item = {
  ...signed,
  body: text,
  likeCount: count,
  viewerLiked: optional(truth),
  canDelete: optional(truth),
};

const isTopic = record<DebateTopic>({
  ...signed,
  topicId: text,
  status: text,
  title: text,
  background: text,
  proStatement: text,
  conStatement: text,
  proVotes: count,
  conVotes: count,
  participantCount: count,
  commentCount: count,
  viewerVote: optional(oneOf(...SIDES)),
});

/** Every answer of the forum carries at most one of these. An id is that of what has just been written. */
export const isForumReply = partial({
  commentId: text,
  replyId: text,
  postId: text,
  topic: isTopic,
  topics: list(isTopic),
  comments: list(
    record<DebateComment>({ ...item, commentId: text, side: optional(text), replyCount: count }),
  ),
  replies: list(record<DebateReply>({ ...item, replyId: text })),
  /** How many replies there are, and how many of them stand before these. */
  total: number,
  earlier: number,
  posts: list(record<DebatePost>({ ...item, postId: text, tag: text, title: text, replyCount: count })),
});

/** Whole percentages that always make a hundred; half and half while nobody has voted. */
export function sharesOf(proVotes = 0, allVotes = 0): Record<Side, number> {
  const pro = allVotes > 0 ? Math.round((proVotes * 100) / allVotes) : 50;
  return { pro, con: 100 - pro };
}

/** The most liked first, then the earlier. */
export const orderReplies = (replies: readonly DebateReply[]): DebateReply[] =>
  [...replies].sort(
    (one, other) =>
      (other.likeCount ?? 0) - (one.likeCount ?? 0) ||
      (one.createdAt ?? '').localeCompare(other.createdAt ?? ''),
  );
