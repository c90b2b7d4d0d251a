// Reading in the plaza: the pages of the feed, and the open story. A story that comes late is dropped.
import { messageOf } from '../../../game/base/errors.ts';
import { type LifeStory, paragraphsOf } from '../../../game/community/stories.ts';
import { els } from '../../page/elements.ts';
import { html, show } from '../../page/markup.ts';
import { writeStatus } from '../../page/status-line.ts';
import { createTurns, showListNote } from '../controls.ts';
import { moveLostWords } from '../lost-words.ts';
import { loadComments, showCommentsIn } from './comments.ts';
import { bylineOf, renderFeed } from './feed.ts';
import { readFeed, readStory, STORY_API_PATH } from './requests.ts';
import { plaza } from './state.ts';

const READING = '正在读取故事正文……';

const takeTurn = createTurns();

/** While a load is under way no other begins: the caller waits for that one. */
export function loadStories({ append = false } = {}): Promise<void> {
  // The mark is removed in finally, so a load that fails does not block the next one. It lasts
  // until the first story has been opened too, since loadPage waits for selectStory; nothing on
  // that way may wait for loadStories, or the load would wait for itself.
  plaza.loading ??= loadPage(append ? plaza.nextCursor : '').finally(() => {
    plaza.loading = undefined;
  });
  return plaza.loading;
}

export async function selectStory(storyId: string): Promise<void> {
  if (!storyId) return;
  const isLast = takeTurn();
  // The selection changes before the feed is drawn, so the right card is marked. With shownStory
  // gone, neither a comment nor an edit can reach the former story during the wait.
  plaza.selectedStoryId = storyId;
  plaza.shownStory = undefined;
  renderFeed();
  tellPlaza(READING);
  // The last story goes at once, so that nothing can be written under it that would land under the next.
  showListNote(els.lifeStoryReader, READING);
  try {
    const story = await readStory(storyId);
    // Asked after every wait, on failure too: when the reader has chosen another story, this one
    // may neither draw nor report.
    if (!isLast()) return;
    renderStory(story);
    await loadComments(storyId);
    if (isLast()) tellPlaza(`正在阅读《${story.title}》。`);
  } catch (error) {
    if (!isLast()) return;
    const message = `故事读取失败：${messageOf(error)}`;
    showListNote(els.lifeStoryReader, message, true);
    tellPlaza(message, true);
  }
}

export function tellPlaza(message: string, isError = false): void {
  writeStatus(els.lifeStoryStatus, message, isError);
}

async function loadPage(cursor: string): Promise<void> {
  tellPlaza(cursor ? '正在加载更多故事……' : '正在读取故事广场……');
  try {
    const { stories = [], nextCursor } = await readFeed(cursor);
    // With a cursor the page is added behind the ones before, 20 stories and 20 more making 40;
    // without one the list begins anew.
    plaza.stories = cursor ? [...plaza.stories, ...stories] : stories;
    plaza.nextCursor = nextCursor ?? '';
  } catch (error) {
    // The stories and the cursor stay as they were, so the same page can be asked for again.
    return tellPlaza(`故事广场加载失败：${messageOf(error)}`, true);
  }
  renderFeed();
  void moveLostWords(STORY_API_PATH);
  const [first] = plaza.stories;
  tellPlaza(first ? `已加载 ${plaza.stories.length} 篇人生故事。` : '目前还没有已发布故事。');
  // Opens the first story only when none is selected; refreshing or loading more leaves the reader
  // where it is.
  if (first && !plaza.selectedStoryId) await selectStory(first.storyId);
}

function renderStory(story: LifeStory): void {
  plaza.shownStory = story;
  show(
    els.lifeStoryReader,
    html`<div class="life-story enamel" tabindex="0">
      <h2>${story.title}</h2>
      <p class="help">作者：${bylineOf(story)}</p>
      ${story.canEdit && html`<button type="button" class="link" data-story-edit>编辑故事</button>`}
      ${story.excerpt && html`<p class="life-story-excerpt">${story.excerpt}</p>`}
      ${paragraphsOf(story.body).map((paragraph) => html`<p class="written">${paragraph}</p>`)}
    </div>`,
  );
  // Comes after show, which has just replaced the reader's content; the section is hung in behind
  // the new text.
  showCommentsIn(els.lifeStoryReader, story.storyId);
}
