/*
 * Checks how a life's six attributes, its flags and the tags of its technique become a score and
 * then a grade. The score picks a range, and a floor derived from outstanding ranks or talents can
 * lift the resulting grade. Special combinations can demand a minimum score or cap it, and on a
 * wheel of grades the floor removes the lower options. All of it reads the global state, so
 * liveWith or beginLife has to set up the life before any function under test is called.
 */
import { describe, expect, test } from 'vitest';
import { gradeLabel, VISIBLE_GRADE_KEYS } from '../../../game/base/visible-grades.ts';
import {
  formatGradeRange,
  getDeterministicGradeRanges,
  getGradeFloor,
  getTechniqueSpecialTierMinimumScore,
  hasCurseSpecialPotential,
  hasModernSpecialGradeException,
  mapGrade,
  resolveDeterministicGrade,
} from '../../../game/life-wheel/abilities/grade.ts';
import { adjustGradeWeight } from '../../../game/life-wheel/odds/grade-weights.ts';
import { computeScores, type StrengthScores } from '../../../game/life-wheel/strength/scores.ts';
import { state } from '../../../game/state/state.ts';
import type { WheelStoryFlags } from '../../../game/state/story-flags.ts';
import { attributes, beginLife } from './life.ts';

/**
 * The combat bonus is 0, so a technique can change the outcome through its tags alone.
 */
const technique = (...tags: string[]) => ({ displayName: '影', baseCombatBonus: 0, tags });

/**
 * Starts a life that has the technique 影 and a profile for it. The tags hang on that name, so they
 * are meant for rows that do not replace innateTechnique through their flags.
 */
function liveWith(
  ranks: Record<string, string>,
  flags: Partial<WheelStoryFlags> = {},
  mode: Record<string, unknown> = { floorPolicy: 'modern', specialExceptionPolicy: 'modernAnomaly' },
  ...tags: string[]
): void {
  beginLife({ answers: { ...ranks, hasTechnique: '是' }, flags: { innateTechnique: '影', ...flags } });
  // Has to come after beginLife, which puts a new strength object in the state. Assigning into
  // that object adds the mode and the profiles and keeps the rank scale, without which ranks have
  // no numbers.
  Object.assign(state.strength ?? {}, {
    strengthDistributionModes: { modern: mode },
    techniqueProfiles: { 影: technique(...tags) },
  });
}

// With no answers there is nothing to score, and the result is the lowest range with score 0 and
// not an error.
test('a life without its six attributes is support staff', () => {
  beginLife();
  expect(resolveDeterministicGrade()).toMatchObject({
    key: 'support',
    score: 0,
    floorApplied: false,
    rangeText: '0 - <13',
  });
});

// Five D and one SS score as grade2, but a single SS guarantees grade1. Both are reported: baseKey
// keeps what the score gave, key what finally counts.
test('strong attributes guarantee a floor under the score', () => {
  liveWith(attributes('D', { martial: 'SS' }));
  expect(resolveDeterministicGrade()).toMatchObject({
    baseKey: 'grade2',
    key: 'grade1',
    floorApplied: true,
    label: '一级',
  });
});

describe('the floor', () => {
  // Ranks replace some of six C, and the last two columns are the floor under the modern and the
  // legacy policy. The policies part on a single SS: grade1 under modern, semiSpecialGrade1 under
  // legacy.
  const cases: [string, Record<string, string>, Partial<WheelStoryFlags>, string, string][] = [
    ['one SS', { control: 'SS' }, {}, 'grade1', 'semiSpecialGrade1'],
    ['one EX', { control: 'EX' }, {}, 'semiSpecialGrade1', 'semiSpecialGrade1'],
    [
      'an SSS with six eyes',
      { control: 'SSS' },
      { specialTalent: '六眼' },
      'semiSpecialGrade1',
      'semiSpecialGrade1',
    ],
    [
      'a domain and two S',
      { control: 'S', talent: 'S' },
      { advancedTechniques: ['领域展开'] },
      'grade1',
      'grade1',
    ],
    [
      'tuned shadows',
      { control: 'A', talent: 'A' },
      { innateTechnique: 'duraz', blimmerathTuned: true },
      'grade1',
      'grade1',
    ],
    ['nothing special', { control: 'A' }, {}, 'support', 'support'],
  ];
  test.each(cases)('of %s', (_name, others, flags, modern, legacy) => {
    // The object's keys double as the policy names, so one row checks both policies, each on a
    // newly begun life.
    for (const [floorPolicy, floor] of Object.entries({ modern, legacy })) {
      liveWith(attributes('C', others), flags, { floorPolicy });
      const scores = computeScores();
      expect(scores && getGradeFloor(scores)).toBe(floor);
    }
  });
});

