// What a run has done to the night as it is told.
import type { JsonRecord } from '../../base/json.ts';

/** A canon fact happens as told, an intervention changes a little, a rewrite replaces an outcome. */
export const MILESTONE_KINDS = ['canonFact', 'intervention', 'rewrite'] as const;
export type MilestoneKind = (typeof MILESTONE_KINDS)[number];

export interface HistoryRewriteState {
  schema: string;
  canonFacts: Record<string, MilestoneRecord>;
  interventions: Record<string, MilestoneRecord>;
  rewrites: Record<string, MilestoneRecord>;
  /** The three together; older runs have nothing else. */
  milestones: Record<string, MilestoneRecord>;
  blockedAttempts: BlockedAttempt[];
  log: MilestoneRecord[];
  /** Highest priority first. */
  endingCandidates: string[];
  endingId: string;
}

export interface MilestoneRecord {
  id: string;
  label: string;
  effect: string;
  nodeId: string;
  encounterId: string;
  routeId: string;
  at: string;
  /** Numbers and flags, for the record only. */
  evidence: JsonRecord;
}

export interface BlockedAttempt {
  id: string;
  nodeId: string;
  at: string;
  reason: 'causal_gate_unmet';
  missingKinds: string[];
  missingStages: string[];
  causalKeyCount: number;
}

export interface EndingResolution {
  id: string;
  title: string;
  result: string;
  priority: number;
  /** Nothing was changed. */
  canon: boolean;
  matchedConditions: string[];
  eligibleIds: string[];
}
