// What the night has brought a player is noted on his card.
import { normalizeVelinActivitySummary, raiseWinnings } from '../../../game/login-card/payload.ts';
import type { LoginCardPayload, VelinActivitySummary } from '../../../game/login-card/types.ts';
import { enqueueLoginCardServerSync } from '../server/sync.ts';
import { redrawSession } from '../session/news.ts';
import { saveQuietly } from '../session/save.ts';
import { isLoaded, loadedCard, persistSession } from '../session/session.ts';

export type SummaryResult =
  { ok: true; summary: VelinActivitySummary } | { ok: false; reason: 'not-logged-in' };

/**
 * Fields that are left out keep their values, and what the card has won never becomes less. File and server follow;
 * nobody waits for them.
 */
export function setVelinActivitySummary(summary: Partial<VelinActivitySummary>): SummaryResult {
  const payload = loadedCard();
  if (!payload) return { ok: false, reason: 'not-logged-in' };
  const known = payload.activities?.velin;
  const velin = raiseWinnings(normalizeVelinActivitySummary({ ...known, ...summary }), known);
  payload.activities = { velin };
  persistSession();
  void Promise.allSettled([saveQuietly(), saveAfterSync(payload)]);
  redrawSession();
  return { ok: true, summary: { ...velin } };
}

async function saveAfterSync(payload: LoginCardPayload): Promise<void> {
  const { ok } = await enqueueLoginCardServerSync(payload);
  if (ok && isLoaded(payload)) await saveQuietly();
}
