// The feathers of 黑鸟操术: a stock under a limit that cards can cut. Both start at 25 and are whole numbers.
import { ensureCounter, setCounter } from '../counters/state.ts';
import type { DuelBattle, DuelSide } from '../types.ts';

const NAMESPACE = 'black_bird_manipulation';

export interface FeatherState {
  feathers: number;
  maxFeathers: number;
}

/** A stock that some card's counter operation left above its limit is cut down to it. */
export function getBlackBirdState(battle: DuelBattle, side: DuelSide): FeatherState {
  const stored = {
    feathers: ensureCounter(battle, side, NAMESPACE, 'feathers').value,
    maxFeathers: ensureCounter(battle, side, NAMESPACE, 'feather_limit').value,
  };
  const isSound = Number.isInteger(stored.feathers) && Number.isInteger(stored.maxFeathers);
  return isSound && stored.feathers <= stored.maxFeathers
    ? stored
    : updateBlackBirdCounter(battle, side, stored);
}

/** Answers what is stored. */
export function updateBlackBirdCounter(
  battle: DuelBattle,
  side: DuelSide,
  wanted: FeatherState,
): FeatherState {
  const maxFeathers = setCounter(
    battle,
    side,
    NAMESPACE,
    'feather_limit',
    Math.floor(wanted.maxFeathers),
  ).after;
  const stock = Math.min(Math.floor(wanted.feathers), maxFeathers);
  return { feathers: setCounter(battle, side, NAMESPACE, 'feathers', stock).after, maxFeathers };
}
