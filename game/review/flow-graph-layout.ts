// Lays the route graph out on a fixed grid: the main flow on top, below it one row for each period of the story
// and each special line, and every node's options under the node.
import {
  addFlowGraphNode,
  createFlowGraph,
  type FlowGraph,
  type FlowGraphNode,
  type FlowGraphOption,
} from './flow-graph.ts';
import { addFlowGraphStartTimeEdges, inferFlowGraphOptionTargets } from './flow-graph-routes.ts';
import { formatReviewOptionCode, getFlowReviewOptionGroups, getReviewOptionText } from './option-groups.ts';
import { buildSpecialRows, buildTimelinePeriods, type FlowReviewRef, type SpecialRow } from './references.ts';

/**
 * Left edge shared by the main flow's first node and every row's anchor.
 */
const START_X = 78;
const NODE_GAP = 230;
/** From a row's anchor to its first item. */
const ITEM_OFFSET = 220;
const MAIN_ROW_Y = 120;
const FIRST_PERIOD_Y = 640;
/**
 * Must exceed BAND_HEIGHT, or neighbouring bands overlap: the first band runs from 570 to 982 and
 * the next starts at 1000.
 */
const ROW_GAP = 430;
/**
 * Extra space that sets the special rows apart from the periods.
 */
const SPECIAL_ROWS_OFFSET = 50;
const BAND_OFFSET = 70;
const BAND_HEIGHT = 412;

const OPTIONS_OFFSET = 24;
/**
 * Distance between the tops of two boxes; with a height of 18 it leaves 5 free.
 */
const OPTION_STEP = 23;
const OPTION_HEIGHT = 18;
const COLUMN_GAP = 8;
const ONE_COLUMN = { columns: 1, w: 150 };
const TWO_COLUMNS = { columns: 2, w: 116 };
/** With more options than this a node needs two columns. */
const ONE_COLUMN_LIMIT = 18;
/**
 * Further options get no box and no routes, only a shared box that counts them.
 */
const VISIBLE_OPTIONS = 42;

/**
 * All nodes have to be placed before the options, because routes look up their targets among the
 * nodes. The start time edges come after that, since they go through the finished options, and the
 * size is measured last.
 */
export function buildFlowGraphData(mainNodes: readonly FlowReviewRef[]): FlowGraph {
  const graph = createFlowGraph();
  const main = mainNodes.map((ref, index) => {
    // A missing or empty node id falls back to the position, as in "main:3".
    const id = `main:${ref.nodeId || index}`;
    addFlowGraphNode(graph, { id, ref, kind: 'main', x: START_X + NODE_GAP * index, y: MAIN_ROW_Y });
    return id;
  });
  addSequence(graph, main);

  const periods = buildTimelinePeriods();
  for (const [index, { key, label, refs }] of periods.entries()) {
    const id = `period:${key}`;
    const anchor: FlowReviewRef = {
      source: 'timeline',
      nodeId: id,
      type: 'period',
      title: label,
      stage: '剧情时期',
      why: 'W002 时间点映射后的剧情时期。',
    };
    // Lets addFlowGraphStartTimeEdges find the anchor by the period's key; without this entry the
    // start times would get no edge to the period.
    graph.periodAnchors.set(key, id);
    addRow(graph, {
      y: FIRST_PERIOD_Y + ROW_GAP * index,
      anchor,
      refs,
      kind: 'timeline',
      prefix: `timeline:${key}`,
    });
  }

  // With three periods this is 640 + 1290 + 50 = 1980; with none, 690.
  const specialY = FIRST_PERIOD_Y + ROW_GAP * periods.length + SPECIAL_ROWS_OFFSET;
  for (const [index, { id, title, refs }] of buildFlowGraphSpecialRows().entries()) {
    const prefix = `special:${id}`;
    const anchor: FlowReviewRef = {
      source: 'special',
      nodeId: prefix,
      type: 'special',
      title,
      stage: '特殊展开',
    };
    addRow(graph, { y: specialY + ROW_GAP * index, anchor, refs, kind: 'special', prefix });
  }

  addFlowGraphOptionsAndRouteEdges(graph);
  addFlowGraphStartTimeEdges(graph);
  growToFit(graph);
  return graph;
}

function buildFlowGraphSpecialRows(): SpecialRow[] {
  return buildSpecialRows('graph');
}

interface Row {
  y: number;
  anchor: FlowReviewRef;
  refs: readonly FlowReviewRef[];
  kind: FlowGraphNode['kind'];
  /** Opens the ids of the row's items. */
  prefix: string;
}

