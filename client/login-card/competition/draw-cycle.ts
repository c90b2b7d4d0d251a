// On a points card every life costs one draw, paid at its first touch. The id is noted in the life before it is
// sent, so a second tap, or a try after a lost answer, asks for the same draw.
import type { DrawCycleRequest, Permission } from '../../../game/life-wheel/ports.ts';
import { saveLifeWheelRunDraft } from '../../../game/life-wheel/run/drafts.ts';
import { state } from '../../../game/state/state.ts';
import { loginCard } from '../port.ts';
import {
  getCompetitionDraftRunKey,
  getCompetitionDraftSlotNumber,
  getStoredCharacterCount,
} from './draft-guard.ts';
import { hashCompetitionDrawCycleKey } from './draw-cycle-key.ts';
import {
  applyCompetitionDrawQuotaGuard,
  ensureCompetitionDrawQuotaAvailable,
  isPointsCompetitionDrawCycleActive,
} from './draw-quota.ts';

export async function ensurePointsCompetitionDrawCycleStarted(
  request: DrawCycleRequest | { reason: 'store-grade' },
): Promise<Permission> {
  const card = loginCard();
  const info = card.getCompetitionInfo?.();
  if (info?.cardType !== 'pointsCompetition') return { ok: true, skipped: true };
  if (!ensureCompetitionDrawQuotaAvailable()) return { ok: false };
  const key = getCompetitionDraftRunKey();
  if (!key) return { ok: true, skipped: true };
  if (isPointsCompetitionDrawCycleActive()) return { ok: true };

  const drawId = openCycle(key, info.cardId);
  const debit = await card.requestPointsCompetitionDraw?.({
    recordCount: state.records.length,
    nextCharacterIndex: getStoredCharacterCount() + 1,
    stage: info.stage,
    group: info.group,
    drawCycleKey: key,
    drawId,
    ...request,
  });
  const refusal = debit && !debit.ok && !debit.skipped ? debit : undefined;
  // The life may have been abandoned meanwhile, and the next one has not been paid for.
  if (!refusal && state.flags.pointsCompetitionDrawCycleId === drawId) {
    state.flags.pointsCompetitionDrawCycleDebited = true;
    state.flags.pointsCompetitionDrawCycleStartedAt = new Date().toISOString();
    saveLifeWheelRunDraft();
  }
  applyCompetitionDrawQuotaGuard();
  return refusal ?? { ok: true };
}

/** The id of this life's draw: the one already noted for this key, or a new one. */
function openCycle(key: string, cardId: string): string {
  const { flags } = state;
  if (flags.pointsCompetitionDrawCycleKey === key && flags.pointsCompetitionDrawCycleId)
    return flags.pointsCompetitionDrawCycleId;
  flags.pointsCompetitionDrawCycleKey = key;
  flags.pointsCompetitionDrawCycleId = getCompetitionDrawCycleId(key, cardId);
  flags.pointsCompetitionDrawCycleDebited = false;
  flags.pointsCompetitionDrawCycleStartedAt = '';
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
