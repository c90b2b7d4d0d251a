// The story plaza 故事广场. It asks nothing before its tab is opened.
import { publish } from '../../../game/registry/namespaces.ts';
import { els } from '../../page/elements.ts';
import { onClick } from '../../page/handlers.ts';
import { listen } from '../../platform/page-events.ts';
import { whenPanelOpens } from '../controls.ts';
import { keepDraftsIn } from '../draft-forms.ts';
import { bindComments } from './comments.ts';
import { bindPublishing, openStoryEditor } from './publishing.ts';
import { loadStories, selectStory, tellPlaza } from './reader.ts';
import { plaza } from './state.ts';

export const StoryPlatformModule = {
  namespace: 'VeskStoryPlatform',
  version: 'V26.7-r88',
  initialize,
  loadStories,
  selectStory,
};
publish('VeskStoryPlatform', StoryPlatformModule);

function initialize(): void {
  // Without the plaza's element it returns before the mark is set, so a later call can still bind.
  // Once marked, further calls do nothing, and no listener is bound twice.
  if (plaza.initialized || typeof document === 'undefined' || !els.storyPlaza) return;
  plaza.initialized = true;
  bindComments();
  bindPublishing();
  keepDraftsIn(els.storyPlaza);
  onClick(els.lifeStoryRefreshBtn, () => loadStories());
  onClick(els.lifeStoryLoadMoreBtn, () => loadStories({ append: true }));
  // One listener serves all cards and the edit button, which are replaced at every drawing. A
  // click may land on a title inside a card, hence closest. Any other click yields '', which
  // selectStory ignores.
  onClick(els.storyPlaza, ({ target }) => {
    const button = target instanceof Element ? target.closest('button') : null;
    if (button?.hasAttribute('data-story-edit')) openStoryEditor(plaza.shownStory);
    else void selectStory(button?.dataset.storyId ?? '');
  });
  // A list that is still empty, after a failed load too, is asked for again at the next opening.
  whenPanelOpens(els.storyPlaza, () => plaza.stories.length === 0 && loadStories());
  // What may be edited, and who comments, depends on the card.
  listen('vesk-login-card-changed', () => void selectStory(plaza.selectedStoryId));
  tellPlaza('打开“故事广场”后将加载已发布内容。');
}

declare module '../../../game/registry/namespaces.ts' {
  interface Namespaces {
    VeskStoryPlatform: typeof StoryPlatformModule;
  }
}
