// What the controls of the settings page do to the duel's look.
import { state } from '../../../game/state/state.ts';
import { els } from '../../page/elements.ts';
import { normalizeDuelSkinConfig } from './card-skin.ts';
import { changeDuelVisualSettings, setDuelVisualSettingsStatus } from './duel-look.ts';

export function updateDuelVisualSettingsFromControls(): void {
  const cardSkin = els.duelCardSkinSelect?.value;
  changeDuelVisualSettings({
    theme: els.duelUiThemeSelect?.value,
    cardSkin,
    compactCards: els.duelCompactCardToggle?.checked,
  });
  if (cardSkin === 'custom' && !state.duelVisualSettings?.customSkin)
    setDuelVisualSettingsStatus('尚未导入自定义皮肤，已保持 V2.24 新版分类卡面。', 'warning');
}

/** There are two of these switches; the other one follows. */
export function updateDuelLiteModeFromToggle(toggle: HTMLInputElement): void {
  changeDuelVisualSettings({ liteMode: toggle.checked });
}

/** A file that is no skin leaves the look as it was. */
export async function handleDuelSkinImportFile(chooser: HTMLInputElement): Promise<void> {
  const file = chooser.files?.[0];
  if (!file) return;
  try {
    const customSkin = normalizeDuelSkinConfig(JSON.parse(await file.text()));
    const isKept = changeDuelVisualSettings({ cardSkin: 'custom', customSkin });
    const imported = `已导入自定义皮肤：${customSkin.name}`;
    if (isKept) setDuelVisualSettingsStatus(imported);
    else setDuelVisualSettingsStatus(`${imported}。浏览器存储已满或不可用，刷新后需要重新导入。`, 'warning');
  } catch (error) {
    setDuelVisualSettingsStatus(`皮肤导入失败：${error instanceof Error ? error.message : error}`, 'error');
  }
  chooser.value = ''; // so that the same file can be chosen again
}
