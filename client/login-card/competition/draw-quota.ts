// A points card has only so many draws. When they are used up the wheel stands still, except for a draw that
// is already paid for.
import { state } from '../../../game/state/state.ts';
import { els } from '../../page/elements.ts';
import { loginCard } from '../port.ts';
import { isLifeOfCard } from './draft-guard.ts';
import { readUnansweredDraw } from './draw-note.ts';

export interface DrawQuota {
  limit: number;
  remaining: number;
}

/** Nothing for every card but a points card. */
export function getCompetitionDrawQuota(): DrawQuota | undefined {
  const card = loginCard();
  if (card.isPointsCompetitionCard?.() !== true) return undefined;
  const standard = card.constants?.POINTS_COMPETITION_MAX_DRAWS || 60;
  const limit = Math.max(1, card.getPointsCompetitionDrawLimit?.() || standard);
  const remaining = Math.max(0, card.getPointsCompetitionDrawRemaining?.() ?? limit);
  return { limit, remaining };
}

/** Whether the life of now has been paid for; it may then be played to its end. */
export function isPointsCompetitionDrawCycleActive(): boolean {
  const isPaid = state.flags.pointsCompetitionDrawCycleDebited === true;
  return isPaid && loginCard().isPointsCompetitionCard?.() === true && isLifeOfCard();
}

/** The last draw may have been paid with its answer lost: then it is still to be played. */
const isBlocked = (quota: DrawQuota | undefined): boolean =>
  quota?.remaining === 0 && !isPointsCompetitionDrawCycleActive() && !readUnansweredDraw();

/** Brings the page in line with the quota; true when the player may draw. */
export function applyCompetitionDrawQuotaGuard(): boolean {
  const quota = getCompetitionDrawQuota();
  const blocked = isBlocked(quota);
  const { competitionDrawQuotaLabel: label, competitionAutoGradeBtn } = els;
  if (label) {
    label.hidden = !quota;
    if (quota) label.textContent = `剩余抽数 ${quota.remaining}/${quota.limit}`;
  }
  markDrawButton(blocked);
  if (blocked)
    for (const choice of els.wheelArea?.querySelectorAll('[data-choice]') ?? [])
      choice.setAttribute('disabled', '');
  if (quota && competitionAutoGradeBtn)
    competitionAutoGradeBtn.disabled = blocked || loginCard().isCompetitionRosterComplete?.() === true;
  return !blocked;
}

function markDrawButton(blocked: boolean): void {
  const { drawBtn } = els;
  if (!drawBtn) return;
  if (blocked) {
    drawBtn.disabled = true;
    drawBtn.dataset.competitionQuotaDisabled = 'true';
    drawBtn.textContent = '抽数已达上限';
  } else {
    // The next rendering of the current wheel gives the button its text and its use back.
    delete drawBtn.dataset.competitionQuotaDisabled;
  }
}

export const describeUsedQuota = (): string =>
  `这张比赛卡已经达到 ${getCompetitionDrawQuota()?.limit} 次抽取上限。`;

/** Whether the player may draw; if not, the page shows it and, unless told otherwise, an alert says so. */
export function ensureCompetitionDrawQuotaAvailable({ alert: tells = true } = {}): boolean {
  const quota = getCompetitionDrawQuota();
  if (!quota || !isBlocked(quota)) return true;
  applyCompetitionDrawQuotaGuard();
  if (tells) window.alert(describeUsedQuota());
  return false;
}
