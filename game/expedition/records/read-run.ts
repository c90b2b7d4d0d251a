// The door for a run in progress. Older runs lack collections, and any run may be damaged: it goes on as long as its
// id, its nodes, its road ahead, its party and its ledger can be read.
import { isRecord, type JsonRecord, listOf, recordOf } from '../../base/json.ts';
import { sum } from '../../base/numbers.ts';
import {
  dictionary,
  type FieldShapes,
  list,
  nullable,
  number,
  oneOf,
  optional,
  partial,
  record,
  type Shape,
  text,
  truth,
} from '../../base/shape.ts';
import { readDuelCharacterCard } from '../../duel/fighters/character-card.ts';
import type { DuelCharacterCard } from '../../duel/types.ts';
import { nodeTypeShape } from '../document/shapes.ts';
import { readRouteEntry } from '../document/story.ts';
import { createExpeditionState } from '../run/expedition.ts';
import { fallbackCharacterCard, UNTRIED_MEMBER } from '../run/members.ts';
import { PLAIN_NODE } from '../run/nodes.ts';
import { causalKeyShape, count, EXPEDITION_FIELDS, HISTORY_FIELDS, laneNodeShape } from '../run/shapes.ts';
import { SCORE_TYPES } from '../types/config.ts';
import { GROWTH_IDS, NODE_STATUSES, RANKING_STATUSES } from '../types/run.ts';
import type {
  EventGrowthRecord,
  ExpeditionState,
  HistoryRewriteState,
  PendingStageRest,
  SharedBattleReward,
  SharedDamageBoost,
  StageRestChoice,
  VelinPartyMember,
  VelinRankingSync,
  VelinRouteQueueEntry,
  VelinRun,
  VelinRunFlags,
  VelinRunNode,
  VelinScoreLedgerEntry,
} from '../types.ts';
import { activeEncounterShape, pendingFateHandoffShape } from './active-encounter-shape.ts';
import { mend } from './mend.ts';

/**
 * Rebuilds a run from stored data of unknown form, or gives null when an essential part is lost.
 * The lists go through readAll, which refuses a whole list for one entry that cannot be read; the
 * flags, the expedition, the history and the remaining fields go through mend, which puts spares
 * in place of damaged values. The tables of shapes below say what fits, and the spares beside them
 * decide how much damage a part survives: a field that is required and has no spare takes its
 * whole part down.
 */
export function readActiveRun(written: unknown, cardKey: string): VelinRun | null {
  const given = recordOf(written);
  const nodes = readAll(given.nodes, (node) => mend<VelinRunNode>(node, NODE, { ...PLAIN_NODE, label: '' }));
  const party = readAll(given.party, readMember);
  // Only the queue may be absent, which counts as empty. Nodes, party and ledger have no such
  // default, so a run without one of them is refused.
  const routeQueue = readAll(given.routeQueue ?? [], readQueueEntry);
  const ledger = readLedger(given.ledger);
  const flags = mend<VelinRunFlags>(recordOf(given.flags), FLAGS);
  const expedition = mend<ExpeditionState>(
    recordOf(given.expedition),
    EXPEDITION_FIELDS,
    createExpeditionState(''),
  );
  const historyRewrite = mend<HistoryRewriteState>(
    recordOf(given.historyRewrite),
    HISTORY_FIELDS,
    noHistory(),
  );
  // This takes the raw value, not the record made from it, so an empty slot (null) yields no story
  // and the answer is null.
  const story = mend<RunStory>(written, STORY, spareStory(cardKey));
  // An empty list of nodes is refused too, while an empty queue or ledger is fine.
  if (!story || !nodes?.length || !routeQueue || !ledger || !flags || !expedition || !historyRewrite)
    return null;
  // Covers a party that could not be read as well as one that has lost its player.
  if (!party?.some(({ id }) => id === 'player')) return null;
  // The stored score is not consulted: awards of 120 and 80 give 200, even where 999 was written.
  const score = sum(ledger.map(({ points }) => points));
  // mend lets unnamed fields through, so story still carries the raw nodes, party, score and the
  // rest. The parts that were read must be spread after it, or the raw ones would win.
  return { ...story, nodes, party, routeQueue, ledger, score, flags, expedition, historyRewrite };
}

/** An award is whole as long as its kind and its points are. */
export function readLedger(written: unknown): VelinScoreLedgerEntry[] | undefined {
  // Type and points have no spare, so one award with damaged points makes the ledger undefined,
  // and readActiveRun then gives up the run.
  return readAll(written, (award) =>
    mend<VelinScoreLedgerEntry>(award, AWARD, { id: '', nodeId: '', crisis: 1, at: '' }),
  );
}

/**
 * Only the status is required, but one optional field of the wrong type refuses the note as a
 * whole. In a run under way the note is optional, so it is then left out and the run goes on.
 */
