// From the flow document to the tasks of a life: each node becomes a task, and two of them unfold into many.
import { formatNumber } from '../../base/format.ts';
import { pickFields } from '../../base/json.ts';
import { oncePerRecord, oncePerText } from '../../base/remember.ts';
import { state } from '../../state/state.ts';
import { resolveDeterministicGrade } from '../abilities/grade.ts';
import { getStartPeriod, isHighTalent, isWeakGrade } from '../answers.ts';
import { PERIOD_LABELS } from '../constants.ts';
import { lifeWheelPorts } from '../ports.ts';
import type { WeightedWheelOption } from '../result-types.ts';
import type {
  DynamicWheelEntry,
  FlowNode,
  PeriodKey,
  TimelineItem,
  WheelFlowConfig,
  WheelTask,
} from '../types.ts';
import { isStrongPower, isWeakPower } from './conditions.ts';

type NodeOf<Type extends FlowNode['type']> = Extract<FlowNode, { type: Type }>;

/** The task of a main-flow node, or null for a node that only heads others. */
export function taskFromNode(nodeId: string): WheelTask | null {
  // These two types depend on the life and are built anew each time. Sending them through
  // getFixedTask would hand one life's wheel or grade to another. An unknown node id falls through
  // and ends as null.
  const node = state.flow?.nodes[nodeId];
  if (node?.type === 'dynamicWheel') return buildDynamicWheelTask(nodeId, node);
  if (node?.type === 'computedGrade') return buildComputedGradeTask(nodeId, node);
  return getFixedTask(nodeId);
}

/** Every other node gives the same task to every life. */
const getFixedTask = oncePerText(buildFixedTask, () => state.flow);

/**
 * Its answers are remembered by getFixedTask, so it may read the flow document but nothing that
 * changes during a life.
 */
function buildFixedTask(nodeId: string): WheelTask | null {
  const node = state.flow?.nodes[nodeId];
  if (!node) return null;
  const heading = pickFields(node, ['title', 'stage', 'condition']);
  switch (node.type) {
    case 'wheel': {
      const source = pickFields(node, ['wheelId', 'options']);
      // An empty why counts as missing, so the condition text is shown in its place, and the fixed
      // phrase only when both are empty.
      const why = node.why || node.condition || '流程节点';
      return { type: 'wheel', nodeId, why, ...heading, ...source };
    }
    case 'multiDraw': {
      const counting = pickFields(node, ['countFrom', 'noRepeatScope']);
      const why = node.why || '按数量门多抽';
      return { type: 'multiDraw', nodeId, wheelId: node.contentWheelId, why, ...heading, ...counting };
    }
    case 'customChoice': {
      const choice = state.flow?.customNodes.find((custom) => custom.id === node.customNodeId);
      // A broken reference costs only this node: it is reported and gives no task.
      if (!choice) return refuseNode(nodeId, `names no custom node: ${node.customNodeId}`);
      const { title, options } = choice;
      // The custom node's title comes after the heading and so replaces the title of the flow
      // node.
      return { type: 'choice', nodeId, ...heading, ...pickFields(node, ['why']), title, options };
    }
    case 'subflow':
      // Among the subflow nodes only this one has an expansion in expandTask; the others merely
      // head further nodes.
      if (nodeId !== 'customTechnique') return null;
      return {
        type: 'expand',
        expand: 'customTechnique',
        nodeId,
        why: node.why || '展开自定义术式流程',
        ...heading,
      };
    case 'timelineSubflow': {
      // The timeline always unfolds; each of its tasks has a condition of its own.
      const { title, stage, why = '按起始时间展开剧情流程' } = node;
      return { type: 'expand', expand: 'timeline', nodeId, title, stage, why };
    }
    // dynamicWheel and computedGrade would also end here without a task, which is why taskFromNode
    // takes them out first.
    default:
      return null;
  }
}

/**
 * Callers cannot tell this null from that of a node that only heads others; the warning is the
 * only trace of the flaw.
 */
function refuseNode(nodeId: string, flaw: string): null {
  lifeWheelPorts.warn(`Flow document: node ${nodeId} ${flaw}; it is passed over.`);
  return null;
}

function buildDynamicWheelTask(nodeId: string, node: NodeOf<'dynamicWheel'>): WheelTask | null {
  const entry = selectDynamicWheel(node);
  // Only an empty wheelSelection gets here, because the selection otherwise falls back to its last
  // entry.
  if (!entry) return refuseNode(nodeId, 'has no wheel to select');
  const why = entry.why || node.why || '动态选择转盘';
  const heading = pickFields(node, ['title', 'stage', 'condition']);
  return { type: 'wheel', nodeId, wheelId: entry.wheelId, why, dynamicSource: node.title, ...heading };
}

/** The first entry whose case holds, else the last. */
export function selectDynamicWheel(node: NodeOf<'dynamicWheel'>): DynamicWheelEntry | undefined {
  // Technique synergy counts for nodes of this one stage only, and both power checks get the same
  // setting.
  const power = { includeTechniqueSynergy: node.stage === '隐藏强度' };
  // The cases are functions so that only those up to the first match are evaluated. The Record
  // type demands a test for each value that when can take.
  const holds: Readonly<Record<DynamicWheelEntry['when'], () => boolean>> = {
    strongPower: () => isStrongPower(power),
    weakPower: () => isWeakPower(power),
    weakGrade: isWeakGrade,
    highTalent: isHighTalent,
    default: () => true,
  };
  // The order of the entries decides: whatever follows a 'default' entry is never reached. With
  // only strongPower and weakPower listed and neither holding, the weakPower entry is taken as the
  // last one.
  return node.wheelSelection.find((entry) => holds[entry.when]()) ?? node.wheelSelection.at(-1);
}

