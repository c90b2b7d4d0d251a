// What the drawn buttons and boxes of the forum do, and what is read again afterwards.
import { keysOf, ownEntry } from '../../../game/base/json.ts';
import { memberOf } from '../../../game/base/lists.ts';
import { type ItemKind, REPORT_TYPES } from '../../../game/community/forum.ts';
import { whileBusy } from '../../page/busy-button.ts';
import { els } from '../../page/elements.ts';
import { takeBack } from '../../page/status-line.ts';
import { textsOf } from '../draft-forms.ts';
import { deliver, draftAt, keepDraft } from '../drafts.ts';
import { POST_PUBLISHED } from './composers.ts';
import { foldReplies, loadComments, loadReplies, toggleReplies } from './discussion.ts';
import { bringIntoView, recount, SIDE_NAMES, scrollToTopOf } from './parts.ts';
import { loadPostReplies, loadPosts, selectPost } from './posts.ts';
import { erase, FORUM_PATH, type ForumReply, mayWrite, post, postWords, tell } from './requests.ts';
import { forum } from './state.ts';
import { loadTopics, selectTopic } from './topics.ts';

/**
 * What a `data-action` leads to. `act` passes in the pressed button and its `data-id`, which is an
 * empty string where the button has none. The result may be a promise or nothing, so handlers that
 * only move the focus fit beside those that read from the server.
 */
type Action = (button: HTMLButtonElement, id: string) => unknown;

/**
 * Keyed by the `data-action` of the drawn buttons. For `page` the id is no item's: `pageTurns`
 * writes the moment of the oldest reply shown there, or an empty string for the latest page.
 */
const ACTIONS: Readonly<Record<string, Action>> = {
  topic: (_button, id) => selectTopic(id),
  post: (_button, id) => selectPost(id),
  back: returnToIndex,
  replies: toggleReplies,
  fold: foldReplies,
  page: turnPage,
  vote,
  like: onItem(like),
  remove: onItem(remove),
  report: onItem(report),
};

/**
 * What is read again once a like has gone through. All four draw with `recount`, so the list keeps
 * its order under the thumb and only the counting buttons are exchanged.
 */
const AFTER_LIKE: Readonly<Record<ItemKind, (box: HTMLElement | null) => unknown>> = {
  // `undefined` makes the default apply, which is the topic selected at that moment.
  comments: () => loadComments(undefined, recount),
  // The box remembers its page in `data-before`. Without it the latest replies would be read, and
  // the button of an older one would find no partner to replace.
  replies: (box) => box && loadReplies(box, box.dataset.before, recount),
  posts: () => loadPosts({ preserveSelection: true, draw: recount }),
  'post-replies': () => loadPostReplies(undefined, recount),
};

/**
 * The listeners sit on the panel, because topics, comments and replies are drawn anew again and
 * again and their buttons would lose any listener of their own.
 */
export function bindActions(panel: HTMLElement): void {
  panel.addEventListener('click', ({ target }) => {
    const button = target instanceof Element ? target.closest('button') : null;
    const action = ownEntry(ACTIONS, button?.dataset.action ?? '');
    if (button && action) void act(panel, button, action);
  });
  panel.addEventListener('submit', (event) => {
    const form = event.target;
    // `goesTo` writes `data-path` into the boxes for comments and replies. A form without it is
    // left alone here; the composers bind their own.
    if (!(form instanceof HTMLFormElement) || !form.dataset.path) return;
    event.preventDefault();
    void speak(panel, form, form.dataset.path);
  });
  panel.addEventListener('change', ({ target }) => {
    if (!(target instanceof HTMLSelectElement) || target.id !== 'debateCommentSort') return;
    forum.commentSort = target.value;
    // Otherwise `withWrittenFirst` would go on holding the player's last comment at the top,
    // against the order he has just chosen.
    forum.justWritten.commentId = undefined;
    void loadComments().then(() => refocus(panel, '#debateCommentSort'));
  });
}

/**
 * Name and id are taken before the action runs. Afterwards the button may have been replaced, and
 * its successor can only be found by these two.
 */
async function act(panel: HTMLElement, button: HTMLButtonElement, action: Action): Promise<void> {
  const { action: name, id = '' } = button.dataset;
  await whileBusy(button, () => action(button, id));
  refocus(panel, `[data-action="${name}"][data-id="${CSS.escape(id)}"]`);
}

/** The control was drawn anew: the keyboard goes on from its successor. */
function refocus(panel: HTMLElement, selector: string): void {
  // A browser falls back to the body when the focused element is removed. If anything else has the
  // focus, the player has moved on and must not be pulled back.
  if (document.activeElement !== document.body) return;
  panel.querySelector<HTMLElement>(selector)?.focus({ preventScroll: true });
}

function returnToIndex(): void {
  const index = forum.view === 'topics' ? els.debateTopicIndex : els.debatePostIndex;
  scrollToTopOf(index);
  // The scrolling is left to `scrollToTopOf`, which may still be gliding.
  index?.focus({ preventScroll: true });
}

