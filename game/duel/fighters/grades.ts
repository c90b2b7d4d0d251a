// A fighter's grade and power tier, as a key and as players read them.
import { beginningOf } from '../../base/text.ts';
import {
  gradeLabel,
  gradeOfPowerTier,
  isSpecialGradeCursedSpiritItem,
  type VisibleGradeKey,
} from '../../base/visible-grades.ts';
import type { DuelCharacterCard, DuelCharacterProfile } from '../types.ts';

export function getDuelVisibleGrade(card: DuelCharacterCard): string {
  if (isDuelSpecialGradeCursedSpiritCard(card)) return 'specialGradeLow';
  const { visibleGrade, officialGrade = '', powerTier = '' } = card;
  const named = OFFICIAL_GRADES.find(([word]) => officialGrade.includes(word))?.[1];
  return visibleGrade || named || gradeOfPowerTier(powerTier);
}

function isDuelSpecialGradeCursedSpiritCard({
  powerTier,
  officialGrade,
}: Pick<DuelCharacterCard, 'powerTier' | 'officialGrade'>): boolean {
  return isSpecialGradeCursedSpiritItem({ powerTier, officialGrade });
}

/** Curses are graded on a scale of their own, so theirs is converted. */
export function getDuelDisplayGrade(profile: DuelCharacterProfile): string {
  const label = gradeLabel(profile.visibleGrade);
  // A stranger may have written anything there.
  const official = beginningOf(profile.officialGrade, LONGEST_GRADE);
  return isDuelSpecialGradeCursedSpiritCard(profile)
    ? `${official || '特级咒灵'} / 人类换算：${label}`
    : official || label;
}

const LONGEST_GRADE = 80;

export function getDuelPowerTierLabel(profile: DuelCharacterProfile): string {
  const powerTier = beginningOf(profile.powerTier, LONGEST_GRADE);
  return POWER_TIER_LABELS.get(powerTier) || powerTier || getDuelPoolLabel(profile) || '战力层级未记录';
}

/** A pool is written down with its key in front ("strong / 强者池"), which tells a player nothing. */
export function getDuelPoolLabel({ pool }: DuelCharacterProfile): string {
  return pool.replace(/^[a-z]+ \/ /, '');
}

/** The first word found decides. 准一级 and 特别一级 are both a plain 一级 here. */
const OFFICIAL_GRADES: readonly (readonly [word: string, key: VisibleGradeKey])[] = [
  ['上位特级', 'specialGradeHigh'],
  ['下位特级', 'specialGradeLow'],
  ['特级', 'specialGrade'],
  ['一级', 'grade1'],
  ['二级', 'grade2'],
  ['三级', 'grade3'],
  ['四级', 'grade4'],
];

const POWER_TIER_LABELS: ReadonlyMap<string, string> = new Map(
  Object.entries({
    canonCeiling: '原作天花板',
    postCanonException: '后日谈例外级',
    postCanonCeiling: '后日谈天花板',
    haxException: '规则例外型',
    topTierPhysical: '顶级肉体系',
    specialGradeHigh: '上位特级战力',
    specialGrade: '特级战力',
    specialGradeLow: '下位特级战力',
    specialGrade1: '特别一级战力',
    specialGradeCurse: '特级咒灵',
    topTier: '顶级战力',
    topTierSustain: '顶级续航',
    topTierMinus: '顶级下位',
    supportHax: '辅助规则型',
    newGenerationTop: '新世代顶级',
    civilianOrSupport: '民间/辅助',
    disasterCurse: '灾害咒灵',
    cursedSpiritSpecial: '特级咒灵',
    grade1Plus: '一级以上',
    grade1: '一级',
    grade2Plus: '二级以上',
    grade1Trickster: '一级技巧型',
    pordrevikTop: '彭德维顶级',
    custom: '自定义',
  }),
);
