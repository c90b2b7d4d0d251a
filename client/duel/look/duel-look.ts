// The duel's look on the page: classes, attributes and style variables of the body, by which the styles paint
// the battle and its cards.
import type { DuelCardSkin, DuelVisualSettings } from '../../../game/state/settings.ts';
import { DUEL_CARD_SKINS } from '../../../game/state/settings.ts';
import { state } from '../../../game/state/state.ts';
import { els } from '../../page/elements.ts';
import { setValue } from '../../page/writes.ts';
import { announce } from '../../platform/page-events.ts';
import {
  DUEL_SKIN_CATEGORIES,
  DUEL_SKIN_COLOR_FIELDS,
  type DuelSkinColorField,
  sanitizeDuelCssValue,
} from './card-skin.ts';
import {
  cloneDuelVisualDefaultSettings,
  getEffectiveDuelVisualSettings,
  normalizeDuelVisualSettings,
  saveDuelVisualSettings,
} from './duel-settings.ts';

/** What the look needs from the duel and the wheel above it. */
const ports = {
  refreshDuelModeAfterVisualChange: (): void => {},
  /** Lite mode also shortens the wheel's waits. */
  applyDuelLitePerformanceDefaults: (): void => {},
};

export function connectDuelLook(connected: Partial<typeof ports>): void {
  Object.assign(ports, connected);
}

const skinLabels: Readonly<Record<DuelVisualSettings['cardSkin'], string>> = {
  classic: '经典卡面',
  v224: 'V2.24 新版分类卡面',
  custom: '自定义卡面',
  'champion-brezzic': '第0届冠军卡面“萝丝薇”',
  'ondessa-memorial-1': '国服万访纪念·其一',
  'ondessa-memorial-2': '国服万访纪念·其二',
};

const getDuelVisualSkinLabel = ({ cardSkin, customSkin }: DuelVisualSettings): string =>
  (cardSkin === 'custom' && customSkin?.name) || skinLabels[cardSkin];

/** Puts the settings in `state` onto the page, announces them and says so on their status line. */
export function applyDuelVisualSettings(): void {
  state.duelVisualSettings = normalizeDuelVisualSettings(state.duelVisualSettings);
  const look = getEffectiveDuelVisualSettings();
  paintPage(look);
  for (const card of document.querySelectorAll<HTMLElement>('.duel-hand-card')) {
    wearSkin(card, look.cardSkin);
    card.dataset.duelCardSkinMode = look.cardSkin;
  }
  dispatchDuelVisualSettingsChanged(look);
  syncDuelVisualSettingsControls();
  if (look.liteMode) ports.applyDuelLitePerformanceDefaults();

  const theme = look.theme === 'dark' ? '黑夜模式' : '原色模式';
  const cards = look.liteMode ? '极简模式' : look.compactCards ? '简洁卡面' : '完整卡面';
  setDuelVisualSettingsStatus(`当前外观：${theme} / ${getDuelVisualSkinLabel(look)} / ${cards}`);
}

function paintPage(look: DuelVisualSettings): void {
  const { body } = document;
  body.dataset.duelUiTheme = look.theme;
  body.dataset.duelCardSkin = look.cardSkin;
  body.classList.toggle('duel-theme-dark', look.theme === 'dark');
  body.classList.toggle('duel-lite-mode', look.liteMode);
  body.classList.toggle('duel-lite-performance', look.liteMode);
  body.classList.toggle('duel-compact-cards', look.compactCards);
  wearSkin(body, look.cardSkin);
  paintCustomSkin(look.cardSkin === 'custom' ? look.customSkin : null);
}

function wearSkin(element: Element, skin: DuelVisualSettings['cardSkin']): void {
  for (const known of DUEL_CARD_SKINS) element.classList.toggle(`duel-card-skin-${known}`, known === skin);
}

const variableSuffixes: Readonly<Record<DuelSkinColorField, string>> = {
  background: 'bg',
  border: 'border',
  accent: 'accent',
  text: 'text',
  muted: 'muted',
  glow: 'glow',
};

/** Sets the skin's colours as style variables and takes all others away. */
function paintCustomSkin(skin: DuelCardSkin | null): void {
  for (const category of DUEL_SKIN_CATEGORIES)
    for (const field of DUEL_SKIN_COLOR_FIELDS) {
      const name = `--duel-skin-${category}-${variableSuffixes[field]}`;
      const color = sanitizeDuelCssValue(skin?.cards[category]?.[field]);
      if (color) document.body.style.setProperty(name, color);
      else document.body.style.removeProperty(name);
    }
}

/** Shows the stored choices in their controls. */
export function syncDuelVisualSettingsControls(): void {
  const { theme, cardSkin, compactCards, liteMode } = normalizeDuelVisualSettings(state.duelVisualSettings);
  setValue(els.duelUiThemeSelect, theme);
  setValue(els.duelCardSkinSelect, cardSkin);
  if (els.duelCompactCardToggle) els.duelCompactCardToggle.checked = compactCards;
  for (const toggle of [els.duelLiteModeToggle, els.duelLiteModeGlobalToggle])
    if (toggle) toggle.checked = liteMode;
}

/** Back to the look of the first day; an imported skin is gone. */
export function resetDuelVisualSettings(): void {
  setValue(els.duelSkinImportFile, '');
  changeDuelVisualSettings(cloneDuelVisualDefaultSettings(), {});
}

/** Keeps the changed settings, as far as they are valid, and shows them everywhere. Whether they were stored. */
export function changeDuelVisualSettings(
  changes: Partial<Record<keyof DuelVisualSettings, unknown>>,
  before: Partial<DuelVisualSettings> = normalizeDuelVisualSettings(state.duelVisualSettings),
): boolean {
  state.duelVisualSettings = normalizeDuelVisualSettings({ ...state.duelVisualSettings, ...changes });
  const isKept = saveDuelVisualSettings(before);
  applyDuelVisualSettings();
  ports.refreshDuelModeAfterVisualChange();
  return isKept;
}

export function setDuelVisualSettingsStatus(
  message: string,
  type: 'info' | 'warning' | 'error' = 'info',
): void {
  const line = els.duelVisualSettingsStatus;
  if (!line) return;
  line.textContent = message;
  line.dataset.status = type;
}

function dispatchDuelVisualSettingsChanged(settings: DuelVisualSettings): void {
  announce('vesk-duel-visual-settings-changed', { settings });
}

declare module '../../platform/page-events.ts' {
  interface PageEvents {
    /** Carries the settings in effect. */
    'vesk-duel-visual-settings-changed': { settings: DuelVisualSettings };
  }
}
