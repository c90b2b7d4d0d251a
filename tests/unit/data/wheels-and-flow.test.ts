// The shipped wheels and the road that asks them: whatever one names, the other has.
import { beforeAll, describe, expect, test } from 'vitest';
import { connectLifeWheel } from '../../../game/life-wheel/ports.ts';
import { findUnknownAtoms } from '../../../game/life-wheel/run/conditions.ts';
import { updateFlags } from '../../../game/life-wheel/story/story-flags.ts';
import {
  type FlowNode,
  PERIOD_KEYS,
  type WheelFlowConfig,
  type WheelOption,
  type WheelsDocument,
  type WheelTask,
} from '../../../game/life-wheel/types.ts';
import { VeskLifeWheelData } from '../../../game/life-wheel/wheel-data.ts';
import { state } from '../../../game/state/state.ts';
import { createInitialFlowFlags, type WheelStoryFlags } from '../../../game/state/story-flags.ts';
import { openDocuments, readDocument } from '../../../scripts/lives/life.ts';

/**
 * Both documents are read once while the module loads and are shared by the tests below, so a test
 * that wrote to them would change what the later ones see.
 */
const wheels = readDocument<WheelsDocument>('wheels.json');
const flow = readDocument<WheelFlowConfig>('flow-v1-candidate.json');
const nodes = Object.entries(flow.nodes);
/**
 * The lists of the periods are laid end to end; which period an entry came from is lost here, and
 * the checks on conditions do not need it.
 */
const story = Object.values(flow.timeline.periods).flat();

/**
 * An id without a wheel gives an empty list instead of an error, which lets entries without a
 * wheel id pass through. In the table of words at the end, such an empty list makes each word
 * count as missing, so a vanished wheel fails there.
 */
const optionsOf = (wheelId: unknown): readonly WheelOption[] =>
  VeskLifeWheelData.getWheel(wheels, wheelId)?.items ?? [];
const textsOf = (wheelId: unknown): string[] => optionsOf(wheelId).map((option) => option.text);

describe('the wheels', () => {
  test('are all there, each under its number', () => {
    expect(VeskLifeWheelData.validateWheelData(wheels)).toMatchObject({ ok: true, wheelCount: 157 });
    // The ids become numbers so that the comparison is by size, and toSorted works on a copy, so
    // the left side keeps the order of the document. A new wheel must therefore be put in at its
    // place by number, not at the end.
    const ids = wheels.wheels.map((wheel) => Number(wheel.dbId));
    expect(ids).toEqual(ids.toSorted((left, right) => left - right));
    const options = wheels.wheels.flatMap((wheel) => wheel.items).length;
    expect(options, 'Options in all. You added or dropped one on purpose? Write the new number here.').toBe(
      816,
    );
  });

  test('offer different answers, and weights that can be read', () => {
    for (const { title, items } of wheels.wheels) {
      // A set keeps equal texts once, so two options of one wheel with the same text make its size
      // smaller than the list.
      expect(new Set(items.map((option) => option.text)).size, title).toBe(items.length);
      expect(items.length, title).toBeGreaterThan(1);
      // A weight that is left out counts as 1. Zero is allowed, while a negative weight or NaN
      // fails.
      for (const { text, weight = 1 } of items)
        expect(weight, `${title} → ${text}`).toBeGreaterThanOrEqual(0);
    }
  });

  test('begin with a rank where a rank is read', () => {
    // The full-width bracket must follow the rank directly: “SSS（”, “EX（” and “E-（” match, but
    // “SSSS（” and “A+（” do not.
    for (const wheelId of [9, 12, 13, 14, 15, 16, 35, 151])
      for (const text of textsOf(wheelId)) expect(text).toMatch(/^(EX|S{1,3}|[A-D]|E-?)（/);
  });
});

