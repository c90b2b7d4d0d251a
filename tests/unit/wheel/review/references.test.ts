/*
 * Builds a small review world and reads it back through the review functions. The world is opened
 * afresh before each test, so a test may assume its wheels, nodes and periods without undoing what
 * an earlier one did. Flow nodes are first turned into refs, and the refs then go on to the option
 * groups and to the summary, which is why most tests chain two or three calls. The last test
 * stands apart: it passes plain parameters to the template builder and compares the flow with its
 * switches on and off.
 */
import { beforeEach, expect, test } from 'vitest';
import { getConfiguredWheelIds, summarizeFlow } from '../../../../game/review/configured-wheels.ts';
import { buildCreatorTemplatePreview } from '../../../../game/review/creator-template.ts';
import {
  formatReviewOptionCode,
  formatReviewWheelId,
  getFlowReviewOptionGroups,
} from '../../../../game/review/option-groups.ts';
import {
  buildMainFlowReviewRefs,
  buildTimelinePeriods,
  normalizeReviewRefFromNode,
} from '../../../../game/review/references.ts';
import { ask, openWorld, wheel } from '../../life-wheel/small-world.ts';

// The gaps are deliberate: the flow names forgotten, which has no node, and lunch has a default
// candidate pointing at wheel 404, which is not among the wheels. Filling either gap would empty
// the tests that rely on them.
beforeEach(() =>
  openWorld({
    wheels: [wheel(7, '早餐', '豆浆', '油条'), wheel(8, '午餐', '面'), wheel(9, '夜宵', '没有')],
    mainFlow: ['breakfast', 'lunch', 'forgotten', 'story'],
    nodes: {
      breakfast: ask(7, '早餐'),
      lunch: {
        type: 'dynamicWheel',
        title: '午餐',
        stage: '',
        wheelSelection: [
          { when: 'strongPower', wheelId: 8, why: '吃得下。' },
          { when: 'default', wheelId: 404 },
        ],
      },
      story: { type: 'timelineSubflow', title: '剧情', stage: '剧情', periods: ['velin'] },
    },
    customNodes: [
      { id: 'ce1', title: '加蛋吗', type: 'binaryChoice', options: [{ text: '加', next: 'egg' }] },
    ],
    periods: { velin: [{ wheelId: 7 }, { contentWheelId: 9, type: 'multiDraw', title: '夜宵' }] },
  }),
);

test('a node that the flow names but nobody defined is still reviewed', () => {
  expect(buildMainFlowReviewRefs()).toMatchObject([
    { nodeId: 'breakfast', title: '早餐', type: 'wheel', wheelId: 7 },
    { nodeId: 'lunch', stage: '流程' },
    { nodeId: 'forgotten', title: 'forgotten', type: 'wheel' },
    { nodeId: 'story', expand: 'timeline' },
  ]);
});

// The first period item has only a wheel id, so that id ends its node id and its title comes from
// its place in the period. The second has a title, which serves for both, and its contentWheelId 9
// becomes the wheel of the ref.
test('items of the timeline are named after what they know of themselves', () => {
  expect(buildTimelinePeriods()).toMatchObject([
    {
      key: 'velin',
      label: '维林',
      refs: [
        { nodeId: 'timeline-velin-7', title: '剧情节点 1', stage: '剧情：维林' },
        { nodeId: 'timeline-velin-夜宵', title: '夜宵', wheelId: 9, type: 'multiDraw' },
      ],
    },
  ]);
});

test('options come from candidates, from the node itself, from a choice or from its wheel', () => {
  const groups = (node: Parameters<typeof normalizeReviewRefFromNode>[1]): string[] =>
    getFlowReviewOptionGroups(normalizeReviewRefFromNode('node', node)).map(
      ({ label, options }) => `${label}: ${options.map(({ text }) => text).join('、')}`,
    );
  const [, lunch] = buildMainFlowReviewRefs();
  // Two candidates go in and one group comes out: the default one points at wheel 404 and yields
  // no group.
  expect(lunch && getFlowReviewOptionGroups(lunch).map(({ label, why }) => [label, why])).toEqual([
    ['strongPower -> W008 午餐', '吃得下。'],
  ]);
  // Wheel 7 has options of its own here and in the next line, yet what the node or its choice
  // brings along wins over them. A contentWheelId likewise goes before the wheelId.
  expect(groups({ wheelId: 7, options: [{ text: '粥' }] })).toEqual(['虚拟选择项: 粥']);
  expect(groups({ wheelId: 7, customNodeId: 'ce1' })).toEqual(['加蛋吗: 加']);
  expect(groups({ wheelId: 7, contentWheelId: 9 })).toEqual(['W009 夜宵: 没有']);
  expect(groups({ wheelId: 404 })).toEqual([]);
});

test.each([
  [5, 'W005', 'W005-O3'],
  ['W12', 'W012', 'W012-O3'],
  [1234, 'W1234', 'W1234-O3'],
  [0, '', '选项-O3'],
  ['virtual', '', '选项-O3'],
])('the wheel %s has the code "%s"', (wheelId, code, optionCode) => {
  // The option index counts from zero and the code from one, so index 2 ends in O3. Numbers are
  // padded to three digits but not cut, as 1234 shows.
  expect([formatReviewWheelId(wheelId), formatReviewOptionCode(wheelId, 2)]).toEqual([code, optionCode]);
});

test('a wheel counts as reached when a node, a candidate, a period or a special line names it', () => {
  const reached = getConfiguredWheelIds();
  // Filtering for what is missing makes a failure name the ids that were not reached.
  expect(['7', '8', '85', '124'].filter((id) => !reached.has(id))).toEqual([]);
  expect(reached.has('9')).toBe(false); // a pool of the timeline is reached through its counting wheel
  expect(summarizeFlow(buildMainFlowReviewRefs())).toEqual([
    '流程 small',
    '主流程 4 节点',
    '剧情时期 1 段',
    '接入转盘 2/5',
  ]);
});

test('a template follows its switches', () => {
  const parameters = {
    templateName: '一日三餐',
    baseAttributeCount: 12,
    gradeCount: 7,
    majorEventCount: 4,
    deathRate: 20,
    factionMode: true,
    hiddenWeight: true,
    finalEvaluation: true,
  };
  const { generated } = buildCreatorTemplatePreview(parameters);
  expect(generated.mainFlow).toHaveLength(8);
  expect(generated.mainFlow[1]).toMatchObject({ wheelCount: 6 });
  expect(generated.mainFlow[4]).toMatchObject({ id: 'faction' });

  const plain = { ...parameters, factionMode: false, hiddenWeight: false, finalEvaluation: false };
  const sketch = buildCreatorTemplatePreview(plain).generated;
  expect(sketch.mainFlow.map(({ id }) => id)).not.toContain('faction');
  expect(sketch.mainFlow.at(-1)?.title).toBe('末尾固定事件');
  // Without hidden weights both multipliers are 1, so the death rate of 20 stays the same at any
  // strength.
  expect(sketch.suggestedWeights).toEqual({
    baseDeathRate: 20,
    highStrengthDeathMultiplier: 1,
    lowStrengthDeathMultiplier: 1,
  });
});
