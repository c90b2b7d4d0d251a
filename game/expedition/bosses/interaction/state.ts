// What one battle remembers of its boss: the phase, the turn that is open, what was announced and how it was answered.
import { listOf } from '../../../base/json.ts';
import { normalizeBossMechanicContract } from './mechanic.ts';
import {
  copyData,
  copyFields,
  copyItems,
  countOf,
  fieldsOf,
  isPlainRecord,
  numberOf,
  textOf,
  textsOf,
} from './values.ts';

/**
 * Gives the memory of one battle a fixed shape, whatever was passed in. Creating a state only
 * picks the starting values and sends them through the same normalizer that reads a saved one. The
 * functions in turns.ts normalize their input too and then work on the new record, so the caller
 * has to keep the state they return. The smaller readers are exported so that intents, metrics,
 * feedback and phases arriving during a turn follow the same rules.
 */
export const VELIN_BOSS_INTERACTION_STATE_SCHEMA = 'vesk.velin.boss-interaction.state.v1';
/**
 * The limit applies both when a state is read and when a turn is added; with 65 entries the oldest
 * is dropped.
 */
export const REMEMBERED_TURNS = 64;

export type BossInteractionState = ReturnType<typeof normalizeBossInteractionState>;
export type BossMetric = BossInteractionState['metrics'][number];

export function normalizeBossInteractionState(value?: unknown, mechanicValue?: unknown) {
  const given = fieldsOf(value);
  // The mechanic only lends its id and handler where the state has none. Its phases are not
  // consulted here, so a state without a phase starts at phase_1.
  const mechanic = normalizeBossMechanicContract(mechanicValue);
  const [clock, selection] = [fieldsOf(given.clock), fieldsOf(given.selection)];
  // A clock that was never written matches no turn, because a turn key holds at least a colon and
  // a number.
  return {
    schema: VELIN_BOSS_INTERACTION_STATE_SCHEMA,
    version: Math.max(1, countOf(given.version, 1)),
    mechanicId: textOf(given.mechanicId, mechanic.id),
    handler: textOf(given.handler, mechanic.handler),
    phase: readPhase(given.phase, 'phase_1'),
    clock: {
      preparedTurnKey: textOf(clock.preparedTurnKey),
      preparedEffectiveTurn: countOf(clock.preparedEffectiveTurn),
      resolvedTurnKey: textOf(clock.resolvedTurnKey),
      resolvedEffectiveTurn: countOf(clock.resolvedEffectiveTurn),
    },
    publicIntents: readIntents(given.publicIntents),
    responses: copyFields(given.responses),
    selection: {
      labels: textsOf(selection.labels),
      snapshot: (copyData(selection.snapshot) ?? null) as unknown,
    },
    metrics: readMetrics(given.metrics),
    lastFeedback: isPlainRecord(given.lastFeedback) ? readFeedback(given.lastFeedback) : null,
    history: copyItems(given.history).slice(-REMEMBERED_TURNS),
    extension: copyFields(given.extension),
  };
}

export function createBossInteractionState(mechanicValue?: unknown, options?: unknown): BossInteractionState {
  const mechanic = normalizeBossMechanicContract(mechanicValue);
  // Only these five options are used. A clock, responses or selection passed along is ignored, so
  // a created state has no turn prepared or settled.
  const { phase, publicIntents, metrics, history, extension } = fieldsOf(options);
  return normalizeBossInteractionState(
    { phase: phase || mechanic.phases[0], publicIntents, metrics, history, extension },
    mechanic,
  );
}

/**
 * A plain string is taken as the phase id. The fallback id depends on the caller: phase_1 when a
 * state is read, the current phase when a settlement names a new one.
 */
export function readPhase(value: unknown, fallbackId: string) {
  const given = fieldsOf(typeof value === 'string' ? { id: value } : value);
  return {
    id: textOf(given.id, fallbackId),
    index: Math.max(1, countOf(given.index, 1)),
    label: textOf(given.label),
    startedAtEffectiveRound: countOf(given.startedAtEffectiveRound),
  };
}

/**
 * Older records say counter where newer ones say response, in the plural or the singular. An empty
 * responseIds list still counts as written and hides the older fields. Intents without an id are
 * numbered by place, starting at intent_1.
 */
export function readIntents(value: unknown) {
  return listOf(value)
    .map(fieldsOf)
    .map((given, place) => ({
      id: textOf(given.id, `intent_${place + 1}`),
      channelLabel: textOf(given.channelLabel, given.channel),
      label: textOf(given.label, '动作未判明'),
      detail: textOf(given.detail, given.telegraph),
      targetLabel: textOf(given.targetLabel),
      responseIds: textsOf(given.responseIds ?? given.counterIds ?? given.counterId),
      responseLabels: textsOf(given.responseLabels ?? given.counterLabels ?? given.counterLabel),
      tone: textOf(given.tone),
      canonRef: textOf(given.canonRef),
      abstractionId: textOf(given.abstractionId),
    }));
}

/**
 * A value may be a number or text, but only numbers can be moved by deltas later. A missing min
 * becomes 0, so a metric that may go below zero has to state its min; a missing max means no
 * ceiling when deltas are applied.
 */
export function readMetrics(value: unknown) {
  return listOf(value)
    .map(fieldsOf)
    .map((given, place) => ({
      id: textOf(given.id, `metric_${place + 1}`),
      label: textOf(given.label, given.id, `指标${place + 1}`),
      value: numberOf(given.value) ?? textOf(given.value),
      min: numberOf(given.min) ?? 0,
      max: numberOf(given.max),
      format: textOf(given.format, 'bar'),
      tone: textOf(given.tone),
      displayValue: textOf(given.displayValue),
    }));
}

/**
 * Used for feedback read back from a saved state and for new feedback alike. The delta of an
 * outcome is only kept as information; metrics move through metricDeltas at settlement.
 */
export function readFeedback(given: { turnKey?: unknown; summary?: unknown; outcomes?: unknown }) {
  return {
    turnKey: textOf(given.turnKey),
    summary: textOf(given.summary),
    outcomes: listOf(given.outcomes)
      .map(fieldsOf)
      .map(({ id, label, detail, tone, delta }) => ({
        id: textOf(id),
        label: textOf(label),
        detail: textOf(detail),
        tone: textOf(tone),
        delta: copyData(delta) ?? {},
      })),
  };
}
