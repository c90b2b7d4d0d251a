// The milestones that a run holds, sorted by what they do to history, and the ending to which they lead.
import { copyJson, ownEntry } from '../../base/json.ts';
import { distinct } from '../../base/lists.ts';
import type {
  EndingDefinition,
  EndingResolution,
  HistoryRewriteState,
  MilestoneKind,
  MilestoneRecord,
  VelinIncidentConfig,
} from '../types.ts';

/**
 * The kind written in the config wins. An id without one counts as a rewrite only if it is in
 * KNOWN_REWRITES, so a canon fact can come from the config alone.
 */
function getHistoryMilestoneKind(config: VelinIncidentConfig, id: string): MilestoneKind {
  const written = ownEntry(config.historyRewrite.milestones, id)?.kind;
  return written ?? (KNOWN_REWRITES.includes(id) ? 'rewrite' : 'intervention');
}

/** A new state from any earlier one. The oldest have all their milestones in one heap, which is sorted here. */
export function normalizeHistoryRewriteState(
  config: VelinIncidentConfig,
  value: Partial<HistoryRewriteState> = {},
): HistoryRewriteState {
  const earlier = copyJson(value);
  const state: HistoryRewriteState = {
    schema: 'vesk.velin.causality.state.v2',
    canonFacts: earlier.canonFacts ?? {},
    interventions: earlier.interventions ?? {},
    rewrites: earlier.rewrites ?? {},
    milestones: {},
    blockedAttempts: earlier.blockedAttempts?.slice(-MOST_BLOCKED_ATTEMPTS) ?? [],
    log: earlier.log?.slice(-LONGEST_LOG) ?? [],
    endingCandidates: distinct(earlier.endingCandidates ?? []),
    endingId: earlier.endingId ?? '',
  };
  // Each entry of the heap goes to the collection of its kind. Where that collection already holds
  // the id, its own record stays and the one from the heap is dropped.
  for (const [id, record] of Object.entries(earlier.milestones ?? {})) file(config, state, id, record);
  // Must come after the filing: milestones was started empty above and is rebuilt from the three
  // collections.
  gatherMilestones(state);
  return state;
}

/**
 * Both limits are used as slice(-limit), which keeps the newest entries at the end. They must stay
 * above zero, since slice(-0) would keep the whole list.
 */
export const MOST_BLOCKED_ATTEMPTS = 32;
export const LONGEST_LOG = 64;

/**
 * Looks into milestones as well, so a state whose heap has not been sorted yet also gives the
 * right answer.
 */
export function hasCausalityRecord(state: HistoryRewriteState, id: string): boolean {
  const { canonFacts, interventions, rewrites, milestones } = state;
  return [canonFacts, interventions, rewrites, milestones].some((records) => Object.hasOwn(records, id));
}

/** A record that is there already stays. */
export function addCausalityRecord(
  config: VelinIncidentConfig,
  state: HistoryRewriteState,
  id: string,
  record: MilestoneRecord,
): { kind: MilestoneKind; record: MilestoneRecord } {
  const filed = file(config, state, id, copyJson(record));
  gatherMilestones(state);
  return copyJson(filed);
}

/** Only rewrites open an ending. Of several the highest priority wins, and of equal ones the first. */
export function resolveVelinEnding(
  config: VelinIncidentConfig,
  history: Partial<HistoryRewriteState>,
): EndingResolution {
  // Normalizing first lets an old history count whose rewrites still lie only in milestones.
  const { rewrites } = normalizeHistoryRewriteState(config, history);
  const { endings } = config.historyRewrite;
  const asTold = endings.find((ending) => ending.default || ending.id === CLOSED_GATE.id) ?? CLOSED_GATE;
  // An ending without conditions is left out because every() is true for an empty list, which
  // would open it at once. Sorting is stable: with priorities 5, 9, 9 the first of the two nines
  // wins.
  const eligible = endings
    .filter((ending) => ending !== asTold && ending.conditions.length > 0)
    .filter(({ conditions }) => conditions.every((id) => Object.hasOwn(rewrites, id)))
    .sort((one, other) => other.priority - one.priority);
  const { id, title, result, priority, conditions } = eligible[0] ?? asTold;
  return {
    id,
    title,
    result,
    priority,
    canon: eligible.length === 0,
    matchedConditions: [...conditions],
    eligibleIds: eligible.map((ending) => ending.id),
  };
}

export function refreshEndingState(
  config: VelinIncidentConfig,
  history: Partial<HistoryRewriteState>,
): { state: HistoryRewriteState; resolution: EndingResolution } {
  const state = normalizeHistoryRewriteState(config, history);
  const resolution = resolveVelinEnding(config, state);
  // Eligible ids are already sorted by priority, so the first candidate is always the endingId set
  // below.
  state.endingCandidates = resolution.canon ? [resolution.id] : [...resolution.eligibleIds];
  state.endingId = resolution.id;
  return { state, resolution };
}

const KNOWN_REWRITES = [
  'tahlix_remained_conscious',
  'ysquell_extracted',
  'fenstrow_survived',
  'selvique_absorption_prevented',
];

/**
 * Stands in when the config lists neither a default ending nor one with this id.
 */
const CLOSED_GATE: EndingDefinition = {
  id: 'canon_closed_gate',
  title: '闭门',
  priority: 0,
  default: true,
  conditions: [],
  result: '',
};

const COLLECTIONS = { canonFact: 'canonFacts', intervention: 'interventions', rewrite: 'rewrites' } as const;

/**
 * Changes the state in place and answers the record that is held, which may not be the given one.
 * Callers run gatherMilestones afterwards to bring milestones up to date.
 */
function file(config: VelinIncidentConfig, state: HistoryRewriteState, id: string, given: MilestoneRecord) {
  const kind = getHistoryMilestoneKind(config, id);
  const records = state[COLLECTIONS[kind]];
  const record = ownEntry(records, id) ?? given;
  records[id] = record;
  return { kind, record };
}

function gatherMilestones(state: HistoryRewriteState): void {
  // Later spreads win: for an id held in several collections, a rewrite covers an intervention,
  // and that covers a canon fact.
  state.milestones = copyJson({ ...state.canonFacts, ...state.interventions, ...state.rewrites });
}
