// How long the texts of the community may be. The page's forms and the server both read this table.

export interface TextLimit {
  /** What the field is called when the server refuses it. */
  label: string;
  min: number;
  max: number;
}

export const LIMITS = {
  topicTitle: { label: '议题标题', min: 10, max: 80 },
  topicBackground: { label: '背景说明', min: 20, max: 2000 },
  proStatement: { label: '正方观点', min: 10, max: 500 },
  conStatement: { label: '反方观点', min: 10, max: 500 },
  stanceComment: { label: '评论', min: 1, max: 1000 },
  commentReply: { label: '回复', min: 1, max: 500 },
  postTitle: { label: '讨论标题', min: 4, max: 100 },
  postBody: { label: '正文', min: 1, max: 10_000 },
  postReply: { label: '回复', min: 1, max: 1000 },
  reportReason: { label: '举报原因', min: 1, max: 300 },

  storyTitle: { label: '标题', min: 2, max: 80 },
  storyExcerpt: { label: '摘要', min: 0, max: 240 },
  storyBody: { label: '故事正文', min: 800, max: 12_000 },
  storyKind: { label: '故事类型', min: 0, max: 40 },
  storyComment: { label: '评论', min: 1, max: 500 },

  characterName: { label: '角色名', min: 1, max: 80 },
  challengeMessage: { label: '迎战留言', min: 0, max: 120 },
  characterStory: { label: '角色故事', min: 0, max: 20_000 },
  characterComment: { label: '评论', min: 1, max: 1000 },
} as const satisfies Record<string, TextLimit>;
