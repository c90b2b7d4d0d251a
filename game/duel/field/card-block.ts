// How much of the turn's damage a blocking card keeps off.
import { clamp, roundStored } from '../../base/numbers.ts';
import type { DuelAction, DuelEffects } from '../types.ts';

/** The block that would keep everything off, if no bound came first. */
const FULL_BLOCK = 140;

export function getDuelBlockIncomingHpScale(
  action: DuelAction,
  { finalBlock }: { finalBlock: number },
  effects: DuelEffects,
  { blockScale }: { blockScale: number },
): number {
  const block = Math.max(0, finalBlock) * Math.max(0, blockScale || 1);
  if (block === 0 || !guardsByBlock(action, effects)) return 1;
  return roundStored(clamp(1 - block / FULL_BLOCK, 0.25, 0.95), 4);
}

/** The block of any other card keeps nothing off. */
export function guardsByBlock(action: DuelAction, effects: DuelEffects): boolean {
  return Boolean(action.blockToIncomingScale || effects.blockToIncomingScale);
}