/**
 * The same button serves two threads. Inside a comment's box the page belongs to that box;
 * elsewhere it is the post's thread, whose page is kept in `forum.repliesBefore`.
 */
async function turnPage(button: HTMLElement, before: string): Promise<void> {
  const box = repliesAround(button);
  if (box) return loadReplies(box, before);
  forum.repliesBefore = before;
  await loadPostReplies();
}

const repliesAround = (button: HTMLElement) => button.closest<HTMLElement>('.forum-replies');

async function vote(button: HTMLButtonElement, topicId: string): Promise<void> {
  const side = button.dataset.side === 'pro' ? 'pro' : 'con';
  // `mayWrite` comes first, so that nobody is asked to confirm a vote he cannot cast.
  if (!mayWrite() || !confirm(`确认投给${SIDE_NAMES[side]}？投票后不可修改。`)) return;
  const reply = await post(`topics/${topicId}/vote`, { side });
  if (!reply) return;
  // He may have opened another topic while the vote was under way; that one must not be
  // overwritten.
  if (reply.topic && forum.selectedTopic?.topicId === topicId) forum.selectedTopic = reply.topic;
  tell('投票已记录。现在可以发表带有立场标识的评论。');
  await loadTopics({ preserveSelection: true });
}

/**
 * The words are read before anything is awaited, so what is typed during the sending is not part
 * of it. A body of mere spaces sends nothing.
 */
async function speak(panel: HTMLElement, form: HTMLFormElement, path: string): Promise<void> {
  const words = textsOf(form);
  if (!words.body?.trim()) return;
  await whileBusy(form.querySelector('button') ?? undefined, async () => {
    // Looked up before sending: once the box has been redrawn, this form no longer lies in it and
    // `closest` would find nothing.
    const box = repliesAround(form);
    const written = await postWords(path, words);
    if (written) await showWritten(written, path, box);
  });
  refocus(panel, `[data-path="${CSS.escape(path)}"] button`);
}

/**
 * Three places to have written in: a comment's box, a post's thread, or the stream under a topic.
 * Each is read again, and only then can the new entry be found and scrolled to.
 */
async function showWritten(
  { commentId, replyId }: ForumReply,
  path: string,
  box: HTMLElement | null,
): Promise<void> {
  if (box) {
    // Set before `loadReplies`, which reads this class to label the fold button.
    box.classList.add('expanded');
    // The stream is only recounted, for the number on the reply button. Redrawing it would throw
    // away the open box, which lies inside it.
    await Promise.all([loadReplies(box), loadComments(undefined, recount)]);
  } else if (path.startsWith('posts/')) {
    forum.repliesBefore = '';
    await loadPostReplies();
  } else {
    forum.justWritten.commentId = commentId;
    await loadComments();
  }
  bringIntoView(commentId ?? replyId);
}

/**
 * Guards the actions on a single item: an unknown `data-kind` ends here, and so does a player who
 * may not write.
 */
function onItem(action: (kind: ItemKind, id: string, button: HTMLElement) => Promise<void>): Action {
  return (button, id) => {
    const kind = memberOf(keysOf(REPORT_TYPES), button.dataset.kind);
    return kind && mayWrite() && action(kind, id, button);
  };
}

async function like(kind: ItemKind, id: string, button: HTMLElement): Promise<void> {
  const box = repliesAround(button);
  if (await post(`${kind}/${id}/like`, {}, button.ariaPressed)) await AFTER_LIKE[kind](box);
}

async function remove(kind: ItemKind, id: string): Promise<void> {
  if (!confirm('确认删除自己的内容？删除后不会再公开显示。')) return;
  if (!(await erase(`${kind}/${id}`))) return;
  if (id === forum.announcedPostId) takeBack(els.debateForumStatus, POST_PUBLISHED);
  // A deleted entry must not be looked for any more. If the comment were still remembered, each
  // reload would miss it in the list and ask for the newest ones in vain.
  forum.justWritten = {};
  await (kind === 'comments' || kind === 'replies' ? loadComments() : loadPosts());
}

/**
 * The reason is kept as a draft before it is sent. If sending fails, the next prompt for the same
 * target offers it again; once it has arrived, `deliver` removes it. Cancelling the prompt gives
 * null and ends here like a blank reason.
 */
async function report(kind: ItemKind, targetId: string): Promise<void> {
  const place = `${FORUM_PATH}reports/${targetId}`;
  const reason = prompt('请说明举报原因（最多 300 字）：', draftAt(place).reason);
  if (!reason?.trim()) return;
  keepDraft(place, { reason });
  const body = { targetType: REPORT_TYPES[kind], targetId, reason };
  if (await deliver(place, { reason }, () => post('reports', body)))
    tell('举报已提交，管理员将在监控器中处理。');
}
