// The road of a life as people review it: one reference for every node of the main flow, every item of the
// story's timeline and every wheel of the special lines. References are made afresh from the loaded documents.
import { pickFields } from '../base/json.ts';
import { periodLabel } from '../life-wheel/constants.ts';
import { CUSTOM_TECHNIQUE_WHEELS } from '../life-wheel/run/flow.ts';
import type { ChoiceOption, DynamicWheelEntry, TimelineItem, WheelOption } from '../life-wheel/types.ts';
import { getWheel } from '../life-wheel/wheel-data.ts';
import { state } from '../state/state.ts';

export type ReviewOption = WheelOption & ChoiceOption;

/** What any kind of flow node or timeline item may say about itself. */
interface ReviewedNode {
  type?: string;
  title?: string;
  stage?: string;
  condition?: string;
  why?: string;
  wheelId?: number;
  contentWheelId?: number;
  countFrom?: string;
  noRepeatScope?: 'singlePool';
  customNodeId?: string;
  options?: readonly ReviewOption[];
  wheelSelection?: readonly DynamicWheelEntry[];
}

export interface FlowReviewRef extends ReviewedNode {
  source: 'main' | 'timeline' | 'special' | 'deferred';
  nodeId: string;
  type: string;
  title: string;
  stage: string;
  /** The part of the review that shows what this node unfolds into. */
  expand?: string;
  period?: string;
}

const SHARED_FIELDS = [
  'condition',
  'why',
  'contentWheelId',
  'countFrom',
  'noRepeatScope',
  'customNodeId',
  'options',
  'wheelSelection',
] as const;

function describe(node: ReviewedNode): Pick<FlowReviewRef, (typeof SHARED_FIELDS)[number] | 'wheelId'> {
  const wheelId = node.wheelId ?? node.contentWheelId;
  return { ...pickFields(node, SHARED_FIELDS), ...(wheelId === undefined ? {} : { wheelId }) };
}

export function buildMainFlowReviewRefs(): FlowReviewRef[] {
  const { mainFlow = [], nodes = {} } = state.flow ?? {};
  return mainFlow
    .filter((nodeId) => nodes[nodeId] !== null)
    .map((nodeId) => normalizeReviewRefFromNode(nodeId, nodes[nodeId]));
}

/** A node that the flow names but does not define is still worth showing. */
export function normalizeReviewRefFromNode(nodeId: string, node: ReviewedNode = {}): FlowReviewRef {
  const unfolding: Readonly<Record<string, string>> = { timelineSubflow: 'timeline', subflow: nodeId };
  const expand = unfolding[node.type ?? ''];
  return {
    source: 'main',
    nodeId,
    type: node.type || 'wheel',
    title: node.title || nodeId,
    stage: node.stage || '流程',
    ...describe(node),
    ...(expand ? { expand } : {}),
  };
}

function normalizeReviewRefFromTimelineItem(
  period: string,
  item: TimelineItem,
  index: number,
): FlowReviewRef {
  return {
    source: 'timeline',
    nodeId: item.nodeId || `timeline-${period}-${item.wheelId || item.title || index}`,
    type: item.type || 'wheel',
    title: item.title || `剧情节点 ${index + 1}`,
    stage: `剧情：${periodLabel(period)}`,
    ...describe(item),
    period,
  };
}

export interface TimelinePeriod {
  key: string;
  label: string;
  refs: FlowReviewRef[];
}

/** The story's periods in the order in which they are lived. */
export function buildTimelinePeriods(): TimelinePeriod[] {
  return Object.entries(state.flow?.timeline?.periods ?? {}).map(([key, items]) => ({
    key,
    label: periodLabel(key),
    refs: items.map((item, index) => normalizeReviewRefFromTimelineItem(key, item, index)),
  }));
}

const CUSTOM_TECHNIQUE_REFS = [
  { wheelId: 85, title: '（自定义）术式类型数量', why: 'W011 抽到自定义后展开。' },
  { wheelId: 86, title: '（自定义）术式类型', type: 'multiDraw', why: '按 W085 数量多抽。' } as const,
  ...CUSTOM_TECHNIQUE_WHEELS.map(([wheelId, title]) => ({ wheelId, title })),
];
const EASTER_EGG_WHEEL_IDS = [105, 117, 118, 119, 120, 121, 122, 123, 124] as const;

/** Wheels that a life reaches although the flow document does not name them. */
export const SPECIAL_WHEEL_IDS: readonly number[] = [
  ...CUSTOM_TECHNIQUE_REFS.map(({ wheelId }) => wheelId),
  ...EASTER_EGG_WHEEL_IDS,
];

export interface SpecialRow {
  id: 'custom' | 'easter' | 'deferred';
  title: string;
  refs: FlowReviewRef[];
}

/** The lines beside the main flow, for the review tree or for the route graph, which name their nodes apart. */
export function buildSpecialRows(view: 'review' | 'graph'): SpecialRow[] {
  const deferred = state.flow?.deferredTriggerWheels ?? [];
  return [
    {
      id: 'custom',
      title: '自定义术式展开',
      refs: CUSTOM_TECHNIQUE_REFS.map((wheel) => ({
        source: 'special',
        nodeId: `${view}-custom-${wheel.wheelId}`,
        type: 'wheel',
        stage: '自定义术式',
        ...wheel,
      })),
    },
    {
      id: 'easter',
      title: '彩蛋线展开',
      refs: EASTER_EGG_WHEEL_IDS.map((wheelId, index) => ({
        source: 'special',
        nodeId: `${view}-easter-${wheelId}`,
        type: 'wheel',
        title: getWheel(wheelId)?.title || `彩蛋节点 ${view === 'graph' ? wheelId : index + 1}`,
        stage: '彩蛋',
        why: '彩蛋二元门接受后进入；彩蛋线独立。',
        wheelId,
      })),
    },
    {
      id: 'deferred',
      title: '待定触发池',
      refs: deferred.map(({ wheelId, title, reason }, index) => ({
        source: 'deferred',
        nodeId: `${view}-deferred-${wheelId || index}`,
        type: 'deferred',
        title: title || getWheel(wheelId)?.title || `待定池 ${index + 1}`,
        stage: '待定触发',
        why: reason || '当前仅保留审阅，不主动接入。',
        wheelId,
      })),
    },
  ];
}
