// The discussion under a topic: one stream for both sides, and the replies to each comment.
import { type DebateComment, type DebateReply, orderReplies } from '../../../game/community/forum.ts';
import { LIMITS } from '../../../game/community/limits.ts';
import { html, type Markup } from '../../page/markup.ts';
import { listNote, showListNote } from '../controls.ts';
import { moveLostWords } from '../lost-words.ts';
import { isSignedIn } from '../request.ts';
import {
  createLoader,
  goesTo,
  pageTurns,
  reactions,
  redraw,
  SIDE_NAMES,
  speakingBox,
  withWrittenFirst,
  wordsFor,
} from './parts.ts';
import { FORUM_PATH } from './requests.ts';
import { forum } from './state.ts';

/**
 * The keys go to the server as `sort`; their sequence here is that of the choices on the page.
 */
const COMMENT_ORDERS = { hot: '最热', new: '最新', old: '最早' };

/**
 * One loader for the whole stream, so that a later load makes an earlier answer count for nothing.
 */
const load = createLoader();

/** A stream that is read again stays in sight meanwhile, so that its reader keeps his place. */
export async function loadComments(topic = forum.selectedTopic, draw = redraw): Promise<void> {
  const stream = document.getElementById('debateDiscussionStream');
  if (!topic) return;
  const path = `topics/${topic.topicId}/comments`;
  const reply = await load(stream, `${path}?sort=${forum.commentSort}&limit=100`);
  // Either the failure already stands in the stream or a later load will draw it.
  if (!reply) return;
  // If the sort is by heat and the comment just written is not among the entries read, the newest
  // are read as well. With 100 listed, the written one is put before them and 101 are drawn. This
  // second request takes its turn at the same loader and can be overtaken too.
  const comments = await withWrittenFirst(
    forum.justWritten.commentId,
    ({ commentId }) => commentId,
    reply.comments,
    async () => (await load(stream, `${path}?sort=new&limit=100`))?.comments,
  );
  if (!comments) return;
  const side = topic.viewerVote;
  // Undefined without a vote, and then a hint stands in place of the box to write in.
  const hint = side && `以${SIDE_NAMES[side]}立场发表你的论证…`;
  draw(
    stream,
    html`<header class="forum-head"><h2>公开讨论 · ${comments.length}</h2>${orderChoice()}</header>
      ${hint ? speakingBox(path, LIMITS.stanceComment, hint, '发表立场评论', side) : html`<p class="forum-hint">投票后可以发表带有正方或反方标识的评论。</p>`}
      ${comments.length > 0 ? html`<ol>${comments.map(renderComment)}</ol>` : listNote('还没有评论。投下你的立场，成为第一个发言者。')}`,
  );
  void moveLostWords(FORUM_PATH);
}

/**
 * The box itself is the state: if it is there it is removed, otherwise it is made and filled.
 * Nothing is kept of it, so opening again reads the replies anew.
 */
export async function toggleReplies(button: HTMLElement, commentId: string): Promise<void> {
  const card = button.closest('.forum-voice');
  const open = card?.querySelector('.forum-replies');
  button.ariaExpanded = String(!open);
  if (open) return open.remove();
  const box = document.createElement('div');
  box.className = 'forum-replies';
  // Must be set before `loadReplies`, which builds its path from it.
  box.dataset.comment = commentId;
  card?.append(box);
  showListNote(box, '正在加载回复…');
  box.scrollIntoView({ block: 'nearest' }); // now: by the time the replies come, he may be reading elsewhere
  await loadReplies(box);
}

export function foldReplies(button: HTMLElement): void {
  const box = button.closest('.forum-replies');
  const isExpanded = box?.classList.toggle('expanded') ?? false;
  button.ariaExpanded = String(isExpanded);
  // Each reply is one `li`, so the count agrees with the one `loadReplies` puts in the label.
  button.textContent = foldLabel(isExpanded, box?.querySelectorAll('li').length ?? 0);
  // The box is the last thing in the comment's card, so this is the row of buttons above it.
  // Folding a long thread could otherwise leave the reader far below the comment.
  if (!isExpanded) box?.previousElementSibling?.scrollIntoView({ block: 'nearest' });
}

/** The box knows whose replies it has, and which page of them. */
export async function loadReplies(box: HTMLElement, before = '', draw = redraw): Promise<void> {
  const path = `comments/${box.dataset.comment}/replies`;
  // Remembered so that a like can read this same page again.
  box.dataset.before = before;
  // An empty `before` adds nothing to the path and gives the latest page. A moment is encoded, as
  // its colons would be: `:` becomes `%3A`. The loader is made for this call alone, so boxes do
  // not overtake one another or the stream.
  const reply = await createLoader()(box, path + (before && `?before=${encodeURIComponent(before)}`));
  if (!reply) return;
  const replies = orderReplies(reply.replies ?? []);
  // The class sits on the box, not on its contents, and so outlives the redrawing.
  const isExpanded = box.classList.contains('expanded');
  draw(
    box,
    html`${pageTurns(reply, before)}<ol>${replies.map(replyRow)}</ol>
      ${replies.length > 1 && html`<button type="button" class="link" data-action="fold" aria-expanded="${String(isExpanded)}">${foldLabel(isExpanded, replies.length)}</button>`}
      ${isSignedIn() && replyForm(path)}`,
  );
}

/**
 * Used when drawing and when folding, so both say the same: five folded replies read `展开全部 5 条回复`.
 */
const foldLabel = (isExpanded: boolean, count: number): string =>
  isExpanded ? '收起回复' : `展开全部 ${count} 条回复`;

/**
 * The select is part of the stream and is drawn with it, so the chosen order has to be marked from
 * `forum.commentSort` each time.
 */
function orderChoice(): Markup {
  const options = Object.entries(COMMENT_ORDERS).map(
    ([order, label]) =>
      html`<option value="${order}" ${order === forum.commentSort && 'selected'}>${label}</option>`,
  );
  return html`<select id="debateCommentSort" aria-label="评论排序">${options}</select>`;
}

function renderComment(comment: DebateComment): Markup {
  const { commentId, replyCount = 0 } = comment;
  const side = comment.side === 'pro' ? 'pro' : 'con';
  // Always drawn as closed. When the stream is only recounted, `recount` carries over whether the
  // replies are open.
  const opener = html`<button type="button" data-action="replies" data-id="${commentId}" aria-expanded="false">回复 ${replyCount}</button>`;
  return html`<li class="forum-voice ${side}">
    <header><span class="forum-chip ${side}">${SIDE_NAMES[side]}</span><b>${comment.authorNickname}</b><small>${comment.authorPublicId}</small></header>
    <p class="written">${comment.body}</p>
    ${reactions('comments', commentId, comment, opener)}
  </li>`;
}

/**
 * The row has no id of its own. `bringIntoView` finds it through the `data-id` on its buttons.
 */
const replyRow = (reply: DebateReply): Markup =>
  html`<li><p class="written"><b>${reply.authorNickname}：</b>${reply.body}</p>${reactions('replies', reply.replyId, reply)}</li>`;

/**
 * The draft is written straight into the field, so an unsent reply survives a redraw.
 * `data-longest` lets a reply that is too long stand and be reported, not cut off.
 */
const replyForm = (path: string): Markup =>
  html`<form ${goesTo(path)}>
    <input name="body" value="${wordsFor(path)}" data-longest="${LIMITS.commentReply.max}" placeholder="回复这条评论" aria-label="回复这条评论" autocomplete="off" />
    <button type="submit" class="plate">发送回复</button>
  </form>`;
