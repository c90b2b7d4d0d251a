// How strong the character of a life is in a fight right now: four axes, one score from 0 to 12, and what players
// read of it.

import { isRecord } from '../../base/json.ts';
import { clamp, roundTo, sum, toNumber } from '../../base/numbers.ts';
import { oncePerRecord } from '../../base/remember.ts';
import type { VisibleGradeKey } from '../../base/visible-grades.ts';
import { getVisibleGradeFromScore, gradeLabel, isVisibleGradeBelow } from '../../base/visible-grades.ts';
import {
  type AxisValues,
  type CombatAxis,
  type CombatPool,
  classifyInstantCombatPool,
  getMechanismsDocument,
} from '../../character/mechanism-cards.ts';
import {
  buildCharacterDisruptionUnit,
  buildCombatPowerUnit,
  type CombatPowerUnit,
  type DisruptionUnit,
} from '../../character/power-units.ts';
import { state } from '../../state/state.ts';
import { type CurseAgeGrowthProfile, computeCurseAgeGrowthProfile } from '../abilities/curse-growth.ts';
import { getDeterministicGradeRanges, isSpecialGradeCursedSpiritProfile } from '../abilities/grade.ts';
import type { TechniqueSynergyBreakdown } from '../abilities/synergy.ts';
import { hasTechniqueTag, type TechniqueProfile } from '../abilities/technique-profiles.ts';
import { getStartPeriod, hasTechniqueNow } from '../answers.ts';
import { PERIOD_LABELS } from '../constants.ts';
import type { PeriodKey } from '../types.ts';
import {
  buildCurrentLoadoutProfile,
  buildRiskProfile,
  buildWinPathProfile,
  type DomainCombatState,
  type FighterOutline,
  getDomainCombatState,
  type LoadoutProfile,
} from './loadout.ts';
import {
  applyCombatMechanismLocks,
  getActiveCombatMechanisms,
  summarizeCombatImpacts,
} from './mechanisms.ts';
import type { RawScores } from './score-keys.ts';
import type { StrengthScores } from './scores.ts';

/**
 * The label follows from the value: 'high' from 0.8, 'medium' from 0.66, 'low' below that.
 */
export interface CombatConfidence {
  value: number;
  label: 'high' | 'medium' | 'low';
}

export interface CombatStage {
  period: PeriodKey;
  label: string;
  scoreBonus: number;
}

/**
 * A snapshot computed from the strength passed in and the state at that moment. It does not follow
 * later changes, so it has to be built again after flags, tools or mechanisms change. `pool` comes
 * from the instant score, but `visibleGrade` comes from the recorded grade or the effective grade
 * score, so the two need not move together.
 */
export interface InstantCombatProfile {
  schema: 'vesk-instant-combat-profile';
  version: 1;
  status: 'APPROVED_FOR_PROTOTYPE';
  instantPowerScore: number;
  instantPowerScore100: number;
  combatPowerUnit: CombatPowerUnit;
  disruptionUnit: DisruptionUnit;
  pool: CombatPool;
  visibleGrade: VisibleGradeKey;
  axisScores: AxisValues;
  axisScores100: AxisValues;
  stage: CombatStage;
  loadout: LoadoutProfile;
  activeMechanisms: string[];
  domainState: DomainCombatState;
  curseAgeGrowth: CurseAgeGrowthProfile;
  tags: string[];
  winPaths: string[];
  risks: string[];
  confidence: CombatConfidence;
  sourceVersions: { mechanisms: string; characterCards: string; calibrationBattles: string };
}

/** What the profile is made of: a strength snapshot without its profile. */
export interface CombatProfileSource extends StrengthScores {
  abilityBuildBonus: number;
  domainQuality: number;
  gradeEffectiveScore: number;
  gradeFloor: VisibleGradeKey;
  techniqueSynergy: TechniqueSynergyBreakdown;
}

/**
 * Used axis by axis when the mechanisms document gives no weights for that axis. Each row adds up
 * to 1. The build axis has no row because it is a sum of bonuses and not a mean of attributes.
 */
const BUILT_IN_AXIS_WEIGHTS = {
  vesk: { cursedEnergyScore: 0.5, controlScore: 0.27, efficiencyScore: 0.23 },
  body: { bodyScore: 0.54, martialScore: 0.46 },
  insight: { talentScore: 0.72, controlScore: 0.16, martialScore: 0.12 },
} as const;

/**
 * Gathers the parts, forms the four axes, turns them into one score and then describes the result.
 * The descriptions use the same axes, tags and pool, so they agree with the score.
 */
