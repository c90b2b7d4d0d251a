// What a fighter's rank is worth to a card. B is the standard: it changes neither effect nor cost.
import { recordOf } from '../../../base/json.ts';
import { toNumber } from '../../../base/numbers.ts';
import {
  DUEL_RANKS,
  type DuelRank,
  getCharacterRankFromScore,
  getCharacterRankScale,
} from '../../../character/ranks.ts';
import { getBattleEfficiencyCostMultiplier } from '../../battle-cards/ce-cost.ts';

const MULTIPLIERS: Readonly<Record<DuelRank, number>> = {
  'E-': 0.4,
  E: 0.55,
  D: 0.6,
  C: 0.8,
  B: 1,
  A: 1.35,
  S: 1.85,
  SS: 2.05,
  SSS: 2.35,
  'EX-': 2.95,
  EX: 3.5,
};

/** The scores of the character panels; only here the lowest rank is still worth something. */
const SCORES: Readonly<Record<string, number>> = { ...getCharacterRankScale(), 'E-': 0.5 };
const STANDARD_SCORE = 4;

/** Standard cards and battle cards are paid at the same rates. */
const COST_MULTIPLIERS: ReadonlyMap<DuelRank, number> = new Map(
  DUEL_RANKS.map((efficiency) => [
    efficiency,
    getBattleEfficiencyCostMultiplier({ baseStats: { efficiency } }),
  ]),
);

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
  return MULTIPLIERS[normalizeDuelRank(rank)];
}

export function getDuelRankScore(rank: unknown, fallback?: DuelRank): number {
  return SCORES[normalizeDuelRank(rank, fallback)] ?? STANDARD_SCORE;
}

/** Of a rank, or of a fighter's combat stats. */
export function getDuelEfficiencyCostMultiplier(rankOrStats: unknown): number {
  const rank = typeof rankOrStats === 'string' ? rankOrStats : recordOf(rankOrStats).ceEfficiency;
  return COST_MULTIPLIERS.get(normalizeDuelRank(rank)) ?? 1;
}

export function scoreToDuelRank(score: unknown): DuelRank {
  return getCharacterRankFromScore(toNumber(score, STANDARD_SCORE));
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
