// The route graph: every node, option and route of the flow with its place in one wide picture.
import type { ReviewOptionGroup } from './option-groups.ts';
import type { FlowReviewRef } from './references.ts';

interface Box {
  x: number;
  y: number;
  w: number;
  h: number;
}

export interface FlowGraphNode extends Box {
  id: string;
  ref: FlowReviewRef;
  kind: 'main' | 'period' | 'timeline' | 'special';
}

export interface FlowGraphOption extends Box {
  id: string;
  parentId: string;
  ref: FlowReviewRef;
  text: string;
  code: string;
  /** Absent on the box that counts the options without a box of their own. */
  group?: ReviewOptionGroup;
  index?: number;
  muted?: true;
}

export interface FlowGraphEdge {
  from: string;
  to: string;
  kind: 'sequence' | 'option' | 'route';
}

/** The strip behind one row. */
export interface FlowGraphBand {
  y: number;
  height: number;
  title: string;
}

export interface FlowGraph {
  nodes: FlowGraphNode[];
  options: FlowGraphOption[];
  edges: FlowGraphEdge[];
  bands: FlowGraphBand[];
  nodeById: Map<string, FlowGraphNode>;
  optionById: Map<string, FlowGraphOption>;
  /** The first node of each wheel: where a route to that wheel leads. */
  firstNodeByWheel: Map<string, string>;
  nodesByTitle: Map<string, string[]>;
  periodAnchors: Map<string, string>;
  width: number;
  height: number;
}

export function createFlowGraph(): FlowGraph {
  return {
    nodes: [],
    options: [],
    edges: [],
    bands: [],
    nodeById: new Map(),
    optionById: new Map(),
    firstNodeByWheel: new Map(),
    nodesByTitle: new Map(),
    periodAnchors: new Map(),
    width: 1600,
    height: 900,
  };
}

const PERIOD_SIZE = { w: 126, h: 44 };
const NODE_SIZE = { w: 166, h: 52 };

export function addFlowGraphNode(
  graph: FlowGraph,
  node: Omit<FlowGraphNode, 'w' | 'h'> & Partial<Pick<FlowGraphNode, 'w' | 'h'>>,
): void {
  const { id, ref, kind } = node;
  const sized: FlowGraphNode = { ...(kind === 'period' ? PERIOD_SIZE : NODE_SIZE), ...node };
  graph.nodes.push(sized);
  graph.nodeById.set(id, sized);
  const wheelId = ref.wheelId ?? ref.contentWheelId;
  if (wheelId && !graph.firstNodeByWheel.has(String(wheelId)))
    graph.firstNodeByWheel.set(String(wheelId), id);
  if (ref.title) graph.nodesByTitle.set(ref.title, [...(graph.nodesByTitle.get(ref.title) ?? []), id]);
}

export function findFlowGraphNodeByTitle(graph: FlowGraph, title: string): FlowGraphNode | undefined {
  return graph.nodeById.get(graph.nodesByTitle.get(title)?.[0] ?? '');
}