export function buildInstantCombatProfile(strength: CombatProfileSource): InstantCombatProfile {
  const mechanisms = getActiveCombatMechanisms();
  const impact = summarizeCombatImpacts(mechanisms);
  const loadout = buildCurrentLoadoutProfile();
  const domainState = getDomainCombatState();
  const stage = getCurrentCombatStage();
  const growth = computeCurseAgeGrowthProfile();
  const technique = strength.techniqueSynergy;

  // The locks act on the attributes before they are averaged; bonuses from mechanisms and
  // technique come on top afterwards. `strength.raw` itself is still what the win paths and risks
  // receive through `strength`.
  const raw = applyCombatMechanismLocks(strength.raw, mechanisms);
  const weights = getMechanismsDocument().axisWeights;
  // Mean of the attributes plus two bonuses. With the built-in weights, cursed energy 8, control 6
  // and efficiency 4 give 4 + 1.62 + 0.92 = 6.54 for `vesk` before any bonus.
  const attributeAxis = (axis: keyof typeof BUILT_IN_AXIS_WEIGHTS): number =>
    weightedRawScore(raw, weights?.[axis] ?? BUILT_IN_AXIS_WEIGHTS[axis]) +
    impact.axisBonus[axis] +
    getTechniqueAxisBonus(technique, axis);
  // The technique's grade bonus counts as far as it comes true: a bonus of 1 adds 2.15 at full
  // realization but 0.86 at 0.4. Domain quality counts a little even without a domain: quality 5
  // adds 0.2, and 0.8 once the domain is there.
  const build =
    1.75 * strength.abilityBuildBonus +
    2.15 * technique.gradeBonus * getTechniqueCombatRealization(technique) +
    strength.domainQuality * (domainState.hasDomain ? 0.16 : 0.04) +
    loadout.axisBonus.build +
    impact.axisBonus.build +
    (domainState.hasAntiDomain ? 0.38 : 0);
  // The sum is clamped before growth is added and again afterwards, so growth starts from a valid
  // score: a sum of −1 with growth 0.5 gives 0.5, not 0. Growth has no share in `body`, and the
  // loadout reaches only `body` and, through the sum above, `build`.
  const axes: AxisValues = {
    vesk: within12(within12(attributeAxis('vesk')) + growth.axisBonus.vesk),
    body: within12(attributeAxis('body') + loadout.axisBonus.body),
    insight: within12(within12(attributeAxis('insight')) + growth.axisBonus.insight),
    build: within12(within12(build) + growth.axisBonus.build),
  };
  // A set, because several sources may bring the same tag, and a repeated tag must not appear
  // twice in the profile.
  const tags = new Set([
    ...impact.tags,
    ...loadout.tags,
    ...domainState.tags,
    ...growth.tags,
    ...(technique.profile?.tags ?? []),
  ]);
  // Kept apart from the stage and growth bonuses, because the reckoning for a body without cursed
  // energy takes this part and leaves the others out.
  const bonus = loadout.scoreBonus + impact.scoreBonus;
  const score = computeInstantPower(axes, bonus, stage.scoreBonus + growth.scoreBonus, tags.has('zeroCE'));

  // The view shared by win paths, risks and confidence. It has rounded axes and sorted tags, while
  // the pool is chosen from the unrounded score, so rounding cannot push a fighter over a pool
  // limit.
  const outline: FighterOutline & Pick<InstantCombatProfile, 'stage' | 'pool'> = {
    axisScores: mapAxes(axes, (value) => roundTo(value, 4)),
    domainState,
    pool: classifyInstantCombatPool(score),
    loadout,
    stage,
    tags: [...tags].sort(),
  };
  return {
    schema: 'vesk-instant-combat-profile',
    version: 1,
    status: 'APPROVED_FOR_PROTOTYPE',
    instantPowerScore: roundTo(score, 4),
    instantPowerScore100: score12ToHundred(score),
    combatPowerUnit: buildCombatPowerUnit(score),
    disruptionUnit: buildDisruptionUnit([...tags], axes),
    pool: outline.pool,
    visibleGrade: getCurrentVisibleCombatGrade(strength),
    axisScores: outline.axisScores,
    axisScores100: mapAxes(axes, score12ToHundred),
    stage,
    loadout,
    activeMechanisms: mechanisms.map(({ id, displayName }) => displayName || id),
    domainState,
    curseAgeGrowth: growth,
    tags: [...outline.tags],
    winPaths: buildWinPathProfile(outline, strength),
    risks: buildRiskProfile(outline, strength),
    confidence: estimateInstantCombatConfidence(outline, strength),
    sourceVersions: {
      mechanisms: versionOf(state.mechanisms),
      characterCards: versionOf(state.characterCards),
      calibrationBattles: versionOf(state.calibrationBattles),
    },
  };
}

