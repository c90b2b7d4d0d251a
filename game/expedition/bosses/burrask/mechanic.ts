// 布拉斯's challenge: what the document says of it, and what is counted while it lasts.
import {
  type GuestMechanic,
  type GuestSelection,
  type GuestState,
  readGuestStages,
} from '../contract/guest.ts';
import { mechanicReader, readNumbers } from '../contract/mechanic.ts';

export const BURRASK_ENCOUNTER_ID = 'morvane_burrask_challenge';
/**
 * The document's mechanic must carry exactly this id, and the table of bosses lists the boss under
 * it.
 */
export const BURRASK_MECHANIC_ID = 'morvane_burrask_canon_failed_hit_challenge';

/**
 * This object does two jobs: it is given to readNumbers beside the document's initialState, and
 * its type defines the meters. A meter added here therefore appears in the mechanic and in the
 * state as well.
 */
const METERS = {
  approachProgress: 0,
  maxApproachProgress: 4,
  flameMomentum: 0,
  maxFlameMomentum: 6,
  /** The rating of the attack. */
  morvaneInterest: 0,
  maxMorvaneInterest: 5,
};
type Meters = typeof METERS;

export interface BurraskMechanic extends GuestMechanic {
  initialState: Meters;
}

/**
 * Answers null unless schema and id both match and there are exactly three stages; a document with
 * two or four is refused as a whole.
 */
export const getMorvaneBurraskBossMechanic = mechanicReader((written): BurraskMechanic | null => {
  if (written.schema !== 'vesk.velin.morvane-burrask-boss.v1' || written.id !== BURRASK_MECHANIC_ID)
    return null;
  // Taking the first stage apart proves to the type checker that the list of stages is not empty.
  const [first, ...later] = readGuestStages(written);
  if (!first || later.length !== 2) return null;
  const initialState = readNumbers(written.initialState, METERS);
  return { id: BURRASK_MECHANIC_ID, stages: [first, ...later], initialState };
});

/** However many cards of a kind are played, their round counts once. */
export interface FireUsed {
  usedFlameAction: boolean;
  usedHeatAction: boolean;
  usedMaximumMeteor: boolean;
}

export interface BurraskSelection extends GuestSelection, FireUsed {}

/**
 * The three meters are stored as they stand after the round has moved them, not as they were
 * before.
 */
export interface BurraskRound
  extends FireUsed,
    Pick<Meters, 'approachProgress' | 'flameMomentum' | 'morvaneInterest'> {
  key: string;
  round: number;
  stageId: string;
  selectedLabels: string[];
  /**
   * Typed as the literal false, so code that tried to record a hit would not compile.
   */
  maximumMeteorHit: false;
  actualHitCount: 0;
}

export interface BurraskState extends GuestState<BurraskSelection>, Meters {
  roundPrepared?: number;
  maximumMeteorReleased: boolean;
  /** No play changes these three. */
  maximumMeteorHit: false;
  actualHitCount: 0;
  morvaneDamageDealt: 0;
  canonDefeatReached: boolean;
  /**
   * Holds the latest automatic discard only; the next one overwrites it.
   */
  lastOverflowDiscard?: {
    round: number;
    discarded: { actionId: string; label: string }[];
    pendingDiscardCount: number;
  };
  history: BurraskRound[];
}

/**
 * Adds the boss's field to the shared context by declaration merging. It is optional because a
 * battle may have no such challenge.
 */
declare module '../../battle/types.ts' {
  interface VelinActivityContext {
    morvaneBurraskInteraction?: BurraskState;
  }
}
