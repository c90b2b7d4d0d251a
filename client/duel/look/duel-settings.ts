// The player's choices for the duel, kept from visit to visit: how it looks and how the CPU plays.
import { isRecord, isSameJson } from '../../../game/base/json.ts';
import { memberOf } from '../../../game/base/lists.ts';
import {
  type CpuComputeMode,
  type CpuDifficulty,
  DUEL_CARD_SKINS,
  DUEL_THEMES,
  type DuelCardSkin,
  type DuelVisualSettings,
  normalizeDuelCpuComputeMode,
  normalizeDuelCpuDifficulty,
} from '../../../game/state/settings.ts';
import { state } from '../../../game/state/state.ts';
import { persistentStore } from '../../platform/storage.ts';
import {
  DUEL_CPU_COMPUTE_MODE_STORAGE_KEY,
  DUEL_CPU_DIFFICULTY_STORAGE_KEY,
  DUEL_VISUAL_SETTINGS_STORAGE_KEY,
} from '../../platform/storage-keys.ts';
import { normalizeDuelSkinConfig } from './card-skin.ts';

const DUEL_VISUAL_DEFAULT_SETTINGS: Readonly<DuelVisualSettings> = Object.freeze({
  theme: 'original',
  cardSkin: 'v224',
  compactCards: false,
  liteMode: false,
  customSkin: null,
});

export const readDuelCpuDifficulty = (): CpuDifficulty =>
  normalizeDuelCpuDifficulty(persistentStore.read(DUEL_CPU_DIFFICULTY_STORAGE_KEY));
export const readDuelCpuComputeMode = (): CpuComputeMode =>
  normalizeDuelCpuComputeMode(persistentStore.read(DUEL_CPU_COMPUTE_MODE_STORAGE_KEY));

export function saveDuelCpuDifficulty(value: unknown): CpuDifficulty {
  state.duelCpuDifficulty = normalizeDuelCpuDifficulty(value);
  persistentStore.write(DUEL_CPU_DIFFICULTY_STORAGE_KEY, state.duelCpuDifficulty);
  return state.duelCpuDifficulty;
}

export function saveDuelCpuComputeMode(value: unknown): CpuComputeMode {
  state.duelCpuComputeMode = normalizeDuelCpuComputeMode(value);
  persistentStore.write(DUEL_CPU_COMPUTE_MODE_STORAGE_KEY, state.duelCpuComputeMode);
  return state.duelCpuComputeMode;
}

const sanitizeDuelUiTheme = (value: unknown): DuelVisualSettings['theme'] =>
  memberOf(DUEL_THEMES, value) ?? 'original';
const sanitizeDuelCardSkin = (value: unknown): DuelVisualSettings['cardSkin'] =>
  memberOf(DUEL_CARD_SKINS, value) ?? 'v224';

export const cloneDuelVisualDefaultSettings = (): DuelVisualSettings => ({ ...DUEL_VISUAL_DEFAULT_SETTINGS });

/** A whole and valid record, whatever comes in. */
export function normalizeDuelVisualSettings(settings: unknown): DuelVisualSettings {
  if (!isRecord(settings)) return cloneDuelVisualDefaultSettings();
  const customSkin = readCustomSkin(settings.customSkin);
  const cardSkin = sanitizeDuelCardSkin(settings.cardSkin);
  return {
    theme: sanitizeDuelUiTheme(settings.theme),
    cardSkin: cardSkin === 'custom' && !customSkin ? 'v224' : cardSkin,
    compactCards: Boolean(settings.compactCards),
    liteMode: Boolean(settings.liteMode),
    customSkin,
  };
}

function readCustomSkin(skin: unknown): DuelCardSkin | null {
  try {
    return skin ? normalizeDuelSkinConfig(skin) : null;
  } catch {
    return null;
  }
}

export const isDuelLiteModeActive = (): boolean => state.duelVisualSettings?.liteMode === true;

/** What the page shows. Lite mode has a look of its own and leaves the player's choices as they are stored. */
export function getEffectiveDuelVisualSettings(
  settings: unknown = state.duelVisualSettings,
): DuelVisualSettings {
  const chosen = normalizeDuelVisualSettings(settings);
  if (!chosen.liteMode) return chosen;
  return { ...chosen, theme: 'original', cardSkin: 'classic', compactCards: true, customSkin: null };
}

/** The look as others are told of it: a copy, with the imported skin only while it is worn. */
export function getDuelVisualSettingsSnapshot(): DuelVisualSettings {
  const look = getEffectiveDuelVisualSettings();
  return look.cardSkin === 'custom' ? look : { ...look, customSkin: null };
}

export const readDuelVisualSettings = (): DuelVisualSettings =>
  normalizeDuelVisualSettings(persistentStore.readJson(DUEL_VISUAL_SETTINGS_STORAGE_KEY));

/** `before` is the look that has just been changed. A skin that another tab has imported since stays, and is worn. */
export function saveDuelVisualSettings(before: Partial<DuelVisualSettings> = {}): boolean {
  const settings = normalizeDuelVisualSettings(state.duelVisualSettings);
  const { cardSkin, customSkin } = readDuelVisualSettings();
  const isUntouched = (key: keyof DuelVisualSettings) => isSameJson(before[key], settings[key]);
  if (customSkin && isUntouched('customSkin'))
    Object.assign(settings, isUntouched('cardSkin') && { cardSkin }, { customSkin });
  return persistentStore.writeJson(DUEL_VISUAL_SETTINGS_STORAGE_KEY, settings);
}
