// The grade of a life is not drawn. Its hidden strength becomes a score from 0 to 100, the score falls into one
// of ten ranges, and strong attributes or famous combinations guarantee a floor.
import { formatNumber } from '../../base/format.ts';
import { clamp, sum, toNumber } from '../../base/numbers.ts';
import { includesAny } from '../../base/text.ts';
import type { GradeRange, VisibleGradeKey } from '../../base/visible-grades.ts';
import {
  findGradeRange,
  findGradeWord,
  gradeLabel,
  isVisibleGradeBelow,
  getDeterministicGradeRanges as normalizeGradeRanges,
  normalizeScore100Boundary,
} from '../../base/visible-grades.ts';
import { state } from '../../state/state.ts';
import {
  getEffectiveIdentity,
  hasDomainExpansionTechnique,
  isCursedEnergyBoostHeavenlyRestriction,
  isZeroCursedEnergyHeavenlyRestriction,
} from '../answers.ts';
import type { DeterministicGrade } from '../result-types.ts';
import {
  getStrengthDistributionModeConfig,
  type StrengthDistributionModeConfig,
} from '../run/run-profile.ts';
import { onceWhileStill } from '../run-memo.ts';
import { computeScores, type StrengthScores } from '../strength/scores.ts';
import { type AbilityBuildOptions, computeAbilityBuildBonus } from './synergy.ts';
import {
  getCurrentTechniqueProfile,
  getCurrentTechniqueText,
  hasTechniqueTag,
  type TechniqueProfile,
} from './technique-profiles.ts';

/** The grade of the life as it stands. */
export const resolveDeterministicGrade = onceWhileStill((): DeterministicGrade => {
  // Without scores there is nothing to grade: the score is 0, the range is the first one, and both
  // the base and the floor are support.
  const scores = computeScores();
  const ranges = getDeterministicGradeRanges();
  const score = scores ? computeGradeEffectiveScore(scores) : 0;
  // The literal range only steps in when no range fits the score or the list is empty, so the
  // fields below can rely on a range.
  const range = (scores ? findGradeRange(ranges, score) : ranges[0]) ?? {
    grade: 'support',
    min: 0,
    max: null,
  };
  const baseKey = scores ? range.grade : 'support';
  const floorKey = scores ? getGradeFloor(scores) : 'support';
  // The floor can only lift. With the built-in ranges, a score of 50 gives semiGrade1; a floor of
  // grade1 then makes the key grade1, while score, range and baseKey go on describing the result
  // before the lift.
  const key = isVisibleGradeBelow(baseKey, floorKey) ? floorKey : baseKey;
  return {
    key,
    label: gradeLabel(key),
    baseKey,
    baseLabel: gradeLabel(baseKey),
    score,
    range,
    rangeText: formatGradeRange(range),
    floorKey,
    floorLabel: gradeLabel(floorKey),
    floorApplied: key !== baseKey,
  };
});

/**
 * Somebody with 8 in both attributes meets both rows, and the larger minimum prevails. In the
 * built-in ranges 53.5 lies in semiGrade1 and 63.5 in grade1.
 */
const BUILT_IN_CARRY_MINIMUMS: NonNullable<StrengthDistributionModeConfig['physicalCarryMinimums']> = [
  { martialScoreAtLeast: 6, bodyScoreAtLeast: 7, minEffectiveScore: 53.5 },
  { martialScoreAtLeast: 8, bodyScoreAtLeast: 8, minEffectiveScore: 63.5 },
];

