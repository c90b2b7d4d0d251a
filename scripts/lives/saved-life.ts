// Lives stopped on their way, in the form in which the page keeps them: a browser that finds one in its storage takes
// it up at exactly that task.
import { buildLifeWheelRunDraftPayload } from '../../game/life-wheel/run/drafts.ts';
import type { CurrentTask } from '../../game/life-wheel/types.ts';
import { state } from '../../game/state/state.ts';
import { liveLife, openDocuments } from './life.ts';

const MOST_LIVES = 300;

/** The first life, from that seed on, that comes to such a task. */
export function saveLifeAt(isThere: (task: CurrentTask) => boolean, seed = 1): string {
  if (!state.wheels) openDocuments();
  for (let life = seed; life < seed + MOST_LIVES; life += 1) {
    liveLife(life, isThere);
    if (state.currentTask && isThere(state.currentTask))
      return JSON.stringify(buildLifeWheelRunDraftPayload());
  }
  throw new Error(`None of ${MOST_LIVES} lives comes to such a task.`);
}
