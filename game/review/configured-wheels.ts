// Which wheels a life can reach, and how large its road is.
import { getWheel } from '../life-wheel/wheel-data.ts';
import { state } from '../state/state.ts';
import { buildTimelinePeriods, type FlowReviewRef, SPECIAL_WHEEL_IDS } from './references.ts';

/** Any flow node, as far as it may name wheels. */
interface WheelNames {
  title: string;
  wheelId?: number;
  contentWheelId?: number;
  wheelSelection?: readonly { wheelId: number }[];
  wheels?: readonly number[];
}

/** The numbers, as text, of all wheels that the flow or one of the special lines names. */
export function getConfiguredWheelIds(): Set<string> {
  const { nodes = {}, timeline, deferredTriggerWheels = [] } = state.flow ?? {};
  const inNodes = Object.values(nodes).flatMap((node: WheelNames) => [
    node.wheelId,
    node.contentWheelId,
    ...(node.wheelSelection ?? []).map((candidate) => candidate.wheelId),
    ...(node.wheels ?? []),
  ]);
  const inTimeline = Object.values(timeline?.periods ?? {}).flatMap((items) =>
    items.map((item) => item.wheelId),
  );
  const deferred = deferredTriggerWheels.map((entry) => entry.wheelId);
  const named = [...inNodes, ...inTimeline, ...deferred, ...SPECIAL_WHEEL_IDS];
  return new Set(named.filter((wheelId) => wheelId !== undefined).map(String));
}

/** The flow in four figures. */
export function summarizeFlow(mainNodes: readonly FlowReviewRef[]): string[] {
  const reached = [...getConfiguredWheelIds()].filter((wheelId) => getWheel(wheelId));
  return [
    `流程 ${state.flow?.version || 'unknown'}`,
    `主流程 ${mainNodes.length} 节点`,
    `剧情时期 ${buildTimelinePeriods().length} 段`,
    `接入转盘 ${reached.length}/${state.wheels?.wheels.length ?? 0}`,
  ];
}
