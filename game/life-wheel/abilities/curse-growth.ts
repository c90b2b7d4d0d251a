// A 咒灵 grows with its womb, its domain and above all its age: the longer it lives on without a break, the more.
import { clamp, roundTo } from '../../base/numbers.ts';
import { includesAny } from '../../base/text.ts';
import type { VisibleGradeKey } from '../../base/visible-grades.ts';
import { state } from '../../state/state.ts';
import { getEffectiveIdentity, getStartPeriod, getStartTimeText } from '../answers.ts';
import { onceWhileStill } from '../run-memo.ts';

/**
 * When `applies` is false the bonuses are zero and the floor is empty, so a reader such as
 * `computeCurseAbilityBonus` adds `gradeBonus` without looking at `applies` first.
 */
export interface CurseAgeGrowthProfile {
  applies: boolean;
  label: string;
  /** Added to the ability build, to the instant power score and to its axes. */
  gradeBonus: number;
  scoreBonus: number;
  axisBonus: { vesk: number; insight: number; build: number };
  /** The visible grade below which such a 咒灵 is never shown. */
  visibleGradeFloor: VisibleGradeKey | '';
  tags: readonly string[];
}

const NO_GROWTH: CurseAgeGrowthProfile = {
  applies: false,
  label: '',
  gradeBonus: 0,
  scoreBonus: 0,
  axisBonus: { vesk: 0, insight: 0, build: 0 },
  visibleGradeFloor: '',
  tags: [],
};

/**
 * Matched as substrings, and each match adds its amount, so a text naming two of them earns both.
 * The last one counts twice over: its words also lift the growth by age to the unbounded limits.
 */
const WOMB_BONUSES: readonly (readonly [words: string, bonus: number])[] = [
  ['玄契强化', 0.2],
  ['属性强化', 0.18],
  ['领域强化', 0.28],
  ['永无止境成长', 0.24],
];

/** What its nature adds to the ability build of a 咒灵. */
export function computeCurseAbilityBonus(): number {
  const { flags } = state;
  // Only this part is capped. The flags below add up freely: a womb text with 领域强化 and a womb that
  // has a domain give 0.28 + 0.45 = 0.73 on top of the age.
  let bonus = computeCurseAgeGrowthProfile().gradeBonus;
  for (const [words, amount] of WOMB_BONUSES)
    if (flags.curseWombGrowthBonus?.includes(words)) bonus += amount;
  if (flags.curseWombHasDomain) bonus += 0.45;
  if (flags.curseSpecialDomain) bonus += 0.58;
  if (flags.curseSpecialMaximum) bonus += 0.34;
  if (flags.curseDomainAmplification) bonus += 0.26;
  return bonus;
}

/**
 * `factor` is the share of a full thousand years that counts as lived; zero means that age gives
 * nothing.
 */
interface TimeFactor {
  factor: number;
  label: string;
  tags: readonly ('ancientCurse' | 'longLivedCurse' | 'dormantGrowthLimited')[];
}

const ANCIENT_STARTS = [
  { start: '千年前', base: 1, label: '千年前咒灵' },
  { start: '400年前', base: 0.64, label: '400年前咒灵' },
] as const;

/** How much of the time between then and now was really lived. */
const ARRIVALS: readonly { words: readonly string[]; lived: number; tag: TimeFactor['tags'][number] }[] = [
  { words: ['就硬活'], lived: 1, tag: 'longLivedCurse' },
  { words: ['奥布拉', '乌姆斯'], lived: 0.82, tag: 'longLivedCurse' },
  { words: ['咒物'], lived: 0.45, tag: 'dormantGrowthLimited' },
  { words: ['受肉'], lived: 0.35, tag: 'dormantGrowthLimited' },
];

function getCurseLongTermGrowthTimeFactor(): TimeFactor {
  const { aliveAfter68, modernArrivalResolved, modernArrivalMethod = '' } = state.flags;
  const startTime = getStartTimeText();
  // An ancient start counts only once the arrival in the present is resolved. Until then the
  // ancient one also fails the test for survivors below and gets factor 0.
  const ancient = ANCIENT_STARTS.find(({ start }) => startTime.includes(start));
  if (ancient && modernArrivalResolved) {
    // The first matching row wins, so a method naming both 咒物 and 受肉 takes 0.45. A method that
    // matches no row counts as 0.58 and adds no tag.
    const arrival = ARRIVALS.find(({ words }) => includesAny(modernArrivalMethod, words));
    // From 400 years ago by 受肉: 0.64 * 0.35 = 0.224.
    const factor = roundTo(ancient.base * (arrival?.lived ?? 0.58), 4);
    return { factor, label: ancient.label, tags: ['ancientCurse', ...(arrival ? [arrival.tag] : [])] };
  }
  if (!ancient && aliveAfter68 && getStartPeriod() !== 'after68')
    return { factor: 0.18, label: '存活到68年后', tags: ['longLivedCurse'] };
  return { factor: 0, label: '', tags: [] };
}

