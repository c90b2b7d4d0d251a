// How the wheel page, its review views and its exports write numbers, times, scores and periods. The rules write
// them the same way, so most of these stand there and are only gathered here.
import { formatNumber } from '../../../game/base/format.ts';
import { scoreToHundred } from '../../../game/life-wheel/strength/strength-snapshot.ts';

export { formatNumber, formatPercent, markdownInline, markdownTableCell } from '../../../game/base/format.ts';
export { formatDateForFilename, formatDateTime } from '../../../game/base/time.ts';
export { periodLabel } from '../../../game/life-wheel/constants.ts';
export { getCurrentCombatStage, score12ToHundred } from '../../../game/life-wheel/strength/combat-profile.ts';
export { scoreToHundred };

/** A 0-10 score as players see it. */
export function formatScore100(score: number): string {
  return formatNumber(scoreToHundred(score));
}
