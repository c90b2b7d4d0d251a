// The three lanes through a stage: how they are drawn, which one is taken, and the night's one change of lane.
import { copyJson } from '../../base/json.ts';
import { sum } from '../../base/numbers.ts';
import { type Random, randomInt, randomPick } from '../../base/random.ts';
import type {
  ExpeditionLane,
  ExpeditionState,
  LaneNode,
  NodeType,
  RouteArchetype,
  Stage,
  StagePlan,
  VelinIncidentConfig,
} from '../types.ts';
import { chanceOf, fingerprintOf } from './seeds.ts';
import { getExpeditionStage, getExpeditionStageForRoute, UNNAMED_PLACE } from './stages.ts';

/** Null where neither the id nor the route finds a stage. */
export function generateStageRoutePlan(asked: {
  runId: string;
  stageId?: string;
  routeId?: string;
  config: VelinIncidentConfig;
}): StagePlan | null {
  const { runId, stageId = '', routeId = '', config } = asked;
  // The stage id is tried first; the route matters only where that finds no stage.
  const stage = getExpeditionStage(config, stageId) ?? getExpeditionStageForRoute(config, routeId);
  if (!stage) return null;
  const [first, second, third] = config.expeditionDesign.routeArchetypes;
  if (!first || !second || !third) throw new Error('维林阶段必须配置且只配置三条路线');
  // Each lane asks for its own source of chance, keyed by its archetype, so the number of draws in
  // one lane does not shift the others.
  const lanes = [first, second, third].map((archetype) => drawLane({ runId, stage, routeId, archetype }));
  // The plan starts on the first lane with canonGuidance, else on the first lane. An archetype's
  // id can stand for the lane's because drawLane takes it over unchanged.
  return {
    schema: 'vesk.velin.expedition.stage-plan.v1',
    id: `plan:${stage.id}:${fingerprintOf(runId, routeId)}`,
    stageId: stage.id,
    stageLabel: stage.label || stage.id,
    stageOrder: stage.order,
    routeId,
    selectedLaneId: (lanes.find((lane) => lane.canonGuidance) ?? first).id,
    completedRouteNodes: 0,
    lanes,
    seedKey: [runId, stage.id, routeId].join(':'),
  };
}

/**
 * An unknown lane id gives null and leaves the earlier choice as it was.
 */
export function selectStageLane({ currentPlan }: ExpeditionState, laneId: string): ExpeditionLane | null {
  const lane = findLane(currentPlan, laneId);
  if (!currentPlan || !lane) return null;
  currentPlan.selectedLaneId = lane.id;
  return copyJson(lane);
}

/** The lane itself, not a copy. */
export function getSelectedStageLane({ currentPlan }: ExpeditionState): ExpeditionLane | null {
  return currentPlan && findLane(currentPlan, currentPlan.selectedLaneId);
}

export function getLaneQueue(plan: StagePlan | null, laneId: string, completedRouteNodes = 0): LaneNode[] {
  // Progress is rounded and held at zero or more before it cuts off the nodes already done: 1.6
  // skips two, -1 skips none. An unknown lane or a finished one gives an empty queue.
  return copyJson(findLane(plan, laneId)?.nodes.slice(Math.max(0, Math.round(completedRouteNodes))) ?? []);
}

export function canShiftRoute(state: ExpeditionState): boolean {
  const plan = state.currentPlan;
  const length = getSelectedStageLane(state)?.nodes.length ?? 0;
  // A lane of four nodes can be left at progress 0 to 3, but not at 4. If the selected lane is not
  // found, its length is 0 and no change is possible.
  return plan !== null && !state.routeShift.used && plan.completedRouteNodes < length;
}

export type RouteShiftAnswer =
  { ok: false; reason: string } | { ok: true; lane: ExpeditionLane; remainingNodes: LaneNode[] };

/** The other lane is joined at the same progress. */
export function useRouteShift(state: ExpeditionState, targetLaneId: string, nodeId = ''): RouteShiftAnswer {
  const plan = state.currentPlan;
  if (!plan || !canShiftRoute(state)) return { ok: false, reason: '本次行动已无可用改道机会' };
  // Read before selectStageLane, which overwrites selectedLaneId with the target.
  const fromLaneId = plan.selectedLaneId;
  // The lane already taken and an unknown id both end as null. Such a refusal changes nothing, so
  // the one change of lane is not spent.
  const lane = targetLaneId === fromLaneId ? null : selectStageLane(state, targetLaneId);
  if (!lane) return { ok: false, reason: '必须改换到另一条路线' };
  // What counts later is used: canShiftRoute reads it, and createExpeditionState derives available
  // from it.
  state.routeShift = {
    available: false,
    used: true,
    fromLaneId,
    toLaneId: lane.id,
    stageId: plan.stageId,
    usedAtNodeId: nodeId,
  };
  // With two nodes done, a target lane of five leaves its last three. A lane no longer than the
  // progress leaves none.
  return { ok: true, lane, remainingNodes: getLaneQueue(plan, lane.id, plan.completedRouteNodes) };
}

