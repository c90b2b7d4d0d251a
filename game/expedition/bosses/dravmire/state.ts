// The race as a battle keeps it: the protectee's hearts, the pressure on the hunter, and how near he is to the exit.
import { clamp } from '../../../base/numbers.ts';
import { list, nullable, number, oneOf, optional, record, text, truth } from '../../../base/shape.ts';
import { getDuelMiracleStockpile } from '../../../duel/stocks/miracles.ts';
import type { DuelBattle } from '../../../duel/types.ts';
import { isVelinBattle } from '../../battle/scene.ts';
import type { VelinBattle } from '../../battle/types.ts';
import { getVelinBossRound } from '../contract/battle.ts';
import { availableTacticShape } from '../contract/state.ts';
import { type DravmireMechanic, type HuntRules, normalizeDravmireBossMechanic } from './mechanic.ts';
import { getDravmireObjectiveProgress, objectiveProgressShape } from './objectives.ts';
import type { DravmireIntent, DravmireInteraction, Hunt, HuntReading, HuntResponses } from './types.ts';

/** The race of this battle with its marks and objectives brought up to date, begun where there is none yet. */
export function openHunt(battle: DuelBattle): Hunt | null {
  // Gives null when the battle has no mechanic, the mechanic has no interaction rules, or it is
  // not a Velin battle. Callers treat that as having no hunt.
  const mechanic = normalizeDravmireBossMechanic(battle);
  const rules = mechanic?.interaction;
  if (!mechanic || !rules || !isVelinBattle(battle)) return null;
  // Created once and then kept on the battle, so later calls work on the same record and their
  // changes add up.
  battle.activityContext.dravmireInteraction ??= newInteraction(rules);
  const state = battle.activityContext.dravmireInteraction;
  // Must come before keepInBounds, which clamps the hearts to this maximum.
  state.protectee.maxHp = Math.max(1, state.protectee.maxHp);
  // The limits are taken from the rules at every opening. A stored pressure of 5 drops to 4 if the
  // rules now allow no more than 4.
  state.maxPressure = rules.maxPressure;
  state.maxEscapeProgress = rules.maxEscapeProgress;
  // Recounted from the stockpile at every opening. The settlement finds a faded mark by comparing
  // this count with the one kept at the start of the turn.
  state.miracleMarks = countMarks(battle, mechanic);
  const hunt = { battle, rules, state, turn: getVelinBossRound(battle) };
  keepInBounds(hunt);
  return hunt;
}

/** After anything that has moved a meter or a count. */
export function keepInBounds({ state, rules }: Hunt): void {
  state.protectee.hp = clamp(state.protectee.hp, 0, state.protectee.maxHp);
  state.pressure = clamp(state.pressure, 0, state.maxPressure);
  state.escapeProgress = clamp(state.escapeProgress, 0, state.maxEscapeProgress);
  // Comes after the clamps, because the objectives look at the pressure and must not see a value
  // beyond its maximum.
  state.objectiveProgress = getDravmireObjectiveProgress(state, rules);
}

/**
 * Works without a race, so the status list can show the marks even where there are no interaction
 * rules. A recorded starting count of 0 is treated like a missing one and gives way to the
 * configured charges.
 */
export function countMarks(battle: VelinBattle, { miracleCharges }: DravmireMechanic) {
  return {
    lit: getDuelMiracleStockpile(battle, 'right'),
    total: battle.activityContext.dravmireInitialMiracles || miracleCharges,
  };
}

function newInteraction(rules: HuntRules): DravmireInteraction {
  const { variant, protectee, initialPressure: pressure, maxPressure, maxEscapeProgress } = rules;
  // Built apart from the rest because the objectives need these values before the whole record
  // exists.
  const standing = {
    variant,
    pressure,
    maxPressure,
    roundResolved: 0,
    successfulDravmireResponses: 0,
    protectedRounds: 0,
    toolSuppressedRounds: 0,
    feintReadRounds: 0,
    escapeInterruptedRounds: 0,
  };
  // The marks are placeholders that openHunt replaces at once. The round fields start at 0, so
  // turn 1 counts as neither prepared, answered nor settled.
  return {
    version: 1,
    ...standing,
    objectiveProgress: getDravmireObjectiveProgress(standing, rules),
    protectee: { label: protectee.label, hp: protectee.initialHp, maxHp: protectee.maxHp },
    escapeProgress: 0,
    maxEscapeProgress,
    mentalState: variant === 'fenstrow' ? '逃意' : '得意',
    miracleMarks: { lit: 0, total: 1 },
    heavyHitRounds: 0,
    toolScoutedRound: 0,
    subdueWindow: false,
    history: [],
    roundPrepared: 0,
    dravmireIntent: null,
    toolIntent: null,
    miracleMarksAtTurnStart: 0,
    availableTactics: [],
    responseRound: 0,
    responses: null,
    selectedLabels: [],
  };
}

/**
 * The kind is free text here, so one that the settlement does not know can be stored; it then
 * moves nothing.
 */
export const intentShape = record<DravmireIntent>({
  id: text,
  kind: text,
  label: text,
  detail: text,
  counterIds: list(text),
  counterLabel: text,
  ordinaryCounterCategories: list(text),
  targetLabel: optional(text),
});

/**
 * Holds the same ids as RESPONSE_IDS. A new answer has to be entered in both.
 */
const responsesShape = record<HuntResponses>({
  protect_target: truth,
  suppress_tool: truth,
  suppress_tool_attack: truth,
  block_exit: truth,
  read_feint: truth,
  close_distance: truth,
});

/**
 * A bare set of fields, so that the after reading can spread it and add the objectives.
 */
const READING = { protecteeHp: number, pressure: number, escapeProgress: number, miracleMarks: number };

/**
 * Taken from the history's element type, which has no name of its own.
 */
type SettledTurn = DravmireInteraction['history'][number];

/**
 * A field added to DravmireInteraction needs an entry here and a starting value in newInteraction.
 * The intents may be null before the first turn is prepared, and the responses are null between
 * preparing a turn and answering it.
 */
export const interactionShape = record<DravmireInteraction>({
  version: oneOf(1),
  variant: text,
  protectee: record<DravmireInteraction['protectee']>({ label: text, hp: number, maxHp: number }),
  pressure: number,
  maxPressure: number,
  escapeProgress: number,
  maxEscapeProgress: number,
  mentalState: oneOf('得意', '狐疑', '逃意'),
  miracleMarks: record<DravmireInteraction['miracleMarks']>({ lit: number, total: number }),
  successfulDravmireResponses: number,
  protectedRounds: number,
  toolSuppressedRounds: number,
  feintReadRounds: number,
  escapeInterruptedRounds: number,
  heavyHitRounds: number,
  toolScoutedRound: number,
  subdueWindow: truth,
  objectiveProgress: objectiveProgressShape,
  history: list(
    record<SettledTurn>({
      turn: number,
      dravmireIntentId: text,
      toolIntentId: text,
      responses: responsesShape,
      before: record<HuntReading>(READING),
      after: record<SettledTurn['after']>({ ...READING, objectiveProgress: objectiveProgressShape }),
      messages: list(text),
    }),
  ),
  roundPrepared: number,
  responseRound: number,
  roundResolved: number,
  dravmireIntent: nullable(intentShape),
  toolIntent: nullable(intentShape),
  miracleMarksAtTurnStart: number,
  availableTactics: list(availableTacticShape),
  responses: nullable(responsesShape),
  selectedLabels: list(text),
});