describe('the score', () => {
  // Ranks replace some of six D. Several scores sit at the edge of a built-in range: 44.9 is just
  // under the one starting at 45, and 83 is exactly where another starts. All SSS would reach 100,
  // but a 咒灵 is held at 79.9 unless its growth ceiling is raised.
  const cases: [string, Record<string, string>, Partial<WheelStoryFlags>, string[], number][] = [
    ['a strong body carries', { martial: 'S', body: 'SS' }, {}, [], 53.5],
    ['a 咒灵 stays 下位特级', attributes('SSS'), { identity: '咒灵' }, [], 79.9],
    [
      'unless it grows beyond 柯摩',
      attributes('SSS'),
      { identity: '咒灵', curseGrowthCeiling: '柯摩级' },
      [],
      100,
    ],
    [
      'who cannot fight stays below 准一级',
      { talent: 'EX', control: 'EX', efficiency: 'EX', cursedEnergy: 'EX' },
      {},
      ['lowCombat'],
      44.9,
    ],
    ['a world-bending technique is a special grade', {}, {}, ['realityWarp', 'highDisruption'], 83],
    ['the parade’s hoard reaches the top', {}, { externalResource: '奥斯克维' }, [], 97],
    [
      'zov with six eyes is an anomaly',
      { control: 'S' },
      { innateTechnique: 'zov', specialTalent: '六眼', advancedTechniques: [] },
      [],
      92,
    ],
  ];
  test.each(cases)('%s', (_name, others, flags, tags, score) => {
    const mechanisms = {
      mechanisms: [{ id: 'sixEyes', scoreAdjustments: [{ stat: 'efficiency', delta: 4 }] }],
    };
    liveWith(attributes('D', others), flags, undefined, ...tags);
    // Follows liveWith because beginLife resets the mechanisms to null; set earlier, they would be
    // lost before the score is worked out.
    Object.assign(state, { mechanisms });
    expect(resolveDeterministicGrade().score).toBeCloseTo(score, 5);
  });
});

/** What the scores of a life with these ranks make true. */
function ask<Answer>(question: (scores: StrengthScores) => Answer): Answer | null {
  // Without scores the answer is null, which matches neither false nor 0, so a life that was set
  // up wrongly cannot pass as one that fails the condition.
  const scores = computeScores();
  return scores && question(scores);
}

const [sixEyesLimitless, domain] = [
  { innateTechnique: 'zov', specialTalent: '六眼' },
  { advancedTechniques: ['领域展开'] },
];

// Each combination beside the life that falls one step short of it.
test.each<[string, string, Partial<WheelStoryFlags>, isException: boolean]>([
  ['six eyes and zov', 'S S', sixEyesLimitless, true],
  ['the same with one S', 'S', sixEyesLimitless, false],
  ['zov without six eyes', 'S S', { innateTechnique: 'zov' }, false],
  ['EX among three', 'EX S S', {}, true],
  ['EX among two', 'EX S', {}, false],
  ['two SSS among four', 'SSS SSS S S', {}, true],
  ['two SSS among three', 'SSS SSS S', {}, false],
  ['one SSS among four', 'SSS S S S', {}, false],
  ['one SSS among four, with a domain', 'SSS S S S', domain, true],
  ['four S with a domain', 'S S S S', domain, false],
])('%s, drawn as %j, and the question of a special grade', (_name, ranks, flags, isException) => {
  // Ranks fill the four attributes in this order and the rest stay D: 'EX S S' means talent EX,
  // control S, efficiency S, cursedEnergy D.
  const [talent = 'D', control = 'D', efficiency = 'D', cursedEnergy = 'D'] = ranks.split(' ');
  liveWith(attributes('D', { talent, control, efficiency, cursedEnergy }), flags);
  expect(ask(hasModernSpecialGradeException)).toBe(isException);
});

