// Where the gauntlet's leaderboard lives, which of its boards is shown, and what the player writes on it.
import { normalizeText, toSafeText } from '../../../game/base/text.ts';
import { LONGEST_MESSAGE } from '../../../game/gauntlet/board-entry.ts';
import {
  type KarveltLeaderboardCategory,
  type KarveltSeasonId,
  normalizeKarveltLeaderboardSeasonId,
} from '../../../game/gauntlet/boards.ts';
import { els } from '../../page/elements.ts';
import { getGameServerOrigin } from '../../platform/game-server.ts';

export interface ShownLeaderboard {
  category: KarveltLeaderboardCategory;
  /** No second request starts while one is under way. */
  loading: boolean;
  /** Of the last load or submission that went well, in milliseconds since the epoch. */
  loadedAt: number;
}

export const karveltLeaderboard: ShownLeaderboard = { category: 'score_preset', loading: false, loadedAt: 0 };

export const getKarveltLeaderboardUrl = (): string => `${getGameServerOrigin()}/api/karvelt-leaderboard`;

export function getKarveltLeaderboardSeasonId(): KarveltSeasonId {
  return normalizeKarveltLeaderboardSeasonId(els.karveltLeaderboardSeasonSelect?.value);
}

export function getKarveltLeaderboardMessageValue(): string {
  return normalizeText(els.karveltLeaderboardMessageInput?.value).slice(0, LONGEST_MESSAGE);
}

export function setKarveltLeaderboardMessageValue(value: unknown): void {
  const input = els.karveltLeaderboardMessageInput;
  if (input) input.value = toSafeText(value).slice(0, LONGEST_MESSAGE);
}

export function collapseKarveltLeaderboard(): void {
  els.karveltLeaderboardDetails?.removeAttribute('open');
}
