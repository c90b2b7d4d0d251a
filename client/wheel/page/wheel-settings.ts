// How fast a life is drawn, and what moves and sounds meanwhile: the player's own settings, kept on the device. Lite
// mode puts a fast and silent profile in their place.
import { isRecord, recordOf } from '../../../game/base/json.ts';
import { clamp, finiteOr, readNumber } from '../../../game/base/numbers.ts';
import { DEFAULT_WHEEL_SETTINGS, WHEEL_SETTING_LIMITS } from '../../../game/life-wheel/constants.ts';
import type { WheelSettings } from '../../../game/state/settings.ts';
import { state } from '../../../game/state/state.ts';
import { isDuelLiteModeActive } from '../../duel/look/duel-settings.ts';
import { persistentStore } from '../../platform/storage.ts';
import { WHEEL_SETTINGS_STORAGE_KEY } from '../../platform/storage-keys.ts';

export type WheelTiming = keyof typeof WHEEL_SETTING_LIMITS;

const LITE_PROFILE: Readonly<WheelSettings> = {
  preDelayMs: 0,
  spinDurationMs: WHEEL_SETTING_LIMITS.spinDurationMs.min,
  resultHoldMs: 0,
  choiceDelayMs: 0,
  animationEnabled: true,
  soundEnabled: false,
  speechEnabled: false,
};

/** Within its limits and on its step; what is no number becomes the default. */
export function normalizeWheelSettingNumber(key: WheelTiming, value: unknown): number {
  const { min, max, step } = WHEEL_SETTING_LIMITS[key];
  const wanted = finiteOr(readNumber(value), DEFAULT_WHEEL_SETTINGS[key]);
  return Math.round(clamp(wanted, min, max) / step) * step;
}

/** A whole and valid record, whatever comes in. Only a plain false switches something off. */
export function normalizeWheelSettings(settings: unknown): WheelSettings {
  if (isDuelLiteModeActive()) return { ...LITE_PROFILE };
  const given = recordOf(settings);
  return {
    preDelayMs: normalizeWheelSettingNumber('preDelayMs', given.preDelayMs),
    spinDurationMs: normalizeWheelSettingNumber('spinDurationMs', given.spinDurationMs),
    resultHoldMs: normalizeWheelSettingNumber('resultHoldMs', given.resultHoldMs),
    choiceDelayMs: normalizeWheelSettingNumber('choiceDelayMs', given.choiceDelayMs),
    animationEnabled: given.animationEnabled !== false,
    soundEnabled: given.soundEnabled !== false,
    speechEnabled: given.speechEnabled !== false,
  };
}

export function readWheelSettings(): WheelSettings {
  const stored = persistentStore.readJson(WHEEL_SETTINGS_STORAGE_KEY);
  return isRecord(stored) ? normalizeWheelSettings(stored) : { ...DEFAULT_WHEEL_SETTINGS };
}

export function saveWheelSettings(): void {
  persistentStore.writeJson(WHEEL_SETTINGS_STORAGE_KEY, normalizeWheelSettings(state.wheelSettings));
}

function getWheelSettingNumber(key: WheelTiming): number {
  return normalizeWheelSettingNumber(key, state.wheelSettings?.[key]);
}

export const getPreDelayMs = (): number => getWheelSettingNumber('preDelayMs');
export const getResultHoldMs = (): number => getWheelSettingNumber('resultHoldMs');
export const getChoiceDelayMs = (): number => getWheelSettingNumber('choiceDelayMs');

/** Nobody waits for a movement that is not there: the animation is off, or the device wishes for less of it. */
export function getSpinDurationMs(): number {
  const isStill = matchMedia('(prefers-reduced-motion: reduce)').matches;
  return isWheelAnimationEnabled() && !isStill ? getWheelSettingNumber('spinDurationMs') : 0;
}

const isWheelAnimationEnabled = (): boolean => state.wheelSettings?.animationEnabled !== false;

export const isWheelSoundEnabled = (): boolean =>
  !isDuelLiteModeActive() && state.wheelSettings?.soundEnabled !== false;

export const isResultSpeechEnabled = (): boolean =>
  !isDuelLiteModeActive() && state.wheelSettings?.speechEnabled !== false;
