// The card's credits on the game server: the balance as it was last heard, and the victories that add to it.
import { AI_CREDITS_PATH } from '../../../game/ai/credits.ts';
import { firstWords } from '../../../game/ai/replies/reply-text.ts';
import { type JsonRecord, recordOf } from '../../../game/base/json.ts';
import { toNumber } from '../../../game/base/numbers.ts';
import type { DuelBattle } from '../../../game/duel/types.ts';
import { loginCard } from '../../login-card/port.ts';
import { cardHeaders } from '../../login-card/server/identity.ts';
import { resolveOfficialApiUrl } from '../../platform/app-platform.ts';
import { warn } from '../../platform/console.ts';
import { readJsonRecord } from '../../platform/http.ts';

export interface AiCreditsStatus {
  credits: number;
}

/** With the card that it belongs to, so that the next card is never shown this one's. */
let known: { cardId: string; credits: number } | undefined;
let redraw = (): void => {};

export function onCreditsChange(draw: () => void): void {
  redraw = draw;
}

export const creditsIdentity = () => loginCard().getServerIdentity?.() ?? null;

export const getAiCreditsStatus = (): AiCreditsStatus | null =>
  known && known.cardId === creditsIdentity()?.cardId ? { credits: known.credits } : null;

export const shownCredits = (): string => String(getAiCreditsStatus()?.credits ?? '--');

export function noteCredits(credits: number, cardId = creditsIdentity()?.cardId): void {
  if (cardId && cardId === creditsIdentity()?.cardId) known = { cardId, credits };
  redraw();
}

/** Null for a guest. A request that fails leaves the balance as it was. */
export async function refreshAiCredits(): Promise<AiCreditsStatus | null> {
  const identity = creditsIdentity();
  redraw();
  if (identity) noteCredits(toNumber((await askCreditsServer('')).credits), identity.cardId);
  return getAiCreditsStatus();
}

export const refreshQuietly = (): Promise<unknown> => refreshAiCredits().catch(redraw);

/** How much a victory is worth, and how often, is the server's affair. */
export async function reportVictory(battle: DuelBattle): Promise<void> {
  const { mode, karveltGauntlet, winnerSide, activityContext } = battle;
  const battleId = battle.battleId.trim();
  if (mode !== 'solo' || karveltGauntlet || winnerSide !== 'left' || !battleId || !creditsIdentity()) return;
  try {
    await askCreditsServer(activityContext?.type === 'velin' ? '/velin-complete' : '/solo-complete', {
      battleId,
    });
    await refreshAiCredits();
  } catch (error) {
    if (recordOf(error).reasonCode !== 'daily-limit') warn('AI credits were not granted:', error);
  }
}

/** With a body it is a POST. */
export async function askCreditsServer(path: string, body?: JsonRecord): Promise<Readonly<JsonRecord>> {
  const identity = creditsIdentity();
  if (!identity?.cardId || !identity.accessToken) throw new Error('请先使用服务器登录卡登录。');
  const response = await fetch(resolveOfficialApiUrl(AI_CREDITS_PATH + path), {
    headers: { ...cardHeaders(identity), ...(body && { 'Content-Type': 'application/json' }) },
    ...(body && { method: 'POST', body: JSON.stringify(body) }),
  });
  const data = await readJsonRecord(response);
  if (response.ok && data.ok !== false) return data;
  const told = { status: response.status, reasonCode: firstWords(data.reasonCode, data.reason), data };
  throw Object.assign(new Error(firstWords(data.error, `HTTP ${response.status}`)), told);
}
