// The frame rate of 投射咒法, from 0 to 24, and the notes that its turn keeps beside it. A side without the
// technique always reads the start values, and what it writes is lost.
import { isDuelCounterAllowedForSide } from '../counters/owners.ts';
import { ensureCounter, setCounter } from '../counters/state.ts';
import type { DuelBattle, DuelSide } from '../types.ts';

const NAMESPACE = 'projection_sorcery';

/** All rounds are turns. */
const COUNTER_IDS = {
  frame: 'projectionFrame',
  lockoutUntilRound: 'projectionFrameLockUntil',
  turnDamage: '_turn_damage',
  turnDamageRound: '_turn_damage_round',
  settledRound: '_settled_round',
  overdriveRound: '_overdrive_round',
  overdriveDamageThreshold: '_overdrive_damage_threshold',
  overdriveFrameGain: '_overdrive_frame_gain',
} as const;

export type FrameCounter = keyof typeof COUNTER_IDS;

export function holdsFrames(battle: DuelBattle, side: DuelSide): boolean {
  return isDuelCounterAllowedForSide(battle, side, NAMESPACE, COUNTER_IDS.frame);
}

export function getFrameCounter(battle: DuelBattle, side: DuelSide, counter: FrameCounter): number {
  return ensureCounter(battle, side, NAMESPACE, COUNTER_IDS[counter]).value;
}

/** Answers the value, held within the counter's bounds. */
export function setFrameCounter(
  battle: DuelBattle,
  side: DuelSide,
  counter: FrameCounter,
  value: number,
): number {
  return setCounter(battle, side, NAMESPACE, COUNTER_IDS[counter], value).after;
}