/** A body without cursed energy, and somebody good at everything, are worth more than their weighted mean. */
function computeInstantPower(
  axes: AxisValues,
  ownBonus: number,
  otherBonus: number,
  isZeroCe: boolean,
): number {
  const { vesk, body, insight, build } = axes;
  // The ordinary reckoning. The four weights add up to 1, and both bonuses are added on top before
  // clamping.
  const weighted = within12(
    0.33 * vesk + 0.29 * body + 0.16 * insight + 0.22 * build + ownBonus + otherBonus,
  );
  const physicalCarry = within12(0.6 * body + 0.18 * insight + 0.16 * build + ownBonus);
  // With `vesk` 0, `body` 10, `insight` 6, `build` 5 and no bonuses, the weighted score is 4.96
  // and the physical one 7.88, which the cap lowers to 7.6. The cap limits this route only; a
  // higher weighted score still wins. Zero means the route does not apply.
  const asBody = body >= 8.5 && isZeroCe ? Math.min(physicalCarry, 7.6) : 0;
  // All three thresholds must be met. Axes 8, 8, 8 and `build` 6 give 7.6 against a weighted 7.56.
  // Bonuses are left out here, so a total bonus of 0.1 already puts the weighted score ahead with
  // 7.66.
  const asAllRounder =
    body >= 7.2 && vesk >= 6.6 && insight >= 6.2
      ? 0.28 * body + 0.34 * vesk + 0.18 * insight + 0.2 * build
      : 0;
  // Taking the highest means a special route can raise a score but never lower it.
  return within12(Math.max(weighted, asBody, asAllRounder));
}

function within12(value: number): number {
  return clamp(value, 0, 12);
}

function mapAxes(axes: AxisValues, change: (value: number) => number): AxisValues {
  return {
    vesk: change(axes.vesk),
    body: change(axes.body),
    insight: change(axes.insight),
    build: change(axes.build),
  };
}

/**
 * Returns an empty string when the document is absent or has no version, so the profile's fields
 * are strings in any case.
 */
function versionOf(document: unknown): string {
  return isRecord(document) && document.version !== undefined ? String(document.version) : '';
}

/** A 0-12 score on the 0-100 scale, with two decimals. */
export function score12ToHundred(value: number): number {
  // For example, 7.5 becomes 62.5. Clamping comes before rounding, so scores outside 0 to 12 end
  // at 0 or 100.
  return roundTo(clamp((toNumber(value) / 12) * 100, 0, 100), 2);
}

/** The weighted mean over the entries that name an attribute; descriptions beside them do not count. */
function weightedRawScore(raw: RawScores, weights: Readonly<Record<string, unknown>>): number {
  const scores: Readonly<Record<string, number>> = raw;
  const entries = readScoreWeights(weights);
  const total = sum(entries.map(({ weight }) => weight));
  // Dividing by the total means the weights need not add up to 1: weights 2 and 1 on scores 9 and
  // 6 give 24 / 3 = 8. Without a usable weight the result is 0 instead of a division by zero.
  return total > 0 ? sum(entries.map(({ key, weight }) => weight * toNumber(scores[key]))) / total : 0;
}

/**
 * An entry counts if its key ends in 'Score' and its weight is above zero, so a misspelt key
 * ending drops out without an error and the remaining weights take over its share.
 */
const readScoreWeights = oncePerRecord((weights: Readonly<Record<string, unknown>>) =>
  Object.entries(weights)
    .map(([key, weight]) => ({ key, weight: toNumber(weight) }))
    .filter(({ key, weight }) => key.endsWith('Score') && weight > 0),
);

/** What the innate technique adds to an axis. The build axis takes it as a whole. */
function getTechniqueAxisBonus(
  { profile, gradeBonus }: Pick<TechniqueSynergyBreakdown, 'profile' | 'gradeBonus'>,
  axis: CombatAxis,
): number {
  switch (axis) {
    case 'vesk': {
      // With a grade bonus of 1, a plain technique adds 0.42 and a hungry one 0.5. A support or
      // low-combat tag then cuts that to 0.45 of itself, so a hungry support technique adds 0.225.
      const share = hasTechniqueTag(profile, 'resourceHungry', 'controlHungry') ? 0.5 : 0.42;
      return gradeBonus * share * (hasTechniqueTag(profile, 'support', 'lowCombat') ? 0.45 : 1);
    }
    case 'body':
      return hasTechniqueTag(profile, 'bodyScaling', 'speed') ? gradeBonus * 0.35 : 0;
    case 'insight':
      return gradeBonus * (hasTechniqueTag(profile, 'ruleBased', 'strategic', 'copy') ? 0.32 : 0.12);
    case 'build':
      // `buildInstantCombatProfile` adds the technique to this axis itself, scaled by its
      // realization. A value here would count it twice if the axis were ever asked for.
      return 0;
  }
}