/**
 * Adds the band, the anchor and the items, then chains them from the anchor. Items start at x 298
 * and follow every 230. A row without refs keeps its band and anchor but gets no edges.
 */
function addRow(graph: FlowGraph, { y, anchor, refs, kind, prefix }: Row): void {
  graph.bands.push({ y: y - BAND_OFFSET, height: BAND_HEIGHT, title: anchor.title });
  addFlowGraphNode(graph, { id: anchor.nodeId, ref: anchor, kind: 'period', x: START_X, y });
  const items = refs.map((ref, index) => {
    const id = `${prefix}:${index}`;
    addFlowGraphNode(graph, { id, ref, kind, x: START_X + ITEM_OFFSET + NODE_GAP * index, y });
    return id;
  });
  addSequence(graph, [anchor.nodeId, ...items]);
}

function addSequence(graph: FlowGraph, ids: readonly string[]): void {
  // The first id has no predecessor, so n ids make n - 1 edges, and an empty or single list makes
  // none.
  for (const [index, to] of ids.entries()) {
    const from = ids[index - 1];
    if (from !== undefined) graph.edges.push({ from, to, kind: 'sequence' });
  }
}

/** The options of every node as boxes below it, and the routes that start from them. */
function addFlowGraphOptionsAndRouteEdges(graph: FlowGraph): void {
  for (const node of graph.nodes) {
    // The index restarts in each group and goes into the option's code, while the position below
    // runs through all groups and sets the box's id and place.
    const entries = getFlowReviewOptionGroups(node.ref).flatMap((group) =>
      group.options.map((option, index) => ({ group, option, index })),
    );
    // Counts all options, hidden ones too: 18 still fit one column, 19 take two.
    const { columns, w } = entries.length > ONE_COLUMN_LIMIT ? TWO_COLUMNS : ONE_COLUMN;
    const top = node.y + node.h + OPTIONS_OFFSET;
    for (const [position, { group, option, index }] of entries.slice(0, VISIBLE_OPTIONS).entries()) {
      // In two columns, position 5 falls in the second column of the third row: 124 to the right
      // of the node and 46 below the top.
      const box: FlowGraphOption = {
        id: `${node.id}:option:${position}`,
        parentId: node.id,
        ref: node.ref,
        group,
        index,
        text: getReviewOptionText(node.ref, option),
        code: formatReviewOptionCode(group.wheelId ?? node.ref.wheelId, index),
        x: node.x + (position % columns) * (w + COLUMN_GAP),
        y: top + Math.floor(position / columns) * OPTION_STEP,
        w,
        h: OPTION_HEIGHT,
      };
      addOption(graph, box);
      for (const to of inferFlowGraphOptionTargets(graph, node, box))
        graph.edges.push({ from: box.id, to, kind: 'route' });
    }
    // Here there are always two columns, so the 42 boxes fill 21 rows and this one stands in the
    // row after them. Of 50 options it reports 8.
    if (entries.length > VISIBLE_OPTIONS)
      addOption(graph, {
        id: `${node.id}:option:more`,
        parentId: node.id,
        ref: node.ref,
        text: `还有 ${entries.length - VISIBLE_OPTIONS} 个选项`,
        code: '...',
        muted: true,
        x: node.x,
        y: top + Math.ceil(VISIBLE_OPTIONS / columns) * OPTION_STEP,
        w: ONE_COLUMN.w,
        h: OPTION_HEIGHT,
      });
  }
}

/**
 * Each box, the counting one included, enters the list and the index together and is tied to its
 * node by an edge.
 */
function addOption(graph: FlowGraph, option: FlowGraphOption): void {
  graph.options.push(option);
  graph.optionById.set(option.id, option);
  graph.edges.push({ from: option.parentId, to: option.id, kind: 'option' });
}

/**
 * Only ever enlarges the graph, so its initial size remains the minimum. The margins differ by
 * kind: 220 below nodes, 120 below options, 80 below bands.
 */
function growToFit(graph: FlowGraph): void {
  for (const { x, w } of [...graph.nodes, ...graph.options]) graph.width = Math.max(graph.width, x + w + 120);
  const bottoms = [
    ...graph.nodes.map(({ y, h }) => y + h + 220),
    ...graph.options.map(({ y, h }) => y + h + 120),
    ...graph.bands.map(({ y, height }) => y + height + 80),
  ];
  graph.height = Math.max(graph.height, ...bottoms);
}
