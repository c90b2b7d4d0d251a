// The shapes of what a run carries, for the day it comes back from storage.
import { isRecord } from '../../base/json.ts';
import type { FieldShapes } from '../../base/shape.ts';
import {
  dictionary,
  list,
  nullable,
  number,
  oneOf,
  partial,
  record,
  type Shape,
  text,
  truth,
} from '../../base/shape.ts';
import { nodeTypeShape } from '../document/shapes.ts';
import type {
  BlockedAttempt,
  BoonRecord,
  CausalKey,
  ExpeditionLane,
  ExpeditionState,
  FinishedStage,
  HeldBoon,
  HeldCausalKey,
  HistoryRewriteState,
  KeyVictory,
  LaneNode,
  MilestoneRecord,
  RouteShift,
  StagePlan,
} from '../types.ts';

/** A whole number from 0 up. */
export const count: Shape<number> = (value): value is number =>
  number(value) && Number.isInteger(value) && value >= 0;

/**
 * Kept as bare fields so they can be spread. `causalKeyShape` uses them alone, and the held key
 * adds where and when it was acquired, so a field added here is demanded of both.
 */
const CAUSAL_KEY = { id: text, kind: text, stageId: text, label: text };
export const causalKeyShape = record<CausalKey>(CAUSAL_KEY);

/**
 * `kind` and `expeditionGenerated` each admit a single value, so an ordinary node of the run does
 * not pass as a lane node. `causalKey` may be null, for a node that carries none.
 */
export const laneNodeShape = record<LaneNode>({
  kind: oneOf('expedition'),
  expeditionGenerated: oneOf(true),
  id: text,
  type: nodeTypeShape,
  action: text,
  encounterId: text,
  label: text,
  lane: text,
  routeArchetypeId: text,
  routeIndex: count,
  routeTotal: count,
  location: text,
  detail: text,
  causalKey: nullable(causalKeyShape),
});

const lane = record<ExpeditionLane>({
  id: text,
  label: text,
  subtitle: text,
  description: text,
  riskText: text,
  rewardText: text,
  canonGuidance: truth,
  battleModifier: partial({ incomingHpScale: number, outgoingScale: number }),
  nodes: list(laneNodeShape),
});

/**
 * `completedRouteNodes` is a count, so -1 or 1.5 is refused and 0 is accepted for a plan just
 * begun. `stageOrder` is held to the looser `number`.
 */
const plan = record<StagePlan>({
  schema: text,
  id: text,
  stageId: text,
  stageLabel: text,
  stageOrder: number,
  routeId: text,
  selectedLaneId: text,
  completedRouteNodes: count,
  lanes: list(lane),
  seedKey: text,
});

/**
 * These four scales appear on both sides of a boon: `effect` spreads them and adds three of its
 * own, while `tradeoff` takes just the four.
 */
const TRADEOFF = { maxHpScale: number, maxCeScale: number, outgoingScale: number, incomingHpScale: number };
const boon = record<HeldBoon>({
  id: text,
  label: text,
  stacks: count,
  effect: partial({
    ...TRADEOFF,
    techniqueWeightScale: number,
    mechanicResponseScale: number,
    restRecoveryBonus: number,
  }),
  tradeoff: partial(TRADEOFF),
});

/**
 * Shared by key victories and boon records, so both say in the same words where they were won.
 */
const WHERE = { encounterId: text, nodeId: text, stageId: text };

/**
 * Exported as a map of fields, not as one finished shape, so that a reader can judge the fields
 * one by one. `currentPlan` may be null, as it is after a stage has been left.
 */
export const EXPEDITION_FIELDS: FieldShapes<ExpeditionState> = {
  schema: text,
  runId: text,
  currentStageId: text,
  currentPlan: nullable(plan),
  stageHistory: list(record<FinishedStage>({ stageId: text, laneId: text, completedAt: text })),
  routeShift: record<RouteShift>({
    available: truth,
    used: truth,
    fromLaneId: text,
    toLaneId: text,
    stageId: text,
    usedAtNodeId: text,
  }),
  causalKeys: dictionary(record<HeldCausalKey>({ ...CAUSAL_KEY, nodeId: text, acquiredAt: text })),
  keyVictories: list(record<KeyVictory>({ ...WHERE, completedAt: text })),
  boons: dictionary(boon),
  boonHistory: list(record<BoonRecord>({ id: text, label: text, stacks: count, ...WHERE, acquiredAt: text })),
};

/**
 * `evidence` has to be a record, but nothing inside it is checked. Code that reads it must test
 * the values itself.
 */
const milestone = record<MilestoneRecord>({
  id: text,
  label: text,
  effect: text,
  nodeId: text,
  encounterId: text,
  routeId: text,
  at: text,
  evidence: isRecord,
});

/**
 * `reason` is a closed list of one. A new reason has to be added here too, or stored attempts that
 * carry it will not match.
 */
const blockedAttempt = record<BlockedAttempt>({
  id: text,
  nodeId: text,
  at: text,
  reason: oneOf('causal_gate_unmet'),
  missingKinds: list(text),
  missingStages: list(text),
  causalKeyCount: count,
});

/**
 * One milestone shape serves the four dictionaries and the log, so a change to it decides what is
 * accepted in all five.
 */
export const HISTORY_FIELDS: FieldShapes<HistoryRewriteState> = {
  schema: text,
  canonFacts: dictionary(milestone),
  interventions: dictionary(milestone),
  rewrites: dictionary(milestone),
  milestones: dictionary(milestone),
  blockedAttempts: list(blockedAttempt),
  log: list(milestone),
  endingCandidates: list(text),
  endingId: text,
};

export const historyRewriteShape = record<HistoryRewriteState>(HISTORY_FIELDS);