/** Minimums come first and caps last: what a cap holds down, no minimum lifts. */
export function computeGradeEffectiveScore(
  scores: StrengthScores,
  options: AbilityBuildOptions = {},
): number {
  const mode = getStrengthDistributionModeConfig();
  // Package and build are on the scale of the attributes and are multiplied by ten only once added
  // up: a package of 6 and a build of 1.5 make 75.
  const package10 = computeTopPackage(scores, mode) + computeHighCountBonus(scores, mode);
  // The options are spread last, so scores passed in them replace the ones given here for the
  // build bonus, though not for the package.
  const score = 10 * (package10 + computeAbilityBuildBonus({ scores, ...options }));
  // The minimums compete and do not add up: the highest of them or the score itself is taken. A
  // rule that does not apply gives 0 or no entry, which cannot pull a score down.
  const lifted = Math.max(
    score,
    ...getCarryMinimums(scores, mode),
    ...getExceptionMinimums(scores, mode),
    getTechniqueSpecialTierMinimumScore(scores),
  );
  // The clamp to 0 to 100 comes last, since a large build bonus can carry the score past 100.
  return clamp(applyLowCombatSupportScoreCap(applyCursedSpiritCombatTierCap(lifted), scores), 0, 100);
}

/** The base power and the three best attributes. */
function computeTopPackage(
  { raw, basePowerScore }: StrengthScores,
  mode: StrengthDistributionModeConfig,
): number {
  // The built-in weights add up to 1, so a life with 7 everywhere gets a package of 7. A mode may
  // replace single weights; the others stay, and the sum then shifts unless the mode balances it.
  const formula = {
    basePowerScore: 0.38,
    top1Raw: 0.28,
    top2Raw: 0.2,
    top3Raw: 0.14,
    ...mode.gradeEffectiveFormula,
  };
  // Object.values makes a new array, so sorting it leaves the scores themselves in order.
  // Attributes that are missing count as 0.
  const [top1 = 0, top2 = 0, top3 = 0] = Object.values(raw).sort((left, right) => right - left);
  return (
    formula.basePowerScore * basePowerScore +
    formula.top1Raw * top1 +
    formula.top2Raw * top2 +
    formula.top3Raw * top3
  );
}

function computeHighCountBonus({ highCounts }: StrengthScores, mode: StrengthDistributionModeConfig): number {
  // Each tally is paid separately. Three in aPlus and one in sPlus give 0.24 + 0.18 = 0.42, which
  // is 4.2 points of the final score.
  const bonus = { aPlus: 0.08, sPlus: 0.18, ssPlus: 0.15, sssPlus: 0.12, ...mode.highCountBonus };
  return sum([
    highCounts.aPlus * bonus.aPlus,
    highCounts.sPlus * bonus.sPlus,
    highCounts.ssPlus * bonus.ssPlus,
    highCounts.sssPlus * bonus.sssPlus,
  ]);
}

/** A strong body carries a fighter without any technique. */
function getCarryMinimums({ raw }: StrengthScores, mode: StrengthDistributionModeConfig): number[] {
  // A list from the mode replaces the built-in one entirely, and an empty list switches the carry
  // off. Both attributes must reach their thresholds, and a value equal to the threshold is
  // enough.
  return (mode.physicalCarryMinimums ?? BUILT_IN_CARRY_MINIMUMS)
    .filter(
      ({ martialScoreAtLeast, bodyScoreAtLeast }) =>
        raw.martialScore >= toNumber(martialScoreAtLeast) && raw.bodyScore >= toNumber(bodyScoreAtLeast),
    )
    .map(({ minEffectiveScore }) => normalizeScore100Boundary(minEffectiveScore, 0));
}

function getExceptionMinimums(scores: StrengthScores, mode: StrengthDistributionModeConfig): number[] {
  // Under any other policy the rare combinations add no minimum here, though the technique's own
  // minimum still applies.
  if (mode.specialExceptionPolicy !== 'modernAnomaly') return [];
  return [
    hasModernSpecialGradeException(scores)
      ? normalizeScore100Boundary(mode.specialExceptionMinimumScore, 92)
      : 0,
    hasUpperSpecialGradeResourceException()
      ? normalizeScore100Boundary(mode.upperSpecialExceptionMinimumScore, 97)
      : 0,
  ];
}

