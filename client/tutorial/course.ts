// Walking through a course: from the centre to its card, from step to step, and the ways to leave it.
import { getTutorialCourse } from '../../game/tutorial/catalogue.ts';
import { stepAt, type TutorialCourse } from '../../game/tutorial/course.ts';
import {
  advanceTutorial,
  beginTutorial,
  closeTutorial,
  completeTutorial,
  getCourseProgress,
  jumpTutorialStep,
  retreatTutorial,
  SNOOZE_MS,
  setTutorialCollapsed,
  snoozeTutorial,
} from '../../game/tutorial/progress.ts';
import { els } from '../page/elements.ts';
import { closeLayers } from '../page/layers.ts';
import { html, show } from '../page/markup.ts';
import { setEnabled, setText } from '../page/writes.ts';
import { isVisible } from '../platform/back-gesture.ts';
import { getAvailability, renderCourseList } from './course-list.ts';
import { getShownView, hasKeyboard, hideDialog, showDialog, showDock } from './dialog.ts';
import { getOpenCourse, getOpenStepIndex, tutorial, writeProgress } from './memory.ts';
import { activateRoute } from './route.ts';
import { clearHighlight, locateStepTarget } from './target.ts';

/** A course that is open stays open behind it. */
export function openCenter(): void {
  clearHighlight();
  tutorial.pendingOffer = null;
  renderCourseList();
  setText(els.tutorialDialogTitle, '教程中心');
  showDialog('center');
  els.tutorialCloseBtn?.focus({ preventScroll: true });
}

/** Whether the course has started. */
export function startCourse(courseId: string, { resume = false } = {}): boolean {
  const course = getTutorialCourse(courseId);
  if (!course || !getAvailability(course).available) return false;
  const stepIndex = resume ? getCourseProgress(tutorial.progress, course.id).lastStepIndex : 0;
  writeProgress(beginTutorial(tutorial.progress, course.id, course.revision, stepIndex));
  tutorial.pendingOffer = null;
  renderActiveCourse(els.tutorialNextBtn);
  return true;
}

export function nextStep(): void {
  const course = getOpenCourse();
  if (!course) openCenter();
  else if (getOpenStepIndex() >= course.steps.length - 1) complete(course);
  else {
    writeProgress(advanceTutorial(tutorial.progress, course.steps.length));
    renderActiveCourse(els.tutorialNextBtn);
  }
}

export function previousStep(): void {
  writeProgress(retreatTutorial(tutorial.progress));
  renderActiveCourse(getOpenStepIndex() >= 1 ? els.tutorialPrevBtn : els.tutorialNextBtn);
}

/** The game has moved on by itself, so the keyboard is not taken from the player. */
export function jumpToStep(course: TutorialCourse, stepIndex: number, { keepsPage = false } = {}): void {
  writeProgress(jumpTutorialStep(tutorial.progress, stepIndex, course.steps.length));
  renderActiveCourse(hasKeyboard() ? els.tutorialNextBtn : undefined, keepsPage);
}

export function snoozeActive(): void {
  const { active } = tutorial.progress;
  if (active)
    writeProgress(
      snoozeTutorial(tutorial.progress, active.courseId, active.revision, Date.now() + SNOOZE_MS),
    );
  hideDialog();
}

export function collapseActive(): void {
  const course = getOpenCourse();
  const hadKeyboard = hasKeyboard();
  hideDialog({ restoreFocus: !course });
  if (!course) return;
  writeProgress(setTutorialCollapsed(tutorial.progress, true));
  showDock('resume', course);
  // A phone's list 更多 takes the whole page, and the dock's place with it.
  if (!isVisible(els.tutorialResumeDock ?? null)) closeLayers();
  if (hadKeyboard) els.tutorialResumeDock?.focus({ preventScroll: true });
}

export function closeActive(): void {
  writeProgress(closeTutorial(tutorial.progress));
  hideDialog();
}

/** After the screen has been turned, the target may lie elsewhere, or in a sheet. */
export function relocateTarget(): void {
  const course = getOpenCourse();
  if (course && getShownView() === 'course')
    void locateStepTarget(stepAt(course, getOpenStepIndex()).step.target);
}

/** The sheet that the last step opened is put away, so that the player finds the game behind the centre. */
function complete({ id, revision }: TutorialCourse): void {
  writeProgress(completeTutorial(tutorial.progress, id, revision));
  closeLayers();
  openCenter();
}

/** Panels that open on the way call for the keyboard; `keyboardAt` gets it after them. */
function renderActiveCourse(keyboardAt: HTMLElement | undefined, keepsPage = false): void {
  const course = getOpenCourse();
  if (!course || !getAvailability(course).available) {
    if (course) writeProgress(closeTutorial(tutorial.progress));
    openCenter();
    return;
  }
  showDialog('course');
  if (!keepsPage) activateRoute(stepAt(course, getOpenStepIndex()).step.action ?? course.route);
  // Asked again: a page that opens may report a stage, and so move the course on.
  const { index, step } = stepAt(course, getOpenStepIndex());
  writeCard(course, index);
  void locateStepTarget(step.target);
  keyboardAt?.focus({ preventScroll: true });
}

function writeCard(course: TutorialCourse, index: number): void {
  const { title, steps } = course;
  const { step } = stepAt(course, index);
  for (const heading of [els.tutorialDialogTitle, els.tutorialCourseTitle]) setText(heading, title);
  show(els.tutorialStepMarks, html`${steps.map((_, at) => html`<i class="${at <= index && 'done'}"></i>`)}`);
  setText(els.tutorialStepCounter, `${index + 1}/${steps.length}`);
  setText(els.tutorialStepTitle, step.title);
  setText(els.tutorialStepBody, step.body);
  setEnabled(els.tutorialPrevBtn, index > 0);
  setText(els.tutorialNextBtn, index === steps.length - 1 ? '完成课程' : '下一步');
}