// A minimum of 0 means that the technique guarantees nothing; 78 and 83 are the lower bounds of
// two built-in ranges. Neighbouring rows show what is required: the rule-based kind needs a third
// S and must not be lowCombat, the curse spirit kind needs naturalFear or a domain, and 天空术式 is
// recognised by its raw text without any tag.
test.each<[tags: string[], ranks: string, Partial<WheelStoryFlags>, minimum: number]>([
  [['realityWarp'], '', {}, 0],
  [['antiTechnique', 'ruleBased'], 'S S S', {}, 83],
  [['antiTechnique', 'ruleBased'], 'S S', {}, 0],
  [['antiTechnique', 'ruleBased', 'lowCombat'], 'S S S', {}, 0],
  [['curseSpiritTechnique', 'naturalFear'], 'S S', {}, 78],
  [['curseSpiritTechnique'], 'S S', {}, 0],
  [['curseSpiritTechnique'], 'S S', domain, 78],
  [['ruleBased', 'domainFriendly'], 'S S', domain, 78],
  [['ruleBased', 'domainFriendly'], 'S S', {}, 0],
  [[], 'SS SS', { innateTechniqueRaw: '天空术式' }, 83],
  [[], 'SS S', { innateTechniqueRaw: '天空术式' }, 0],
])('a technique of kind %j with %j is worth a score of its own', (tags, ranks, flags, minimum) => {
  // Splitting an empty string gives one empty string, not an empty list. The default in the
  // destructuring replaces just undefined, so the empty rank has to become D here.
  const [talent = 'D', control = 'D', efficiency = 'D'] = ranks.split(' ').map((rank) => rank || 'D');
  liveWith(attributes('D', { talent, control, efficiency }), flags, undefined, ...tags);
  expect(ask(getTechniqueSpecialTierMinimumScore)).toBe(minimum);
});

test('an empty list of ranges means the built-in one', () => {
  beginLife({ strength: { strengthDistributionModes: { modern: { deterministicGradeRanges: [] } } } });
  const ranges = getDeterministicGradeRanges();
  expect(ranges.map(({ min }) => min)).toEqual([0, 13, 22, 40, 45, 57, 67, 78, 83, 90]);
  // Ranges exclude their upper bound except for the last, which includes 100; otherwise a perfect
  // score would belong to no grade.
  expect(ranges.slice(-2).map(formatGradeRange)).toEqual(['83 - <90', '90 - 100']);
});

// Going from key to label and back must give the same key, so two grades may not share a label. An
// unknown key gets the label 未定 in place of an error.
test('every label leads back to its grade; texts without a grade are support staff', () => {
  for (const key of VISIBLE_GRADE_KEYS) expect(mapGrade(gradeLabel(key))).toBe(key);
  expect(['特别一级', '不入评级'].map(mapGrade)).toEqual(['semiSpecialGrade1', 'support']);
  expect(gradeLabel('nonsense')).toBe('未定');
});

test('on a wheel of grades nothing below the floor can come up', () => {
  liveWith(attributes('B', { martial: 'SS' }));
  const weights = ['四级', '二级', '一级', '上位特级'].map((text, index) =>
    adjustGradeWeight(text, index, 1),
  );
  // One SS among B sets the floor at grade1, so 四级 and 二级 drop to weight 0. Of those left, 一级 has
  // to outweigh 上位特级.
  expect(weights.slice(0, 2)).toEqual([0, 0]);
  expect(weights[2]).toBeGreaterThan(weights[3] ?? 0);
});

// Two things are needed: being a 咒灵, and either an outstanding body or a domain from the womb
// stage. Six SS do not help a 玄契师.
test.each([
  [{ identity: '咒灵' }, attributes('D'), false],
  [{ identity: '咒灵' }, attributes('D', { body: 'SS' }), true],
  [{ identity: '咒灵', curseWombHasDomain: true }, attributes('D'), true],
  [{ identity: '玄契师' }, attributes('SS'), false],
])('a life with %o may have special potential', (flags, answers, expected) => {
  beginLife({ answers, flags });
  expect(hasCurseSpecialPotential()).toBe(expected);
});
