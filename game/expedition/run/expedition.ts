// How far a run has come: the stages behind it, the causal keys it has brought out, and what these unlock.
import { copyJson, emptyRecord, ownEntry } from '../../base/json.ts';
import { nowIso } from '../night.ts';
import type {
  ExpeditionState,
  FinishedStage,
  HeldCausalKey,
  RewriteGate,
  VelinRun,
  VelinRunNode,
} from '../types.ts';

const VELIN_EXPEDITION_STATE_SCHEMA = 'vesk.velin.expedition.state.v2';

/** A new state, which goes on from an earlier one where that is given. */
export function createExpeditionState(
  runId: string,
  previous: Partial<ExpeditionState> = {},
): ExpeditionState {
  const earlier = copyJson(previous);
  const used = earlier.routeShift?.used === true;
  return {
    schema: VELIN_EXPEDITION_STATE_SCHEMA,
    runId: runId || (earlier.runId ?? ''),
    currentStageId: earlier.currentStageId ?? '',
    currentPlan: earlier.currentPlan ?? null,
    stageHistory: earlier.stageHistory?.slice(-24) ?? [],
    routeShift: {
      fromLaneId: '',
      toLaneId: '',
      stageId: '',
      usedAtNodeId: '',
      ...earlier.routeShift,
      available: !used,
      used,
    },
    causalKeys: earlier.causalKeys ?? {},
    keyVictories: earlier.keyVictories?.slice(-48) ?? [],
    boons: earlier.boons ?? {},
    boonHistory: earlier.boonHistory?.slice(-48) ?? [],
  };
}

/** The state stays the same record, but what lies inside it is new: a plan taken before is no longer its plan. */
export function ensureExpeditionState(run: VelinRun): ExpeditionState {
  return Object.assign(run.expedition, createExpeditionState(run.runId, run.expedition));
}

/** Null for a node that belongs to no lane. A key is kept as it was first won. */
export function recordExpeditionNodeCompletion(
  state: ExpeditionState,
  node: VelinRunNode,
  { success }: { success: boolean },
): { completedRouteNodes: number; causalKey: HeldCausalKey | null } | null {
  const plan = state.currentPlan;
  if (!plan || !node.expeditionGenerated) return null;
  plan.completedRouteNodes = Math.max(plan.completedRouteNodes, node.expeditionRouteIndex + 1);
  const { completedRouteNodes } = plan;
  const key = node.causalKey;
  if (!key?.id || !success) return { completedRouteNodes, causalKey: null };
  const held = ownEntry(state.causalKeys, key.id) ?? { ...key, nodeId: node.id, acquiredAt: nowIso() };
  state.causalKeys[key.id] = held;
  return { completedRouteNodes, causalKey: { ...held } };
}

/** A stage is finished once. Answers the last entry of the history, whichever stage that is. */
export function finishExpeditionStage(state: ExpeditionState, stageId: string): FinishedStage | null {
  if (!stageId) return null;
  if (!hasFinished(state, stageId))
    state.stageHistory.push({
      stageId,
      laneId: state.currentPlan?.selectedLaneId ?? '',
      completedAt: nowIso(),
    });
  return copyJson(state.stageHistory.at(-1) ?? null);
}

export interface CausalKeySummary {
  total: number;
  kinds: Record<string, number>;
  keys: HeldCausalKey[];
}

export function getCausalKeySummary(state: ExpeditionState): CausalKeySummary {
  const keys = copyJson(Object.values(state.causalKeys));
  const kinds = emptyRecord<number>();
  for (const kind of keys.map((key) => key.kind || 'unknown')) kinds[kind] = (kinds[kind] ?? 0) + 1;
  return { total: keys.length, kinds, keys };
}

export type RewriteAnswer = ReturnType<typeof canUnlockRewrite>;

export function canUnlockRewrite(state: ExpeditionState, gate: RewriteGate) {
  const summary = getCausalKeySummary(state);
  const missingKinds = gate.requiredKeyKinds.filter((kind) => !summary.kinds[kind]);
  const missingStages = gate.requiredStageIds.filter((stageId) => !hasFinished(state, stageId));
  const minimumKeys = Math.max(0, Math.round(gate.minimumCausalKeys));
  const minimumStages = Math.max(0, Math.round(gate.minimumCompletedStages));
  const ok =
    summary.total >= minimumKeys &&
    state.stageHistory.length >= minimumStages &&
    missingKinds.length + missingStages.length === 0;
  return { ok, summary, missingKinds, missingStages, minimumKeys, minimumStages };
}

function hasFinished(state: ExpeditionState, stageId: string): boolean {
  return state.stageHistory.some((finished) => finished.stageId === stageId);
}