/** What a drawn node of this type does, and whom it sets against the party. */
export function describeDrawnNode(type: NodeType): Pick<LaneNode, 'type' | 'action' | 'encounterId'> {
  // Types without an entry in ENCOUNTERS get an empty encounterId. drawLaneNodes relies on that to
  // tell whether a lane holds a fight.
  return { type, action: `random_${type}`, encounterId: ENCOUNTERS[type] ?? '' };
}

const ENCOUNTERS: Partial<Record<NodeType, string>> = { battle: 'regular', emergency: 'emergency' };

/**
 * Used for a type for which the archetype brings no labels of its own.
 */
const NODE_LABELS: Partial<Record<NodeType, readonly string[]>> = {
  battle: ['狭路接战', '咒灵封锁', '短兵遭遇'],
  emergency: ['术式强敌', '高危伏击', '断路死战'],
  rest: ['临时整备', '短暂停靠', '伤线处理'],
  accident: ['通讯断续', '路线坍塌', '人潮逆涌'],
};

interface LaneSeed {
  runId: string;
  stage: Stage;
  routeId: string;
  archetype: RouteArchetype;
}

/**
 * Answers the lane inside the plan, so whoever hands it out must copy it if changes are not to
 * reach the plan.
 */
function findLane(plan: StagePlan | null, laneId: string): ExpeditionLane | null {
  return plan?.lanes.find(({ id }) => id === laneId) ?? null;
}

/**
 * The battle modifier is spread into a new object, so setting one of its fields on the lane leaves
 * the config's archetype alone.
 */
function drawLane(seed: LaneSeed): ExpeditionLane {
  const { id, label, subtitle, description, riskText, rewardText, canonGuidance, battleModifier } =
    seed.archetype;
  return {
    id,
    label,
    subtitle,
    description,
    riskText,
    rewardText,
    canonGuidance,
    battleModifier: { ...battleModifier },
    nodes: drawLaneNodes(seed),
  };
}

/** The order of the draws is part of the format: the count, then type and label of each node. */
function drawLaneNodes({ runId, stage, routeId, archetype }: LaneSeed): LaneNode[] {
  const random = chanceOf(runId, stage.id, routeId, archetype.id);
  const routeTotal = randomInt(random, ...archetype.nodeCount);
  const kind = archetype.causalKeyKind;
  const nodes = Array.from({ length: routeTotal }, (_, routeIndex): LaneNode => {
    // Only the last node can hold the key, and only if the archetype names a kind: of four nodes,
    // the one with index 3.
    const holdsKey = kind !== '' && routeIndex === routeTotal - 1;
    // A key node has its type fixed and takes no draw for it, only the one for its label. Drawing
    // a type here anyway would change the label that follows.
    const type = holdsKey ? archetype.causalNodeType : drawNodeType(archetype.nodePool, random);
    const ownLabels = archetype.nodeLabels[type];
    return {
      kind: 'expedition',
      expeditionGenerated: true,
      id: `expedition:${fingerprintOf(runId, stage.id, archetype.id, routeIndex)}`,
      ...describeDrawnNode(type),
      label: randomPick(random, ownLabels?.length ? ownLabels : (NODE_LABELS[type] ?? [])) ?? '未明节点',
      lane: archetype.id,
      routeArchetypeId: archetype.id,
      routeIndex,
      routeTotal,
      location: stage.location || UNNAMED_PLACE,
      detail: holdsKey ? archetype.causalTestDescription : archetype.nodeDescription,
      causalKey: holdsKey
        ? { id: `${stage.id}:${kind}`, kind, stageId: stage.id, label: archetype.causalKeyLabel }
        : null,
    };
  });
  // No lane is walked without a fight.
  if (nodes[0] && !nodes.some(({ encounterId }) => encounterId))
    Object.assign(nodes[0], describeDrawnNode('battle'));
  return nodes;
}

function drawNodeType(pool: RouteArchetype['nodePool'], random: Random): NodeType {
  const last = pool.at(-1);
  // An empty pool gives a battle without using a draw.
  if (!last) return 'battle';
  // Weights need not add up to 1. With weights 3 and 1, a draw of 0.5 gives 2, which the first
  // entry uses up; 0.8 gives 3.2, which leaves 0.2 for the second.
  let rest = random() * sum(pool.map(({ weight }) => weight));
  for (const { id, weight } of pool) {
    rest -= weight;
    if (rest <= 0) return id;
  }
  // Reached when rounding in the subtractions leaves a tiny remainder above zero after the last
  // entry.
  return last.id;
}
