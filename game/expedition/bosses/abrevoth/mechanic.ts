// The fight in the station, as the document sets it and as a battle keeps it.
import { number, optional, record, truth } from '../../../base/shape.ts';
import { numbersIn } from '../../document/fields.ts';
import { mechanicReader, readNumbers, readThreeStages } from '../contract/mechanic.ts';
import { SCENE_STATE_FIELDS } from '../contract/state.ts';
import type { Scene, SceneState } from '../contract/types.ts';

/**
 * Turns the written document into a mechanic, and describes the state that a battle keeps while it
 * is played. METERS gives the meters their names and starting numbers, and its keys become number
 * fields of AbrevothState. TRACKS joins each stage id to its meter, its maximum and its minimum,
 * so that the scene and the outcome can loop over the tracks instead of naming them. The state
 * itself hangs on the shared activity context, which is widened at the end.
 */
export const ABREVOTH_MECHANIC_ID = 'abrevoth_station_canon_defeat';

/** The milestone of a fight in which 布伦沃 never falls. */
export const AWAKE = 'tahlix_remained_conscious';

/**
 * Each meter stands beside its maximum. With these numbers a track goes from 0 to 2, so two best
 * answers in its stage fill it. A meter added here enters AbrevothState through its key, but needs
 * its own entry in abrevothStateShape too.
 */
const METERS = {
  bloodPressure: 1,
  maxBloodPressure: 5,
  approachProgress: 0,
  maxApproachProgress: 2,
  waterPlanProgress: 0,
  maxWaterPlanProgress: 2,
  counterattackProgress: 0,
  maxCounterattackProgress: 2,
};

/** One for each stage: how far the player has pushed it. */
export const TRACKS = [
  {
    stageId: 'station_corridor',
    value: 'approachProgress',
    maximum: 'maxApproachProgress',
    minimum: 'minimumApproachProgress',
  },
  {
    stageId: 'water_plan',
    value: 'waterPlanProgress',
    maximum: 'maxWaterPlanProgress',
    minimum: 'minimumWaterPlanProgress',
  },
  {
    stageId: 'bathroom_melee',
    value: 'counterattackProgress',
    maximum: 'maxCounterattackProgress',
    minimum: 'minimumCounterattackProgress',
  },
] as const;

/**
 * Answers null when the schema or the id differs, and also when the stages cannot be read, so a
 * caller gets a whole mechanic or none.
 */
export const getAbrevothBossMechanic = mechanicReader((written) => {
  if (written.schema !== 'vesk.velin.abrevoth-boss.v1' || written.id !== ABREVOTH_MECHANIC_ID) return null;
  const scales = { responseIncomingScale: 0.82, safeIncomingScale: 0.92, missedIncomingScale: 1.12 };
  const stages = readThreeStages(written.stages, scales);
  const minimums = readNumbers(written.clear, {
    minimumApproachProgress: 1,
    minimumWaterPlanProgress: 1,
    minimumCounterattackProgress: 1,
    minimumSuccessfulResponses: 3,
  });
  // A falsy `stages` is passed straight on and nothing else is built. minimumHpRatio is picked up
  // apart from the four minimums, because no number stands beside it here.
  return (
    stages && {
      id: ABREVOTH_MECHANIC_ID,
      initialState: readNumbers(written.initialState, METERS),
      clear: { ...minimums, ...numbersIn(written.clear, ['minimumHpRatio']) },
      stages,
    }
  );
});

/**
 * NonNullable drops the reader's null, so the type follows whatever the reader returns and needs
 * no second definition.
 */
export type AbrevothMechanic = NonNullable<ReturnType<typeof getAbrevothBossMechanic>>;
export type AbrevothScene = Scene<AbrevothMechanic, AbrevothState>;

export interface AbrevothState extends SceneState, Record<keyof typeof METERS, number> {
  /** Once the story has reached its end. */
  canonSequenceReached?: boolean;
  /**
   * Decides the ending before playerIntervention is looked at: when both are true, settleStation
   * tells the rewritten one.
   */
  historyRewritten?: boolean;
  playerIntervention?: boolean;
}

export const abrevothStateShape = record<AbrevothState>({
  ...SCENE_STATE_FIELDS,
  bloodPressure: number,
  maxBloodPressure: number,
  approachProgress: number,
  maxApproachProgress: number,
  waterPlanProgress: number,
  maxWaterPlanProgress: number,
  counterattackProgress: number,
  maxCounterattackProgress: number,
  canonSequenceReached: optional(truth),
  historyRewritten: optional(truth),
  playerIntervention: optional(truth),
});

/**
 * Merges into the context's interface, so the scene can read and write its state there without a
 * cast. The fields are optional because other fights use the same context.
 */
declare module '../../battle/types.ts' {
  interface VelinActivityContext {
    abrevothInteraction?: AbrevothState;
    /** How the story ended. */
    abrevothCanonDefeat?: boolean;
    abrevothHistoryRewrite?: boolean;
    abrevothPlayerIntervention?: boolean;
  }
}
