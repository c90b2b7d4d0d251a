/*
 * Checks the operations on tutorial progress, which take one progress record and hand back the
 * next. A record holds the one open course, if there is one, and an entry per course id with its
 * last step, completion, snooze and offer. Stored data enters through normalizeTutorialProgress,
 * the begin, move, close, complete and snooze calls build on its result, and shouldOfferTutorial
 * reads the outcome. The current time is passed in, so no test here depends on the real clock.
 */
import { describe, expect, it } from 'vitest';
import { deepFreeze } from '../../../game/base/json.ts';
import { seededRandom } from '../../../game/base/random.ts';
import { TUTORIAL_CATALOG } from '../../../game/tutorial/catalogue.ts';
import { stepAt } from '../../../game/tutorial/course.ts';
import {
  advanceTutorial,
  beginTutorial,
  closeTutorial,
  completeTutorial,
  createInitialTutorialProgress,
  getCourseProgress,
  getTutorialCompletion,
  jumpTutorialStep,
  markTutorialOffered,
  normalizeTutorialProgress,
  retreatTutorial,
  SNOOZE_MS,
  setTutorialCollapsed,
  shouldOfferTutorial,
  snoozeTutorial,
  type TutorialProgress,
} from '../../../game/tutorial/progress.ts';
import { damageJson } from '../damage.ts';

const schema = 'vesk-tutorial-progress-v2';
/**
 * Months count from zero in Date.UTC, so this is 31 October 2026.
 */
const NOW = Date.UTC(2026, 9, 31);
/**
 * The entry of a course about which nothing is recorded. Expectations spread it and override only
 * what an operation should have written.
 */
const NEVER = { completedRevision: 0, lastStepIndex: 0, snoozedUntil: 0, offeredRevision: 0 };

// Frozen, so that an operation that changed its input would throw.
const fresh = deepFreeze(createInitialTutorialProgress());
/**
 * Step indexes count from zero, so index 2 is the third step. Beginning also writes
 * offeredRevision 1 and lastStepIndex 2 into the entry of the course.
 */
const atThirdStep = deepFreeze(beginTutorial(fresh, 'wheel', 1, 2));
const snoozed = deepFreeze(snoozeTutorial(atThirdStep, 'wheel', 1, NOW + SNOOZE_MS));

describe('stored progress', () => {
  // The last case has sound contents and differs only in its schema, so the schema alone is enough
  // to discard a record.
  it.each([undefined, null, 'text', [], {}, { ...atThirdStep, schema: 'vesk-tutorial-progress-v1' }])(
    'starts afresh from %j',
    (stored) => expect(normalizeTutorialProgress(stored)).toEqual({ schema, active: null, courses: {} }),
  );

  it('is mended field by field', () => {
    const courses = { wheel: { completedRevision: '2', lastStepIndex: -4, stars: 3 }, points: [], '': NEVER };
    const active = { courseId: 'wheel', revision: 0, stepIndex: '1.5', collapsed: 'yes' };
    // Numeric text is converted ('2' becomes 2, '1.5' stays a fraction), a negative index becomes
    // 0 and a revision below 1 becomes 1. Unknown fields such as stars, an entry that is a list
    // and an entry under an empty id are dropped.
    expect(normalizeTutorialProgress({ schema, active, courses, more: 1 })).toEqual({
      schema,
      active: { courseId: 'wheel', revision: 1, stepIndex: 1.5, collapsed: true },
      courses: { wheel: { ...NEVER, completedRevision: 2 } },
    });
    // An open course without an id cannot be mended and becomes null, and a list in place of the
    // courses counts as no courses.
    expect(normalizeTutorialProgress({ schema, active: { courseId: '' }, courses: [NEVER] })).toEqual(fresh);
  });

  it('takes the names of what every record inherits for ordinary ids', () => {
    // The text has to go through JSON.parse, which makes __proto__ an own key. In an object
    // literal the same key would set the prototype instead, and nothing would be tested.
    const stored = JSON.parse(`{"schema":"${schema}","courses":{"__proto__":{"completedRevision":1}}}`);
    const progress = markTutorialOffered(normalizeTutorialProgress(stored), '__proto__');
    expect(Object.keys(progress.courses)).toEqual(['__proto__']);
    expect(getTutorialCompletion(progress, '__proto__')).toBe(true);
    // A plain lookup of 'constructor' would find the inherited function and take it for an entry.
    // The course has to count as unseen.
    expect(shouldOfferTutorial(progress, 'constructor', 1, NOW)).toBe(true);
  });

  it('leaves every course playable, whatever is damaged', () => {
    // The seed makes the same damage come back on each run, and `how` names it when an expectation
    // fails.
    const random = seededRandom('tutorial');
    const whole = JSON.stringify(beginTutorial(completeTutorial(snoozed, 'results'), 'points', 1, 3));
    for (let trial = 0; trial < 500; trial++) {
      const { json, how } = damageJson(whole, random);
      const read = normalizeTutorialProgress(JSON.parse(json));
      const moved = advanceTutorial(read, 5);
      // What an operation returns must survive saving and loading unchanged, so a second mending
      // finds nothing left to mend.
      expect(normalizeTutorialProgress(JSON.parse(JSON.stringify(moved))), how).toEqual(moved);
      for (const course of TUTORIAL_CATALOG) {
        const { index, step } = stepAt(course, getCourseProgress(read, course.id).lastStepIndex);
        // A kept index may be fractional or too large for the course. stepAt has to answer with an
        // index that really leads to the step it returns.
        expect(course.steps[index], how).toBe(step);
      }
    }
  });
});

