// What a fighter's rank is worth to a card. B is the standard: it changes neither effect nor cost.
import { toNumber } from '../../base/numbers.ts';
import { getCharacterRankFromScore } from '../../character/ranks.ts';
import { DUEL_RANKS, type DuelRank } from '../vocabulary.ts';
import { recordOf } from './reading.ts';

interface RankWorth {
  score: number;
  multiplier: number;
  /** Of the cursed energy that a card costs, by the rank of efficiency. */
  costMultiplier: number;
}

const ladder: Readonly<Record<DuelRank, RankWorth>> = {
  'E-': { score: 0.5, multiplier: 0.4, costMultiplier: 1.32 },
  E: { score: 1, multiplier: 0.55, costMultiplier: 1.24 },
  D: { score: 2, multiplier: 0.6, costMultiplier: 1.16 },
  C: { score: 3, multiplier: 0.8, costMultiplier: 1.08 },
  B: { score: 4, multiplier: 1, costMultiplier: 1 },
  A: { score: 5, multiplier: 1.35, costMultiplier: 0.92 },
  S: { score: 6.2, multiplier: 1.85, costMultiplier: 0.824 },
  SS: { score: 7.4, multiplier: 2.05, costMultiplier: 0.728 },
  SSS: { score: 8.8, multiplier: 2.35, costMultiplier: 0.616 },
  'EX-': { score: 10.2, multiplier: 2.95, costMultiplier: 0.504 },
  EX: { score: 12, multiplier: 3.5, costMultiplier: 0.36 },
};

const ranksByText: ReadonlyMap<unknown, DuelRank> = new Map(DUEL_RANKS.map((rank) => [rank, rank]));

/** In any letter case; what is no rank gives the fallback. */
export function normalizeDuelRank(value: unknown, fallback: DuelRank = 'B'): DuelRank {
  return (
    ranksByText.get(value) ??
    (typeof value === 'string' ? ranksByText.get(value.trim().toUpperCase()) : undefined) ??
    fallback
  );
}

export function getDuelRankMultiplier(rank: unknown): number {
  return ladder[normalizeDuelRank(rank)].multiplier;
}

export function getDuelRankScore(rank: unknown, fallback?: DuelRank): number {
  return ladder[normalizeDuelRank(rank, fallback)].score;
}

/** Of a rank, or of a fighter's combat stats. */
export function getDuelEfficiencyCostMultiplier(rankOrStats: unknown): number {
  const rank = typeof rankOrStats === 'string' ? rankOrStats : recordOf(rankOrStats).ceEfficiency;
  return ladder[normalizeDuelRank(rank)].costMultiplier;
}

export function scoreToDuelRank(score: unknown): DuelRank {
  return getCharacterRankFromScore(toNumber(score, ladder.B.score));
}

/** Keys of the character model count as well as written grades; the first row that fits decides. */
const gradeWords: readonly (readonly [RegExp, DuelRank])[] = [
  [/特级|special|ex/i, 'SS'],
  [/1|一级/, 'A'],
  [/2|二级/, 'B'],
  [/3|三级/, 'C'],
  [/4|四级/, 'D'],
];

export function rankFromVisibleGrade(grade: string): DuelRank {
  return gradeWords.find(([words]) => words.test(grade))?.[1] ?? 'B';
}
