// The view 自由讨论: the index of posts, and the reader of the selected one with its replies.
import { ownEntry } from '../../../game/base/json.ts';
import { type DebatePost, type DebateReply, TAG_LABELS } from '../../../game/community/forum.ts';
import { LIMITS } from '../../../game/community/limits.ts';
import { els } from '../../page/elements.ts';
import { html, type Markup, show } from '../../page/markup.ts';
import { writeStatus } from '../../page/status-line.ts';
import { listNote, showListNote } from '../controls.ts';
import { moveLostWords } from '../lost-words.ts';
import { isSignedIn } from '../request.ts';
import {
  createLoader,
  formatDate,
  pageTurns,
  reactions,
  redraw,
  scrollToTopOf,
  showLoading,
  speakingBox,
  withWrittenFirst,
} from './parts.ts';
import { FORUM_PATH } from './requests.ts';
import { forum } from './state.ts';

/**
 * Fetches the posts for the chosen order and tag, keeps them in the shared forum state, and draws
 * the index and the reader from there. The list and the selection are settled before anything is
 * drawn, since the cards read forum.selectedPost to mark the open one. Drawing the reader then
 * starts the replies, which fill the section it has left for them. A load that brings nothing back
 * changes neither the posts nor the selection.
 */
const EXCERPT_LENGTH = 96;

const loadList = createLoader();
const loadStream = createLoader();

export async function loadPosts({ preserveSelection = false, draw = redraw } = {}): Promise<void> {
  showLoading(els.debatePostList, '正在加载帖子…');
  const filter = forum.tag && `&tag=${forum.tag}`;
  const reply = await loadList(els.debatePostList, `posts?sort=${forum.postSort}${filter}&limit=50`);
  // A filtered or differently sorted list may lack the post that the player has just written. The
  // last argument can fetch the newest 50 without the tag, to look for it there.
  const posts =
    reply &&
    (await withWrittenFirst(
      forum.justWritten.postId,
      ({ postId }) => postId,
      reply.posts,
      async () => (await loadList(els.debatePostList, 'posts?sort=new&limit=50'))?.posts,
    ));
  if (!posts) return;
  forum.posts = posts;
  // Looked up again by id, so a kept post is the freshly loaded object with its present counts. If
  // it is gone, the first post takes its place, or undefined when the list is empty.
  const kept = preserveSelection ? findPost(forum.selectedPost?.postId) : undefined;
  forum.selectedPost = kept ?? forum.posts[0];
  // The mark belongs to the replies of one post. Carried over to another, it would hide that
  // post's latest replies.
  if (!kept) forum.repliesBefore = '';
  writeStatus(els.debatePostCount, String(forum.posts.length));
  renderPostIndex();
  // Without a kept post this passes undefined, and the reader falls back to redraw. The caller's
  // draw serves only a post that was open before.
  if (forum.selectedPost) return renderPostReader(forum.selectedPost, kept && draw);
  showListNote(els.debatePostReader, '选择一个帖子开始阅读，或发起一场新的自由讨论。');
  // With a post open, loadPostReplies does this after drawing the replies. Here none are loaded,
  // so it is done at once.
  void moveLostWords(FORUM_PATH);
}

export function selectPost(postId: string): void {
  const post = findPost(postId);
  if (!post) return;
  forum.selectedPost = post;
  forum.repliesBefore = '';
  renderPostIndex();
  renderPostReader(post);
  scrollToTopOf(els.debatePostReader);
}

/**
 * The section .forum-stream must be drawn before loadPostReplies is called, which looks it up at
 * once. Both use the same draw.
 */
export function renderPostReader(post: DebatePost, draw = redraw): void {
  draw(
    els.debatePostReader,
    html`<div class="forum-sheet enamel">
        <p class="forum-kicker">${tagChip(post)}<button type="button" class="link" data-action="back">← 返回讨论列表</button></p>
        <h2>${post.title}</h2>
        <p class="help">${post.authorNickname} · ${post.authorPublicId} · ${formatDate(post.createdAt)}</p>
        <p class="written">${post.body}</p>
        ${reactions('posts', post.postId, post)}
      </div>
      <section class="forum-stream">${listNote('正在加载回复…')}</section>`,
  );
  void loadPostReplies(post, draw);
}

export async function loadPostReplies(post = forum.selectedPost, draw = redraw): Promise<void> {
  const stream = els.debatePostReader?.querySelector('.forum-stream');
  if (!post) return;
  const path = `posts/${post.postId}/replies`;
  // Read once, before the wait: the state may move on meanwhile, but pageTurns must get the mark
  // of the page that was asked for.
  const before = forum.repliesBefore;
  const reply = await loadStream(stream, path + (before && `?before=${encodeURIComponent(before)}`));
  if (!reply) return;
  // Without a total, the replies at hand are counted: 12 replies and no total give 12.
  const { replies = [], total = replies.length } = reply;
  draw(
    stream,
    html`<header class="forum-head"><h2>全部回复 · ${total}</h2></header>
      ${pageTurns(reply, before)}
      ${replies.length > 0 ? html`<ol>${replies.map(postReplyRow)}</ol>` : listNote('尚无回复。')}
      ${isSignedIn() && speakingBox(path, LIMITS.postReply, '写下你的回复…', '发表回复')}`,
  );
  void moveLostWords(FORUM_PATH);
}

const findPost = (postId: string | undefined): DebatePost | undefined =>
  forum.posts.find((post) => post.postId === postId);

function renderPostIndex(): void {
  if (forum.posts.length > 0) show(els.debatePostList, html`${forum.posts.map(postIndexCard)}`);
  else showListNote(els.debatePostList, '还没有符合筛选条件的帖子。来发起第一场讨论吧。');
}

function postIndexCard(post: DebatePost): Markup {
  const { postId, likeCount = 0, replyCount = 0 } = post;
  const isSelected = postId === forum.selectedPost?.postId;
  // String spells out false as well, because aria-pressed needs the word to show a button that is
  // not pressed.
  return html`<button type="button" class="index-card ${isSelected && 'debate-post-selected'}" data-action="post" data-id="${postId}" aria-pressed="${String(isSelected)}">
    <small>${tagChip(post)}<span>${formatDate(post.createdAt)}</span></small>
    <b>${post.title}</b>
    <span class="excerpt">${post.body.slice(0, EXCERPT_LENGTH)}</span>
    <small>赞 ${likeCount} · 回复 ${replyCount}</small>
  </button>`;
}

/**
 * A tag that has no label is shown as it came.
 */
const tagChip = ({ tag }: DebatePost): Markup =>
  html`<span class="forum-chip" data-tag="${tag}">${ownEntry<string>(TAG_LABELS, tag) ?? tag}</span>`;

const postReplyRow = (reply: DebateReply): Markup =>
  html`<li class="forum-voice">
    <header><b>${reply.authorNickname}</b><small>${reply.authorPublicId} · ${formatDate(reply.createdAt)}</small></header>
    <p class="written">${reply.body}</p>
    ${reactions('post-replies', reply.replyId, reply)}
  </li>`;
