// The player's settings and statistics, restored from storage before the page reacts.

import { memberOf } from '../base/lists.ts';
import { toSafeText } from '../base/text.ts';

export interface WheelSettings {
  preDelayMs: number;
  spinDurationMs: number;
  resultHoldMs: number;
  choiceDelayMs: number;
  animationEnabled: boolean;
  soundEnabled: boolean;
  speechEnabled: boolean;
}

/**
 * Because `lastUsedAt` sits among the counters, a counter looked up by name has the type number or
 * string and must be narrowed before it is added to.
 */
export interface UsageStats {
  schema: 'vesk-wheel-usage-stats';
  version: 1;
  /** How often each thing was counted on this device, and when last. */
  local: { lastUsedAt: string; [counter: string]: number | string };
  /** What the site-wide counter last answered. */
  global: GlobalUsage;
}

export interface GlobalUsage {
  provider: string;
  domain: string;
  /**
   * Null means that no count is known, which differs from a count of 0; a display that tests for
   * truthiness would mix up the two.
   */
  totalCount: number | null;
  todayCount: number | null;
  dashboardUrl: string;
  status: string;
  lastSyncAt: string;
  error: string;
}

/**
 * The lists in this group are the source of their types: adding a word here widens the type
 * derived from it as well.
 */
export const DUEL_THEMES = ['original', 'dark'] as const;
export const DUEL_CARD_SKINS = [
  'v224',
  'ondessa-memorial-1',
  'ondessa-memorial-2',
  'champion-brezzic',
  'classic',
  'custom',
] as const;
export const CPU_DIFFICULTIES = ['easy', 'normal', 'hard'] as const;
/**
 * `normalizeDuelCpuComputeMode` falls back to `auto`, so that word has to stay in the list.
 */
const CPU_COMPUTE_MODES = ['auto', 'cloud', 'local'] as const;
export type CpuDifficulty = (typeof CPU_DIFFICULTIES)[number];
export type CpuComputeMode = (typeof CPU_COMPUTE_MODES)[number];

/** A card look that a player imported; its colours have been checked. */
export interface DuelCardSkin {
  schema: 'vesk-duel-card-skin';
  version: string;
  name: string;
  author: string;
  cards: Record<string, Record<string, string>>;
}

export interface DuelVisualSettings {
  theme: (typeof DUEL_THEMES)[number];
  cardSkin: (typeof DUEL_CARD_SKINS)[number];
  compactCards: boolean;
  liteMode: boolean;
  /**
   * Independent of `cardSkin` as far as the types go: `custom` may be chosen while this is null,
   * and an imported skin may be kept while another look is chosen.
   */
  customSkin: DuelCardSkin | null;
}

export interface SettingsSlice {
  usageStats: UsageStats | null;
  wheelSettings: WheelSettings | null;
  duelVisualSettings: DuelVisualSettings | null;
  duelCpuDifficulty: CpuDifficulty;
  duelCpuComputeMode: CpuComputeMode;
}

/**
 * The three null fields mean not restored yet. The two duel choices start with usable words, the
 * same ones that the normalizers below fall back to.
 */
export function settingsSlice(): SettingsSlice {
  return {
    usageStats: null,
    wheelSettings: null,
    duelVisualSettings: null,
    duelCpuDifficulty: 'normal',
    duelCpuComputeMode: 'auto',
  };
}

/**
 * Accepts a value of any type and always returns a listed word: ' HARD ' becomes 'hard', while
 * 'extreme' matches nothing and becomes 'normal'.
 */
export const normalizeDuelCpuDifficulty = (value: unknown): CpuDifficulty =>
  wordOf(CPU_DIFFICULTIES, value) ?? 'normal';
export const normalizeDuelCpuComputeMode = (value: unknown): CpuComputeMode =>
  wordOf(CPU_COMPUTE_MODES, value) ?? 'auto';

/**
 * Returns undefined for an unlisted word, so each caller picks its own default. Only the input is
 * trimmed and lowercased, so the words in a list must be in small letters without outer spaces; an
 * entry such as 'Hard' could never match.
 */
function wordOf<Word extends string>(words: readonly Word[], value: unknown): Word | undefined {
  const text = toSafeText(value).trim().toLowerCase();
  return memberOf(words, text);
}
