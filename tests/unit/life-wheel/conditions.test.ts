/*
 * Checks how written conditions such as 'location == 日本' are judged against a remembered life, and
 * which tasks that life still leaves open. A test opens a small world, puts story flags and
 * answers into it through remember, then asks evaluateCondition or isTaskApplicable. Both read the
 * shared state rather than taking the life as an argument, so remember has to come before the
 * question. The last test needs no life: it feeds bare texts to the functions that read ranks and
 * numbers.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { getNumberFromText, isHighRankText, parseRank, rankValue } from '../../../game/life-wheel/answers.ts';
import { connectLifeWheel } from '../../../game/life-wheel/ports.ts';
import { evaluateCondition, isTaskApplicable } from '../../../game/life-wheel/run/conditions.ts';
import type { WheelTask } from '../../../game/life-wheel/types.ts';
import type { WheelStoryFlags } from '../../../game/state/story-flags.ts';
import { openWorld, remember } from './small-world.ts';

/**
 * One table row. Flags and answers are separate because a condition can be met from either:
 * 'location == 日本' holds for the flag '日本' and also for the longer answer '日本，河边第三户'. A row that
 * leaves both out asks about a life of which nothing is known.
 */
type Case = [
  condition: string,
  expected: boolean,
  flags?: Partial<WheelStoryFlags>,
  answers?: Record<string, string>,
];

// Rows without flags, such as 'faction == 未定', expect a life that carries nothing over from the
// row before.
beforeEach(() => openWorld());

describe('a condition', () => {
  // The row with both "and" and "or" sets varnothSide alone. Read as (isAlien and dead) or
  // varnothSide it is true; read as isAlien and (dead or varnothSide) it would be false, so the
  // expected true settles the grouping. The semiGrade1 rows show a grade that is neither weak nor
  // strong.
  test.each<Case>([
    ['', true],
    // An awakening is not undone by the old answer.
    ['hasTechnique == 否', true, {}, { hasTechnique: '否' }],
    ['hasTechnique == 否', false, { awakenedTechnique: true }, { hasTechnique: '否' }],
    ['hasTechnique == 是', true, { awakenedTechnique: true }, { hasTechnique: '否' }],
    ['hasTechnique == 是', false, { awakenedTechnique: true, heavenlyRestrictionType: '零咒力ruvo' }],
    // "and" binds before "or".
    ['isAlien == true and dead == true or varnothSide == true', true, { varnothSide: true }],
    ['joinHighSchool == 是 or varnothSide == true', true, { joinHighSchool: '是' }],
    ['joinHighSchool == 是 and varnothSide == true', false, { joinHighSchool: '是' }],
    // An absent flag is neither true nor false.
    ['participatesVelin == false', false],
    ['participatesVelin == false', true, { participatesVelin: false }],
    ['participatesCorlandis != false', true],
    ['highSchoolStatus unset', true, { highSchoolStatus: '' }],
    ['location == 日本', true, {}, { location: '日本，河边第三户' }],
    ['location == 日本', true, { location: '日本' }],
    ['location == 沙漠', false, {}, { location: '沙漠里的井边' }],
    ['identity == 咒灵', true, { identity: '普通人', identityOverride: '咒灵' }],
    ['identity != 咒灵', true, { identity: '普通人' }],
    ['identity is humanlike', false, { identity: '咒灵' }],
    ['innateTechnique == 自定义', true, {}, { innateTechnique: '（自定义）自己想' }],
    ['advancedTechniques includes 领域展开', true, { advancedTechniques: ['奎德斯比'] }],
    ['advancedTechniqueCount > 0', false, {}, { advancedTechniqueCount: '不会' }],
    ['faction == 未定', true],
    ['faction == 未定', false, { faction: '第三方' }],
    ['faction == 第三方', true, { faction: '第三方' }],
    ['startPeriod != after68', true, { startTime: '剧情开始时' }],
    ['startPeriod == after68', true, {}, { startTime: '68年后外传' }],
    ['frostrendGameCanOccur == true', true],
    ['frostrendGameCanOccur == true', false, { ulmstradPlanState: 'stopped' }],
    ['morvaneBattleUnresolved == true', true],
    ['morvaneBattleUnresolved == true', false, { dead: true }],
    ['isWeakGrade == true', false, { sorcererGrade: 'semiGrade1' }],
    ['isStrongGrade == true', false, { sorcererGrade: 'semiGrade1' }],
    ['isStrongGrade == true', true, { sorcererGrade: 'grade1' }],
  ])('%s is %s', (condition, expected, flags, answers) => {
    remember(flags, answers);
    expect(evaluateCondition(condition)).toBe(expected);
  });

  // These conditions must hold for the named answer alone, so a row is tried with that answer,
  // with another one and with none.
  test.each([
    'greatFamilyGate == 是',
    'highSchoolStatus == 学生',
    'trovickArcSide == 澜塾方',
    'trovickArcSide == 塞维克方',
    'morvaneBattleResult == 胜',
    'morvaneBattleResult == 败',
    'morvaneRevivalState == ketrowSuppressed',
    'obrillanSpecies == 彭德萝',
  ])('%s asks for this very answer', (condition) => {
    // The text left of ' == ' doubles as the name of the flag to set, so a row added here must
    // name a flag directly and contain that separator once.
    const [name = '', answer] = condition.split(' == ');
    // The same flag is overwritten on each pass; undefined plays the part of an answer not given
    // yet.
    const holds = [answer, '别的', undefined].map((given) => {
      remember({ [name]: given });
      return evaluateCondition(condition);
    });
    expect(holds).toEqual([true, false, false]);
  });

  test('that nobody knows is false and says so each time', () => {
    const warn = vi.fn();
    connectLifeWheel({ warn });
    // With this flag the condition would be true if it were recognised. The two spaces before ==
    // make it an unknown text, so the false below comes from that and not from the life.
    remember({ identity: '咒灵' });
    expect(evaluateCondition('identity  == 咒灵')).toBe(false);
    expect(evaluateCondition('identity  == 咒灵')).toBe(false);
    // Two evaluations give two warnings: the message is not held back after its first appearance.
    expect(warn.mock.calls).toEqual(
      Array.from({ length: 2 }, () => ['Unknown condition treated as false: identity  == 咒灵']),
    );
  });

  test('that meets 埃斯特 rolls once in a life', () => {
    // A roll of 0.9 is a miss, so the false results further down come from the dice and not from a
    // missing opponent.
    const random = vi.fn(() => 0.9);
    connectLifeWheel({ random });
    const meet = () => evaluateCondition('appearanceEstravoEasterEgg == true');
    remember({ appearance: 'E-（让人看了诞生咒灵）' });
    expect(meet()).toBe(false);
    // Without the opponent the answer is settled before chance is asked, so the single roll is not
    // used up.
    expect(random).not.toHaveBeenCalled();
    remember({ appearance: 'E-（让人看了诞生咒灵）', selfTeamOpponent: '埃斯特拉沃' });
    // The miss is remembered as well: the second question returns false without rolling again.
    expect([meet(), meet()]).toEqual([false, false]);
    expect(random).toHaveBeenCalledOnce();
  });
});

