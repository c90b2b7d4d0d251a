// How long two fighters may be expected to last, going by their grades. It is told to the player and ends no duel.
import { formatNumber } from '../../base/format.ts';
import { clamp } from '../../base/numbers.ts';
import { getWinRateGradeCategory } from '../../character/grade-distances.ts';
import type { DuelCharacterProfile } from '../types.ts';
import { DUEL_SPECIAL_TERM_MAX_ROUNDS } from '../vocabulary.ts';

/** The rounds for which his special terms keep the duel open. */
export function getDuelSurvivalRoundFloor({ survivalRounds = 0 }: DuelCharacterProfile): number {
  return clamp(Math.round(survivalRounds), 0, DUEL_SPECIAL_TERM_MAX_ROUNDS);
}

export function getDuelMaxRounds(left: DuelCharacterProfile, right: DuelCharacterProfile): number {
  return Math.max(
    paceOf(left, right)?.rounds ?? 5,
    getDuelSurvivalRoundFloor(left),
    getDuelSurvivalRoundFloor(right),
  );
}

export function getDuelRoundRuleText(
  left: DuelCharacterProfile,
  right: DuelCharacterProfile,
  safetyRoundCap: number,
): string {
  const cap = `技术安全上限 ${formatNumber(safetyRoundCap)} 回合`;
  const pace = paceOf(left, right);
  if (!pace) return `等级未知：以体势归零或特殊规则结算；${cap}`;
  const rounds = getDuelMaxRounds(left, right);
  const protection = rounds > pace.rounds ? `；特殊词条保护：至少 ${rounds} 回合前不收束` : '';
  return `旧节奏参考：${pace.pairing}约 ${pace.rounds} 回合${protection}；当前正常终局以体势归零 / 特殊规则为准，${cap}`;
}

/** Only a gap of exactly one is one grade; a fraction of one counts as far apart. */
function paceOf(
  left: DuelCharacterProfile,
  right: DuelCharacterProfile,
): { pairing: string; rounds: number } | null {
  const gap = Math.abs(
    getWinRateGradeCategory(left.visibleGrade) - getWinRateGradeCategory(right.visibleGrade),
  );
  if (Number.isNaN(gap)) return null;
  if (gap === 0) return { pairing: '同级', rounds: 10 };
  return gap === 1 ? { pairing: '相差一级', rounds: 5 } : { pairing: '等级差过大', rounds: 1 };
}
