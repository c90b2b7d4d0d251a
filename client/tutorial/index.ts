// The tutorial: a centre that lists the courses, a card that walks through one, and a dock that offers them.
// It switches pages, scrolls and highlights; whatever commits the player is left to him.
import { PLATFORM_BUILD_VERSION } from '../../game/base/build.ts';
import { lookUp, publish } from '../../game/registry/namespaces.ts';
import { TUTORIAL_CATALOG } from '../../game/tutorial/catalogue.ts';
import type { TutorialRequest } from '../login-card/gate/tutorial-request.ts';
import { els } from '../page/elements.ts';
import { trapTab } from '../page/focus-trap.ts';
import { onClick } from '../page/handlers.ts';
import { listen } from '../platform/page-events.ts';
import {
  closeActive,
  collapseActive,
  nextStep,
  openCenter,
  previousStep,
  relocateTarget,
  snoozeActive,
  startCourse,
} from './course.ts';
import { renderCourseList } from './course-list.ts';
import { getShownView } from './dialog.ts';
import { getState, readProgress, type TutorialState, tutorial } from './memory.ts';
import { bindOffers, showOffer } from './offers.ts';

const RELOCATE_AFTER_MS = 120;

export const TutorialSystem = Object.freeze({
  namespace: 'VeskTutorialSystem',
  version: PLATFORM_BUILD_VERSION,
  initialize,
  openCenter,
  startCourse,
  requestTutorial,
  getState,
  catalog: TUTORIAL_CATALOG,
});
publish('VeskTutorialSystem', TutorialSystem);

let initialized = false;
let relocateTimer: ReturnType<typeof setTimeout> | undefined;

/** Shows nothing by itself, not even a course that was left open. */
function initialize(): TutorialState {
  if (initialized || typeof document === 'undefined') return getState();
  initialized = true;
  tutorial.progress = readProgress();
  renderCourseList();
  bindControls();
  bindOffers();
  listen('vesk-tutorial-request', (request, event) => {
    if (requestTutorial(request?.courseId || 'getting-started', request ?? {})) event.preventDefault();
  });
  // Before the shell's step back, which would else close a foldout or a sheet that the course has opened.
  document.addEventListener('keydown', followKey, { capture: true });
  for (const change of ['resize', 'orientationchange'])
    window.addEventListener(change, scheduleTutorialRelocate);
  takePendingRequest();
  document.documentElement.dataset.veskTutorialSystem = 'ready';
  return getState();
}

/** Whether the course was started or offered. */
function requestTutorial(courseId: string, { force, start, resume = false }: TutorialRequest = {}): boolean {
  return force || start ? startCourse(courseId, { resume }) : showOffer(courseId);
}

/** The gate asks long before the tutorial has loaded. */
function takePendingRequest(): void {
  const request = lookUp('__VESK_PENDING_TUTORIAL_REQUEST__');
  publish('__VESK_PENDING_TUTORIAL_REQUEST__', null);
  const courseId = request?.courseId;
  if (courseId) setTimeout(() => requestTutorial(courseId, request), 0);
}

function bindControls(): void {
  onClick(els.tutorialCenterBtn, openCenter);
  onClick(els.tutorialNextBtn, nextStep);
  onClick(els.tutorialPrevBtn, previousStep);
  onClick(els.tutorialSnoozeBtn, snoozeActive);
  onClick(els.tutorialCollapseBtn, collapseActive);
  for (const control of [els.tutorialCloseBtn, ...els.tutorialBackdrops]) onClick(control, closeActive);
  onClick(els.tutorialCourseList, ({ target }) => {
    const button = target instanceof Element ? target.closest('[data-tutorial-course]') : null;
    if (button) startCourse(button.getAttribute('data-tutorial-course') ?? '', { resume: true });
  });
  onClick(els.tutorialResumeDock, () => {
    const { tutorialResume, tutorialOffer = '' } = els.tutorialResumeDock?.dataset ?? {};
    startCourse(tutorialResume ?? tutorialOffer, { resume: tutorialResume !== undefined });
  });
}

function followKey(event: KeyboardEvent): void {
  const view = getShownView();
  // While Chinese text is being composed, Escape belongs to the input method.
  if (view && event.key === 'Escape' && !event.isComposing) {
    event.preventDefault();
    collapseActive();
  } else if (view === 'center' && els.tutorialCard) trapTab(els.tutorialCard, event);
}

function scheduleTutorialRelocate(): void {
  clearTimeout(relocateTimer);
  relocateTimer = setTimeout(relocateTarget, RELOCATE_AFTER_MS);
}

declare module '../../game/registry/namespaces.ts' {
  interface Namespaces {
    VeskTutorialSystem: typeof TutorialSystem;
  }
}
