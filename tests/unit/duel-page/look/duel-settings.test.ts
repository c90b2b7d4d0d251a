// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import { normalizeDuelSkinConfig, sanitizeDuelCssValue } from '../../../../client/duel/look/card-skin.ts';
import {
  applyDuelVisualSettings,
  changeDuelVisualSettings,
  connectDuelLook,
  resetDuelVisualSettings,
} from '../../../../client/duel/look/duel-look.ts';
import {
  cloneDuelVisualDefaultSettings,
  getEffectiveDuelVisualSettings,
  readDuelCpuDifficulty,
  readDuelVisualSettings,
  saveDuelVisualSettings,
} from '../../../../client/duel/look/duel-settings.ts';
import { listen } from '../../../../client/platform/page-events.ts';
import { normalizeDuelCpuComputeMode } from '../../../../game/state/settings.ts';
import { state } from '../../../../game/state/state.ts';

/**
 * Tests write under this key directly. It must be the one that the settings module reads, or the
 * stored texts would go unseen and only the defaults would come back.
 */
const KEY = 'vesk-duel-visual-settings-v2.24';
/**
 * Already normalised, so it can be compared directly with what comes back from storage; that also
 * shows that normalising a second time changes nothing.
 */
const skin = normalizeDuelSkinConfig({ name: '夜班', cards: { trial: { text: '#fff' } } });

/**
 * Both elements stay on the page for the whole file. Only the storage is emptied between tests, so
 * a test that depends on the settings in the state sets them itself.
 */
const status = document.createElement('p');
status.id = 'duelVisualSettingsStatus';
const liteToggle = document.createElement('input');
Object.assign(liteToggle, { id: 'duelLiteModeToggle', type: 'checkbox' });
document.body.append(status, liteToggle);

beforeEach(() => localStorage.clear());

// Accepted values come back unchanged and refused ones as an empty string. Brackets, commas, # and
// % may stand in a colour. In “rgb(0 0 0 / 50%)” it is the slash that is refused, since its other
// characters occur in accepted rows.
test.each([
  ['#1f252b', true],
  ['rgba(138, 90, 18, 0.18)', true],
  ['linear-gradient(135deg, #fffdf7, #f4efe1 40%)', true],
  ['rebeccapurple', true],
  ['url(https://a.example/x.png)', false],
  ['URL  (x)', false],
  ['red; background: blue', false],
  ['red} body {color: red', false],
  ['"red"', false],
  ['rgb(0 0 0 / 50%)', false],
  ['红色', false],
])('the colour %s: accepted %s', (value, isAccepted) => {
  expect(sanitizeDuelCssValue(value)).toBe(isAccepted ? value : '');
});

test('a long colour is cut before it is judged', () => {
  // The semicolon is the 181st character and falls away with the cut, so the rest passes. Judged
  // before the cut, the value would have come back empty.
  expect(sanitizeDuelCssValue(`${'a'.repeat(180)};`)).toBe('a'.repeat(180));
});

test('a skin file keeps its usable colours and loses the rest', () => {
  // Each part has its own flaw: a name of five spaces, a number as version, a url among the
  // colours, a category whose one colour is refused, and a category that is not known although its
  // colour is good.
  const file = {
    name: '  '.padEnd(5),
    version: 2,
    cards: { trial: { text: '#fff', glow: 'url(x)' }, domain: { text: ';' }, hero: { text: '#fff' } },
  };
  // The file may lie under a skin key, as here, or be the object itself, as in the skin at the
  // top. A category left without colours goes as a whole, and a blank name gets the standard one.
  expect(normalizeDuelSkinConfig({ skin: file })).toEqual({
    schema: 'vesk-duel-card-skin',
    version: '2',
    name: '自定义卡牌皮肤',
    author: '',
    cards: { trial: { text: '#fff' } },
  });
});

// A list is no object here. In the last row the category is there, but its one colour is refused,
// so it counts as no category at all.
test.each([
  [[], '皮肤文件必须是 JSON 对象。'],
  [{ schema: 'other' }, 'schema 必须为 vesk-duel-card-skin。'],
  [{ cards: { trial: { text: 'url(x)' } } }, '皮肤文件至少要在 cards 内提供一个分类配置。'],
])('the skin file %j is refused', (file, message) => {
  expect(() => normalizeDuelSkinConfig(file)).toThrow(message);
});

// The last value holds what differs from the defaults. “DARK” and “gold” are not known values and
// fall back, while the 1 becomes true. A custom look whose skin has no usable colour loses the
// skin but keeps its theme.
test.each([
  ['nothing stored', '', {}],
  ['no JSON', '{', {}],
  ['a list', '[1]', {}],
  ['values out of range', '{"theme":"DARK","cardSkin":"gold","liteMode":1}', { liteMode: true }],
  [
    'a custom look without a skin',
    '{"theme":"dark","cardSkin":"custom","customSkin":{"cards":{}}}',
    { theme: 'dark' },
  ],
  [
    'a custom look',
    JSON.stringify({ cardSkin: 'custom', customSkin: skin }),
    { cardSkin: 'custom', customSkin: skin },
  ],
])('stored: %s', (_name, text, differences) => {
  localStorage.setItem(KEY, text);
  expect(readDuelVisualSettings()).toEqual({ ...cloneDuelVisualDefaultSettings(), ...differences });
});

