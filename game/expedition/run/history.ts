// A run reaches a milestone. To count, most need risks that were taken earlier in the night, not one strong victory.
import { copyJson, type JsonRecord, ownEntry } from '../../base/json.ts';
import { appendLimited } from '../../base/lists.ts';
import { night, nightConfig, nowIso } from '../night.ts';
import type {
  BlockedAttempt,
  BossMission,
  HistoryRewriteState,
  MilestoneRecord,
  VelinRun,
  VelinRunNode,
} from '../types.ts';
import {
  addCausalityRecord,
  hasCausalityRecord,
  LONGEST_LOG,
  MOST_BLOCKED_ATTEMPTS,
  normalizeHistoryRewriteState,
  refreshEndingState,
} from './causality.ts';
import { canUnlockRewrite, type RewriteAnswer } from './expedition.ts';
import { currentNode } from './nodes.ts';

/** The new record or the one already held. Null for an unknown milestone, and where its gate refuses it. */
export function recordHistoryMilestone(
  run: VelinRun,
  id: string,
  detail: { nodeId?: string; encounterId?: string; evidence?: JsonRecord } = {},
  node: VelinRunNode | null = currentNode(run),
): MilestoneRecord | null {
  const config = nightConfig();
  const definition = ownEntry(config.historyRewrite.milestones, id);
  if (!definition) return null;
  const state = ensureHistoryRewriteState(run);
  const held = ownEntry(state.milestones, id);
  if (held) return held;

  const refusal = findRewriteRefusal(run, id);
  if (refusal) {
    const attempt: BlockedAttempt = {
      id,
      nodeId: node?.id ?? '',
      at: nowIso(),
      reason: 'causal_gate_unmet',
      missingKinds: refusal.missingKinds,
      missingStages: refusal.missingStages,
      causalKeyCount: refusal.summary.total,
    };
    state.blockedAttempts = appendLimited(state.blockedAttempts, attempt, MOST_BLOCKED_ATTEMPTS);
    return null;
  }

  const { record } = addCausalityRecord(config, state, id, {
    id,
    label: definition.label || id,
    effect: definition.effect,
    nodeId: node?.id || detail.nodeId || '',
    encounterId: detail.encounterId ?? '',
    routeId: node?.routeId || run.branchId || run.route,
    at: nowIso(),
    evidence: detail.evidence ?? {},
  });
  state.log = appendLimited(state.log, record, LONGEST_LOG);
  refreshHistoryEndingCandidates(run);
  return record;
}

/** What the night still lacks for this milestone. Null where its gate stands open. */
export function findRewriteRefusal(run: VelinRun, id: string): RewriteAnswer | null {
  const gate = ownEntry(nightConfig().historyRewrite.milestones, id)?.rewriteGate;
  const answer = gate ? canUnlockRewrite(run.expedition, gate) : null;
  return answer?.ok ? null : answer;
}

export function hasHistoryMilestone(holder: VelinRun | HistoryRewriteState, id: string): boolean {
  return hasCausalityRecord('historyRewrite' in holder ? holder.historyRewrite : holder, id);
}

/** Also where the gate refused it: then the player did all that it asks, and lacked only the knowledge. */
export function hasAnsweredFor(run: VelinRun, id: string): boolean {
  return (
    hasHistoryMilestone(run, id) || run.historyRewrite.blockedAttempts.some((attempt) => attempt.id === id)
  );
}

function ensureHistoryRewriteState(run: VelinRun): HistoryRewriteState {
  run.historyRewrite = normalizeHistoryRewriteState(nightConfig(), run.historyRewrite);
  return run.historyRewrite;
}

export function refreshHistoryEndingCandidates(run: VelinRun): string[] {
  const { state } = refreshEndingState(nightConfig(), run.historyRewrite);
  run.historyRewrite = state;
  run.endingId = state.endingId;
  return state.endingCandidates;
}

export function getBossHistoryMission(encounterId: string): BossMission | null {
  return copyJson(ownEntry(night.config?.historyRewrite.bossObjectives ?? {}, encounterId) ?? null);
}
