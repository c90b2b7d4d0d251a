// A fighter's stats are ranks from E- to EX. Panels and duels read them on a curve from 0 to 12 whose steps
// widen above A; a B, worth 4, is the standard fighter.
import { clamp, roundTo, toNumber } from '../base/numbers.ts';
import { toSafeText } from '../base/text.ts';

/** A fighter's stats, lowest first. */
export const DUEL_RANKS = ['E-', 'E', 'D', 'C', 'B', 'A', 'S', 'SS', 'SSS', 'EX-', 'EX'] as const;
export type DuelRank = (typeof DUEL_RANKS)[number];

export const DUEL_DEFAULT_CUSTOM_STATS = {
  cursedEnergy: 'B',
  control: 'B',
  efficiency: 'B',
  body: 'B',
  martial: 'B',
  talent: 'B',
} as const satisfies Record<string, DuelRank>;

export type RankScale = Readonly<Partial<Record<string, number>>>;

const RANK_SCALE: Readonly<Record<DuelRank, number>> = Object.freeze({
  'E-': 0,
  E: 1,
  D: 2,
  C: 3,
  B: 4,
  A: 5,
  S: 6.2,
  SS: 7.4,
  SSS: 8.8,
  'EX-': 10.2,
  EX: 12,
});

export interface RankBand {
  rank: DuelRank;
  min: number;
  max: number;
}

/** From `min` up to, but not including, `max`; only the last band includes its end. */
const RANK_BANDS: readonly Readonly<RankBand>[] = Object.freeze(
  (
    [
      ['E-', 0, 0.7],
      ['E', 0.7, 1.3],
      ['D', 1.3, 2.3],
      ['C', 2.3, 3.3],
      ['B', 3.3, 4.7],
      ['A', 4.7, 5.8],
      ['S', 5.8, 7],
      ['SS', 7, 8.3],
      ['SSS', 8.3, 9.5],
      ['EX-', 9.5, 11.1],
      ['EX', 11.1, 12],
    ] as const
  ).map(([rank, min, max]) => Object.freeze({ rank, min, max })),
);

/** Longer ranks come first, so that SSS is not read as S. */
const RANKS_AS_READ = [...DUEL_RANKS].sort((left, right) => right.length - left.length);

export function clampCharacterScore(value: unknown, min?: unknown, max?: unknown): number {
  const lowest = toNumber(min, 0);
  return clamp(toNumber(value, lowest), lowest, toNumber(max, 12));
}

/** The rank with which the text begins: SS+ reads SS. */
export function readLeadingRank(text: string): DuelRank | '' {
  return RANKS_AS_READ.find((rank) => text.startsWith(rank)) ?? '';
}

/** Like `readLeadingRank`, of anything and past blanks. */
export function parseCharacterRank(text: unknown): DuelRank | '' {
  return readLeadingRank(toSafeText(text).trim());
}

/** Like `parseCharacterRank`, in any letter case. */
export function normalizeCharacterRankForStrength<Fallback extends string = ''>(
  value: unknown,
  fallback?: Fallback,
): DuelRank | Fallback | '' {
  return parseCharacterRank(toSafeText(value).toUpperCase()) || (fallback ?? '');
}

/** The rank's value, -1 when there is none. */
export function characterRankValue(rank: unknown, options: { rankScale?: RankScale | null } = {}): number {
  const scale: RankScale = options.rankScale ?? RANK_SCALE;
  return scale[normalizeCharacterRankForStrength(rank)] ?? -1;
}

export function getCharacterRankScale(options: { rankScale?: RankScale | null } = {}): RankScale {
  return { ...(options.rankScale ?? RANK_SCALE) };
}

export function getCharacterRankBands(): RankBand[] {
  return RANK_BANDS.map((band) => ({ ...band }));
}

export function getCharacterRankFromScore(score: unknown): DuelRank {
  const value = clampCharacterScore(score, 0, 12);
  return RANK_BANDS.findLast((band) => value >= band.min)?.rank ?? 'E-';
}

/** Moves a rank by whole steps, stopping at E- and EX. */
export function shiftRank(rank: DuelRank, steps: number): DuelRank {
  const index = clamp(DUEL_RANKS.indexOf(rank) + steps, 0, DUEL_RANKS.length - 1);
  return DUEL_RANKS[index] ?? rank;
}

/** 6.2, 4, 8.75; "-" for what is no number. */
export function formatCharacterRankScore(value: unknown): string {
  const number = toNumber(value, Number.NaN);
  return Number.isNaN(number) ? '-' : String(roundTo(number, 2));
}

/** Imported ranks must be written exactly; anything else becomes a B. */
export function normalizeDuelRankForImport(rank: unknown, validRanks?: readonly string[] | null): string {
  const known: readonly string[] = validRanks?.length ? validRanks : DUEL_RANKS;
  return typeof rank === 'string' && known.includes(rank) ? rank : 'B';
}
