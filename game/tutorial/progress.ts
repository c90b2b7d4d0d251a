// How far the player has come with the tutorial: which course is open, and what was completed, reached, offered
// and put off. Every change returns a new record. The catalogue is never asked, so any course id will do.
import { isRecord, type JsonRecord, ownEntry, recordOf } from '../base/json.ts';
import { atLeastZero, clamp, toNumber } from '../base/numbers.ts';

const TUTORIAL_PROGRESS_SCHEMA = 'vesk-tutorial-progress-v2';
/** How long 稍后提醒 holds a course back. */
export const SNOOZE_MS = 24 * 60 * 60 * 1000;

export interface TutorialProgress {
  readonly schema: typeof TUTORIAL_PROGRESS_SCHEMA;
  readonly active: TutorialActiveCourse | null;
  readonly courses: Readonly<Record<string, TutorialCourseProgress>>;
}

export interface TutorialActiveCourse {
  readonly courseId: string;
  readonly revision: number;
  /** May lie beyond the course's last step, or between two: `stepAt` finds the step to show. */
  readonly stepIndex: number;
  /** The course card was put away into the dock. */
  readonly collapsed: boolean;
}

/** In each of the four, 0 means never. */
export interface TutorialCourseProgress {
  readonly completedRevision: number;
  readonly lastStepIndex: number;
  readonly snoozedUntil: number;
  readonly offeredRevision: number;
}

export function createInitialTutorialProgress(): TutorialProgress {
  return { schema: TUTORIAL_PROGRESS_SCHEMA, active: null, courses: {} };
}

/** The door for what was stored: damage is mended field by field, another schema is dropped as a whole. */
export function normalizeTutorialProgress(value: unknown): TutorialProgress {
  const stored = recordOf(value);
  if (stored.schema !== TUTORIAL_PROGRESS_SCHEMA) return createInitialTutorialProgress();
  const courses = Object.entries(recordOf(stored.courses)).flatMap(([id, entry]) =>
    id && isRecord(entry) ? [[id, readEntry(entry)] as const] : [],
  );
  return {
    schema: TUTORIAL_PROGRESS_SCHEMA,
    active: readActive(recordOf(stored.active)),
    courses: Object.fromEntries(courses),
  };
}

/** What is known of a course; of one that the player has never met, four zeros. */
export function getCourseProgress(progress: TutorialProgress, courseId: string): TutorialCourseProgress {
  return ownEntry(progress.courses, courseId) ?? readEntry({});
}

/** Opens the course in place of whichever was open. */
export function beginTutorial(
  progress: TutorialProgress,
  courseId: string,
  revision = 1,
  stepIndex = 0,
): TutorialProgress {
  const id = courseId.trim();
  if (!id) return progress;
  const active = { courseId: id, revision: atLeastOne(revision), stepIndex: 0, collapsed: false };
  const begun = note(progress, id, { offeredRevision: active.revision, snoozedUntil: 0 });
  return jumpTutorialStep({ ...begun, active }, stepIndex);
}

/** Stays on the last step: that a course is finished is for the caller to say. */
export function advanceTutorial(progress: TutorialProgress, stepCount?: number): TutorialProgress {
  return jumpTutorialStep(progress, (progress.active?.stepIndex ?? 0) + 1, stepCount);
}

export function retreatTutorial(progress: TutorialProgress): TutorialProgress {
  return jumpTutorialStep(progress, (progress.active?.stepIndex ?? 0) - 1);
}

export function jumpTutorialStep(
  progress: TutorialProgress,
  wantedIndex: number,
  stepCount = Number.MAX_SAFE_INTEGER,
): TutorialProgress {
  const { active } = progress;
  if (!active) return progress;
  const stepIndex = clamp(wantedIndex, 0, stepCount - 1);
  return {
    ...note(progress, active.courseId, { lastStepIndex: stepIndex }),
    active: { ...active, stepIndex },
  };
}

export function setTutorialCollapsed(progress: TutorialProgress, collapsed: boolean): TutorialProgress {
  return progress.active ? { ...progress, active: { ...progress.active, collapsed } } : progress;
}

/** Without an id, of the open course. */
export function completeTutorial(progress: TutorialProgress, courseId = '', revision = 1): TutorialProgress {
  const id = (courseId || (progress.active?.courseId ?? '')).trim();
  return leave(note(progress, id, { completedRevision: atLeastOne(revision), snoozedUntil: 0 }), id);
}

/** The step that was reached is kept, so that the course can go on from there. */
export function closeTutorial(progress: TutorialProgress): TutorialProgress {
  return { ...progress, active: null };
}

export function snoozeTutorial(
  progress: TutorialProgress,
  courseId: string,
  revision: number,
  until: number,
): TutorialProgress {
  const id = courseId.trim();
  const snooze = { offeredRevision: atLeastOne(revision), snoozedUntil: atLeastZero(until) };
  return leave(note(progress, id, snooze), id);
}

export function markTutorialOffered(
  progress: TutorialProgress,
  courseId: string,
  revision = 1,
): TutorialProgress {
  return note(progress, courseId.trim(), { offeredRevision: atLeastOne(revision) });
}

/** A course is offered once a revision. Who asked to be reminded is reminded at every occasion, once it is time. */
export function shouldOfferTutorial(
  progress: TutorialProgress,
  courseId: string,
  revision: number,
  now: number,
): boolean {
  const id = courseId.trim();
  if (!id || id === progress.active?.courseId || getTutorialCompletion(progress, id, revision)) return false;
  const { snoozedUntil, offeredRevision } = getCourseProgress(progress, id);
  return snoozedUntil > 0 ? snoozedUntil <= now : offeredRevision < atLeastOne(revision);
}

/** Whether the course was completed at this revision or a later one. */
export function getTutorialCompletion(progress: TutorialProgress, courseId: string, revision = 1): boolean {
  return getCourseProgress(progress, courseId).completedRevision >= atLeastOne(revision);
}

function note(
  progress: TutorialProgress,
  id: string,
  news: Partial<TutorialCourseProgress>,
): TutorialProgress {
  if (!id) return progress;
  return {
    ...progress,
    courses: { ...progress.courses, [id]: { ...getCourseProgress(progress, id), ...news } },
  };
}

function leave(progress: TutorialProgress, id: string): TutorialProgress {
  return progress.active?.courseId === id ? closeTutorial(progress) : progress;
}

function readActive({ courseId, revision, stepIndex, collapsed }: JsonRecord): TutorialActiveCourse | null {
  if (typeof courseId !== 'string' || !courseId) return null;
  return {
    courseId,
    revision: atLeastOne(toNumber(revision)),
    stepIndex: readAmount(stepIndex),
    collapsed: Boolean(collapsed),
  };
}

function readEntry(entry: JsonRecord): TutorialCourseProgress {
  return {
    completedRevision: readAmount(entry.completedRevision),
    lastStepIndex: readAmount(entry.lastStepIndex),
    snoozedUntil: readAmount(entry.snoozedUntil),
    offeredRevision: readAmount(entry.offeredRevision),
  };
}

const readAmount = (value: unknown): number => atLeastZero(toNumber(value));

const atLeastOne = (revision: number): number => Math.max(1, revision);
