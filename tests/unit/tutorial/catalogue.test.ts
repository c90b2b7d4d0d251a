/*
 * Checks the real tutorial catalogue and then the validator that guards it. The first group reads
 * the courses and compares their number, order, wording and lookup with fixed expectations, and
 * holds the quoted button texts against the page's own sources on disk. The second group feeds the
 * validator altered copies of one real course and compares the fault codes. The file paths are
 * relative, so the tests have to run from the project's root.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { describe, expect, it } from 'vitest';
import { distinct } from '../../../game/base/lists.ts';
import {
  getTutorialCourse,
  TUTORIAL_CATALOG,
  TUTORIAL_COURSE_IDS,
} from '../../../game/tutorial/catalogue.ts';
import { stepAt } from '../../../game/tutorial/course.ts';
import { validateTutorialCatalog } from '../../../game/tutorial/validation.ts';

const steps = TUTORIAL_CATALOG.flatMap((course) => course.steps);

describe('the courses', () => {
  it('are seventeen sound ones, in nine groups', () => {
    expect(validateTutorialCatalog()).toEqual([]);
    expect([TUTORIAL_COURSE_IDS.length, steps.length]).toEqual([17, 61]);
    // Besides the nine names this fixes their order, that of first appearance in the catalogue.
    expect(distinct(TUTORIAL_CATALOG.map(({ group }) => group)).join(' ')).toBe(
      '入门 转盘与结果 对战 联机与积分 剧情玩法 创作与资料 设置 帮助 调试',
    );
    // One digit per course, so a changed estimate shows at its position; an estimate of ten
    // minutes or more would break the reading.
    expect(TUTORIAL_CATALOG.map(({ estimateMinutes }) => estimateMinutes).join('')).toBe('33333333343433323');
  });

  it('are found by their ids, and cannot be changed', () => {
    const points = getTutorialCourse('points');
    expect(points?.steps.map(({ id }) => id)).toEqual(['identity', 'assessment', 'queue', 'accept', 'recap']);
    expect([TUTORIAL_CATALOG, points?.route, points?.steps[0]].every(Object.isFrozen)).toBe(true);
    for (const id of ['nothing', '', undefined]) expect(getTutorialCourse(id)).toBeUndefined();
  });

  it('show a whole step for any stored index', () => {
    const [fourSteps] = TUTORIAL_CATALOG;
    // With four steps, 0 stays 0, 1.5 is cut to 1, and 9 is held at the last index, 3.
    expect([0, 1.5, 9].map((stored) => fourSteps && stepAt(fourSteps, stored).index)).toEqual([0, 1, 3]);
  });

  it('say each step in words that fit the card', () => {
    // The u flag counts whole characters: 5 to 12 for a title, 25 to 72 for a body. The last
    // pattern wants one to three sentences, each closed by 。 with nothing after it.
    const fits = ({ title, body }: (typeof steps)[number]): boolean =>
      /^.{5,12}$/u.test(title) && /^.{25,72}$/u.test(body) && /^([^。]+。){1,3}$/u.test(body);
    expect(steps.filter((step) => !fits(step))).toEqual([]);
  });

  it('quote only what the page says, so a renamed button is noticed', () => {
    // Joins the HTML and TypeScript sources into one text, so a quotation is found wherever the
    // words are written, in markup or in code.
    const page = ['site/panels', 'client']
      .flatMap((folder) => readdirSync(folder, { recursive: true }).map((name) => `${folder}/${name}`))
      .filter((path) => /\.(html|ts)$/.test(path))
      .map((path) => readFileSync(path, 'utf8'))
      .join('');
    const quoted = steps.flatMap(({ body }) => body.match(/(?<=“).+?(?=”)/g) ?? []);
    // Guards the next check, which would pass with an empty list if the pattern stopped matching.
    expect(quoted.length).toBeGreaterThan(50);
    expect(quoted.filter((words) => !page.includes(words))).toEqual([]);
  });
});

describe('the check of a catalogue', () => {
  const step = { id: 'a', title: '标题', body: '正文' };
  // A valid course with some fields replaced, so a reported fault stems from the change and not
  // from the rest.
  const wheel = (change: object = {}): object => ({ ...getTutorialCourse('wheel'), ...change });

  // The expected codes are in order of discovery. A value that is no list gives no codes. One step
  // is too few, two are enough, and nameless courses or steps are reported as unknown; one bad
  // item can earn several codes.
  it.each<[unknown, string[]]>([
    ['no list', []],
    [[wheel(), wheel()], ['duplicate-or-missing-course:wheel']],
    [[wheel({ revision: '1' })], ['invalid-course:wheel']],
    [[wheel({ summary: '' })], ['invalid-course:wheel']],
    [
      [wheel({ route: { mainTab: 'characterArena', battlePage: 'lobby' } })],
      ['invalid-main-tab:wheel', 'invalid-battle-page:wheel'],
    ],
    [[wheel({ steps: [step] })], ['insufficient-steps:wheel']],
    [[wheel({ steps: [step, step] })], ['duplicate-or-missing-step:wheel']],
    [
      [wheel({ steps: [{ ...step, body: '' }, {}] })],
      ['invalid-step:wheel/a', 'duplicate-or-missing-step:wheel', 'invalid-step:wheel/unknown'],
    ],
    [[null], ['duplicate-or-missing-course:unknown', 'invalid-course:unknown', 'insufficient-steps:unknown']],
  ])('finds the faults of case %#', (catalogue, codes) => {
    expect(validateTutorialCatalog(catalogue)).toEqual(codes);
  });
});