export const rankingSyncShape = record<VelinRankingSync>({
  status: oneOf(...RANKING_STATUSES),
  queuedAt: optional(text),
  syncedAt: optional(text),
  endpoint: optional(text),
  durableOutbox: optional(truth),
  lastAttemptAt: optional(text),
  lastError: optional(text),
});

export const filledText: Shape<string> = (value): value is string => text(value) && value !== '';

/** All of the list or nothing. */
function readAll<Entry>(
  written: unknown,
  read: (entry: JsonRecord) => Entry | undefined,
): Entry[] | undefined {
  // An entry that fails becomes undefined instead of being dropped, so the check below can see it.
  // Dropping it would silently shorten the road or lower the score that is summed from the ledger.
  const entries = listOf(written).map((entry) => (isRecord(entry) ? read(entry) : undefined));
  return Array.isArray(written) && entries.every((entry) => entry !== undefined) ? entries : undefined;
}

/**
 * An entry marked as part of an expedition, by its kind or by expeditionGenerated, must fit
 * laneNodeShape as it stands and is not mended; the others go to readRouteEntry. An entry that
 * fails costs the queue, and with it the run.
 */
function readQueueEntry(written: JsonRecord): VelinRouteQueueEntry | undefined {
  if (written.kind !== 'expedition' && !written.expeditionGenerated) return readRouteEntry(written);
  return laneNodeShape(written) ? written : undefined;
}

/**
 * The card is read apart from the other fields, and after them, because the fallback card needs
 * the mended name and id. eventGrowth is copied so that members who receive the spare do not share
 * one object with UNTRIED_MEMBER. A damaged role follows the id: 'player' stays the player, and
 * another id becomes an ally.
 */
function readMember(written: JsonRecord): VelinPartyMember | undefined {
  const member = mend<Omit<VelinPartyMember, 'card'>>(written, MEMBER, {
    ...UNTRIED_MEMBER,
    eventGrowth: { ...UNTRIED_MEMBER.eventGrowth },
    name: '',
    role: written.id === 'player' ? 'player' : 'ally',
  });
  if (!member) return undefined;
  const card: DuelCharacterCard = isRecord(written.card)
    ? readDuelCharacterCard(written.card)
    : fallbackCharacterCard(member.name, member.id);
  return { ...member, card };
}

/** All of a run that is not read piece by piece. */
type RunStory = Omit<
  VelinRun,
  'nodes' | 'party' | 'routeQueue' | 'ledger' | 'score' | 'flags' | 'expedition' | 'historyRewrite'
>;

/**
 * There is deliberately no runId here, so a run without one cannot be mended. A new object is made
 * on each call because its lists end up in the run itself, and two runs must not share them. For
 * example, a timeMinutes of -5 fails its shape and becomes 1214.
 */
const spareStory = (cardKey: string): Partial<RunStory> => ({
  schema: '',
  contentVersion: '',
  cardKey,
  selectedCharacterId: '',
  selectedCharacterName: '登录卡角色',
  startedAt: '',
  outcome: 'active',
  timeMinutes: 1214,
  crisis: 1,
  route: '',
  branchId: '',
  routeHistory: [],
  randomRemaining: 0,
  message: '',
  sharedBattleRewards: [],
  sharedDamageBoost: { ratio: 0, stacks: 0 },
  eventGrowthHistory: [],
  activeEncounter: null,
  endingId: '',
});

/**
 * Made anew on each call for the same reason as spareStory: a spare collection becomes part of the
 * run that receives it.
 */
const noHistory = (): HistoryRewriteState => ({
  schema: '',
  canonFacts: {},
  interventions: {},
  rewrites: {},
  milestones: {},
  blockedAttempts: [],
  log: [],
  endingCandidates: [],
  endingId: '',
});

/**
 * Zero fits; negative numbers and NaN do not, as NaN >= 0 is false.
 */
const amount: Shape<number> = (value): value is number => number(value) && value >= 0;

/**
 * STORY checks these as one list, so a single damaged reward replaces the list with an empty one,
 * while the run goes on. Inside reward each bonus may be absent, and negative amounts fit.
 */
const sharedReward = record<SharedBattleReward>({
  id: text,
  nodeType: text,
  reward: partial({
    maxHpFlat: number,
    maxCeFlat: number,
    recoverHpFlat: number,
    recoverCeFlat: number,
    maxHpRatio: number,
    maxCeRatio: number,
    recoverHpRatio: number,
    recoverCeRatio: number,
    damageBoostRatio: number,
  }),
  actorId: text,
  at: text,
  damageBoostInferredFromLegacy: optional(truth),
});

const growth = record<EventGrowthRecord>({
  nodeId: text,
  nodeLabel: text,
  choice: oneOf(...GROWTH_IDS),
  label: text,
  memberId: text,
  at: text,
});

/**
 * A required field here needs a spare in spareStory, unless its loss is meant to end the run, as
 * with runId. A damaged activeEncounter becomes null and a damaged pendingFateHandoff is left out,
 * so the run continues without them.
 */