/** How much of the technique comes true in a fight, 0 to 1. */
function getTechniqueCombatRealization({ profile }: { profile: TechniqueProfile | null }): number {
  // A figure given by the profile beats the tags, even when it is 0, because the test is for
  // undefined and not for a falsy value.
  if (profile?.combatRealization !== undefined) return clamp(toNumber(profile.combatRealization), 0, 1);
  // Checked before 'support', so a technique with both tags gets the lower 0.4.
  if (hasTechniqueTag(profile, 'lowCombat')) return 0.4;
  return hasTechniqueTag(profile, 'support') ? 0.6 : 1;
}

/**
 * The names in one row are alternatives: a fighter with both 'highDisruption' and 'realityWarp'
 * gets 3.2 once. Different rows add up.
 */
const DISRUPTIONS: readonly (readonly [amount: number, ...tags: string[]])[] = [
  [3.2, 'highDisruption', 'realityWarp'],
  [1.6, 'techniqueNullification'],
  [1.4, 'techniqueDisruption'],
  [1.2, 'domainSureHitInvalid'],
  [1.2, 'soulDamage'],
  [1, 'ruleBased'],
  [0.9, 'domain'],
  [0.55, 'antiDomain'],
  [0.55, 'blackFlashAtWill'],
];

/** How much somebody upsets a fight, apart from winning it. */
export function buildDisruptionUnit(
  tags: readonly string[],
  axisScores: Pick<AxisValues, 'build'>,
): DisruptionUnit {
  const present = DISRUPTIONS.filter(([, ...names]) => names.some((name) => tags.includes(name)));
  // Build counts only for the part above 6. Tags 'ruleBased' and 'domain' with `build` 8 give 1 +
  // 0.9 + 0.36 = 2.26, which is then handed on to make the unit.
  return buildCharacterDisruptionUnit(
    sum(present.map(([amount]) => amount)) + 0.18 * Math.max(0, axisScores.build - 6),
  );
}

/** The grade that was determined, else the one that the strength points to; old 咒灵 never show less than their floor. */
function getCurrentVisibleCombatGrade(
  strength: Pick<CombatProfileSource, 'gradeEffectiveScore' | 'gradeFloor'>,
): VisibleGradeKey {
  // `||` lets an empty recorded grade fall through to the calculated one as well as a missing one.
  const grade =
    state.flags.sorcererGrade ||
    getVisibleGradeFromScore(strength.gradeEffectiveScore, strength.gradeFloor, {
      ranges: getDeterministicGradeRanges(),
    });
  const floor = computeCurseAgeGrowthProfile().visibleGradeFloor;
  // The floor can only raise the result, and it applies to a recorded grade just as to a
  // calculated one.
  return floor && isVisibleGradeBelow(grade, floor) ? floor : grade;
}

export function formatInstantVisibleGradeLabel(
  profile: Pick<InstantCombatProfile, 'visibleGrade'> | null | undefined,
): string {
  const label = gradeLabel(profile?.visibleGrade);
  if (!isSpecialGradeCursedSpiritProfile()) return label;
  // Special-grade 咒灵 show their own label first and the grade on the human scale after it; 特级咒灵
  // stands in when no label was recorded.
  return `${state.flags.sorcererGradeLabel || '特级咒灵'} / 人类换算：${label}`;
}

/** How far the profile can be trusted: unknown tools and rule-bending techniques make it a guess. */
export function estimateInstantCombatConfidence(
  { tags, stage }: { tags: readonly string[]; stage: Pick<CombatStage, 'period'> },
  { techniqueSynergy }: { techniqueSynergy: Pick<TechniqueSynergyBreakdown, 'profile'> },
): CombatConfidence {
  let value = 0.86;
  // A character without a technique loses nothing here; the deduction is for having one that no
  // profile describes.
  if (hasTechniqueNow() && !techniqueSynergy.profile) value -= 0.08;
  // 'unknown' and 'unresolved' together still cost 0.12 once, and the pair of tags below works the
  // same way.
  if (tags.includes('unknown') || tags.includes('unresolved')) value -= 0.12;
  if (tags.includes('highDisruption') || tags.includes('realityWarp')) value -= 0.08;
  if (stage.period === 'after68') value -= 0.04;
  // All deductions together leave 0.54, so the limits do not bite with the present amounts.
  // Rounding before the comparison keeps floating-point residue from tipping 0.86 − 0.12 − 0.08 =
  // 0.66 below the 'medium' limit.
  value = roundTo(clamp(value, 0.52, 0.94), 4);
  if (value >= 0.8) return { value, label: 'high' };
  return { value, label: value >= 0.66 ? 'medium' : 'low' };
}

/** When in the story the life began; 68 years of progress count a little. */
export function getCurrentCombatStage(): CombatStage {
  // Depends on the starting period alone, so the bonus of 0.12 for 'after68' does not appear when
  // a life that began earlier reaches that time.
  const period = getStartPeriod();
  return { period, label: PERIOD_LABELS[period], scoreBonus: period === 'after68' ? 0.12 : 0 };
}
