// The courses of the tutorial, in the order of the list. One rule holds in all of them: the tutorial switches
// pages, scrolls and rings, and leaves every press that commits the player to the player.
import type { TutorialCourse } from './course.ts';
import { BATTLE_COURSES } from './courses/battles.ts';
import { FIRST_COURSES } from './courses/first-steps.ts';
import { NIGHT_COURSES } from './courses/night.ts';
import { ONLINE_COURSES } from './courses/online.ts';
import { SETTINGS_COURSES } from './courses/settings.ts';
import { WHEEL_COURSES } from './courses/wheel.ts';
import { WORKBENCH_COURSES } from './courses/workbench.ts';

export const TUTORIAL_CATALOG: readonly TutorialCourse[] = Object.freeze([
  ...FIRST_COURSES,
  ...WHEEL_COURSES,
  ...BATTLE_COURSES,
  ...ONLINE_COURSES,
  ...NIGHT_COURSES,
  ...WORKBENCH_COURSES,
  ...SETTINGS_COURSES,
]);

export const TUTORIAL_COURSE_IDS: readonly string[] = Object.freeze(TUTORIAL_CATALOG.map(({ id }) => id));

export function getTutorialCourse(courseId?: string): TutorialCourse | undefined {
  return TUTORIAL_CATALOG.find(({ id }) => id === courseId);
}
