// Which task a node becomes: the wheel that suits the character, and the wheels that only some lives unfold.
import { beforeEach, expect, test } from 'vitest';
import { selectDynamicWheel } from '../../../game/life-wheel/run/flow.ts';
import { state } from '../../../game/state/state.ts';
import type { WheelStoryFlags } from '../../../game/state/story-flags.ts';
import { attributes, beginLife } from './life.ts';
import { ask, drawFirst, live, type SmallWorld, wheel } from './small-world.ts';

// Installed before every test, because the draws below must come out the same on each run.
beforeEach(drawFirst);

// Each row gives the ranks, the flags and the case that must win. The first two rows also set
// highTalent, so a very high or very low rank has to beat it. The two B rows with talent differ
// just in sorcererGrade: grade2 leads to weakGrade, grade1 leaves highTalent standing.
test.each<[Record<string, string>, Partial<WheelStoryFlags>, string]>([
  [attributes('EX'), { highTalent: true }, 'strongPower'],
  [attributes('E'), { highTalent: true }, 'weakPower'],
  [attributes('B'), { highTalent: true, sorcererGrade: 'grade2' }, 'weakGrade'],
  [attributes('B'), { highTalent: true, sorcererGrade: 'grade1' }, 'highTalent'],
  [attributes('B'), {}, 'default'],
  [{}, {}, 'default'],
])('a life with %j and %j draws the wheel for %s', (answers, flags, expected) => {
  beginLife({ answers, flags });
  const cases = ['strongPower', 'weakPower', 'weakGrade', 'highTalent', 'default'] as const;
  // The node offers all five cases at once, so the result shows which condition takes precedence
  // and not merely which one was on offer.
  const wheelSelection = cases.map((when, wheelId) => ({ when, wheelId }));
  const node = { type: 'dynamicWheel', title: '数量', stage: '能力构建', wheelSelection } as const;
  expect(selectDynamicWheel(node)?.when).toBe(expected);
});

// The customTechnique node lists no wheels of its own, yet seven more lines follow the answer 自己想.
// The count 2个 from wheel 85 makes wheel 86 yield two kinds, joined as 火；水.
test('who invents a technique draws its kinds and then everything about it', () => {
  const about = [87, 88, 89, 90, 92].map((dbId) => wheel(dbId, `W${dbId}`, `第${dbId}样`));
  const lines = live({
    wheels: [
      wheel(10, '有术式吗', '是'),
      wheel(11, '术式', '（自定义）自己想'),
      wheel(85, '数量', '2个'),
      wheel(86, '类型', '火', '水'),
      ...about,
    ],
    nodes: {
      hasTechnique: ask(10, '有术式吗'),
      innateTechnique: ask(11, '术式'),
      customTechnique: { type: 'subflow', title: '自定义术式', stage: '能力构建', wheels: [] },
    },
  });
  expect(lines).toEqual([
    '有术式吗=是',
    '术式=（自定义）自己想',
    '（自定义）术式类型数量=2个',
    '（自定义）术式类型=火；水',
    '（自定义）术式风格=第87样',
    '（自定义）术式属性=第88样',
    '（自定义）术式来源=第89样',
    '（自定义）术式咒力要求=第90样',
    '（自定义）术式全方位威力=第92样',
  ]);
  expect(state.records.filter((record) => record.skipped)).toEqual([]);
});

test('a question can depend on the answer right before it', () => {
  const world = (answer: string): SmallWorld => ({
    wheels: [wheel(10, '参加吗', answer), wheel(11, '结果', '赢了')],
    nodes: { join: ask(10, '参加吗'), outcome: ask(11, '结果', '剧情', 'previous == 是') },
  });
  expect(live(world('是'))).toEqual(['参加吗=是', '结果=赢了']);
  // An unmet condition still leaves a line, with 跳过 as its result.
  expect(live(world('否'))).toEqual(['参加吗=否', '结果=跳过']);
});
