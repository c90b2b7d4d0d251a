// The list of published stories, and the words in which the plaza names an author and a time.
import type { LifeStorySummary } from '../../../game/community/stories.ts';
import { els } from '../../page/elements.ts';
import { html, type Markup, show } from '../../page/markup.ts';
import { formatMoment, showListNote } from '../controls.ts';
import { plaza } from './state.ts';

const NO_STORIES = '故事广场还没有已发布内容。生成一篇人生短篇小说后，可以成为第一位作者。';

/**
 * Draws the whole list anew from plaza, so whoever changes the stories, the selection or the
 * cursor calls it afterwards.
 */
export function renderFeed(): void {
  const feed = els.lifeStoryFeed;
  // Asked before the cards are replaced: the focused button goes with them, and afterwards nobody
  // could tell that the focus had been here.
  const hadFocus = feed?.contains(document.activeElement);
  if (plaza.stories.length > 0) show(feed, html`${plaza.stories.map(storyCard)}`);
  else showListNote(feed, NO_STORIES);
  // The focus goes to the card of the selected story, which after a click is the one that was
  // pressed. Without a selected card in the list it goes nowhere.
  if (hadFocus) feed?.querySelector<HTMLElement>('[aria-current="true"]')?.focus({ preventScroll: true });
  els.lifeStoryLoadMoreBtn?.toggleAttribute('hidden', plaza.nextCursor === '');
}

export const bylineOf = ({ authorNickname, publishedAt, commentCount = 0 }: LifeStorySummary): string =>
  `${signature(authorNickname, publishedAt)} · ${commentCount} 条评论`;

/**
 * An empty part is dropped together with its separator: no nickname and no date give '未命名', not
 * '未命名 · '.
 */
export const signature = (nickname: string | undefined, moment: string | undefined): string =>
  [nickname || '未命名', formatDate(moment)].filter(Boolean).join(' · ');

/**
 * The click handler of the plaza reads data-story-id, and renderFeed finds the card to focus by
 * aria-current; both depend on these attributes.
 */
const storyCard = (story: LifeStorySummary): Markup =>
  html`<button type="button" class="index-card" data-story-id="${story.storyId}" aria-current="${String(story.storyId === plaza.selectedStoryId)}">
    <b>${story.title}</b>
    <span class="excerpt">${story.excerpt || '没有摘要。'}</span>
    <small><span>${signature(story.authorNickname, story.publishedAt)}</span><span>${story.commentCount ?? 0} 条评论</span></small>
  </button>`;

const formatDate = (moment: string | undefined): string =>
  formatMoment(moment, { year: 'numeric', month: 'short', day: 'numeric' });
