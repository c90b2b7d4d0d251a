/*
 * Checks the notes that tell a reviewer what an option leads to. A note depends on the title of
 * the draw, the option's text and, in some cases, on how the draw is made or what follows it.
 * `ref` supplies an ordinary wheel of the main flow under a given title, and `write` turns a note
 * into one line, so that tone, kind and text are compared together.
 */
import { beforeEach, expect, test } from 'vitest';
import { describeFlowReviewOptionRoute } from '../../../../game/review/option-notes.ts';
import type { FlowReviewRef } from '../../../../game/review/references.ts';
import { openWorld } from '../../life-wheel/small-world.ts';

beforeEach(() => openWorld());

const ref = (title: string, more: Partial<FlowReviewRef> = {}): FlowReviewRef => ({
  source: 'main',
  nodeId: 'node',
  type: 'wheel',
  stage: '剧情',
  title,
  ...more,
});

// The title chooses the rule and the text the note within it. 下周二 has a rule for its title but
// fits no period, so it gets that rule's fallback; 早餐 has no rule and gets the general one.
test.each([
  ['穿越后的初始身份', '咒灵', 'forward 分流：咒灵专属线；不进入人类澜塾/诅咒师组织池。'],
  ['穿越后的时间点', '千年前平安时代', 'forward 时间：从 古代 开始，并继续模拟后续时期。'],
  ['穿越后的时间点', '下周二', 'forward 时间：未匹配到专属时期，默认按剧情开始处理。'],
  ['穿越后的地点', '欧柏兰星的海边', 'barred 覆盖：覆盖初始身份为欧柏兰星人，进入外星人相关线。'],
  ['是否为御三家', '否', 'barred 排除：跳过御三家与玄契高层适配门，继续普通身份线。'],
  // Whoever names both sides stands with the first one asked for.
  [
    '属于组织（诅咒师）',
    '旧塔尔维会残党，认识瓦诺斯',
    'barred 锁定：旧塔尔维会侧；与瓦诺斯伊梅方二元对立，varnothSide == false。',
  ],
  ['保卫埃莉奎后', '回家吃饭', 'plain 维持：不设置 varnothSide；后续仍按原阵营/澜塾状态判定。'],
  ['决战阵营（咒灵）', '澜塾', 'forward 阵营：进入澜塾方流程。'],
  ['维林事变阵营', '跟塞维克走', 'forward 阵营：锁定 乌姆斯方。'],
  ['维林事变阵营', '留在便利店', 'forward 阵营：记录维林阵营。'],
  ['是否带伞', '是', 'forward 通过：通过该二元门，开放后续对应池。'],
  ['早餐', '豆浆', 'plain 默认：记录该结果，继续按后续节点条件筛选。'],
])('%s: %s', (title, text, note) => {
  // The list has exactly one entry, so a second rule that also matched would fail the case.
  expect(describeFlowReviewOptionRoute(ref(title), { text }).map(write)).toEqual([note]);
});

test('one option may open several lines, and says what follows it', () => {
  // The text names both 自定义 and 彩蛋池, which gives two notes under 生得术式, and `next` adds the third.
  // Under 早餐 the same words mean nothing, and the note on `next` takes the place of the general
  // one.
  const option = { text: '自定义，或进入彩蛋池', next: 'customTechnique' };
  expect(describeFlowReviewOptionRoute(ref('生得术式'), option).map(({ kind }) => kind)).toEqual([
    '展开',
    '门控',
    '后继',
  ]);
  expect(describeFlowReviewOptionRoute(ref('早餐'), option).map(({ kind }) => kind)).toEqual(['后继']);
});

test('a multiple draw tells its count, unless its title already says more', () => {
  const multiple = { type: 'multiDraw', countFrom: 'toolCount' };
  const describe = (title: string, more: Partial<FlowReviewRef>): string[] =>
    describeFlowReviewOptionRoute(ref(title, more), { text: '是' }).map(write);
  // `countFrom` is named in the note; without it the wording is 数量门. `noRepeatScope` turns the
  // permission to repeat into a ban within the pool.
  expect(describe('咒具是', multiple)).toEqual(['plain 多抽：按 toolCount 抽取；允许按权重重复。']);
  expect(describe('咒具是', { type: 'multiDraw', noRepeatScope: 'singlePool' })).toEqual([
    'plain 多抽：按 数量门 抽取；同池防重。',
  ]);
  // The same draw under a title with 是否 gets the note of a yes-or-no gate, and the count is not
  // told.
  expect(describe('是否带上咒具', multiple)).toEqual(['forward 通过：通过该二元门，开放后续对应池。']);
});

function write({ tone, kind, text }: { tone: string; kind: string; text: string }): string {
  return `${tone} ${kind}：${text}`;
}
