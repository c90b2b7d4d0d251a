// The ten grades that players see: their names, their order, and how a text or a 0-100 score becomes one.
import { isRecord, type JsonRecord, recordOf } from './json.ts';
import { toNumber } from './numbers.ts';
import { linear } from './patterns.ts';
import { toSafeText } from './text.ts';

export const VISIBLE_GRADE_KEYS = [
  'support',
  'grade4',
  'grade3',
  'grade2',
  'semiGrade1',
  'grade1',
  'semiSpecialGrade1',
  'specialGradeLow',
  'specialGrade',
  'specialGradeHigh',
] as const;
export type VisibleGradeKey = (typeof VISIBLE_GRADE_KEYS)[number];

export const SPECIAL_GRADES: readonly unknown[] = [
  'specialGradeLow',
  'specialGrade',
  'specialGradeHigh',
] satisfies VisibleGradeKey[];

/** From `min` up to, but not including, `max` on the 0-100 scale; null is open above. */
export interface GradeRange {
  grade: VisibleGradeKey;
  min: number;
  max: number | null;
}

const GRADES: Readonly<Record<VisibleGradeKey, { label: string; category: number }>> = {
  support: { label: '辅助人员', category: 0 },
  grade4: { label: '四级', category: 1 },
  grade3: { label: '三级', category: 2 },
  grade2: { label: '二级', category: 3 },
  semiGrade1: { label: '准一级（二级上位）', category: 3.5 },
  grade1: { label: '一级', category: 4 },
  semiSpecialGrade1: { label: '超一级（特别一级行政等效）', category: 4.5 },
  specialGradeLow: { label: '下位特级', category: 5.5 },
  specialGrade: { label: '标准特级', category: 6 },
  specialGradeHigh: { label: '上位特级', category: 6.5 },
};

/** The first word found decides: 准一级（二级上位） must not be read as 一级 or 二级. */
const GRADE_WORDS: readonly (readonly [word: string, key: VisibleGradeKey])[] = [
  ['上位特级', 'specialGradeHigh'],
  ['标准特级', 'specialGrade'],
  ['下位特级', 'specialGradeLow'],
  ['特别一级', 'semiSpecialGrade1'],
  ['超一级', 'semiSpecialGrade1'],
  ['准一级', 'semiGrade1'],
  ['特级', 'specialGrade'],
  ['一级', 'grade1'],
  ['二级', 'grade2'],
  ['三级', 'grade3'],
  ['四级', 'grade4'],
];

const DEFAULT_GRADE_RANGES: readonly GradeRange[] = [
  { grade: 'support', min: 0, max: 13 },
  { grade: 'grade4', min: 13, max: 22 },
  { grade: 'grade3', min: 22, max: 40 },
  { grade: 'grade2', min: 40, max: 45 },
  { grade: 'semiGrade1', min: 45, max: 57 },
  { grade: 'grade1', min: 57, max: 67 },
  { grade: 'semiSpecialGrade1', min: 67, max: 78 },
  { grade: 'specialGradeLow', min: 78, max: 80 },
  { grade: 'specialGrade', min: 80, max: 97 },
  { grade: 'specialGradeHigh', min: 97, max: null },
];

export function isVisibleGradeKey(value: unknown): value is VisibleGradeKey {
  return (VISIBLE_GRADE_KEYS as readonly unknown[]).includes(value);
}

/** The grade that a text names, if it names one. Support staff are not looked for. */
export function findGradeWord(text: string): VisibleGradeKey | undefined {
  return GRADE_WORDS.find(([word]) => text.includes(word))?.[1];
}

/** A key stays as it is, a text is read; without a grade in it the fallback stands, even an empty one. */
export function normalizeVisibleGradeKey(value: unknown): VisibleGradeKey;
export function normalizeVisibleGradeKey<Fallback extends string>(
  value: unknown,
  fallback: Fallback,
): VisibleGradeKey | Fallback;
export function normalizeVisibleGradeKey(value: unknown, fallback = 'support'): string {
  const text = toSafeText(value).trim();
  if (isVisibleGradeKey(text)) return text;
  if (text.includes('辅助')) return 'support';
  return findGradeWord(text) ?? fallback;
}

export function mapVisibleGradeText(text: unknown, fallback = 'support'): string {
  return normalizeVisibleGradeKey(text, fallback);
}

export function labelVisibleGrade(key: unknown): string {
  return GRADES[normalizeVisibleGradeKey(key)].label;
}

/** The label of a grade key as it stands; 未定 for anything else. */
export function gradeLabel(key: unknown): string {
  return isVisibleGradeKey(key) ? GRADES[key].label : '未定';
}

/** 0 for support staff up to 9; not a number for an unknown grade. */
export function visibleGradeRank(key: unknown): number {
  const grade = normalizeVisibleGradeKey(key, '');
  return grade ? VISIBLE_GRADE_KEYS.indexOf(grade) : Number.NaN;
}

