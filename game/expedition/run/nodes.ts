// The stops of a run: one is added, is current for a while, and is completed.
import { copyJson } from '../../base/json.ts';
import { night, randomId } from '../night.ts';
import type { CausalKey, NodeType, VelinRun, VelinRunNode } from '../types.ts';
import { recordExpeditionNodeCompletion } from './expedition.ts';

type NodeDetails = Omit<VelinRunNode, 'id' | 'type' | 'label' | 'action' | 'status'>;
export type NodeOptions = { [Name in keyof NodeDetails]?: NodeDetails[Name] | undefined } & {
  locked?: boolean;
};

export function currentNode(run: VelinRun): VelinRunNode | null {
  return run.nodes.find(({ status }) => status === 'current') ?? null;
}

/** The node that was current stays so: whoever adds one has completed it or set it aside before. */
export function addNode(
  run: VelinRun,
  type: NodeType,
  label: string,
  action: string,
  options: NodeOptions = {},
): VelinRunNode {
  const node = createNode(type, label, action, {
    ...options,
    routeId: options.routeId || run.branchId || run.route,
    timeMinutes: options.timeMinutes ?? run.timeMinutes,
  });
  run.nodes.push(node);
  if (node.status === 'current') night.pendingFocusNodeId = node.id;
  return node;
}

export function createNode(
  type: NodeType,
  label: string,
  action: string,
  { locked, ...details }: NodeOptions,
): VelinRunNode {
  const status = locked ? 'locked' : 'current';
  const node: VelinRunNode = { id: randomId('node'), type, label, action, status, ...PLAIN_NODE };
  // The copy also drops the options that hold nothing.
  return Object.assign(node, copyJson(details));
}

export const PLAIN_NODE: Readonly<NodeDetails> = {
  lane: 'main',
  detail: '',
  encounterId: '',
  routeId: '',
  timeMinutes: 0,
  timeLabel: '',
  location: '',
  risk: 0,
  expeditionGenerated: false,
  expeditionPlanId: '',
  expeditionRouteIndex: -1,
  expeditionRouteTotal: 0,
  routeArchetypeId: '',
  causalKey: null,
};

/** A lane's last node gives its causal key, unless it is completed without success. */
export function completeCurrentNode(run: VelinRun, { success = true } = {}): VelinRunNode | null {
  const node = currentNode(run);
  if (!node) return null;
  node.status = 'completed';
  const key = recordExpeditionNodeCompletion(run.expedition, node, { success })?.causalKey;
  if (key) run.message = tellCausalKey(key);
  return node;
}

export function tellCausalKey({ label }: CausalKey): string {
  return `${label || '因果线索'}已被带入后续行动；它只会在对应的狭窄窗口中生效。`;
}