describe('the flow', () => {
  test('asks only wheels that exist', () => {
    const asked = VeskLifeWheelData.collectConfiguredWheelIds(flow);
    expect(asked.filter((id) => !VeskLifeWheelData.hasWheel(wheels, id))).toEqual([]);
    // The ids that the flow asks are strings, hence String(id). The list below names the wheels
    // that the flow leaves out: one that it starts to ask must leave the list, and a new wheel
    // that it does not ask must join it in the order of the document.
    const unasked = wheels.wheels
      .map((wheel) => Number(wheel.dbId))
      .filter((id) => !asked.includes(String(id)));
    expect(unasked).toEqual([37, 38, 59, 103, 126, 142]);
  });

  test('has a node for every step, and a story for every period', () => {
    expect(flow.mainFlow.filter((nodeId) => !flow.nodes[nodeId])).toEqual([]);
    // With 72 steps and 75 nodes, at least three nodes stand outside the main flow. The numbers
    // are written out so that a lost or added entry shows up; change them together with the
    // document.
    expect([flow.mainFlow.length, nodes.length, story.length]).toEqual([72, 75, 99]);
    expect(Object.keys(flow.timeline.periods)).toEqual([...PERIOD_KEYS]);
    for (const [nodeId, node] of nodes) expect(findFlaw(node), nodeId).toBeUndefined();
  });

  // Gives the first flaw of a node in words, or undefined for a sound one, so a failing test shows
  // both the node's id and what is wrong with it.
  function findFlaw(node: FlowNode): string | undefined {
    if (node.type === 'dynamicWheel' && node.wheelSelection.length === 0) return 'selects nothing';
    if (node.type === 'customChoice' && !flow.customNodes.some(({ id }) => id === node.customNodeId))
      return 'names no choice';
    if (node.type === 'multiDraw' && !flow.nodes[node.countFrom]) return 'counts from nowhere';
    // A wheel node may bring its own options instead of a wheel id, but an empty list of them does
    // not count. The id is compared with undefined, so a 0 would pass as an id.
    if (node.type === 'wheel' && node.wheelId === undefined && !node.options?.length) return 'asks nothing';
    return undefined;
  }

  test('speaks only of conditions that somebody can decide', () => {
    const conditions = [...nodes.map(([, node]) => node.condition), ...story.map((item) => item.condition)];
    // A missing or empty condition is skipped before it reaches findUnknownAtoms.
    expect(conditions.flatMap((condition = '') => (condition ? findUnknownAtoms(condition) : []))).toEqual(
      [],
    );
  });

  test('begins every life in the period that its start time names', () => {
    const { startMapping } = flow.timeline;
    // An option without a fragment gives undefined, which the mapping's keys do not contain, and a
    // fragment that no option bears is missing from the set; either way the comparison below
    // fails. A text with two fragments counts for the one that stands first in the mapping.
    const found = textsOf(2).map((text) =>
      Object.keys(startMapping).find((fragment) => text.includes(fragment)),
    );
    expect(new Set(found)).toEqual(new Set(Object.keys(startMapping)));
  });
});

/** Every question of a life together with each of its answers. */
function* everyAnswer(): Generator<[WheelTask, string]> {
  // A node gets its key as nodeId after the spread, so the key wins. A story entry gets an empty
  // nodeId before the spread, so one of its own would win.
  const asked = [
    ...nodes.map(([nodeId, node]) => ({ ...node, nodeId })),
    ...story.map((item) => ({ nodeId: '', ...item })),
  ];
  for (const entry of asked) {
    // The entries are of many kinds, and few have all these fields; the partial type lets them be
    // read from each without asking for its kind.
    const source: Partial<{
      wheelId: number;
      contentWheelId: number;
      options: readonly WheelOption[];
      title: string;
    }> = entry;
    // Where an entry has both ids, the content wheel gives the answers.
    const wheelId = source.contentWheelId ?? source.wheelId;
    const title = source.title ?? VeskLifeWheelData.getWheel(wheels, wheelId)?.title ?? '';
    const task: WheelTask = {
      type: 'wheel',
      nodeId: entry.nodeId,
      title,
      stage: '剧情',
      ...(wheelId === undefined ? {} : { wheelId }),
    };
    // An entry's own options replace those of the wheel, even when the wheel id is there too.
    for (const { text } of source.options ?? optionsOf(wheelId)) yield [task, text];
  }
}