/** Combinations so rare that they are special grades by themselves. */
export function hasModernSpecialGradeException({ rankCounts, highCounts }: StrengthScores): boolean {
  const isAnomalous = rankCounts.ex >= 1 || rankCounts.sss >= 1;
  // One line is enough. The more extreme the single rank or the rarer the combination, the fewer
  // high attributes are asked for: one EX needs three in sPlus, two SSS need four.
  return (
    (hasSixEyesLimitless() && highCounts.sPlus >= 2) ||
    (rankCounts.ex >= 1 && highCounts.sPlus >= 3) ||
    (rankCounts.sss >= 2 && highCounts.sPlus >= 4) ||
    (hasDomainExpansionTechnique() && isAnomalous && highCounts.sPlus >= 4)
  );
}

function hasSixEyesLimitless(): boolean {
  // Both halves are needed. Somebody without cursed energy has an empty technique text, so the
  // talent alone does not count.
  return getCurrentTechniqueText().includes('zov') && hasTalent('六眼');
}

function hasTalent(...words: string[]): boolean {
  return includesAny(state.flags.specialTalent ?? '', words);
}

/** The parade's hoard of 咒灵, or the blow that spends one, lifts anybody to the top. */
function hasUpperSpecialGradeResourceException(): boolean {
  const { flags } = state;
  // The innate technique flags are listed beside the current technique text because that text is
  // blank for somebody without cursed energy, while the flags are read here regardless.
  const texts = [
    getCurrentTechniqueText(),
    flags.externalResource,
    ...(flags.externalResources ?? []),
    flags.innateTechnique,
    flags.innateTechniqueRaw,
    flags.identity,
    flags.identityOverride,
  ];
  // The texts are joined before the search and the s flag lets the dot cross line breaks, so 极之番
  // in one text and 潘柏 in a later one match together. The order of the list therefore matters.
  return /奥斯克维|极之番.*潘柏|oskvell|maximum[\s_-]?pomberly/is.test(texts.filter(Boolean).join(' '));
}

/**
 * The rows must stay sorted from the highest minimum down, because the search stops at the first
 * that applies. In the built-in ranges 83 opens specialGrade and 78 opens specialGradeLow.
 */
const SPECIAL_TIER_MINIMUMS: readonly {
  minimum: number;
  applies: (profile: TechniqueProfile, scores: StrengthScores) => boolean;
}[] = [
  {
    minimum: 83,
    applies: (profile) =>
      hasTechniqueTag(profile, 'realityWarp') && hasTechniqueTag(profile, 'highDisruption'),
  },
  {
    minimum: 83,
    applies: (profile, { highCounts }) =>
      hasTechniqueTag(profile, 'antiTechnique') &&
      hasTechniqueTag(profile, 'ruleBased') &&
      highCounts.sPlus >= 3,
  },
  {
    minimum: 83,
    // The profile is not inspected, yet the row still needs one: without a profile the search
    // never starts.
    applies: (_profile, { highCounts }) =>
      includesAny(getCurrentTechniqueText(), ['天空术式', '冰凝咒法']) && highCounts.ssPlus >= 2,
  },
  {
    minimum: 78,
    // Such a profile also falls under the cap for 咒灵. A minimum of 78 fits beneath 79.9, while one
    // of 83 would be cut down to it unless the growth ceiling names 柯摩级.
    applies: (profile, { highCounts }) =>
      hasTechniqueTag(profile, 'curseSpiritTechnique') &&
      (hasTechniqueTag(profile, 'naturalFear') || hasDomainExpansionTechnique()) &&
      highCounts.sPlus >= 2,
  },
  {
    minimum: 78,
    applies: (profile, { highCounts }) =>
      hasTechniqueTag(profile, 'ruleBased') &&
      hasTechniqueTag(profile, 'domainFriendly') &&
      hasDomainExpansionTechnique() &&
      highCounts.sPlus >= 2,
  },
];

