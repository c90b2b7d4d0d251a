// What topics and posts are both drawn from. A button names its `data-action`; actions.ts carries it out.
import { messageOf } from '../../../game/base/errors.ts';
import type { DebateItem, ItemKind, Side } from '../../../game/community/forum.ts';
import type { TextLimit } from '../../../game/community/limits.ts';
import { els } from '../../page/elements.ts';
import { html, type Markup, show } from '../../page/markup.ts';
import { createTurns, formatMoment, showListNote } from '../controls.ts';
import { draftAt } from '../drafts.ts';
import { FORUM_PATH, type ForumReply, read } from './requests.ts';

export const SIDE_NAMES: Readonly<Record<Side, string>> = { pro: '正方', con: '反方' };

const ITEM_WORDS: Readonly<Record<ItemKind, { like: string; remove: string }>> = {
  comments: { like: '赞同', remove: '删除评论' },
  replies: { like: '赞', remove: '删除回复' },
  posts: { like: '点赞', remove: '删除帖子' },
  'post-replies': { like: '赞', remove: '删除回复' },
};

/** The like, whatever else the item offers, and the menu. */
export function reactions(kind: ItemKind, id: string, item: DebateItem, further?: Markup): Markup {
  const { likeCount = 0, viewerLiked = false, canDelete } = item;
  const words = ITEM_WORDS[kind];
  const about = html`type="button" data-kind="${kind}" data-id="${id}"`;
  return html`<div class="forum-reactions">
    <button ${about} data-action="like" aria-pressed="${String(viewerLiked)}">${viewerLiked ? '取消赞' : words.like} ${likeCount}</button>
    ${further}
    <details>
      <summary>更多操作</summary>
      <button ${about} data-action="report">举报</button>
      ${canDelete && html`<button ${about} data-action="remove" class="error-text">${words.remove}</button>`}
    </details>
  </div>`;
}

/** Whoever is writing in the area goes on where he was. */
export function redraw(area: Element | null | undefined, content: Markup): void {
  const field = document.activeElement;
  const isWriting = field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement;
  const path = isWriting && area?.contains(field) && field.form?.dataset.path;
  show(area, content);
  if (!path) return;
  const next = area?.querySelector<typeof field>(`[data-path="${CSS.escape(path)}"] [name]`);
  next?.focus({ preventScroll: true });
  next?.setSelectionRange(field.selectionStart, field.selectionEnd);
}

/**
 * In place of `redraw` where nothing new is to be read: all stays where it is under the thumb, whatever its order would
 * be by now, and open what is open. Only the buttons that count likes and replies are taken over.
 */
export function recount(area: Element | null | undefined, content: Markup): void {
  const drawn = document.createElement('div');
  show(drawn, content);
  for (const button of drawn.querySelectorAll<HTMLElement>('.forum-reactions > button')) {
    const { action, id = '' } = button.dataset;
    const old = area?.querySelector(`[data-action="${action}"][data-id="${CSS.escape(id)}"]`);
    button.ariaExpanded = old?.ariaExpanded ?? null;
    old?.replaceWith(button);
  }
}

/** Where a box sends what is typed into it, and where its words are kept until then. */
export const goesTo = (path: string): Markup => html`data-path="${path}" data-draft="${FORUM_PATH + path}"`;
export const wordsFor = (path: string): string | undefined => draftAt(FORUM_PATH + path).body;

/** The box for a comment or a post's reply, with what was typed into it before. */
export function speakingBox(path: string, limit: TextLimit, hint: string, label: string, side = ''): Markup {
  return html`<form class="forum-speak enamel ${side}" ${goesTo(path)}>
    <textarea name="body" rows="1" data-longest="${limit.max}" placeholder="${hint}" aria-label="${hint}">${wordsFor(path)}</textarea>
    <div class="edge low"><button type="submit">${label}</button></div>
  </form>`;
}

export const formatDate = (moment: string | undefined): string =>
  formatMoment(moment, { month: 'numeric', day: 'numeric' });

/**
 * Reads for one area of the page. Undefined when there is nothing to draw: the area shows a failure, or a later
 * load has been asked for.
 */
export function createLoader() {
  const takeTurn = createTurns();
  return async (area: Element | null | undefined, path: string): Promise<ForumReply | undefined> => {
    const isLast = takeTurn();
    try {
      const reply = await read(path);
      return isLast() ? reply : undefined;
    } catch (error) {
      if (isLast()) showListNote(area, messageOf(error), true);
      return undefined;
    }
  };
}

/** The note is as high as the list was, so that nothing below it moves under the thumb. */
export function showLoading(list: HTMLElement | undefined, message: string): void {
  const height = list?.offsetHeight ?? 0;
  showListNote(list, message);
  list?.querySelector('p')?.style.setProperty('min-height', `${height}px`);
}

/**
 * What the player has just written stands first, wherever the order would put it, and also when the list ends before
 * it. Undefined when the newest could not be read, or need not be any more.
 */
export async function withWrittenFirst<Entry>(
  written: string | undefined,
  idOf: (entry: Entry) => string,
  listed: readonly Entry[] = [],
  loadNewest: () => Promise<readonly Entry[] | undefined>,
): Promise<readonly Entry[] | undefined> {
  if (!written) return listed;
  const isWritten = (entry: Entry): boolean => idOf(entry) === written;
  const newest = listed.some(isWritten) ? listed : await loadNewest();
  return newest && [...newest.filter(isWritten), ...listed.filter((entry) => !isWritten(entry))];
}

/** Above a page of a long thread: the ways to the earlier replies, and back to the latest. */
export function pageTurns({ earlier = 0, replies = [] }: ForumReply, before: string): Markup {
  const turn = (moment: string | undefined, label: string): Markup =>
    html`<button type="button" class="link" data-action="page" data-id="${moment}">${label}</button>`;
  return html`${earlier > 0 && turn(replies[0]?.createdAt, `更早的 ${earlier} 条回复`)}
    ${before && turn('', '回到最新回复')}`;
}

/** In a long list, what has just been written may stand far from where it was typed. */
export function bringIntoView(id: string | undefined): void {
  const written = id && els.debateForum?.querySelector(`[data-id="${CSS.escape(id)}"]`)?.closest('li');
  if (written) written.scrollIntoView({ block: 'center' }); // a box to write in may lie over the edge
}

export function scrollToTopOf(area: HTMLElement | undefined): void {
  const isCalm = matchMedia('(prefers-reduced-motion: reduce)').matches;
  area?.scrollTo(0, 0);
  area?.scrollIntoView({ block: 'start', behavior: isCalm ? 'auto' : 'smooth' });
}