/**
 * `scale` slows the growth before it is computed; the other three cap the results afterwards.
 */
interface GrowthCeiling {
  scale: number;
  gradeBonus: number;
  scoreBonus: number;
  axisBonus: number;
}

const CEILINGS: Readonly<Record<string, GrowthCeiling>> = {
  柯摩级: { scale: 0.98, gradeBonus: 1.02, scoreBonus: 0.58, axisBonus: 0.92 },
  天灾级: { scale: 0.72, gradeBonus: 0.76, scoreBonus: 0.42, axisBonus: 0.68 },
  普通特级: { scale: 0.42, gradeBonus: 0.42, scoreBonus: 0.24, axisBonus: 0.42 },
};
const UNBOUNDED: GrowthCeiling = { scale: 1.15, gradeBonus: 1.28, scoreBonus: 0.74, axisBonus: 1.18 };
const NO_CEILING_YET: GrowthCeiling = { scale: 0.26, gradeBonus: 0.28, scoreBonus: 0.16, axisBonus: 0.28 };

function getCurseGrowthCeilingConfig(ceiling: string, isUnbounded: boolean): GrowthCeiling {
  // Asked first, because endless growth overrides whatever ceiling the text names. An empty or
  // unfamiliar ceiling ends at the lowest limits.
  if (isUnbounded) return UNBOUNDED;
  return Object.entries(CEILINGS).find(([words]) => ceiling.includes(words))?.[1] ?? NO_CEILING_YET;
}

export const computeCurseAgeGrowthProfile = onceWhileStill((): CurseAgeGrowthProfile => {
  const time = getCurseLongTermGrowthTimeFactor();
  // The zero test matters: the formulas below start from a fixed 0.08 or 0.18, so without it a 咒灵
  // with no lived time would still grow.
  if (getEffectiveIdentity() !== '咒灵' || time.factor <= 0) return NO_GROWTH;
  const { curseGrowthCeiling: ceiling = '', curseWombGrowthBonus: womb = '' } = state.flags;
  const isUnbounded = `${ceiling} ${womb}`.includes('永无止境');
  const limits = getCurseGrowthCeilingConfig(ceiling, isUnbounded);

  // A thousand years lived through under 天灾级 give 1 * 0.72 = 0.72 here, then a growth of 0.08 +
  // 0.86 * 0.72 = 0.6992, just under that ceiling's 0.76.
  const intensity = clamp(time.factor * limits.scale, 0, 1.35);
  const growth = clamp((isUnbounded ? 0.18 : 0.08) + 0.86 * intensity, 0, limits.gradeBonus);
  const score = clamp(0.42 * growth + (isUnbounded ? 0.08 : 0), 0, limits.scoreBonus);
  // Time enters a second time here, past the scale of the ceiling. In the same example: 0.62 *
  // 0.6992 + 0.18 = 0.6135, within the cap of 0.68.
  const vesk = clamp(0.62 * growth + 0.18 * time.factor, 0, limits.axisBonus);
  const insight = clamp(0.22 * growth, 0, 0.32);
  const build = clamp(0.28 * growth + (isUnbounded ? 0.1 : 0), 0, 0.55);
  // Rounding happens only on the way out; the floor is judged by the unrounded growth.
  return {
    applies: true,
    label: [time.label, ceiling, isUnbounded ? '越久越强' : ''].filter((part) => part !== '').join(' / '),
    gradeBonus: roundTo(growth, 4),
    scoreBonus: roundTo(score, 4),
    axisBonus: { vesk: roundTo(vesk, 4), insight: roundTo(insight, 4), build: roundTo(build, 4) },
    visibleGradeFloor: getGradeFloorOfGrowth(growth, ceiling),
    tags: [
      'curseAgeGrowth',
      ...time.tags.filter((tag) => tag !== 'dormantGrowthLimited'),
      ...(isUnbounded ? ['unboundedCurseGrowth'] : []),
      ...time.tags.filter((tag) => tag === 'dormantGrowthLimited'),
    ],
  };
});

/**
 * The name of the ceiling is enough by itself, however small the growth. Under 普通特级 growth stops
 * at 0.42, below both thresholds, so a floor needs endless growth there.
 */
function getGradeFloorOfGrowth(growth: number, ceiling: string): CurseAgeGrowthProfile['visibleGradeFloor'] {
  if (growth >= 0.8 || ceiling.includes('柯摩级')) return 'specialGradeHigh';
  return growth >= 0.45 || ceiling.includes('天灾级') ? 'semiSpecialGrade1' : '';
}
