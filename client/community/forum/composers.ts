// The two forms for a new topic and a new post. One is open at most, and closing never empties it.
import { keysOf } from '../../../game/base/json.ts';
import { LIMITS } from '../../../game/community/limits.ts';
import { whileBusy } from '../../page/busy-button.ts';
import { els } from '../../page/elements.ts';
import { onClick } from '../../page/handlers.ts';
import { limitField } from '../controls.ts';
import { showDraft, textsOf } from '../draft-forms.ts';
import { loadPosts } from './posts.ts';
import { FORUM_PATH, postWords, tell } from './requests.ts';
import { type ForumView, forum } from './state.ts';
import { loadTopics } from './topics.ts';

/**
 * Shared with `remove` in actions.ts, which takes back exactly this message when the announced
 * post is deleted.
 */
export const POST_PUBLISHED = '帖子已发布。';

/**
 * The keys are more than views: `submit` sends to them as paths, and behind `FORUM_PATH` they are
 * the places of the drafts. The keys of `limits` must match the `name` of the fields.
 */
const COMPOSERS = {
  topics: {
    toggle: 'debateTopicToggle',
    sheet: 'debateTopicComposer',
    limits: {
      title: LIMITS.topicTitle,
      background: LIMITS.topicBackground,
      proStatement: LIMITS.proStatement,
      conStatement: LIMITS.conStatement,
    },
    busyLabel: '提交中…',
    success: '议题已提交，等待管理员审核。',
    reload: () => loadTopics({ preserveSelection: true }),
  },
  posts: {
    toggle: 'debatePostToggle',
    sheet: 'debatePostComposer',
    limits: { title: LIMITS.postTitle, body: LIMITS.postBody },
    busyLabel: '发布中…',
    success: POST_PUBLISHED,
    reload: () => loadPosts(),
  },
} as const;

/**
 * `namedItem` may also answer null, a select or a list of radio buttons, none of which takes a
 * text limit.
 */
const isTextField = (value: unknown): value is HTMLInputElement | HTMLTextAreaElement =>
  value instanceof HTMLInputElement || value instanceof HTMLTextAreaElement;

export function bindComposers(): void {
  for (const view of keysOf(COMPOSERS)) {
    const sheet = els[COMPOSERS[view].sheet];
    const form = sheet?.querySelector('form');
    if (!sheet || !form) continue;
    // `hidden` is read at each click, so the toggle is also right after the sheet was closed by
    // other means, such as a change of view.
    onClick(els[COMPOSERS[view].toggle], () => toggleComposer(view, Boolean(sheet.hidden)));
    for (const closer of sheet.querySelectorAll<HTMLElement>('[data-close-composer]'))
      onClick(closer, () => toggleComposer(view, false));
    bindForm(view, form);
  }
}

/** Without a view, both are closed. */
export function showOnlyComposer(open?: ForumView): void {
  // Both are visited even when one is to open, since that is what closes the other.
  for (const view of keysOf(COMPOSERS)) {
    els[COMPOSERS[view].sheet]?.toggleAttribute('hidden', view !== open);
    els[COMPOSERS[view].toggle]?.setAttribute('aria-expanded', String(view === open));
  }
}

function toggleComposer(view: ForumView, opens: boolean): void {
  const { sheet, toggle } = COMPOSERS[view];
  // Shown first: a hidden sheet can neither be scrolled to nor take the focus.
  showOnlyComposer(opens ? view : undefined);
  if (opens) els[sheet]?.scrollIntoView({ block: 'nearest' });
  // On closing, the focus returns to the toggle, as the field that had it may now be hidden.
  const next = opens ? els[sheet]?.querySelector<HTMLElement>('input, select') : els[toggle];
  next?.focus({ preventScroll: true });
}

function bindForm(view: ForumView, form: HTMLFormElement): void {
  const { limits, busyLabel } = COMPOSERS[view];
  for (const [name, limit] of Object.entries(limits)) {
    const field = form.elements.namedItem(name);
    if (isTextField(field)) limitField(field, limit);
  }
  // Nothing is published here, so whatever differs from an empty field, or from a select's first
  // option, counts as the player's draft.
  showDraft(form, FORUM_PATH + view);
  form.addEventListener('submit', (event) => {
    event.preventDefault();
    const button = form.querySelector<HTMLButtonElement>('[type="submit"]') ?? undefined;
    void whileBusy(button, () => submit(view, form), busyLabel);
  });
}

/**
 * Without an answer the form keeps its words and the sheet stays open. After success the order
 * matters: the form is refilled, the new post is remembered, and then the list is read again.
 */
async function submit(view: ForumView, form: HTMLFormElement): Promise<void> {
  const written = await postWords(view, textsOf(form));
  if (!written) return;
  const { success, reload, sheet } = COMPOSERS[view];
  tell(success);
  // Refills from the drafts as they are now: a field with none left becomes blank, and words typed
  // since the sending stay.
  showDraft(form, FORUM_PATH + view);
  forum.justWritten.postId = written.postId;
  forum.announcedPostId = written.postId;
  await reload();
  // He may have closed the sheet or changed the view during the reload. Closing again would move
  // his focus, and would also shut the other composer if he had opened that.
  if (!els[sheet]?.hidden) toggleComposer(view, false);
}
