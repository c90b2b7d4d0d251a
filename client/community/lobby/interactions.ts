// Likes and comments, below a character's challenge or below its story.
import { messageOf } from '../../../game/base/errors.ts';
import { recordOf, recordsOf } from '../../../game/base/json.ts';
import { LIMITS } from '../../../game/community/limits.ts';
import type { OcTargetType } from '../../../game/community/lobby.ts';
import { html, type Markup, show } from '../../page/markup.ts';
import { createTurns, listNote, showListNote } from '../controls.ts';
import { showDraft, textsOf } from '../draft-forms.ts';
import { deliver } from '../drafts.ts';
import { isSignedIn } from '../request.ts';
import { attempt, drawCommand, onCommand, tell, untell } from './dialog.ts';
import { type OcComment, type OcLobbyItem, readComment, readMetrics } from './records.ts';
import { path, readAsViewer, write } from './requests.ts';

/**
 * Adds a like button, a comment form and the comments to the view of a character or of its story.
 * `renderInteractions` draws the empty section, then two binders fill it independently: the likes
 * at once from `item` and `reactions`, the comments after a request. A like is redrawn from the
 * server's reply, while posting or deleting a comment reads the whole list again. Both targets
 * share this code and differ in their addresses and in their entry in `TARGETS`.
 */
const COMMENT_PUBLISHED = '评论已发布。';

/**
 * `likes` names the field of `OcMetrics` that is counted: for `story` the section shows
 * `metrics.storyLikes`.
 */
const TARGETS = {
  character: { heading: '角色互动', likes: 'characterLikes' },
  story: { heading: '故事互动', likes: 'storyLikes' },
} as const;

/** What the viewer likes, by `type:ocId`. Once it is known here, the page believes itself before a later detail. */
const reactions = new Map<string, boolean>();

/** The next login card has likes of its own. */
export const forgetReactions = (): void => reactions.clear();

/**
 * The section is appended and no earlier one is removed, so `view` must be freshly drawn. `item`
 * is kept and changed by later likes.
 */
export function renderInteractions(view: HTMLElement, item: OcLobbyItem, type: OcTargetType): void {
  const section = document.createElement('section');
  section.className = 'oc-interactions';
  show(
    section,
    html`<header>
        <h3>${TARGETS[type].heading}</h3>
        <b data-oc-likes></b>
        <button type="button" class="plate" data-oc-command="like" ${item.canEdit && 'disabled'}></button>
      </header>
      <form class="form one">
        <label class="field">评论<textarea name="body" rows="3" data-longest="${LIMITS.characterComment.max}" placeholder="写下评论"></textarea></label>
        <button class="plate">发表评论</button>
      </form>
      <div data-oc-comments></div>`,
  );
  view.append(section);
  bindLike(section, item, type);
  bindComments(section, path`/api/oc-comments/${type}/${item.ocId}`);
}

function bindLike(section: HTMLElement, item: OcLobbyItem, type: OcTargetType): void {
  const key = `${type}:${item.ocId}`;
  // The one place where the state changes: map, item and label move together, so the next click
  // picks its method from what the button shows.
  const setLiked = (isLiked: boolean): void => {
    reactions.set(key, isLiked);
    item.liked[type] = isLiked;
    const label = isLiked ? '取消赞' : '点赞';
    show(section.querySelector('[data-oc-command="like"]'), html`${item.canEdit ? '自己的作品' : label}`);
    show(section.querySelector('[data-oc-likes]'), html`${item.metrics[TARGETS[type].likes]} 赞`);
  };
  // This also stores the server's first answer, so from the second opening on the map decides,
  // until `forgetReactions` empties it.
  setLiked(reactions.get(key) ?? item.liked[type]);
  onCommand(section, 'like', async () => {
    const method = item.liked[type] ? 'DELETE' : 'POST';
    const reply = await write(method, path`/api/oc-reactions/${type}/${item.ocId}/like`);
    const { active, scoreAwarded, item: after } = recordOf(reply.reaction);
    const { metrics } = recordOf(after);
    // The new count must be in `item` before `setLiked` draws it. A reply without metrics keeps
    // the old figures, which `readMetrics` would otherwise set to 0.
    if (metrics) item.metrics = readMetrics(metrics);
    // The server's answer decides, not the opposite of what was shown before the click.
    setLiked(active === true);
    tell(section, scoreAwarded ? '点赞成功，设计者 OC score +1。' : '点赞状态已更新。');
  });
}

/**
 * `address` serves three ends: comments are read from it, posted to it, and the unsent draft is
 * kept under it.
 */
function bindComments(section: HTMLElement, address: string): void {
  const list = section.querySelector('[data-oc-comments]');
  const form = section.querySelector('form');
  const submit = section.querySelector<HTMLButtonElement>('form button');
  if (!list || !form || !submit) return;
  showDraft(form, address);
  const takeTurn = createTurns();

  const load = async (): Promise<void> => {
    // Readings can overlap, such as the first one and the one after a post; only the one begun
    // last may draw.
    const isLatest = takeTurn();
    showListNote(list, '正在读取评论...');
    // A failed reading becomes a note in the list instead of a rejection, so a comment that was
    // written does not end as a failure of `post`.
    const comments = await readAsViewer(`${address}?limit=50&offset=0`).then(
      ({ items }) => drawComments(recordsOf(items).map(readComment)),
      (error) => listNote(messageOf(error), true),
    );
    if (!isLatest()) return;
    show(list, comments);
    onCommand(list, 'delete-comment', remove);
  };
  const remove = async (button: HTMLButtonElement): Promise<void> => {
    if (!isSignedIn()) return;
    // Other people's comments may stand above without a button, so the first button belongs to the
    // newest comment the viewer may delete. This must be settled before `load` redraws the list.
    const isLastWritten = list.querySelector('button') === button; // the newest comes first
    await write('DELETE', path`/api/oc-comments/${button.closest('li')?.dataset.ocComment ?? ''}`);
    if (isLastWritten) untell(section, COMMENT_PUBLISHED);
    await load();
  };
  const post = async (): Promise<void> => {
    // Read once, so that the request and `deliver` get the same words even if the player goes on
    // typing.
    const words = textsOf(form);
    await deliver(address, words, () => write('POST', address, words));
    showDraft(form, address);
    tell(section, COMMENT_PUBLISHED);
    await load();
    // The new comment is in the list only after `load`, and stands first there.
    list.querySelector('li')?.scrollIntoView({ block: 'center' });
  };

  section.addEventListener('submit', (event) => {
    // Otherwise the browser would submit the form itself and leave the page.
    event.preventDefault();
    void attempt(submit, post);
  });
  void load();
}

function drawComments(comments: readonly OcComment[]): Markup {
  if (comments.length === 0) return listNote('暂无评论。');
  return html`<ul class="rows">${comments.map(
    ({ commentId, authorNickname, body, canDelete }) => html`<li data-oc-comment="${commentId}">
      <b>${authorNickname}</b>
      ${canDelete && drawCommand('delete-comment', '删除', 'link')}
      <p class="written">${body}</p>
    </li>`,
  )}</ul>`;
}
