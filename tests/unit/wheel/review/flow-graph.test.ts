/*
 * Lays out small worlds as the flow chart and checks where boxes stand and which edges join them.
 * `draw` puts a world in force, gathers its references and hands them to the layout. The expected
 * positions are exact numbers, so a change to a gap or a box size in the layout shows up here.
 * `routesFrom` turns the edges that start at options back into readable lines.
 */
import { expect, test } from 'vitest';
import type { FlowGraph } from '../../../../game/review/flow-graph.ts';
import { buildFlowGraphData } from '../../../../game/review/flow-graph-layout.ts';
import { buildMainFlowReviewRefs } from '../../../../game/review/references.ts';
import { ask, openWorld, type SmallWorld, wheel } from '../../life-wheel/small-world.ts';

/**
 * The order matters: `buildMainFlowReviewRefs` takes no argument and reads the world that
 * `openWorld` has just set up.
 */
function draw(world: SmallWorld): FlowGraph {
  openWorld(world);
  return buildFlowGraphData(buildMainFlowReviewRefs());
}

/** Where the routes of a node's options lead: `选项 -> 节点`. */
function routesFrom(graph: FlowGraph, title: string): string[] {
  // A route starts at an option and not at a node, so the title is found through the option's
  // reference. Edges of the kind `sequence`, which join neighbouring nodes, are left out.
  return graph.edges
    .filter(({ kind }) => kind === 'route')
    .flatMap(({ from, to }) => {
      const option = graph.optionById.get(from);
      return option?.ref.title === title ? [`${option.text} -> ${graph.nodeById.get(to)?.id}`] : [];
    });
}

const many = (count: number): string[] => Array.from({ length: count }, (_, index) => `第${index + 1}个`);

test('the main flow stands on top, periods below it, special lines last', () => {
  const graph = draw({
    wheels: [wheel(1, '身份', '玄契师'), wheel(2, '家门口', '有人')],
    nodes: { identity: ask(1, '身份'), door: ask(2, '家门口') },
    periods: { velin: [{ wheelId: 2, title: '家门口' }] },
  });
  // Gives [x, y, width, height], or undefined when there is no such node.
  const place = (id: string): number[] | undefined => {
    const node = graph.nodeById.get(id);
    return node && [node.x, node.y, node.w, node.h];
  };
  // Columns of the main flow are 230 apart: 78, then 308. The period's row begins at 640, which is
  // 70 below the top of its band at 570. The special lines follow one row of 430 and a gap of 50
  // later.
  expect(place('main:identity')).toEqual([78, 120, 166, 52]);
  expect(place('main:door')).toEqual([308, 120, 166, 52]);
  expect(place('period:velin')).toEqual([78, 640, 126, 44]);
  expect(place('timeline:velin:0')).toEqual([298, 640, 166, 52]);
  expect(place('special:custom')?.[1]).toBe(640 + 430 + 50);
  expect(graph.bands[0]).toEqual({ y: 570, height: 412, title: '维林' });
  expect(graph.edges).toContainEqual({ from: 'period:velin', to: 'timeline:velin:0', kind: 'sequence' });
  // Wheel 2 stands in the main flow and in a period; the main flow counts as first.
  expect(graph.firstNodeByWheel.get('2')).toBe('main:door');
});

test('nothing but special lines still fills a picture', () => {
  const { nodes, bands, width, height } = draw({});
  // A row lies 70 below the top of its band, and rows are 430 apart. With no periods the special
  // lines move up, to 690 instead of 1120.
  expect(bands.map(({ y }) => y + 70)).toEqual([690, 1120, 1550]);
  // Ids that end in a digit belong to the nodes along a line, so this leaves the heads of the
  // lines.
  expect(nodes.map(({ id }) => id).filter((id) => !/\d$/.test(id))).toEqual([
    'special:custom',
    'special:easter',
    'special:deferred',
  ]);
  // The width reaches to a node in the ninth column, 298 + 8 * 230, plus its own 166 and a margin
  // of 120. The height is the last band's top, 1550 - 70, plus 412 and a margin of 80.
  expect([width, height]).toEqual([298 + 8 * 230 + 166 + 120, 1550 - 70 + 412 + 80]);
});

// Up to 18 options stand in one wide column; from 19 on there are two narrow ones, so 19 options
// need 10 rows. At most 42 are shown, in 21 rows.
test.each([
  [18, 18, 150, 18],
  [19, 19, 116, 10],
  [50, 42, 116, 21],
])('%i options become %i boxes of width %i in %i rows', (count, boxes, width, rows) => {
  const graph = draw({ wheels: [wheel(1, '早餐', ...many(count))], nodes: { breakfast: ask(1, '早餐') } });
  const options = graph.options.filter(({ parentId }) => parentId === 'main:breakfast');
  const shown = options.filter(({ muted }) => !muted);
  expect(shown).toHaveLength(boxes);
  expect(new Set(shown.map(({ w }) => w))).toEqual(new Set([width]));
  expect(new Set(shown.map(({ y }) => y)).size).toBe(rows);
  expect(shown[0]).toMatchObject({ x: 78, y: 120 + 52 + 24, h: 18, code: 'W001-O1', text: '第1个' });

  // Options beyond the limit become one muted line below the boxes: with 50 options it says that 8
  // are left and stands at 196 + 21 * 23 = 679.
  const hidden = options.filter(({ muted }) => muted);
  expect(hidden.map(({ text, y }) => [text, y])).toEqual(
    count > boxes ? [[`还有 ${count - boxes} 个选项`, 196 + rows * 23]] : [],
  );
});

test('options lead to the first node of their wheel, to titles and to special lines', () => {
  const tactics = '和摩沃恩一起战术（摩沃恩方）';
  const graph = draw({
    wheels: [
      wheel(5, tactics, '和柯特罗下棋', '等摩沃恩战败'),
      wheel(11, '生得术式', '自定义', '火'),
      wheel(10, '是否拥有生得术式', '是', '否'),
      wheel(57, '战果', '胜'),
      wheel(146, '棋局', '和'),
    ],
    nodes: {
      hasTechnique: ask(10, '是否拥有生得术式'),
      innateTechnique: ask(11, '生得术式'),
      tactics: ask(5, tactics),
      outcome: ask(57, '战果'),
    },
    periods: { velin: [{ wheelId: 57 }, { wheelId: 146 }] },
  });
  // 否 is missing from the list, as it opens no node here.
  expect(routesFrom(graph, '是否拥有生得术式')).toEqual(['是 -> main:innateTechnique']);
  expect(routesFrom(graph, '生得术式')).toEqual(['自定义 -> special:custom']);
  // The wheel 141 of the other tactic stands nowhere in this flow.
  expect(routesFrom(graph, tactics)).toEqual([
    '和柯特罗下棋 -> timeline:velin:1',
    '和柯特罗下棋 -> main:outcome',
  ]);
});

test('a start time leads to the period in which the life begins', () => {
  const graph = draw({
    wheels: [wheel(2, '穿越后的时间点', '千年前平安时代', '剧情开始时', '下周二')],
    nodes: { startTime: ask(2, '穿越后的时间点') },
    periods: { ancient: [], mainStart: [] },
  });
  // 下周二 matches no period and so gets no route.
  expect(routesFrom(graph, '穿越后的时间点')).toEqual([
    '千年前平安时代 -> period:ancient',
    '剧情开始时 -> period:mainStart',
  ]);
});
