// What lies ahead on a branch waits in a queue, and becomes a node when it is reached.
import { copyJson, ownEntry } from '../../base/json.ts';
import { atLeastZero } from '../../base/numbers.ts';
import { randomPick } from '../../base/random.ts';
import { nightConfig } from '../night.ts';
import { nightPorts } from '../ports.ts';
import { describeDrawnNode } from '../run/lanes.ts';
import { addNode } from '../run/nodes.ts';
import { synchronizeRunStage } from '../run/stage-sync.ts';
import type {
  Branch,
  FixedRouteEntry,
  LaneNode,
  NodeType,
  RandomRouteSlot,
  VelinRun,
  VelinRunNode,
} from '../types.ts';

export function branchConfig(id: string): Branch | null {
  return ownEntry(nightConfig().branches, id) ?? null;
}

export function advanceTime(run: VelinRun, nodeType: NodeType): void {
  run.timeMinutes += nightConfig().nodeDurationMinutes[nodeType];
}

/** The branch as it is written, with one entry for every random node. */
export function expandRouteSequence(routeId: string): (FixedRouteEntry | RandomRouteSlot)[] {
  // The entries go on to live in the run's own queue, so they are copied and the shared
  // configuration stays as written. An unknown route gives an empty sequence.
  const written = copyJson(ownEntry(nightConfig().routeSequences, routeId) ?? []);
  return written.flatMap<FixedRouteEntry | RandomRouteSlot>((entry) =>
    entry.kind === 'random' ? expandSlot(entry) : entry,
  );
}

/**
 * Takes the entry off the queue for good and turns it into a node. Null means the queue was empty,
 * which is what sends `advanceRoute` to the old chain. Saving is left to the caller.
 */
export function enqueueNextRouteNode(run: VelinRun): VelinRunNode | null {
  const entry = run.routeQueue.shift();
  if (!entry) return null;
  if (entry.kind === 'expedition') return addLaneNode(run, entry);
  return entry.kind === 'random' ? rollRandomNode(run, entry) : addFixedNode(run, entry);
}

const RANDOM_NODES = {
  battle: {
    labels: ['遭遇战', '咒灵清扫', '狭路伏击'],
    detail: '普通敌人可能掌握术式；术式概率与强度只由当前阶段危险度决定。',
  },
  emergency: {
    labels: ['术式强敌', '紧急战斗'],
    detail: '高危敌人会使用术式牌，建议选择资源保存较好的成员。',
  },
  rest: { labels: ['短暂整备', '安全屋补给'], detail: '选择一名成员回复体势与CE。' },
  accident: { labels: ['突发状况', '路线崩塌', '通讯杂讯'], detail: '结果可能增减成员体势或CE。' },
} as const;

/** Unlike a lane's nodes, these do not follow from the run's id. */
export function rollRandomNode(run: VelinRun, { lane = 'main', location = '' } = {}): VelinRunNode {
  const type = rollNodeType();
  const { labels, detail } = RANDOM_NODES[type];
  const { action, encounterId } = describeDrawnNode(type);
  const label = randomPick<string>(nightPorts.random, labels) ?? labels[0];
  return addNode(run, type, label, action, { encounterId, lane, location: location || '维林行动区', detail });
}

function rollNodeType(): keyof typeof RANDOM_NODES {
  const { battleWeight, restWeight, emergencyUpgradeChance } = nightConfig().randomNode;
  const roll = nightPorts.random();
  // The weights are compared with the roll as they stand, not scaled to their sum. With 0.5 for
  // battle and 0.3 for rest, a roll of 0.6 is a rest and 0.9 an accident. A second roll, made for
  // battles alone, may raise one to an emergency, so that chance is a share of the battles, not of
  // all nodes.
  if (roll < battleWeight) return nightPorts.random() < emergencyUpgradeChance ? 'emergency' : 'battle';
  return roll < battleWeight + restWeight ? 'rest' : 'accident';
}

function expandSlot(slot: RandomRouteSlot): RandomRouteSlot[] {
  // A count on the slot itself wins, even 0; otherwise `countFrom` names one in the configuration.
  const wanted = slot.count ?? ownEntry(nightConfig().routeRandomCounts, slot.countFrom);
  const randomTotal = Math.round(atLeastZero(wanted));
  // A total of 3 gives three entries numbered 1 to 3, each standing for one node. A total of 0
  // gives none, and the slot vanishes from the sequence.
  return Array.from({ length: randomTotal }, (_, at) => ({
    ...slot,
    count: 1,
    randomIndex: at + 1,
    randomTotal,
  }));
}

/**
 * The mark `expeditionGenerated` is what `whyRouteIsFixed` looks for, so a lane's nodes are the
 * ones from which the party can still change lanes.
 */
function addLaneNode(run: VelinRun, entry: LaneNode): VelinRunNode {
  const { encounterId, location, detail, routeArchetypeId, causalKey } = entry;
  return addNode(run, entry.type, entry.label, entry.action, {
    encounterId,
    location,
    detail,
    routeArchetypeId,
    causalKey,
    lane: routeArchetypeId || entry.lane,
    expeditionGenerated: true,
    expeditionPlanId: run.expedition.currentPlan?.id,
    expeditionRouteIndex: entry.routeIndex,
    expeditionRouteTotal: entry.routeTotal,
  });
}

/** Some scenes belong to a later stage than their branch does, and take the run there. */
function addFixedNode(run: VelinRun, { type, label, action, ...scene }: FixedRouteEntry): VelinRunNode {
  // The clock may jump ahead to a scene's hour but never back. At 1200 minutes a scene set at 1260
  // moves it to 1260, and one set at 1170, or without a time, leaves it.
  run.timeMinutes = Math.max(run.timeMinutes, scene.timeMinutes ?? 0);
  // The risk comes after the scene's fields, so the branch's value replaces one written on the
  // scene.
  const node = addNode(run, type, label, action, { ...scene, risk: branchConfig(run.branchId)?.risk });
  synchronizeRunStage(run, node);
  return node;
}