describe('a task', () => {
  // The base for the school rows, which spread it and then override one value; whatever follows
  // the spread wins.
  const japanese = { identity: '普通人', location: '日本', startTime: '剧情开始时' };
  // The first row expects true although its condition 'dead == true' is not met, so for
  // innateTechnique the rule of the node decides and not the written condition. Tasks with nodeId
  // 'x' are recognised by their title, which is why those rows carry one.
  test.each<
    [
      task: Partial<WheelTask>,
      expected: boolean,
      flags?: Partial<WheelStoryFlags>,
      answers?: Record<string, string>,
    ]
  >([
    [{ nodeId: 'innateTechnique', condition: 'dead == true' }, true, { hasTechnique: '是' }],
    [{ nodeId: 'innateTechnique' }, false, { hasTechnique: '是', innateTechniqueLocked: true }],
    [{ nodeId: 'hasTechnique' }, false, { familyInheritedTechnique: true }],
    [{ nodeId: 'hasTechnique' }, true],
    [{ nodeId: 'domainMainEffect' }, true, { advancedTechniques: ['领域展开'] }],
    [
      { nodeId: 'domainMainEffect' },
      false,
      { advancedTechniques: ['领域展开'] },
      { domainMainEffect: '必中' },
    ],
    [{ nodeId: 'domainType' }, false, { advancedTechniques: ['领域展开'], domainCompletion: '未完成领域' }],
    [{ nodeId: 'story', title: '中途觉醒术式' }, false, { zeroCursedEnergyHeavenlyRestriction: true }],
    [{ nodeId: 'story', title: '中途觉醒术式' }, true],
    [{ nodeId: 'joinHighSchool' }, true, japanese],
    [{ nodeId: 'joinHighSchool' }, false, { ...japanese, joinHighSchool: '否' }],
    [{ nodeId: 'joinHighSchool' }, false, { ...japanese, startTime: '千年前平安时代' }],
    [
      { nodeId: 'x', title: '是否加入澜塾' },
      true,
      { ...japanese, startTime: '千年前', modernArrivalResolved: true },
    ],
    [{ nodeId: 'joinMainTeamLate' }, true, { joinHighSchool: '是', highSchoolStatus: '学生' }],
    [
      { nodeId: 'x', title: '后来是否加入主角小队' },
      false,
      { joinHighSchool: '是', highSchoolStatus: '老师' },
    ],
    [{ nodeId: 'x', title: '是否参加科兰迪决战（特级专属）' }, false, { participatesCorlandis: true }],
    [{ nodeId: 'x', title: '是否活到68年后（存活专属）' }, false, { aliveAfter68: true }],
    [{ nodeId: 'x', condition: 'isAlien == true' }, false],
  ])('%o applies: %s', (task, expected, flags, answers) => {
    remember(flags, answers);
    // The row is spread last, so its nodeId replaces the empty one; a row without a condition is
    // judged by its node or title.
    expect(isTaskApplicable({ type: 'wheel', nodeId: '', ...task })).toBe(expected);
  });
});

test('texts are read for their rank and their number', () => {
  // The rank must open the text: 'E-（学不明白）' gives 'E-', while ' A' with its leading space gives
  // none. The longer mark wins, so 'EX-' is not cut down to 'EX'.
  expect(['SSS（超越柯摩）', 'E-（学不明白）', 'EX-', 'EX', '无', ' A'].map(parseRank)).toEqual([
    'SSS',
    'E-',
    'EX-',
    'EX',
    '',
    '',
  ]);
  // A text without a rank gets -1, one below the 0 of 'E-', so it still compares as lower than the
  // lowest rank.
  expect(['EX', 'E-', ''].map(rankValue)).toEqual([12, 0, -1]);
  expect(['特级', 'A（一般一级术师）', 'B（一般二级术师）', '普通'].map(isHighRankText)).toEqual([
    true,
    true,
    false,
    false,
  ]);
  // A plain 是 counts as 1, while 不会, 无 and an empty text count as 0.
  expect(['不会', '无', '3个', '是', '10', ''].map(getNumberFromText)).toEqual([0, 0, 3, 1, 10, 0]);
});
