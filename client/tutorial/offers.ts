// When the tutorial speaks up by itself: the dock offers a course to whoever first comes to its part of the page.
import { ownEntry } from '../../game/base/json.ts';
import type { RankedFlowStep } from '../../game/online/constants.ts';
import { getTutorialCourse } from '../../game/tutorial/catalogue.ts';
import { markTutorialOffered, shouldOfferTutorial } from '../../game/tutorial/progress.ts';
import { els } from '../page/elements.ts';
import { onChange } from '../page/handlers.ts';
import { isVisible } from '../platform/back-gesture.ts';
import { listen } from '../platform/page-events.ts';
import { jumpToStep } from './course.ts';
import { getAvailability } from './course-list.ts';
import { showDock } from './dialog.ts';
import { getOpenCourse, tutorial, writeProgress } from './memory.ts';

const MAIN_COURSE_BY_TAB = {
  run: 'wheel',
  duel: 'battle-home',
  aiNarrative: 'ai-summary',
  results: 'results',
  changelog: 'changelog',
  tree: 'debug-tools',
  graph: 'debug-tools',
  library: 'debug-tools',
  creator: 'debug-tools',
  notes: 'debug-tools',
};

const BATTLE_COURSE_BY_PAGE = {
  home: 'battle-home',
  solo: 'solo-battle',
  karvelt: 'karvelt',
  online: 'online',
  points: 'points',
  velin: 'velin',
  custom: 'custom-character',
  archive: 'archive',
  settings: 'battle-settings',
};

const POINTS_STEP_BY_STAGE: Readonly<Record<RankedFlowStep, number>> = {
  selecting: 0,
  assessing: 1,
  queueing: 2,
  accepting: 3,
  versus: 3,
  battling: 3,
  recap: 4,
};

const POINTS_OFFER_STAGES: readonly RankedFlowStep[] = ['selecting', 'assessing', 'queueing'];

/** An offer waits while one of these asks for the player's attention. */
const BLOCKING_OVERLAYS = [
  'v224UpdateModal',
  'loginCardGate',
  'loginCardLibraryModal',
  'velinCinematic',
  'velinModal',
];
const OVERLAY_CHECK_MS = 500;

let overlayCheck: ReturnType<typeof setTimeout> | undefined;

export function bindOffers(): void {
  // On the way down, so that no handler can keep the click to itself.
  document.addEventListener('click', offerAfterClick, { capture: true });
  listen('vesk-battle-page-state', ({ activePage, activeBattleId, activeRoomId }) => {
    if (!activeBattleId && !activeRoomId) showOffer(ownEntry(BATTLE_COURSE_BY_PAGE, activePage));
  });
  listen('vesk-ranked-flow-stage', ({ stage }) => handleRankedFlowStage(stage));
  listen('vesk-duel-battle-progress', () => {
    if (document.documentElement.dataset.veskBattlePage === 'solo') showOffer('solo-battle');
  });
  onChange(els.debugToggle, ({ checked }) => checked && showOffer('debug-tools'));
}

/** Whether the dock now offers the course. That counts as offered, be it taken or not. */
export function showOffer(courseId: string | undefined): boolean {
  const { progress } = tutorial;
  const course = getTutorialCourse(courseId);
  if (progress.active || !course || !getAvailability(course).available) return false;
  if (!shouldOfferTutorial(progress, course.id, course.revision, Date.now())) return false;
  clearTimeout(overlayCheck);
  tutorial.pendingOffer = course.id;
  if (hasPriorityOverlay()) {
    overlayCheck = setTimeout(flushPendingOffer, OVERLAY_CHECK_MS);
    return false;
  }
  writeProgress(markTutorialOffered(progress, course.id, course.revision));
  showDock('offer', course);
  return true;
}

/** Asks afresh; under an overlay that is still there, the offer goes back to waiting. */
function flushPendingOffer(): void {
  const courseId = tutorial.pendingOffer;
  tutorial.pendingOffer = null;
  if (courseId) showOffer(courseId);
}

const hasPriorityOverlay = (): boolean =>
  BLOCKING_OVERLAYS.some((id) => isVisible(document.getElementById(id)));

/**
 * The click's own work comes first: the tab is switched, the settings opened, the stop chosen. A course clicks tabs
 * itself, and may be over a moment later.
 */
function offerAfterClick({ target }: MouseEvent): void {
  if (tutorial.progress.active) return;
  const courseId = target instanceof Element ? findCourseAt(target) : undefined;
  if (courseId) setTimeout(() => showOffer(courseId), 0);
}

function findCourseAt(clicked: Element): string | undefined {
  if (clicked.closest('#globalSettingsBtn')) return 'global-settings';
  if (clicked.closest('[data-velin-node-id]')) return 'velin';
  return ownEntry(MAIN_COURSE_BY_TAB, clicked.closest('.tab')?.getAttribute('data-tab') ?? '');
}

/** The course on ranked matches goes along with the match, but never leads the player away from his battle. */
function handleRankedFlowStage(stage: RankedFlowStep): void {
  const course = getOpenCourse();
  if (course?.id === 'points')
    jumpToStep(course, POINTS_STEP_BY_STAGE[stage], { keepsPage: stage === 'battling' });
  else if (POINTS_OFFER_STAGES.includes(stage)) showOffer('points');
}
