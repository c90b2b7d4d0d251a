// A turn is prepared once and settled once, however often that is asked for; and a state can go on in another battle.
import { type JsonRecord, listOf } from '../../../base/json.ts';
import {
  type BossInteractionState,
  type BossMetric,
  normalizeBossInteractionState,
  REMEMBERED_TURNS,
  readFeedback,
  readIntents,
  readMetrics,
  readPhase,
} from './state.ts';
import {
  copyData,
  copyFields,
  countOf,
  fieldsOf,
  isPlainRecord,
  numberOf,
  textOf,
  textsOf,
} from './values.ts';

/**
 * Guards the order of a boss turn: prepare, then settle, each taking effect once per turn key. The
 * key joins the phase id and the effective turn, and the clock in the state remembers the last key
 * prepared and the last one settled. Every operation normalizes the state it is given and answers
 * a new one, so a caller who drops the answer also loses the guard. Capture and restore carry that
 * clock into another battle, where the round offset keeps the count going.
 */
export const VELIN_BOSS_HANDOFF_SCHEMA = 'vesk.velin.boss-handoff.v1';

/** The rounds of earlier battles against the same boss count too. */
export function getBossEffectiveRound(battle?: unknown): number {
  const { round, activityContext } = fieldsOf(battle);
  // Round 2 with an offset of 3 gives 5, and so effective turn 6.
  return countOf(round) + countOf(fieldsOf(activityContext).roundOffset);
}

export function getBossEffectiveTurn(battle?: unknown): number {
  return getBossEffectiveRound(battle) + 1;
}

/**
 * Counts rounds within the phase. With an offset of 2, round 5 and a start at round 3 this gives 2
 * + 2 = 4. A start later than the current round adds 0 and not a negative number.
 */
export function getBossEffectivePhaseRound(battle?: unknown): number {
  const { round, activityContext } = fieldsOf(battle);
  const { phaseRoundOffset, phaseStartRound } = fieldsOf(activityContext);
  return countOf(phaseRoundOffset) + Math.max(0, countOf(round) - countOf(phaseStartRound));
}

export function buildBossTurnKey(stateValue?: unknown, battle?: unknown): string {
  return turnOf(normalizeBossInteractionState(stateValue), battle).turnKey;
}

/** The preparation is a record, or a function that makes one and is called only when it is needed. */
export function prepareBossInteractionTurn(stateValue?: unknown, battle?: unknown, preparation?: unknown) {
  const state = normalizeBossInteractionState(stateValue);
  const turn = turnOf(state, battle);
  // A settled turn cannot be prepared again. Both cases return before the preparation is called,
  // so a function that draws at random is not run a second time for the same turn.
  const alreadyResolved = state.clock.resolvedTurnKey === turn.turnKey;
  if (alreadyResolved || state.clock.preparedTurnKey === turn.turnKey)
    return { state, prepared: false, idempotent: true, alreadyResolved, ...turn };

  // A function receives copies, so changing its arguments has no effect; only the record it
  // returns counts.
  const given = fieldsOf(
    typeof preparation === 'function'
      ? preparation({ state: copyData(state), battle: copyData(battle) ?? {}, ...turn })
      : preparation,
  );
  state.clock.preparedTurnKey = turn.turnKey;
  state.clock.preparedEffectiveTurn = turn.effectiveTurn;
  // Responses and selection belong to a single turn and are cleared with the new key. Intents and
  // metrics carry over unless the preparation names them.
  state.responses = {};
  state.selection = { labels: [], snapshot: null };
  if ('publicIntents' in given) state.publicIntents = readIntents(given.publicIntents);
  takeMetricsAndExtension(state, given);
  return { state, prepared: true, idempotent: false, alreadyResolved, ...turn };
}

/**
 * Takes effect only with committed set to true and a turn that was prepared but not yet settled.
 * Otherwise the state comes back without the settlement, with a reason, and only a repeated
 * settlement is marked as duplicate.
 */
