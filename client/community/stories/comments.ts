// The comments under the open story. Their one section leaves the page with every story, and comes back with what was
// typed under the next.
import { messageOf } from '../../../game/base/errors.ts';
import { LIMITS } from '../../../game/community/limits.ts';
import type { LifeStoryComment } from '../../../game/community/stories.ts';
import { whileBusy } from '../../page/busy-button.ts';
import { els } from '../../page/elements.ts';
import { html, show } from '../../page/markup.ts';
import { writeStatus } from '../../page/status-line.ts';
import { createTurns, limitField, showListNote } from '../controls.ts';
import { showDraft, textsOf } from '../draft-forms.ts';
import { deliver } from '../drafts.ts';
import { isSignedIn } from '../request.ts';
import { renderFeed, signature } from './feed.ts';
import { pathOf, readComments, sendComment } from './requests.ts';
import { plaza } from './state.ts';

/**
 * Gives each load of comments a turn of its own, counted apart from the turns that the reader
 * takes for stories.
 */
const takeTurn = createTurns();

/** Also looks up every element of the section: outside the page none could be found. */
export function bindComments(): void {
  els.lifeStoryCommentSection?.toggleAttribute('hidden', true);
  clearComments();
  const button = els.lifeStoryCommentSubmitBtn;
  // An empty comment is answered in the section's own words, not in the browser's.
  limitField(els.lifeStoryCommentInput, { ...LIMITS.storyComment, min: 0 });
  // The form is bound once, for every story. Its submit must be stopped, or the browser would
  // leave the page with it.
  els.lifeStoryCommentForm?.addEventListener('submit', (event) => {
    event.preventDefault();
    void whileBusy(button, submitComment);
  });
}

/**
 * Appending an element that exists moves it, so the section keeps its listeners as it goes from
 * story to story. It is cleared and given this story's draft before it is shown, so the last
 * story's comments never stand under this one.
 */
export function showCommentsIn(reader: HTMLElement | undefined, storyId: string): void {
  const section = els.lifeStoryCommentSection;
  if (!section) return;
  clearComments();
  showDraft(els.lifeStoryCommentForm, placeOf(storyId));
  section.hidden = false;
  reader?.append(section);
}

/**
 * A failure is told in the section's own status line and not thrown on, so selectStory goes on and
 * names the story as open even when its comments could not be read.
 */
export async function loadComments(storyId: string): Promise<void> {
  const isLast = takeTurn();
  // The turn alone would not do: once story B is selected, its comments are asked for only after
  // its text has come. Until then a late reply for story A is still the last turn, and only the
  // selected id gives it away.
  const isWanted = (): boolean => isLast() && plaza.selectedStoryId === storyId;
  try {
    const comments = await readComments(storyId);
    if (!isWanted()) return;
    renderComments(comments);
    tell(isSignedIn() ? '使用当前登录卡昵称发表评论。' : '阅读无需登录；发表评论需要登录卡。');
  } catch (error) {
    if (!isWanted()) return;
    renderComments([]);
    tell(`评论加载失败：${messageOf(error)}`, true);
  }
}

/**
 * The story's id is taken once, at the start. The reader may open another story during each wait,
 * so whatever touches the page afterwards compares that id again.
 */
async function submitComment(): Promise<void> {
  const form = els.lifeStoryCommentForm;
  const storyId = plaza.shownStory?.storyId;
  if (!storyId || !form) return;
  const words = textsOf(form);
  // Spaces and line breaks alone are trimmed to '' and refused below. The draft in words keeps the
  // text as it was typed; only the request carries the trimmed one.
  const body = words.body?.trim() ?? '';
  if (body === '') return tell('评论不能为空。', true);
  tell('正在发布评论……');
  try {
    await deliver(placeOf(storyId), words, () => sendComment(storyId, body));
  } catch (error) {
    return tell(`评论发布失败：${messageOf(error)}`, true);
  }
  // The one form serves all stories. If another was opened during the sending, the form holds that
  // story's draft by now and must be left alone.
  if (form.dataset.draft === placeOf(storyId)) showDraft(form, placeOf(storyId));
  const listed = plaza.stories.find((story) => story.storyId === storyId);
  // Counted up here because the feed is not read again. A missing count goes from 0 to 1, and a
  // story outside the loaded pages has no card to correct.
  if (listed) listed.commentCount = (listed.commentCount ?? 0) + 1;
  renderFeed();
  if (plaza.selectedStoryId === storyId) await loadComments(storyId);
  // Asked again because loading the comments was one more wait. The success message comes after
  // it, since that load writes to the same status line.
  if (plaza.selectedStoryId !== storyId) return;
  tell('评论已发布。');
  els.lifeStoryComments?.querySelector('li:last-child')?.scrollIntoView({ block: 'nearest' });
}

const placeOf = (storyId: string): string => `${pathOf(storyId)}/comments`;

function clearComments(): void {
  els.lifeStoryComments?.replaceChildren();
  writeStatus(els.lifeStoryCommentCount, '0 条');
  tell('');
}

/**
 * The count shown is that of the rows drawn here; the card in the feed has its own, commentCount.
 */
function renderComments(comments: readonly LifeStoryComment[]): void {
  const rows = comments.map(
    ({ authorNickname, createdAt, body }) =>
      html`<li><small>${signature(authorNickname, createdAt)}</small><p class="written">${body}</p></li>`,
  );
  if (rows.length > 0) show(els.lifeStoryComments, html`<ol>${rows}</ol>`);
  else showListNote(els.lifeStoryComments, '还没有评论。');
  writeStatus(els.lifeStoryCommentCount, `${rows.length} 条`);
}

function tell(message: string, isError = false): void {
  writeStatus(els.lifeStoryCommentStatus, message, isError);
}
