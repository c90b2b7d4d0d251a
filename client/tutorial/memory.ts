// What the tutorial remembers: the player's progress, kept on the device, and the course that it is offering.
import { PLATFORM_BUILD_VERSION } from '../../game/base/build.ts';
import { getTutorialCourse } from '../../game/tutorial/catalogue.ts';
import type { TutorialCourse } from '../../game/tutorial/course.ts';
import {
  createInitialTutorialProgress,
  normalizeTutorialProgress,
  type TutorialProgress,
} from '../../game/tutorial/progress.ts';
import { announce } from '../platform/page-events.ts';
import { persistentStore } from '../platform/storage.ts';
import { TUTORIAL_PROGRESS_STORAGE_KEY } from '../platform/storage-keys.ts';

interface Memory {
  progress: TutorialProgress;
  /** The id of the course that the dock offers, or that waits for something to get out of the way. */
  pendingOffer: string | null;
}

export interface TutorialState extends Memory {
  buildVersion: string;
}

export const tutorial: Memory = { progress: createInitialTutorialProgress(), pendingOffer: null };

export function readProgress(): TutorialProgress {
  return normalizeTutorialProgress(persistentStore.readJson(TUTORIAL_PROGRESS_STORAGE_KEY));
}

/** Where storage is refused, the progress lasts as long as the page. */
export function writeProgress(progress: TutorialProgress): void {
  tutorial.progress = progress;
  persistentStore.writeJson(TUTORIAL_PROGRESS_STORAGE_KEY, progress);
  announce('vesk-tutorial-state', getState());
}

export function getState(): TutorialState {
  return {
    buildVersion: PLATFORM_BUILD_VERSION,
    progress: normalizeTutorialProgress(tutorial.progress),
    pendingOffer: tutorial.pendingOffer,
  };
}

/** None also where the progress names a course that the catalogue no longer has. */
export const getOpenCourse = (): TutorialCourse | undefined =>
  getTutorialCourse(tutorial.progress.active?.courseId);

export const getOpenStepIndex = (): number => tutorial.progress.active?.stepIndex ?? 0;

declare module '../platform/page-events.ts' {
  interface PageEvents {
    /** The tutorial's progress has been saved. */
    'vesk-tutorial-state': TutorialState;
  }
}
