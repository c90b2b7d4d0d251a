// The seasons and categories of the gauntlet's leaderboard.
import { deepFreeze, readKey } from '../base/json.ts';
import { toSafeText } from '../base/text.ts';

/** Newest first. */
export const KARVELT_LEADERBOARD_SEASONS = deepFreeze([
  { id: 'beta2', label: '内测赛季2' },
  { id: 'beta1', label: '内测赛季1' },
] as const);
export type KarveltSeasonId = (typeof KARVELT_LEADERBOARD_SEASONS)[number]['id'];

export const KARVELT_LEADERBOARD_CURRENT_SEASON_ID: KarveltSeasonId = 'beta2';

const CATEGORY_LABELS = {
  score_preset: '官方榜单',
  score_custom: '自定义通关',
  online: '联机队伍',
  damage: '最大伤害',
  failures: '最区记录',
} as const;
export type KarveltLeaderboardCategory = keyof typeof CATEGORY_LABELS;

export function normalizeKarveltLeaderboardSeasonId(
  value: unknown,
  fallback = KARVELT_LEADERBOARD_CURRENT_SEASON_ID,
): KarveltSeasonId {
  return findSeason(value)?.id ?? fallback;
}

export function getKarveltLeaderboardSeasonLabel(seasonId: unknown): string {
  return (findSeason(seasonId) ?? KARVELT_LEADERBOARD_SEASONS[0]).label;
}

export function normalizeKarveltLeaderboardCategory(category: unknown): KarveltLeaderboardCategory {
  return readKey(CATEGORY_LABELS, category) ?? 'score_preset';
}

export function getKarveltLeaderboardCategoryLabel(category: unknown): string {
  return CATEGORY_LABELS[normalizeKarveltLeaderboardCategory(category)];
}

function findSeason(value: unknown) {
  const word = toSafeText(value).trim().toLowerCase();
  return KARVELT_LEADERBOARD_SEASONS.find(({ id }) => id === word);
}