const STORY: FieldShapes<RunStory> = {
  schema: text,
  contentVersion: text,
  runId: filledText,
  cardKey: text,
  revision: optional(count),
  selectedCharacterId: text,
  selectedCharacterName: text,
  startedAt: text,
  finishedAt: optional(text),
  outcome: oneOf('active', 'clear', 'failed'),
  timeMinutes: amount,
  crisis: count,
  stageId: optional(text),
  stageIndex: optional(number),
  route: text,
  branchId: text,
  routeHistory: list(text),
  randomRemaining: number,
  currentObjective: optional(text),
  message: text,
  sharedBattleRewards: list(sharedReward),
  sharedDamageBoost: record<SharedDamageBoost>({ ratio: amount, stacks: count }),
  eventGrowthHistory: list(growth),
  activeEncounter: nullable(activeEncounterShape),
  pendingFateHandoff: optional(nullable(pendingFateHandoffShape)),
  endingId: text,
  endingTitle: optional(text),
  endingResult: optional(text),
  rankingSync: optional(rankingSyncShape),
};

const AWARD: FieldShapes<VelinScoreLedgerEntry> = {
  id: text,
  nodeId: text,
  type: oneOf(...SCORE_TYPES),
  points: count,
  crisis: number,
  at: text,
};

const NODE: FieldShapes<VelinRunNode> = {
  id: filledText,
  type: nodeTypeShape,
  label: text,
  action: text,
  status: oneOf(...NODE_STATUSES),
  lane: text,
  detail: text,
  encounterId: text,
  routeId: text,
  timeMinutes: number,
  timeLabel: text,
  location: text,
  risk: number,
  expeditionGenerated: truth,
  expeditionPlanId: text,
  expeditionRouteIndex: number,
  expeditionRouteTotal: number,
  routeArchetypeId: text,
  causalKey: nullable(causalKeyShape),
  stageRestFor: optional(text),
  stageRestLabel: optional(text),
  resumeNodeId: optional(text),
};

/**
 * Null is a valid value for the four current and maximum amounts, and is kept. The three counters
 * of eventGrowth stand or fall together: one that is damaged brings back the spare for all three.
 */
const MEMBER: FieldShapes<Omit<VelinPartyMember, 'card'>> = {
  id: filledText,
  name: text,
  role: oneOf('player', 'ally', 'candidate', 'guest'),
  present: truth,
  currentHp: nullable(amount),
  maxHp: nullable(amount),
  currentCe: nullable(amount),
  maxCe: nullable(amount),
  baseMaxHp: optional(amount),
  baseMaxCe: optional(amount),
  battles: count,
  damageBoostRatio: amount,
  damageBoostStacks: count,
  sharedBattleRewardCount: count,
  eventGrowth: record({ cursedEnergy: count, ceControl: count, martial: count }),
  guest: optional(truth),
  persistResources: optional(truth),
  incapacitated: optional(truth),
  evacuated: optional(truth),
  canonicalInjury: optional(
    partial({
      id: text,
      injury: text,
      hpRatioCap: number,
      persistsUntil: text,
      sourceEncounterId: text,
      incapacitatedInScene: truth,
      gameplayAbstraction: truth,
    }),
  ),
};

const stageRestChoice = record<StageRestChoice>({
  stageId: text,
  choice: oneOf('sharpen', 'recover'),
  label: text,
  affectedMembers: count,
  damageBoostRatio: number,
  at: text,
});

/**
 * Since each flag is optional, damage costs only the flag in which it lies, and no spares are
 * needed. One bad entry in stageRestChoices loses that whole dictionary, however. The outcomes are
 * checked only for being records, so code that reads a field inside them cannot rely on its type.
 */
const FLAGS: FieldShapes<VelinRunFlags> = {
  curtainDecision: optional(truth),
  ketrowNews: optional(truth),
  introCompleted: optional(truth),
  pendingStageRest: optional(
    record<PendingStageRest>({ fromStageId: text, toStageId: text, toStageLabel: text, stageOrder: number }),
  ),
  stageRestChoices: optional(dictionary(stageRestChoice)),
  combinedRouteBonusesGranted: optional(truth),
  bossInteractionTutorialSeen: optional(truth),
  bossInteractionTutorialChoice: optional(oneOf('viewed', 'skipped')),
  pholbriOutcome: optional(isRecord),
  abrevothOutcome: optional(isRecord),
  ysquellGorvashOutcome: optional(isRecord),
  burraskFlashoverInteraction: optional(isRecord),
  burraskFlashoverOutcome: optional(isRecord),
  morvaneBurraskOutcome: optional(isRecord),
  morvaneBlimmerathOutcome: optional(isRecord),
  fenstrowSelviqueOutcome: optional(isRecord),
  selviqueFinaleOutcome: optional(isRecord),
};
