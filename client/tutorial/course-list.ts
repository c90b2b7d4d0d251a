// The centre's list: every course under its group, and whether it can be taken now.
import { TUTORIAL_CATALOG } from '../../game/tutorial/catalogue.ts';
import type { TutorialCourse } from '../../game/tutorial/course.ts';
import { getTutorialCompletion } from '../../game/tutorial/progress.ts';
import { loginCard } from '../login-card/port.ts';
import { els } from '../page/elements.ts';
import { html, type Markup, show } from '../page/markup.ts';
import { tutorial } from './memory.ts';

/**
 * The verdict follows from the reason, so a course is closed exactly when there is a text to say
 * why.
 */
export function getAvailability(course: TutorialCourse): { available: boolean; reason: string } {
  const reason = findObstacle(course);
  return { available: reason === '', reason };
}

/**
 * A Set keeps first-seen order: courses grouped A, B, A give two sections, A with both of its
 * courses, then B.
 */
export function renderCourseList(): void {
  const groups = new Set(TUTORIAL_CATALOG.map(({ group }) => group));
  show(els.tutorialCourseList, html`${[...groups].map(drawGroup)}`);
}

/**
 * The first obstacle wins, so a course that lacks both debug mode and a login names only debug
 * mode.
 */
function findObstacle({ availability }: TutorialCourse): string {
  const card = loginCard();
  if (availability.debugOnly && !els.debugToggle?.checked) return '启用调试模式后可用';
  // A card that does not offer `hasLogin` counts as not logged in; one without `isCompetitionCard`
  // blocks nothing.
  if (availability.requiresLogin && !card.hasLogin?.()) return '使用登录卡登录后可用';
  if (availability.unavailableForCompetitionCard && card.isCompetitionCard?.()) return '比赛卡模式不可用';
  return '';
}

function drawGroup(name: string): Markup {
  const courses = TUTORIAL_CATALOG.filter(({ group }) => group === name);
  return html`<section><h3>${name}</h3>${courses.map(drawCourse)}</section>`;
}

function drawCourse(course: TutorialCourse): Markup {
  const { id, title, summary, revision, estimateMinutes } = course;
  const { available, reason } = getAvailability(course);
  // A finished course that is closed at present is not drawn as done; its status gives the reason
  // instead.
  const isDone = available && getTutorialCompletion(tutorial.progress, id, revision);
  const status = reason || (isDone ? '已完成 · 重播' : `${estimateMinutes} 分钟`);
  return html`<button type="button" class="${isDone && 'done'}" data-tutorial-course="${id}" ${!available && 'disabled'}>
    <b>${title}</b> <span>${status}</span> <small>${summary}</small>
  </button>`;
}
