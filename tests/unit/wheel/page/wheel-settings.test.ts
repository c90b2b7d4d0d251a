// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import {
  bindWheelSettingsControls,
  syncWheelSettingsControls,
} from '../../../../client/wheel/page/settings/wheel-settings-panel.ts';
import {
  getSpinDurationMs,
  isWheelSoundEnabled,
  normalizeWheelSettings,
  readWheelSettings,
} from '../../../../client/wheel/page/wheel-settings.ts';
import { DEFAULT_WHEEL_SETTINGS } from '../../../../game/life-wheel/constants.ts';
import { state } from '../../../../game/state/state.ts';
import { showWholePage } from '../../page/whole-page.ts';

/**
 * Has to match the key that the settings are read from. With another key the stored texts would go
 * unnoticed and the cases would get the defaults.
 */
const KEY = 'vesk-wheel-player-settings-v1';
const useLiteMode = (liteMode: boolean): void => {
  state.duelVisualSettings = {
    theme: 'original',
    cardSkin: 'v224',
    compactCards: false,
    liteMode,
    customSkin: null,
  };
};
/**
 * The values that lite mode puts in place of the chosen ones. The spin keeps 300 ms, the shortest
 * allowed, while the waits drop to 0.
 */
const LITE = { preDelayMs: 0, spinDurationMs: 300, resultHoldMs: 0, choiceDelayMs: 0 };

beforeEach(() => {
  localStorage.clear();
  useLiteMode(false);
  state.wheelSettings = null;
});

// A value is mended by itself and does not spoil its neighbours. 250 rounds up to the step at 300,
// the string "125" is read as a number and becomes 150, and 99999 is cut to 10000. "fast" is no
// number and "false" is no boolean, so both fall back to the default.
test.each([
  ['nothing', null, DEFAULT_WHEEL_SETTINGS],
  ['no JSON', '{', DEFAULT_WHEEL_SETTINGS],
  ['null', 'null', DEFAULT_WHEEL_SETTINGS],
  ['too short a spin', '{"spinDurationMs":50}', { ...DEFAULT_WHEEL_SETTINGS, spinDurationMs: 300 }],
  [
    'numbers off their steps',
    '{"preDelayMs":250,"choiceDelayMs":"125","resultHoldMs":99999,"spinDurationMs":"fast","soundEnabled":"false"}',
    { ...DEFAULT_WHEEL_SETTINGS, preDelayMs: 300, choiceDelayMs: 150, resultHoldMs: 10000 },
  ],
])('%s in the storage still gives settings in force', (_case, stored, settings) => {
  // Null stands for a missing entry; the text 'null' is another case, as it is valid JSON but
  // holds no settings.
  if (stored !== null) localStorage.setItem(KEY, stored);
  expect(readWheelSettings()).toEqual(settings);
});

test('lite mode is fast and silent whatever was chosen, and stays so until the player changes it', () => {
  useLiteMode(true);
  const lite = normalizeWheelSettings(DEFAULT_WHEEL_SETTINGS);
  expect(lite).toEqual({ ...LITE, animationEnabled: true, soundEnabled: false, speechEnabled: false });
  // The state holds the full defaults here, so the silence comes from lite mode at the moment of
  // asking.
  state.wheelSettings = { ...DEFAULT_WHEEL_SETTINGS };
  expect(isWheelSoundEnabled()).toBe(false);
  useLiteMode(false);
  // The lite values lie within the normal ranges, so they pass unchanged once lite mode is off,
  // and the earlier choice does not come back by itself.
  expect(normalizeWheelSettings(lite)).toEqual(lite);
});

test('a moved control counts and is kept at once; reset brings the first day back', () => {
  showWholePage();
  state.wheelSettings = readWheelSettings();
  bindWheelSettingsControls();
  syncWheelSettingsControls();
  const slider = document.querySelector<HTMLInputElement>('[data-wheel-setting="resultHoldMs"]');
  const output = document.querySelector('[data-wheel-setting-output="resultHoldMs"]');
  if (!slider) throw new Error('The page has no such slider.');
  slider.value = '700';
  // Setting `value` from code fires no event, so the test sends the one a moving slider would
  // send.
  slider.dispatchEvent(new Event('input'));
  // `readWheelSettings` goes to the storage, so 700 there shows that the change was kept and not
  // just displayed.
  expect([output?.textContent, readWheelSettings().resultHoldMs]).toEqual(['700ms', 700]);
  document.getElementById('wheelSettingsResetBtn')?.click();
  expect([slider.value, readWheelSettings()]).toEqual(['2000', DEFAULT_WHEEL_SETTINGS]);
});

test('nobody waits for a wheel that does not turn', () => {
  expect(getSpinDurationMs()).toBe(3400);
  // Answers yes to whatever query is asked. The settings are untouched, so the wish of the device
  // alone brings the time to 0.
  vi.stubGlobal('matchMedia', () => ({ matches: true }));
  expect(getSpinDurationMs()).toBe(0);
  // Has to be taken back first, or the 0 below could still come from the device and not from
  // `animationEnabled`.
  vi.stubGlobal('matchMedia', () => ({ matches: false }));
  state.wheelSettings = { ...DEFAULT_WHEEL_SETTINGS, animationEnabled: false };
  expect(getSpinDurationMs()).toBe(0);
});
