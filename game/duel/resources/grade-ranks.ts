// How high a fighter stands among sorcerers, read from whatever its card says of a grade.
import { linear } from '../../base/patterns.ts';
import { isVisibleGradeKey, visibleGradeCategoryRank } from '../../base/visible-grades.ts';
import type { DuelCharacterProfile } from '../types.ts';

const POWER_TIERS: readonly (readonly [rank: number, tiers: string])[] = [
  [0, 'noncombat_support civilianOrSupport support_preparation strategic_support'],
  [1, 'grade4_mobility grade4_trickster'],
  [2, 'grade3 grade3_utility grade3_survival grade3_defense grade3_conditional'],
  [3, 'grade2 grade2Plus grade2_brawler grade2_counter grade2_support support_grade2 supportHax'],
  [3.5, 'semiGrade1'],
  [4, 'grade1 grade1Plus grade1Candidate grade1_support grade1_shikigami support_grade1 haxException'],
  [4, 'topTierMinus topTier topTierPhysical topTierSustain newGenerationTop pordrevikTop'],
  [4.5, 'specialGrade1'],
  [5, 'specialGrade1_high'],
  [5.5, 'specialGradeLow specialGradeCurse specialGrade_curse cursedSpiritSpecial disasterCurse'],
  [6, 'specialGrade'],
  [6.5, 'specialGradeHigh canonCeiling postCanonCeiling postCanonException'],
];
/**
 * Tiers are found by their exact spelling, capitals included, in contrast to GRADE_WORDS, which
 * sees lowercase text without separators.
 */
const RANKS_OF_TIERS: ReadonlyMap<string, number> = new Map(
  POWER_TIERS.flatMap(([rank, tiers]) => tiers.split(' ').map((tier) => [tier, rank] as const)),
);

/**
 * Matches only when it is the whole text. Such a value counts as no answer, so the next field is
 * asked instead of settling on rank 0.
 */
const UNKNOWN = /^(?:无|未知|未记录|无法判定|none|unknown|n\/a)$/i;

/** The first that fits: 特别一级 and 准一级 contain 一级, and 特级咒灵 contains 特级. */
const GRADE_WORDS: readonly (readonly [words: RegExp, rank: number])[] = [
  [/^(?:辅助|支援|非战斗|support)$/, 0],
  [/特别一级|特別一級|specialgrade1|specialfirstgrade/, 4.5],
  [/准一级|準一級|semifirstgrade|semi(?:grade)?1/, 3.5],
  [/准特级|準特級|semispecialgrade/, 5.5],
  [linear(/特[级級].*咒[灵靈]|specialgradecurse/), 5.5],
  [/特[级級]|specialgrade/, 6],
  [/四[级級]|grade4|fourthgrade/, 1],
  [/三[级級]|grade3|thirdgrade/, 2],
  [/二[级級]|grade2|secondgrade/, 3],
  [/一[级級]|grade1|firstgrade/, 4],
];

/** From 0 for support staff to 6.5; 0 as well for who has no grade. */
export function gradeCategoryRankOfFighter(profile: DuelCharacterProfile): number {
  const { visibleGrade, officialGrade, powerTier, tier, pool } = profile;
  // Stated grades go before power tiers. The comparison with undefined matters: a rank of 0 is a
  // valid answer and ends the search.
  for (const value of [visibleGrade, officialGrade]) {
    const rank = parseVisibleGradeCategoryRank(value, false);
    if (rank !== undefined) return rank;
  }
  for (const value of [powerTier, tier, pool]) {
    const rank = parseVisibleGradeCategoryRank(value, true);
    if (rank !== undefined) return rank;
  }
  return 0;
}

export function parseVisibleGradeCategoryRank(written: string, allowPowerTier: boolean): number | undefined {
  const text = written.trim();
  if (text === '' || UNKNOWN.test(text)) return undefined;
  if (isVisibleGradeKey(text)) return visibleGradeCategoryRank(text);
  // Comes before the looser words because it is finer: specialGradeLow is 5.5 here, but its words
  // alone would give 6. Grade fields skip this table.
  const tierRank = allowPowerTier ? RANKS_OF_TIERS.get(text) : undefined;
  if (tierRank !== undefined) return tierRank;
  // Removing separators lets one pattern serve many spellings: Semi-Grade 1 becomes semigrade1 and
  // ranks 3.5.
  const bare = text.replace(/[\s_\-／/()（）]/g, '').toLowerCase();
  // Text that fits no pattern gives undefined, and the caller moves on to its next field.
  return GRADE_WORDS.find(([words]) => words.test(bare))?.[1];
}
