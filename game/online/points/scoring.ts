// What a points battle is worth.
import { roundTo } from '../../base/numbers.ts';

const WIN = 12;
const LOSS = -6;
const CPU_SHARE = 0.35;
/** A winner with more than this many times the loser's combat power has crushed him. */
const CRUSHING = 2;

export interface ScoredBattle {
  outcome: 'win' | 'loss' | 'draw';
  power: number;
  opponentPower: number;
  isCpu: boolean;
  /** How often on this day the card has met the CPU before, or has beaten this very opponent. */
  timesMet: number;
}

/** A defeat by a person costs the same each time. */
export function scoreAfter(score: number, battle: ScoredBattle): number {
  const { outcome, power, opponentPower, isCpu, timesMet } = battle;
  const change = { win: power > CRUSHING * opponentPower ? WIN / 3 : WIN, loss: LOSS, draw: 0 }[outcome];
  const share = (isCpu ? CPU_SHARE : 1) / (isCpu || outcome === 'win' ? 2 ** timesMet : 1);
  return Math.max(0, roundTo(score + change * share, 1));
}