/** What the technique alone is worth to somebody who can use it. */
export function getTechniqueSpecialTierMinimumScore(scores: StrengthScores): number {
  const profile = getCurrentTechniqueProfile();
  // A lowCombat technique gets no minimum, whatever its other tags are.
  if (!profile || hasTechniqueTag(profile, 'lowCombat')) return 0;
  return SPECIAL_TIER_MINIMUMS.find(({ applies }) => applies(profile, scores))?.minimum ?? 0;
}

export function isSpecialGradeCursedSpiritProfile(): boolean {
  const { flags } = state;
  if (getEffectiveIdentity() === '咒灵' || flags.curseSpecialDomain || flags.curseSpecialMaximum) return true;
  if (hasTechniqueTag(getCurrentTechniqueProfile(), 'curseSpiritTechnique')) return true;
  // The pattern below wants 特级 before 咒灵, possibly in different texts: a grade naming 特级 and a
  // later text naming 咒灵 count together. Moving an entry can change the result.
  const texts = [
    getEffectiveIdentity(),
    flags.sorcererGradeLabel,
    flags.officialGrade,
    flags.powerTier,
    flags.curseGrowthCeiling,
    flags.curseWombGrowthBonus,
    getCurrentTechniqueText(),
  ];
  return /特级.*咒灵|灾害咒灵|疾病咒灵/s.test(texts.filter(Boolean).join(' '));
}

/** A 咒灵 counts as 下位特级 at most, unless it grows beyond 柯摩. */
function applyCursedSpiritCombatTierCap(score: number): number {
  // The growth ceiling is tested first and frees even a certain 咒灵 from the cap.
  if (state.flags.curseGrowthCeiling?.includes('柯摩级') || !isSpecialGradeCursedSpiritProfile())
    return score;
  // 79.9 lies within specialGradeLow of the built-in ranges, which ends at 83. A minimum of 92
  // from a rare combination is held down to it as well.
  return Math.min(score, 79.9);
}

/** Who neither fights with the technique nor with the body stays below 准一级. */
function applyLowCombatSupportScoreCap(score: number, { raw }: StrengthScores): number {
  // All four conditions must hold; a domain, or 5 in either attribute, lifts the cap. 44.9 is just
  // under the 45 where semiGrade1 begins in the built-in ranges.
  const isHelpless =
    hasTechniqueTag(getCurrentTechniqueProfile(), 'lowCombat') &&
    !hasDomainExpansionTechnique() &&
    raw.bodyScore < 5 &&
    raw.martialScore < 5;
  return isHelpless ? Math.min(score, 44.9) : score;
}

/** The grade that the attributes guarantee. */
export function getGradeFloor(scores: StrengthScores): VisibleGradeKey {
  // This comes before the policies so that no floor can undo the cap on low-combat support. It
  // holds even when the attributes are strong; such a life must earn its grade by score.
  if (hasTechniqueTag(getCurrentTechniqueProfile(), 'lowCombat')) return 'support';
  if (getStrengthDistributionModeConfig().floorPolicy === 'modern') return getModernGradeFloor(scores);
  const { raw, rankCounts } = scores;
  // Outside the modern policy a single rank counted in ssPlus is enough for semiSpecialGrade1.
  const isOverwhelming = rankCounts.ssPlus >= 1 || (raw.martialScore >= 8 && raw.bodyScore >= 8);
  return isOverwhelming ? 'semiSpecialGrade1' : getFirstGradeFloor(scores);
}