test('words for the CPU are read generously, other words not at all', () => {
  localStorage.setItem('vesk-duel-cpu-difficulty-v1', ' Hard ');
  expect(readDuelCpuDifficulty()).toBe('hard');
  localStorage.clear();
  expect(readDuelCpuDifficulty()).toBe('normal');
  // Case does not matter, and an unknown word becomes auto.
  expect([normalizeDuelCpuComputeMode('Cloud'), normalizeDuelCpuComputeMode('moon')]).toEqual([
    'cloud',
    'auto',
  ]);
});

test('lite mode has its own look and gives the chosen one back', () => {
  const chosen = {
    theme: 'dark',
    cardSkin: 'custom',
    compactCards: false,
    liteMode: true,
    customSkin: skin,
  } as const;
  state.duelVisualSettings = chosen;
  // The look is worked out from the state without writing to it: the save below stores the
  // player's own choice, not this lite look.
  expect(getEffectiveDuelVisualSettings()).toEqual({
    theme: 'original',
    cardSkin: 'classic',
    compactCards: true,
    liteMode: true,
    customSkin: null,
  });
  saveDuelVisualSettings();
  // Read back with lite mode off, the theme, the card skin and the imported colours are there
  // again.
  expect(getEffectiveDuelVisualSettings({ ...readDuelVisualSettings(), liteMode: false })).toEqual({
    ...chosen,
    liteMode: false,
  });
});

test('the page wears what is chosen, and lite mode takes it off for a while', () => {
  state.duelVisualSettings = { ...cloneDuelVisualDefaultSettings(), cardSkin: 'custom', customSkin: skin };
  document.body.className = 'duel-lite-mode'; // as the app's own settings leave it
  applyDuelVisualSettings();
  const color = (): string => document.body.style.getPropertyValue('--duel-skin-trial-text');
  // The class left on the body is gone because the state has lite mode off; the state decides, not
  // what the page wore before.
  expect([document.body.className, color()]).toEqual(['duel-card-skin-custom', '#fff']);
  expect(status.textContent).toBe('当前外观：原色模式 / 夜班 / 完整卡面');

  const announced = vi.fn();
  listen('vesk-duel-visual-settings-changed', announced);
  state.duelVisualSettings.liteMode = true;
  applyDuelVisualSettings();
  // Listeners are told the look in force, not the chosen one: here the classic cards without a
  // skin.
  expect(announced.mock.lastCall?.[0].settings).toEqual(getEffectiveDuelVisualSettings());
  expect(liteToggle.checked).toBe(true);
  // Sorted, since the order in which the classes were added does not matter.
  expect([...document.body.classList].sort()).toEqual([
    'duel-card-skin-classic',
    'duel-compact-cards',
    'duel-lite-mode',
    'duel-lite-performance',
  ]);
  // The skin's variable must be taken off the body as well, or its colour would shine through the
  // classic cards.
  expect(color()).toBe('');
  expect(status.textContent).toBe('当前外观：原色模式 / 经典卡面 / 极简模式');
});

test('a change of the theme leaves the skin that another tab has stored since, and brings back one lost there', () => {
  // The state still has the defaults while the storage holds a custom skin, as if another tab had
  // saved it.
  state.duelVisualSettings = cloneDuelVisualDefaultSettings();
  localStorage.setItem(KEY, JSON.stringify({ cardSkin: 'custom', customSkin: skin }));
  // Only the theme may be written over what is stored. Saving the whole state would overwrite the
  // skin with the null of the defaults.
  changeDuelVisualSettings({ theme: 'dark' });
  expect(readDuelVisualSettings()).toMatchObject({ theme: 'dark', cardSkin: 'custom', customSkin: skin });

  state.duelVisualSettings = readDuelVisualSettings();
  localStorage.setItem(KEY, JSON.stringify({ liteMode: true, customSkin: null })); // as the gate does
  changeDuelVisualSettings({ theme: 'original' });
  // The other way round: the storage has lost the skin, but the state still has it, so the change
  // writes it back.
  expect(readDuelVisualSettings().customSkin).toEqual(skin);

  state.duelVisualSettings = cloneDuelVisualDefaultSettings();
  // A reset must not merge like this: the stored skin goes although this tab's state did not know
  // of it.
  resetDuelVisualSettings();
  expect(readDuelVisualSettings()).toEqual(cloneDuelVisualDefaultSettings());
});

test('a reset forgets the imported skin and redraws the duel', () => {
  const redraw = vi.fn();
  connectDuelLook({ refreshDuelModeAfterVisualChange: redraw });
  state.duelVisualSettings = { ...cloneDuelVisualDefaultSettings(), cardSkin: 'custom', customSkin: skin };
  resetDuelVisualSettings();
  expect(readDuelVisualSettings()).toEqual(cloneDuelVisualDefaultSettings());
  expect(document.body.className).toBe('duel-card-skin-v224');
  // One reset means one redraw, although it both stores the settings and applies them.
  expect(redraw).toHaveBeenCalledTimes(1);
});
