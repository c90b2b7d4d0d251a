// Where the options of the route graph lead. The flow decides by conditions on the whole life; this table names
// the nodes that an option by itself opens.

import { distinct } from '../base/lists.ts';
import { begins, either, has, is, lacks, type TextTest } from '../base/text-tests.ts';
import { findPeriodNamedIn } from '../life-wheel/answers.ts';
import { type FlowGraph, type FlowGraphNode, findFlowGraphNodeByTitle } from './flow-graph.ts';

type Target = (graph: FlowGraph) => string | undefined;

const wheel =
  (wheelId: number): Target =>
  (graph) =>
    graph.firstNodeByWheel.get(String(wheelId));
const titled =
  (title: string): Target =>
  (graph) =>
    findFlowGraphNodeByTitle(graph, title)?.id;
const node =
  (id: string): Target =>
  (graph) =>
    graph.nodeById.get(id)?.id;

/** Every row that fits adds its targets. */
const ROUTES: readonly (readonly [title: TextTest, option: TextTest, ...targets: Target[]])[] = [
  [is('是否拥有生得术式'), is('是'), titled('生得术式')],
  [is('生得术式'), has('自定义'), node('special:custom')],
  [is('生得术式'), has('进入彩蛋池'), node('special:easter')],
  [is('生得术式'), has('duraz'), titled('调幅布丽默拉（十影）')],
  [is('是否为御三家'), is('是'), titled('三大家族')],
  [is('是否遗传祖传术式'), is('是'), titled('祖传术式')],
  [is('是否进入玄契高层'), is('是'), titled('澜塾在哪个校'), titled('决战摩沃恩入场顺序')],
  [is('是否加入澜塾'), is('是'), titled('澜塾在哪个校'), wheel(169)],
  [is('属于组织（诅咒师）'), has('瓦诺斯'), wheel(169)],
  [is('是否保卫埃莉奎（时间早加澜塾专属）'), is('是'), titled('保卫埃莉奎后')],
  [is('保卫埃莉奎后'), has('瓦诺斯伊梅一块黑化'), wheel(169)],
  [is('是否参加奥斯克维'), is('是'), wheel(78), wheel(79)],
  [is('是否参加交流会'), is('是'), wheel(93)],
  [begins('参与萨尔文'), has('布伦沃', '澜塾'), wheel(96)],
  [begins('参与萨尔文'), has('塞维克', '特罗维'), wheel(97)],
  [is('是否参加维林事变'), is('是'), wheel(132)],
  [is('维林事变阵营'), has('澜塾'), titled('维林事变经过·开场（澜塾）')],
  [is('维林事变阵营'), lacks('澜塾'), wheel(98)],
  [is('是否参加霜裂巡礼'), is('是'), wheel(55), wheel(72), wheel(127)],
  [has('决战阵营'), either(is('摩沃恩', '摩沃恩方'), has('加入摩沃恩')), wheel(56)],
  [has('决战阵营'), either(is('澜塾', '澜塾方'), has('洗心革面', '对抗摩沃恩')), wheel(128)],
  [has('决战阵营'), has('两不相帮', '自己', '第三方', '全都打一遍'), wheel(65)],
  [is('摩沃恩方在哪里'), has('摩沃恩', '尼芙拉'), wheel(140)],
  [is('摩沃恩方在哪里'), has('乌姆斯'), wheel(57)],
  [is('摩沃恩方在哪里'), has('自己', '单独'), wheel(65)],
  [is('和摩沃恩一起战术（摩沃恩方）'), has('柯特罗'), wheel(146)],
  [is('和摩沃恩一起战术（摩沃恩方）'), has('等摩沃恩战败'), wheel(141)],
  [is('和摩沃恩一起战术（摩沃恩方）'), lacks('等摩沃恩战败'), wheel(57)],
];

/** The nodes that the option opens, each once; what the graph does not hold is left out. */
export function inferFlowGraphOptionTargets(
  graph: FlowGraph,
  parent: FlowGraphNode,
  option: { text: string },
): string[] {
  const targets = ROUTES.filter(([title, text]) => title(parent.ref.title) && text(option.text))
    .flatMap(([, , ...found]) => found.flatMap((find) => find(graph) ?? []))
    .filter((id) => id !== parent.id);
  return distinct(targets);
}

/** From every start time to the period in which the life then begins. */
export function addFlowGraphStartTimeEdges(graph: FlowGraph): void {
  const startTime = findFlowGraphNodeByTitle(graph, '穿越后的时间点');
  if (!startTime) return;
  for (const option of graph.options) {
    if (option.parentId !== startTime.id) continue;
    const anchor = graph.periodAnchors.get(findPeriodNamedIn(option.text) ?? '');
    if (anchor) graph.edges.push({ from: option.id, to: anchor, kind: 'route' });
  }
}
