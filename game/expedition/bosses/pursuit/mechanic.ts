// The hunt through the streets, as the document sets it and as a battle keeps it.
import { number, oneOf, optional, record, text, truth } from '../../../base/shape.ts';
import { getEncounter } from '../../battle/scene.ts';
import { mechanicReader, readNumbers, readThreeStages } from '../contract/mechanic.ts';
import { SCENE_STATE_FIELDS } from '../contract/state.ts';
import type { Scene, SceneState } from '../contract/types.ts';

/**
 * Looks up the encounter for the length of the hunt, and is also written into the run as the
 * source of the wound.
 */
export const PURSUIT_ENCOUNTER_ID = 'ysquell_gorvash';
/**
 * The written mechanic must carry this id to be read at all, and PURSUIT lists it as the mechanic
 * it answers for.
 */
export const PURSUIT_MECHANIC_ID = 'ysquell_gorvash_canon_pursuit';
/** No text of the hunt gives him another name. */
export const PURSUER = '不明身份的追猎者';

/**
 * Handed to the reader along with the written initial state. The keys also type the number fields
 * of PursuitState, so a new meter has to be added to pursuitStateShape as well.
 */
const METERS = {
  huntPressure: 1,
  maxHuntPressure: 5,
  breakLineProgress: 0,
  maxBreakLineProgress: 2,
  routeReadProgress: 0,
  maxRouteReadProgress: 2,
  landingReadProgress: 0,
  maxLandingReadProgress: 1,
};

/** One for each stage: how often the player has read the pursuer in it. */
export const TRACKS = [
  {
    stageId: 'blind_pursuit',
    value: 'breakLineProgress',
    maximum: 'maxBreakLineProgress',
    minimum: 'minimumBreakLineProgress',
  },
  {
    stageId: 'break_the_lock',
    value: 'routeReadProgress',
    maximum: 'maxRouteReadProgress',
    minimum: 'minimumRouteReadProgress',
  },
  {
    stageId: 'read_the_landing',
    value: 'landingReadProgress',
    maximum: 'maxLandingReadProgress',
    minimum: 'minimumLandingReadProgress',
  },
] as const;

/**
 * A foreign schema or id gives null, and so does a document whose stages can't be read, since the
 * last line passes a falsy result on. Callers therefore get a whole mechanic or none.
 */
export const getYsquellGorvashBossMechanic = mechanicReader((written) => {
  if (written.schema !== 'vesk.velin.ysquell-gorvash-boss.v1' || written.id !== PURSUIT_MECHANIC_ID)
    return null;
  // A good answer softens the blow most, a safe one a little, and a miss makes it harder: 100
  // incoming damage becomes 75, 90 or 118.
  const scales = { responseIncomingScale: 0.75, safeIncomingScale: 0.9, missedIncomingScale: 1.18 };
  const stages = readThreeStages(written.stages, scales);
  // The minimums decide whether the hunt was read precisely; the ratios decide the HP that is
  // left. With these numbers, 200 max HP leaves at most 24 after a precise hunt, 12 after a
  // scraped one and 10 after a handoff.
  const clear = readNumbers(written.clear, {
    minimumBreakLineProgress: 1,
    minimumRouteReadProgress: 1,
    minimumLandingReadProgress: 1,
    minimumSuccessfulResponses: 3,
    canonicalInjuryRatioPrecise: 0.12,
    canonicalInjuryRatioScrapedThrough: 0.06,
    canonicalInjuryRatioAfterIntervention: 0.05,
  });
  const initialState = readNumbers(written.initialState, METERS);
  return stages && { id: PURSUIT_MECHANIC_ID, initialState, clear, stages };
});

/** After so many counted turns he asks the name. */
export function getPursuitLength(): number {
  // A missing or zero surviveRounds becomes 5, and a negative one is raised to 1, so the result
  // can also be divided by, as the score in outcome.ts does.
  return Math.max(1, getEncounter(PURSUIT_ENCOUNTER_ID).surviveRounds || 5);
}

/**
 * Derived from the reader, so a field added to its result reaches the scene's types without a
 * second declaration.
 */
export type PursuitMechanic = NonNullable<ReturnType<typeof getYsquellGorvashBossMechanic>>;
export type PursuitScene = Scene<PursuitMechanic, PursuitState>;

export interface PursuitState extends SceneState, Record<keyof typeof METERS, number> {
  opponentLabel: string;
  publicOpponentLabel: string;
  /** The turn whose intent is shown. */
  roundPrepared: number;
  /** Once he has stopped. */
  canonSequenceReached?: boolean;
  /**
   * This and the next field are set together with canonSequenceReached when he stops, and are
   * absent for as long as the hunt goes on.
   */
  playerIntervention?: boolean;
  performance?: 'precise_survival' | 'scraped_through';
  /**
   * Set only when the stop comes without a handoff.
   */
  canonicalInjuryRatio?: number;
}

/**
 * The four fields of the ending are optional here because a state in the middle of the hunt has
 * none of them yet; requiring one would reject such a state.
 */
export const pursuitStateShape = record<PursuitState>({
  ...SCENE_STATE_FIELDS,
  opponentLabel: text,
  publicOpponentLabel: text,
  huntPressure: number,
  maxHuntPressure: number,
  breakLineProgress: number,
  maxBreakLineProgress: number,
  routeReadProgress: number,
  maxRouteReadProgress: number,
  landingReadProgress: number,
  maxLandingReadProgress: number,
  roundPrepared: number,
  canonSequenceReached: optional(truth),
  playerIntervention: optional(truth),
  performance: optional(oneOf('precise_survival', 'scraped_through')),
  canonicalInjuryRatio: optional(number),
});

declare module '../../battle/types.ts' {
  interface VelinActivityContext {
    /**
     * The place where the scene's get and set keep the state between turns.
     */
    ysquellGorvashInteraction?: PursuitState;
    /** How the story ended. */
    ysquellGorvashCanonStop?: boolean;
    /**
     * Repeats the state's playerIntervention on the battle's context; both are written at the
     * stop.
     */
    ysquellGorvashPlayerIntervention?: boolean;
  }
}
