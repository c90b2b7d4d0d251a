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
  /** How often the card has met the CPU before on this day; absent against a person. */
  earlierCpuMatches?: number | undefined;
}

export function scoreAfter(score: number, battle: ScoredBattle): number {
  const { outcome, power, opponentPower, earlierCpuMatches } = battle;
  const change = { win: power > CRUSHING * opponentPower ? WIN / 3 : WIN, loss: LOSS, draw: 0 }[outcome];
  const share = earlierCpuMatches === undefined ? 1 : CPU_SHARE / 2 ** earlierCpuMatches;
  return Math.max(0, roundTo(score + change * share, 1));
}