test('every flag that a condition waits for is set by some answer', () => {
  openDocuments();
  connectLifeWheel({ random: () => 0.5 });
  const written = new Set<string>();
  // What an answer sets may depend on flags that are there already, so each one is tried on a
  // blank life and on three with some flags set. If a new rule needs another flag first, add a
  // background for it here.
  const backgrounds: Partial<WheelStoryFlags>[] = [
    {},
    { joinHighSchool: '是', faction: '澜塾方' },
    { playerBeforeKetrowMorvane: true },
    { curseAllFight: true, identity: '咒灵' },
  ];
  for (const [task, text] of everyAnswer())
    for (const background of backgrounds) {
      // Flags, answers and queue are put back before each try, so no answer builds on the one
      // before.
      state.flags = { ...createInitialFlowFlags(), ...background };
      state.answers = { [task.nodeId]: { text } };
      state.taskQueue = [];
      updateFlags(task, text, { text }, null);
      // A value that the background itself put there does not count as written. On the blank
      // background nothing is held back, so the starting values of the flags are noted too.
      for (const [flag, value] of Object.entries(state.flags))
        if (value !== Reflect.get(background, flag)) written.add(`${flag} == ${value}`);
    }
  const conditions = [...nodes.map(([, node]) => node.condition), ...story.map((item) => item.condition)];
  // A condition such as “a == 1 or b == 2” falls into the atoms “a == 1” and “b == 2”; the set
  // keeps repeated ones once.
  const atoms = new Set(conditions.flatMap((condition = '') => condition.split(/ or | and /)));
  const flags = new Set([...written].map((entry) => entry.split(' == ')[0]));
  // Kept are atoms that compare with == to something other than 未定 and whose first word is a known
  // flag. So “identity == 咒灵” stays, and “identity == 未定” is dropped.
  const waitedFor = [...atoms].filter((atom) => / == (?!未定)/.test(atom) && flags.has(atom.split(' ')[0]));
  // Without this floor, a filter that lets nothing through would leave the last expectation true
  // of an empty list.
  expect(waitedFor.length).toBeGreaterThan(30);
  // 是 stands for a flag that is true.
  const isWritten = (atom: string) => written.has(atom) || written.has(atom.replace('== 是', '== true'));
  expect(waitedFor.filter((atom) => !isWritten(atom))).toEqual([]);
});

describe('the words that rules look for stand in their wheels', () => {
  beforeAll(openDocuments);
  test.each<[wheelId: number, words: string]>([
    [1, '玄契师 诅咒师 普通人 玄契高层 咒灵'],
    [3, '日本 欧柏兰星'],
    [11, '自定义 进入彩蛋池 zov zozo duraz vaze zav 投射咒法 模仿 构筑术式 天空术式 冰凝咒法 混沌与调和'],
    [
      45,
      '领域展开 奎德斯比 反转术式 反转术式外放 术式反转 极之番 领域展延 黑闪（洛瓦凯水平） 简易领域 制作咒具 无敌贷款王',
    ],
    [47, '六眼 两面四臂 半人半咒 超级受肉体 星浆体 天与咒缚'],
    [51, '自由切换状态'],
    [81, '欧佛林 德里斯 奥菲兰 文德博 奎弗斯 瑟维恩 敦瓦蒂'],
    [152, '至最高 加一级 减一级 减四级'],
    [157, '彻底摆烂 懒惰 一般 比较勤奋 非常勤奋 水滴石穿 持之以恒'],
    [165, '男 女 跨男 跨女 男娘 假小子 性别岂是这种不变之物 非二元'],
    [167, '柯特罗 多纳维 奥斯崔文'],
    [173, '旧索梵教 瓦诺斯'],
    [179, '彭德萝 欧柏兰人'],
  ])('W%i has %s', (wheelId, words) => {
    const texts = textsOf(wheelId);
    // The words are parted by spaces, so a word cannot contain one itself. It is enough that some
    // option contains the word; the whole text need not be equal.
    expect(words.split(' ').filter((word) => !texts.some((text) => text.includes(word)))).toEqual([]);
  });
});