/** The grade is worked out at the moment when the life reaches its node. */
function buildComputedGradeTask(nodeId: string, node: NodeOf<'computedGrade'>): WheelTask {
  const grade = resolveDeterministicGrade();
  const { label, baseLabel, floorLabel, rangeText, score, floorApplied } = grade;
  // The grade is dressed as a wheel with one option of weight 1 at index 0. The task carries this
  // same object both in its options and as computedOption.
  const option: WeightedWheelOption = {
    text: label,
    weight: 1,
    index: 0,
    baseWeight: 1,
    selectionMode: 'computed',
  };
  const lifted = floorApplied ? `；触发保底 ${floorLabel}，最终判为 ${label}` : '';
  const reason = node.why || '等级区间判定';
  return {
    type: 'computed',
    nodeId,
    ...pickFields(node, ['title', 'stage', 'condition']),
    why: `${reason} 有效分 ${formatNumber(score)}，区间 ${rangeText}：${baseLabel}${lifted}。`,
    options: [option],
    computedOption: option,
    computedGrade: grade,
  };
}

/** Puts the tasks that an expanding task stands for into the queue. */
export function expandTask(task: WheelTask): void {
  // Both expansions append to the end of the queue, so tasks already waiting come first. A task
  // without expand adds nothing.
  if (task.expand === 'customTechnique') enqueueCustomTechniqueSubflow();
  if (task.expand === 'timeline') enqueueTimeline();
}

/** What is drawn of a player's own technique when its types are known. */
export const CUSTOM_TECHNIQUE_WHEELS: readonly [wheelId: number, title: string][] = [
  [87, '（自定义）术式风格'],
  [88, '（自定义）术式属性'],
  [89, '（自定义）术式来源'],
  [90, '（自定义）术式咒力要求'],
  [92, '（自定义）术式全方位威力'],
];

function enqueueCustomTechniqueSubflow(): void {
  const stage = '自定义术式';
  // The order matters: countFrom of the second task is the nodeId of the first, so the number of
  // types has to be drawn before the types themselves.
  state.taskQueue.push(
    {
      type: 'wheel',
      nodeId: 'customTechniqueTypeCount',
      wheelId: 85,
      title: '（自定义）术式类型数量',
      stage,
      why: '先决定自定义术式类型数量。',
    },
    {
      type: 'multiDraw',
      nodeId: 'customTechniqueTypes',
      wheelId: 86,
      countFrom: 'customTechniqueTypeCount',
      noRepeatScope: 'singlePool',
      title: '（自定义）术式类型',
      stage,
      why: '按数量抽取术式类型。',
    },
    ...CUSTOM_TECHNIQUE_WHEELS.map(
      ([wheelId, title]): WheelTask => ({
        type: 'wheel',
        nodeId: `custom-${wheelId}`,
        wheelId,
        title,
        stage,
        why: '自定义术式完整流程。',
      }),
    ),
  );
}

/** The story from the start period to its end, without the periods that earlier results closed. */
function enqueueTimeline(): void {
  const timeline = state.flow?.timeline;
  if (!timeline) return;
  const periods = getTimelineTasks(timeline);
  // An unknown start period gives -1, which the Math.max below turns into 0, so the whole timeline
  // is queued. With five periods and a start at index 2, the last three remain. This relies on the
  // document listing its periods in story order.
  const start = periods.findIndex(([period]) => period === getStartPeriod());
  // Closed periods are looked up once, at this moment; closing one later does not take its tasks
  // out of the queue.
  for (const [period, tasks] of periods.slice(Math.max(0, start)))
    if (!state.flags.skipPeriods.has(period)) state.taskQueue.push(...tasks);
}

/**
 * The tasks are built from the document alone and remembered for it, so nothing of the current
 * life may enter them.
 */
const getTimelineTasks = oncePerRecord(({ periods }: WheelFlowConfig['timeline']) => {
  const entries = Object.entries(periods) as [PeriodKey, readonly TimelineItem[]][];
  return entries.map(([period, items]): [PeriodKey, WheelTask[]] => [
    period,
    items.map((item) => taskFromTimelineItem(period, item)),
  ]);
});

function taskFromTimelineItem(period: PeriodKey, item: TimelineItem): WheelTask {
  const { contentWheelId, condition } = item;
  // An item without a nodeId is named after its period and wheel, contentWheelId before wheelId.
  // The last spread lets contentWheelId replace a wheelId picked above, and adds nothing when it
  // is undefined, so that an existing wheelId is not wiped out.
  return {
    type: item.type ?? 'wheel',
    nodeId: item.nodeId ?? `timeline-${period}-${contentWheelId ?? item.wheelId}`,
    stage: `剧情：${PERIOD_LABELS[period]}`,
    why: item.why || (condition ? `条件：${condition}` : '时间线事件'),
    timelinePeriod: period,
    ...pickFields(item, ['wheelId', 'options', 'countFrom', 'title', 'condition', 'noRepeatScope']),
    ...(contentWheelId === undefined ? {} : { wheelId: contentWheelId }),
  };
}
