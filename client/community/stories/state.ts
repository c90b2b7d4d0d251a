// What the plaza remembers while the page lives. Nothing of it is stored.
import type { LifeStory, LifeStorySummary } from '../../../game/community/stories.ts';

interface StoryPlazaState {
  stories: LifeStorySummary[];
  /** Empty when no page follows. */
  nextCursor: string;
  selectedStoryId: string;
  /** The story in the reader; none while the selected one is on its way. */
  shownStory: LifeStory | undefined;
  editingStory: LifeStory | undefined;
  /** The load of the feed that is under way. */
  loading: Promise<void> | undefined;
  initialized: boolean;
}

export const plaza: StoryPlazaState = {
  stories: [],
  nextCursor: '',
  selectedStoryId: '',
  shownStory: undefined,
  editingStory: undefined,
  loading: undefined,
  initialized: false,
};