/** The order by which match-ups are weighed; not a number for an unknown grade. */
export function visibleGradeCategoryRank(key: unknown): number {
  const grade = normalizeVisibleGradeKey(key, '');
  return grade ? GRADES[grade].category : Number.NaN;
}

export function compareVisibleGrades(left: unknown, right: unknown): number {
  return visibleGradeRank(left) - visibleGradeRank(right);
}

export function isVisibleGradeBelow(key: unknown, floor: unknown): boolean {
  return (visibleGradeRank(key) || 0) < (visibleGradeRank(floor) || 0);
}

interface RangeOptions {
  ranges?: unknown;
}

/** The caller's ranges, else the usual ones, on the 0-100 scale. */
export function getDeterministicGradeRanges(options: RangeOptions = {}): GradeRange[] {
  const { ranges } = options;
  const given: readonly unknown[] =
    Array.isArray(ranges) && ranges.length > 0 ? ranges : DEFAULT_GRADE_RANGES;
  return given.map(readGradeRange);
}

function readGradeRange(entry: unknown): GradeRange {
  const range = recordOf(entry);
  return {
    grade: normalizeVisibleGradeKey(range.grade),
    min: normalizeScore100Boundary(range.min, 0),
    max: normalizeScore100Boundary(range.max, null),
  };
}

/** Boundaries up to 12 are written on the 0-12 scale of the attributes. */
export function normalizeScore100Boundary<Fallback>(value: unknown, fallback: Fallback): number | Fallback {
  const number = toNumber(value, Number.NaN);
  if (Number.isNaN(number)) return fallback;
  return number > 0 && number <= 12 ? number * 10 : number;
}

/** The range that holds the score; a score in no range falls into the last. */
export function findGradeRange(ranges: readonly GradeRange[], score: number): GradeRange | undefined {
  return ranges.find(({ min, max }) => min <= score && (max === null || score < max)) ?? ranges.at(-1);
}

export function getVisibleGradeFromScore(
  score: unknown,
  floorKey?: unknown,
  options: RangeOptions = {},
): VisibleGradeKey {
  const range = findGradeRange(getDeterministicGradeRanges(options), toNumber(score));
  const grade = range?.grade ?? 'support';
  const floor = normalizeVisibleGradeKey(floorKey);
  return isVisibleGradeBelow(grade, floor) ? floor : grade;
}

const GRADES_OF_TIERS: Readonly<Record<string, VisibleGradeKey>> = {
  canonCeiling: 'specialGradeHigh',
  postCanonException: 'specialGradeHigh',
  postCanonCeiling: 'specialGradeHigh',
  specialGrade: 'specialGrade',
  specialGrade1: 'semiSpecialGrade1',
  topTierPhysical: 'grade1',
  topTier: 'grade1',
  topTierSustain: 'grade1',
  topTierMinus: 'grade1',
  newGenerationTop: 'grade1',
  haxException: 'grade1',
  supportHax: 'grade2',
};

const CURSED_SPIRIT_TIERS: readonly string[] = [
  'disasterCurse',
  'specialGrade_curse',
  'cursedSpiritSpecial',
  'specialGradeCurse',
];

/** The grade of a character, a card or a snapshot, from whichever of its fields tells it first. */
export function resolveVisibleGrade(item: unknown, options: RangeOptions = {}): VisibleGradeKey {
  if (!isRecord(item)) return normalizeVisibleGradeKey(item);
  if (isSpecialGradeCursedSpiritItem(item)) return 'specialGradeLow';
  const named =
    normalizeVisibleGradeKey(item.visibleGrade, '') || normalizeVisibleGradeKey(item.officialGrade, '');
  if (named) return named;
  const score = toNumber(item.score ?? item.gradeEffectiveScore, Number.NaN);
  if (!Number.isNaN(score)) return getVisibleGradeFromScore(score, item.gradeFloor, options);
  return gradeOfPowerTier(tierOf(item));
}

export function gradeOfPowerTier(tier: string): VisibleGradeKey {
  return Object.entries(GRADES_OF_TIERS).find(([key]) => key === tier)?.[1] ?? 'support';
}

const CURSED_SPIRIT = linear(/特级.*咒灵/s);

/** A special-grade 咒灵 counts as 下位特级 among people; a 过咒怨灵 is none. */
export function isSpecialGradeCursedSpiritItem(item: JsonRecord): boolean {
  if (CURSED_SPIRIT_TIERS.includes(tierOf(item))) return true;
  const grade = toSafeText(item.officialGrade);
  return CURSED_SPIRIT.test(grade) && !grade.includes('过咒怨灵');
}

function tierOf(item: JsonRecord): string {
  return toSafeText(item.powerTier) || toSafeText(item.tier);
}