export function settleBossInteractionRound(stateValue?: unknown, battle?: unknown, settlement?: unknown) {
  const state = normalizeBossInteractionState(stateValue);
  const given = fieldsOf(settlement);
  const turn = turnOf(state, battle);
  const reason = whyNotSettled(state, turn.turnKey, given.committed);
  if (reason)
    return { state, applied: false, duplicate: reason === 'round_already_resolved', reason, ...turn };

  takeMetricsAndExtension(state, given);
  // Deltas come after any replaced metrics and add to the new values: a metric replaced with 10
  // and given a delta of -3 ends at 7.
  moveMetrics(state.metrics, given.metricDeltas);
  if (isPlainRecord(given.responses)) state.responses = copyFields(given.responses);
  if (given.selectedLabels) state.selection.labels = textsOf(given.selectedLabels);
  // Tested by presence, so an explicit null clears the snapshot, while leaving the key out keeps
  // it.
  if ('selectionSnapshot' in given) state.selection.snapshot = copyData(given.selectionSnapshot) ?? null;

  // The turn key is put in last, so a settlement cannot give its feedback another one. Reading the
  // feedback a second time keeps the stored record apart from the one returned.
  const feedback = readFeedback({ ...given, turnKey: turn.turnKey });
  state.lastFeedback = readFeedback(feedback);
  state.clock.resolvedTurnKey = turn.turnKey;
  state.clock.resolvedEffectiveTurn = turn.effectiveTurn;
  const { phase, publicIntents, responses, metrics } = state;
  const publicIntentIds = publicIntents.map(({ id }) => id);
  // The entry is copied before the phase changes, so history files the turn under the phase in
  // which it was played.
  const entry = copyData({ ...turn, phaseId: phase.id, publicIntentIds, responses, metrics, feedback });
  state.history = [...state.history, entry].slice(-REMEMBERED_TURNS);
  // Done last, because every step above still needs the old phase. A new phase without an id keeps
  // the old id, and the turn then stays settled.
  if (isPhase(given.phase)) state.phase = readPhase(given.phase, phase.id);
  return { state, applied: true, duplicate: false, reason, ...turn, feedback };
}

export function captureBossInteractionState(stateValue?: unknown) {
  const state = normalizeBossInteractionState(stateValue);
  return {
    schema: VELIN_BOSS_HANDOFF_SCHEMA,
    version: 1,
    mechanicId: state.mechanicId,
    handler: state.handler,
    state,
  };
}

/** Takes a bare state as well as a captured one. */
export function restoreBossInteractionState(snapshot?: unknown, battle?: unknown, mechanicValue?: unknown) {
  const given = fieldsOf(snapshot);
  // A captured state is read strictly from its state field. Anything else may be a wrapper with a
  // state field or the state itself.
  const written = given.schema === VELIN_BOSS_HANDOFF_SCHEMA ? given.state : (given.state ?? given);
  const state = normalizeBossInteractionState(written, mechanicValue);
  const { effectiveTurn, turnKey } = turnOf(state, battle);
  // The turn is ready unless its key equals the last settled one. After settling phase_1:3, a new
  // battle at round 0 with an offset of 3 resumes at phase_1:4 and is ready; with an offset of 2
  // it lands on phase_1:3 and is not.
  return {
    state,
    resumeEffectiveTurn: effectiveTurn,
    resumeTurnKey: turnKey,
    readyForNextTurn: turnKey !== state.clock.resolvedTurnKey,
  };
}

/** A new phase gives the same turn a new key, so it can be played once more. */
function turnOf({ phase }: BossInteractionState, battle: unknown) {
  const effectiveTurn = getBossEffectiveTurn(battle);
  return { turnKey: `${phase.id}:${effectiveTurn}`, effectiveTurn };
}

function whyNotSettled({ clock }: BossInteractionState, turnKey: string, committed: unknown) {
  if (committed !== true) return 'round_not_committed';
  // Has to be asked before the preparation, since the prepared key stays in the clock after
  // settling and a second settlement would otherwise pass.
  if (clock.resolvedTurnKey === turnKey) return 'round_already_resolved';
  return clock.preparedTurnKey === turnKey ? '' : 'turn_not_prepared';
}

function isPhase(value: unknown): boolean {
  // An empty string, a number or a missing value leaves the phase as it is.
  return isPlainRecord(value) || (typeof value === 'string' && textOf(value) !== '');
}

function takeMetricsAndExtension(state: BossInteractionState, given: Readonly<JsonRecord>): void {
  // Metrics are replaced as a whole, so any left out of the new list are gone. The extension is
  // merged key by key, and keys not mentioned stay.
  if ('metrics' in given) state.metrics = readMetrics(given.metrics);
  Object.assign(state.extension, copyFields(given.extension));
}

/** The deltas are a list of `{ id, delta }`, or a record of them by id. */
function moveMetrics(metrics: BossMetric[], written: unknown): void {
  const deltas = isPlainRecord(written)
    ? Object.entries(written).map(([id, delta]) => ({ id, delta }))
    : listOf(written).map(fieldsOf);
  for (const { id, delta } of deltas) {
    // A delta for an unknown id or a text metric is skipped. The bounds apply after each delta, so
    // order matters: from 9 with a max of 10, +3 and then -2 gives 10 and then 8. A delta that is
    // not a number counts as 0.
    const metric = metrics.find((known) => known.id === textOf(id) && typeof known.value === 'number');
    if (metric)
      metric.value = Math.max(
        metric.min,
        Math.min(metric.max ?? Infinity, Number(metric.value) + (numberOf(delta) ?? 0)),
      );
  }
}
