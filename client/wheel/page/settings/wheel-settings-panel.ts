// The controls of the wheel's settings. Every change counts and is kept at once.
import { DEFAULT_WHEEL_SETTINGS, WHEEL_SETTING_LIMITS } from '../../../../game/life-wheel/constants.ts';
import type { WheelSettings } from '../../../../game/state/settings.ts';
import { state } from '../../../../game/state/state.ts';
import { els } from '../../../page/elements.ts';
import { onClick } from '../../../page/handlers.ts';
import { stopSpinSound } from '../disc/tick-sound.ts';
import { stopResultSpeech } from '../results/speech.ts';
import {
  normalizeWheelSettingNumber,
  normalizeWheelSettings,
  saveWheelSettings,
  type WheelTiming,
} from '../wheel-settings.ts';

/**
 * Listening to both events lets a slider take effect while it is dragged as well as on release.
 * The same handler may therefore run twice for one change, which only keeps the same value again.
 * The reset goes through keep too, so it is saved and shown like any other change.
 */
export function bindWheelSettingsControls(): void {
  for (const input of els.wheelSettingInputs)
    for (const event of ['input', 'change']) input.addEventListener(event, handleWheelSettingInput);
  onClick(els.wheelSettingsResetBtn, () => keep(DEFAULT_WHEEL_SETTINGS));
}

function handleWheelSettingInput({ currentTarget: control }: Event): void {
  if (!(control instanceof HTMLInputElement)) return;
  const key = control.dataset.wheelSetting ?? '';
  // The defaults lie underneath, so a key absent from the state still gets a value; a key present
  // in both takes the one from the state.
  const settings = { ...DEFAULT_WHEEL_SETTINGS, ...state.wheelSettings };
  // A key with limits is a number read from the control's value; any other known key is a switch
  // read from its checked state. An unknown or missing key fits neither branch and keeps nothing.
  if (isTiming(key)) keep({ ...settings, [key]: normalizeWheelSettingNumber(key, control.value) });
  else if (Object.hasOwn(settings, key)) keep({ ...settings, [key]: control.checked });
  // Switching a sound off also silences what is playing now, since the saved setting alone would
  // not stop it here. Switching it on starts nothing.
  if (key === 'soundEnabled' && !control.checked) stopSpinSound();
  if (key === 'speechEnabled' && !control.checked) stopResultSpeech();
}

/**
 * Own keys only: an inherited name such as toString is not taken for a timing. The type guard lets
 * the handler pass the key on as a WheelTiming.
 */
const isTiming = (key: string): key is WheelTiming => Object.hasOwn(WHEEL_SETTING_LIMITS, key);

/**
 * The one path by which this panel changes settings. The state is set first because
 * saveWheelSettings gets no argument, and the controls are written last, so a player who typed a
 * number sees the normalized value in its place.
 */
function keep(settings: Readonly<WheelSettings>): void {
  state.wheelSettings = normalizeWheelSettings(settings);
  saveWheelSettings();
  syncWheelSettingsControls();
}

/** Shows the settings in force in their controls. */
export function syncWheelSettingsControls(): void {
  const settings = normalizeWheelSettings(state.wheelSettings);
  state.wheelSettings = settings;
  const values = new Map(Object.entries(settings));
  for (const input of els.wheelSettingInputs) {
    const key = input.dataset.wheelSetting ?? '';
    const value = values.get(key);
    // Compared with undefined, not tested for truth, because false and 0 are settings that must be
    // shown as well. Inputs whose key is no setting are left as they are.
    if (value === undefined) continue;
    if (typeof value === 'boolean') input.checked = value;
    else input.value = String(value);
    const output = document.querySelector(`[data-wheel-setting-output="${key}"]`);
    if (output) output.textContent = formatWheelSettingValue(key, value);
  }
}

/**
 * The unit comes from the end of the key: 300 under a key ending in Ms reads 300ms, under any
 * other key 300.
 */
function formatWheelSettingValue(key: string, value: number | boolean): string {
  if (typeof value === 'boolean') return value ? '开' : '关';
  return key.endsWith('Ms') ? `${value}ms` : String(value);
}

/** Lite mode leaves nothing to wait for and nothing to hear. */
export function applyDuelLitePerformanceDefaults(): void {
  keep(normalizeWheelSettings(state.wheelSettings));
  stopSpinSound();
  stopResultSpeech();
}
