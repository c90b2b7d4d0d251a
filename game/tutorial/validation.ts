// The check for whoever edits the courses. The page never runs it; a test does.
import { type JsonRecord, listOf, recordOf } from '../base/json.ts';
import { number, oneOf, optional } from '../base/shape.ts';
import { toSafeText } from '../base/text.ts';
import { TUTORIAL_CATALOG } from './catalogue.ts';
import { VALID_BATTLE_PAGES, VALID_MAIN_TABS } from './course.ts';

/** One code for each fault, such as "invalid-step:wheel/mode"; none for a sound catalogue. */
export function validateTutorialCatalog(catalogue: unknown = TUTORIAL_CATALOG): string[] {
  // flatMap also passes the index and the whole list, which findCourseFaults takes as place and
  // courses to look for earlier courses with the same id.
  return listOf(catalogue).map(recordOf).flatMap(findCourseFaults);
}

/**
 * optional lets a missing tab through, because a course may leave out its route or name only a
 * main tab.
 */
const isMainTab = optional(oneOf(...VALID_MAIN_TABS));
const isBattlePage = optional(oneOf(...VALID_BATTLE_PAGES));

/**
 * Gathers the faults instead of stopping at the first, so one run shows everything wrong with a
 * course. The codes come out in the order of the checks, course first and then its steps.
 */
function findCourseFaults(course: JsonRecord, place: number, courses: readonly JsonRecord[]): string[] {
  const name = nameOf(course);
  const route = recordOf(course.route);
  const steps = listOf(course.steps).map(recordOf);
  // An empty title, summary or group counts as missing. All four fields share one code, so
  // invalid-course does not tell which of them failed.
  const isWhole = course.title && course.summary && course.group && number(course.revision);
  const faults: string[] = [];
  // Only earlier courses are compared, so a repeated id is reported once, at the later place: with
  // ids a, b, a the fault falls on the third course, and the first stays clean.
  if (!hasOwnId(course, courses.slice(0, place))) faults.push(`duplicate-or-missing-course:${name}`);
  if (!isWhole) faults.push(`invalid-course:${name}`);
  if (!isMainTab(route.mainTab)) faults.push(`invalid-main-tab:${name}`);
  if (!isBattlePage(route.battlePage)) faults.push(`invalid-battle-page:${name}`);
  if (steps.length < 2) faults.push(`insufficient-steps:${name}`);
  for (const [index, step] of steps.entries()) {
    // This code names the course and not the step, so two repeated steps in one course give the
    // same code twice.
    if (!hasOwnId(step, steps.slice(0, index))) faults.push(`duplicate-or-missing-step:${name}`);
    if (!step.title || !step.body) faults.push(`invalid-step:${name}/${nameOf(step)}`);
  }
  return faults;
}

/**
 * A missing id fails before any comparison, so several entries without an id are each reported.
 * The first entry has nothing before it and needs only an id, since every holds for an empty list.
 */
function hasOwnId({ id }: JsonRecord, earlier: readonly JsonRecord[]): boolean {
  return Boolean(id) && earlier.every((other) => other.id !== id);
}

/**
 * Serves as a label in the codes only; the comparison of ids uses the raw value. An entry whose id
 * yields no text appears as unknown, as in invalid-step:wheel/unknown.
 */
const nameOf = ({ id }: JsonRecord): string => toSafeText(id) || 'unknown';