function getModernGradeFloor(scores: StrengthScores): VisibleGradeKey {
  const { ex, sss, ssPlus } = scores.rankCounts;
  const isAnomalous =
    hasDomainExpansionTechnique() ||
    hasTalent('六眼', '双面四臂', '两面四臂') ||
    isZeroCursedEnergyHeavenlyRestriction() ||
    isCursedEnergyBoostHeavenlyRestriction();
  // The modern policy asks for more: one EX, two in ssPlus, or one SSS together with an anomaly. A
  // lone SS therefore guarantees only grade1.
  if (ex >= 1 || ssPlus >= 2 || (sss >= 1 && isAnomalous)) return 'semiSpecialGrade1';
  return ssPlus >= 1 ? 'grade1' : getFirstGradeFloor(scores);
}

/** What makes somebody a 一级 under both policies. */
function getFirstGradeFloor({ raw, highCounts }: StrengthScores): VisibleGradeKey {
  // The two attributes may trade places: 6 and 7 suffice either way round, but 6 and 6 do not.
  const { martialScore: martial, bodyScore: body } = raw;
  const hasTunedShadows = getCurrentTechniqueText().includes('duraz') && state.flags.blimmerathTuned === true;
  const isFirstGrade =
    hasSixEyesLimitless() ||
    (hasTunedShadows && highCounts.aPlus >= 2) ||
    (hasDomainExpansionTechnique() && highCounts.sPlus >= 2) ||
    (hasTalent('六眼') && highCounts.aPlus >= 2) ||
    (martial >= 6 && body >= 7) ||
    (martial >= 7 && body >= 6);
  return isFirstGrade ? 'grade1' : 'support';
}

/** Whether a 咒灵 is strong enough to be asked about the domain and the maximum of a special grade. */
export function hasCurseSpecialPotential(): boolean {
  // For any other identity the scores are not even computed, and the answer is no.
  const scores = getEffectiveIdentity() === '咒灵' ? computeScores() : null;
  if (!scores) return false;
  // The full score is asked last, as the cheaper signs usually settle it by then. 57 is where
  // grade1 begins in the built-in ranges.
  return (
    scores.highCounts.sPlus >= 2 ||
    scores.rankCounts.ssPlus >= 1 ||
    state.flags.curseWombHasDomain === true ||
    computeGradeEffectiveScore(scores) >= 57
  );
}

/** Of a life without a strength document; the characters' own table differs at the top. */
const BUILT_IN_GRADE_RANGES: readonly GradeRange[] = [
  { grade: 'support', min: 0, max: 13 },
  { grade: 'grade4', min: 13, max: 22 },
  { grade: 'grade3', min: 22, max: 40 },
  { grade: 'grade2', min: 40, max: 45 },
  { grade: 'semiGrade1', min: 45, max: 57 },
  { grade: 'grade1', min: 57, max: 67 },
  { grade: 'semiSpecialGrade1', min: 67, max: 78 },
  { grade: 'specialGradeLow', min: 78, max: 83 },
  { grade: 'specialGrade', min: 83, max: 90 },
  { grade: 'specialGradeHigh', min: 90, max: null },
];

/** The ranges of the run's strength distribution. */
export function getDeterministicGradeRanges(): GradeRange[] {
  // The mode comes before the strength document. An empty list from the mode does not fall through
  // to the document: it leads straight to the built-in ranges.
  const ranges =
    getStrengthDistributionModeConfig().deterministicGradeRanges ??
    state.strength?.deterministicGradeRanges?.ranges;
  return normalizeGradeRanges({ ranges: ranges?.length ? ranges : BUILT_IN_GRADE_RANGES });
}

/** 57 - <67, or 97 - 100 for the range that is open above. */
export function formatGradeRange({ min, max }: Pick<GradeRange, 'min' | 'max'>): string {
  return `${formatNumber(min)} - ${max === null ? '100' : `<${formatNumber(max)}`}`;
}

/** The key of the grade that a text names; without one, support staff. */
export function mapGrade(text: string): VisibleGradeKey {
  // Support staff is tested first, so a text that names both it and a grade counts as support.
  return text.includes('辅助人员') ? 'support' : (findGradeWord(text) ?? 'support');
}
