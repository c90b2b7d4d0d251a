// On a points card every life costs one draw, paid at its first touch. The id is noted before it is sent, so a second
// tap, or a try after a lost answer, asks for the same draw.
import { hashText } from '../../../game/base/random.ts';
import type { DrawCycleRequest, Permission } from '../../../game/life-wheel/ports.ts';
import { state } from '../../../game/state/state.ts';
import { tellOfStorage } from '../../page/storage-notice.ts';
import { loginCard } from '../port.ts';
import type { DrawContext } from '../server/competition.ts';
import type { CompetitionServerResult } from '../server/competition-requests.ts';
import { failure, skipped } from '../server/transport.ts';
import {
  getCompetitionDraftSlotNumber,
  getStoredCharacterCount,
  isCompetitionRosterOpen,
  startCompetitionDraftRunForCurrentSlot,
} from './draft-guard.ts';
import { claimDraw, forgetDraw, noteDraw, readUnansweredDraw } from './draw-note.ts';
import {
  applyCompetitionDrawQuotaGuard,
  describeUsedQuota,
  ensureCompetitionDrawQuotaAvailable,
  isPointsCompetitionDrawCycleActive,
} from './draw-quota.ts';

export async function ensurePointsCompetitionDrawCycleStarted(
  request: DrawCycleRequest | { reason: 'store-grade' | 'cycle-start' } = { reason: 'cycle-start' },
): Promise<Permission> {
  const card = loginCard();
  const info = card.getCompetitionInfo?.();
  if (info?.cardType !== 'pointsCompetition') {
    if (isCompetitionRosterOpen()) tellOfStorage('classic-life-unkept');
    return { ok: true, skipped: true };
  }
  if (!ensureCompetitionDrawQuotaAvailable()) return { ok: false };
  if (isPointsCompetitionDrawCycleActive()) return { ok: true };
  // Only a life that can be stored is paid for.
  const draft = startCompetitionDraftRunForCurrentSlot();
  if (!draft.ok) return { ok: true, skipped: true };

  const drawId = openCycle(draft.key, info.cardId);
  noteDraw(drawId, false);
  const debit = await preparePointsCompetitionDraw({ drawCycleKey: draft.key, drawId, ...request });
  if (!debit.ok && !debit.skipped) {
    // Behind a proxy even a server that is down answers.
    const isRefused = (debit.status ?? 503) < 500;
    if (isRefused) forgetDraw();
    applyCompetitionDrawQuotaGuard();
    return isRefused
      ? debit
      : { ok: false, message: `${debit.message}还没有开始抽：连上服务器后再点一次，不会多扣抽数。` };
  }

  const { flags } = state;
  // The life may have been abandoned meanwhile. Then the next one has this draw.
  const isPaidNow = flags.pointsCompetitionDrawCycleId === drawId && !flags.pointsCompetitionDrawCycleDebited;
  if (isPaidNow && !claimDraw(drawId)) {
    forgetDraw();
    delete flags.pointsCompetitionDrawCycleId;
    return ensurePointsCompetitionDrawCycleStarted(request);
  }
  if (isPaidNow) {
    flags.pointsCompetitionDrawCycleDebited = true;
    flags.pointsCompetitionDrawCycleStartedAt = new Date().toISOString();
    noteDraw(drawId, true);
    tellOfStorage('season-life-unkept');
  }
  applyCompetitionDrawQuotaGuard();
  return { ok: true };
}

/** Has the server take one draw from the card. */
export async function preparePointsCompetitionDraw(context: DrawContext): Promise<CompetitionServerResult> {
  const card = loginCard();
  const info = card.getCompetitionInfo?.();
  if (info?.cardType !== 'pointsCompetition') return skipped('not-points-competition');
  if (!ensureCompetitionDrawQuotaAvailable({ alert: false }))
    return failure('draw-limit-reached', describeUsedQuota());
  if (!card.requestPointsCompetitionDraw) return skipped('draw-api-unavailable');
  return card.requestPointsCompetitionDraw({
    recordCount: state.records.length,
    nextCharacterIndex: getStoredCharacterCount() + 1,
    stage: info.stage,
    group: info.group,
    ...context,
  });
}

/** The id of this life's draw: the one already noted, or a new one. */
function openCycle(key: string, cardId: string): string {
  const { flags } = state;
  flags.pointsCompetitionDrawCycleKey = key;
  flags.pointsCompetitionDrawCycleId ??= readUnansweredDraw() ?? getCompetitionDrawCycleId(key, cardId);
  return flags.pointsCompetitionDrawCycleId;
}

function getCompetitionDrawCycleId(key: string, cardId: string): string {
  return [
    'points-draw',
    cardId.replace(/[^\w.-]+/g, '-'),
    getCompetitionDraftSlotNumber(),
    hashCompetitionDrawCycleKey(key),
    Date.now().toString(36),
    Math.random().toString(36).slice(2, 8),
  ].join('-');
}

const hashCompetitionDrawCycleKey = (key: string): string => hashText(key).toString(36);