describe('a course', () => {
  // All rows but the last start at index 2. With 5 steps the next index is 3, with 3 steps it
  // stays at 2, and a count of 0 gives 0. Without a count there is no upper bound. Jumps are held
  // within the course: -3 becomes 0, and 9 of 5 steps becomes 4.
  it.each<[string, TutorialProgress, number]>([
    ['on', advanceTutorial(atThirdStep, 5), 3],
    ['on from the last step', advanceTutorial(atThirdStep, 3), 2],
    ['on without steps', advanceTutorial(atThirdStep, 0), 0],
    ['on without a count', advanceTutorial(atThirdStep), 3],
    ['before the first step', jumpTutorialStep(atThirdStep, -3, 5), 0],
    ['beyond the last step', jumpTutorialStep(atThirdStep, 9, 5), 4],
    ['back', retreatTutorial(atThirdStep), 1],
    ['back from the first step', retreatTutorial(beginTutorial(fresh, 'wheel')), 0],
  ])('moves %s', (_where, progress, stepIndex) => {
    expect(progress.active).toEqual({ courseId: 'wheel', revision: 1, stepIndex, collapsed: false });
    // The open step and the remembered one move together, which is what lets a closed course
    // resume where it was left.
    expect(progress.courses).toEqual({ wheel: { ...NEVER, offeredRevision: 1, lastStepIndex: stepIndex } });
  });

  it('keeps its step when it is put away, closed or replaced by another', () => {
    const putAway = setTutorialCollapsed(atThirdStep, true);
    // The id is trimmed before it is used as a key, and the new course opens uncollapsed although
    // the one before it was put away.
    const replaced = beginTutorial(putAway, ' points ', 2);
    expect(putAway.active).toMatchObject({ stepIndex: 2, collapsed: true });
    expect(closeTutorial(putAway)).toEqual({ ...atThirdStep, active: null });
    expect(replaced.active).toEqual({ courseId: 'points', revision: 2, stepIndex: 0, collapsed: false });
    expect(replaced.courses.wheel).toEqual(atThirdStep.courses.wheel);
  });

  it('is closed by its own completion or snooze, not by that of another', () => {
    const wheel = { ...NEVER, completedRevision: 1, lastStepIndex: 2, offeredRevision: 1 };
    // Without an id the open course is meant. Completing it keeps lastStepIndex at 2.
    expect(completeTutorial(atThirdStep)).toEqual({ schema, active: null, courses: { wheel } });
    expect(snoozed.active).toBeNull();
    expect(completeTutorial(atThirdStep, 'points').active).toEqual(atThirdStep.active);
    expect(snoozeTutorial(atThirdStep, 'points', 1, NOW).active).toEqual(atThirdStep.active);
  });

  it('counts as completed up to the revision last recorded, also while it is replayed', () => {
    const third = completeTutorial(fresh, 'wheel', 3);
    expect([1, 3, 4].map((revision) => getTutorialCompletion(third, 'wheel', revision))).toEqual([
      true,
      true,
      false,
    ]);
    expect(getTutorialCompletion(beginTutorial(third, 'wheel', 3), 'wheel', 3)).toBe(true);
    // The last recorded revision counts, not the highest: recording 1 after 3 makes revision 3
    // incomplete again.
    expect(getTutorialCompletion(completeTutorial(third, 'wheel', 1), 'wheel', 3)).toBe(false);
  });

  it('must be named or open for anything to happen', () => {
    // A blank id is trimmed to nothing, and the calls without an id find no open course. Both
    // leave the progress as it was.
    const attempts = [
      beginTutorial(fresh, ' '),
      advanceTutorial(fresh),
      retreatTutorial(fresh),
      setTutorialCollapsed(fresh, true),
      completeTutorial(fresh),
      snoozeTutorial(fresh, '', 1, NOW),
      markTutorialOffered(fresh, ''),
    ];
    for (const progress of attempts) expect(progress).toEqual(fresh);
    expect(shouldOfferTutorial(fresh, ' ', 1, NOW)).toBe(false);
  });
});

describe('an offer', () => {
  // A snooze is looked at before the offer mark. The snoozed course was already offered at
  // revision 1, yet it is offered again once 86,400,000 ms have passed, and one millisecond
  // earlier not even revision 2 gets through. Marking it as offered leaves the snooze in place,
  // whereas beginning or completing it clears the snooze, so the last row is offered with no time
  // passed.
  it.each<[string, TutorialProgress, { revision?: number; after?: number }, boolean]>([
    ['unseen', fresh, {}, true],
    ['unseen while another is open', beginTutorial(fresh, 'points'), {}, true],
    ['open, even if revised', atThirdStep, { revision: 2 }, false],
    ['offered', markTutorialOffered(fresh, ' wheel '), {}, false],
    ['begun and closed', closeTutorial(atThirdStep), {}, false],
    ['completed', completeTutorial(fresh, 'wheel'), {}, false],
    ['completed, then revised', completeTutorial(atThirdStep), { revision: 2 }, true],
    ['snoozed almost a day ago, even if revised', snoozed, { revision: 2, after: 86_399_999 }, false],
    ['snoozed a day ago', snoozed, { after: 86_400_000 }, true],
    ['snoozed and offered again', markTutorialOffered(snoozed, 'wheel'), { after: SNOOZE_MS }, true],
    ['snoozed, then begun', closeTutorial(beginTutorial(snoozed, 'wheel')), { after: SNOOZE_MS }, false],
    ['snoozed, completed, then revised', completeTutorial(snoozed, 'wheel'), { revision: 2 }, true],
  ])('of a course that is %s', (_state, progress, { revision = 1, after = 0 }, isMade) => {
    expect(shouldOfferTutorial(progress, 'wheel', revision, NOW + after)).toBe(isMade);
  });
});
