// The state of a staged fight: as it begins, as a turn or a stage clears it, and as it comes back from storage.
import { clamp } from '../../../base/numbers.ts';
import {
  dictionary,
  type FieldShapes,
  list,
  nullable,
  number,
  oneOf,
  optional,
  record,
  text,
  truth,
} from '../../../base/shape.ts';
import {
  type AvailableTactic,
  type BossIntent,
  type BossStage,
  type OrdinaryMatch,
  RESPONSE_TIERS,
  type ResponseWindow,
  type SceneHistoryEntry,
  type SceneState,
  type TurnFields,
} from './types.ts';

export function newSceneState(schema: string, mechanicId: string): SceneState {
  return {
    schema,
    id: mechanicId,
    stageIndex: -1,
    stageId: '',
    stageLabel: '',
    successfulResponses: 0,
    safeResponses: 0,
    missedResponses: 0,
    totalRounds: 0,
    availableTactics: [],
    history: [],
    ...blankTurn(),
  };
}

export function blankTurn(): TurnFields {
  return {
    roundPreparedKey: '',
    responseKey: '',
    roundResolvedKey: '',
    publicIntents: [],
    responseTier: 'miss',
    responses: {},
    selectedLabels: [],
    ordinaryMatches: [],
    responseWindow: null,
  };
}

/** Before the first stage it is the first, and after the last the last. */
export function findStageOfTurn<Stage extends Pick<BossStage, 'roundStart' | 'roundEnd'>>(
  stages: readonly [Stage, ...Stage[]],
  turn: number,
): Stage {
  const [first] = stages;
  const holding = stages.find(({ roundStart, roundEnd }) => roundStart <= turn && turn <= roundEnd);
  return holding ?? (turn < first.roundStart ? first : (stages.at(-1) ?? first));
}

export function enterStage(state: SceneState, stage: BossStage, stageIndex: number): void {
  if (state.stageId !== stage.id) Object.assign(state, blankTurn());
  Object.assign(state, {
    stageId: stage.id,
    stageLabel: stage.displayName || stage.sceneLabel || stage.id,
    stageIndex,
  });
}

/** A stored maximum that is none gives way to the document's, or the meter would be full before the first answer. */
export function boundMeter<Name extends string>(
  state: Record<NoInfer<Name>, number>,
  initial: Record<NoInfer<Name>, number>,
  value: Name,
  maximum: Name,
): void {
  if (state[maximum] < 1) state[maximum] = Math.max(1, initial[maximum]);
  state[value] = clamp(state[value], 0, state[maximum]);
}

/** The player's answer is in and not counted yet: the hands are being played. */
export function isTurnUnderWay({ responseKey, roundResolvedKey }: SceneState): boolean {
  return responseKey !== '' && responseKey !== roundResolvedKey;
}

const ordinaryMatchShape = record<OrdinaryMatch>({
  actionId: text,
  label: text,
  categories: list(text),
});

export const availableTacticShape = record<AvailableTactic>({
  id: text,
  label: text,
  sourceId: text,
  category: text,
});

export const intentShape = record<BossIntent>({
  id: text,
  label: text,
  detail: text,
  counterId: text,
  safeCounterIds: list(text),
  ordinaryCounterCategories: list(text),
  enemyCardNames: list(text),
  enemyCardIds: list(text),
  targetId: text,
});

const responseTier = oneOf(...RESPONSE_TIERS);
const answer = { key: text, stageId: text, expected: text, answered: truth, responseTier };
const picks = { selectedLabels: list(text), ordinaryMatches: list(ordinaryMatchShape) };

/** A family spreads them into the shape of its own state. */
export const SCENE_STATE_FIELDS: FieldShapes<SceneState> = {
  schema: text,
  id: text,
  stageIndex: number,
  stageId: text,
  stageLabel: text,
  successfulResponses: number,
  safeResponses: number,
  missedResponses: number,
  totalRounds: number,
  availableTactics: list(availableTacticShape),
  history: list(
    record<SceneHistoryEntry>({ ...answer, ...picks, round: number, intentId: text, messages: list(text) }),
  ),
  roundPreparedKey: text,
  responseKey: text,
  roundResolvedKey: text,
  publicIntents: list(intentShape),
  responseTier,
  responses: dictionary(truth),
  ...picks,
  responseWindow: nullable(
    record<ResponseWindow>({
      ...answer,
      incomingHpScale: number,
      pressureScalePenalty: optional(number),
      statusId: text,
    }),
  ),
};
