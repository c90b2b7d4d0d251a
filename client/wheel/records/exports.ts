// What a player takes away from a life: the Markdown record, the combat-power code, and in the debug mode the whole
// chain of draws. The last two also stand in the export box, to be copied from there.
import { encodeCombatPowerEnvelope } from '../../../game/character/power-code.ts';
import { isCombatPowerExportAllowedForCurrentMode } from '../../../game/life-wheel/run/run-profile.ts';
import {
  buildCombatPowerExportPayload,
  buildCombatPowerExportText,
  getCombatPowerFileName,
} from '../../../game/records/combat-power-code.ts';
import { buildDebugExportPayload } from '../../../game/records/logic-chain.ts';
import { buildMarkdownExport, getMarkdownFileName } from '../../../game/records/markdown-record.ts';
import { state } from '../../../game/state/state.ts';
import { els } from '../../page/elements.ts';
import { setValue } from '../../page/writes.ts';
import { offerDownload } from '../../platform/download.ts';
import { clipboardApi } from '../../registries/api/clipboard.ts';
import { readUsageStats } from '../../usage/usage-stats.ts';

export function downloadTextFile(text: string, filename: string, type = 'text/plain;charset=utf-8'): void {
  offerDownload(filename, text, { type });
}

export function downloadMarkdown(): void {
  const now = new Date();
  downloadTextFile(buildMarkdownExport(now), getMarkdownFileName(now), 'text/markdown;charset=utf-8');
}

export async function exportCombatPowerCode(): Promise<void> {
  if (!isCombatPowerExportAllowedForCurrentMode()) {
    window.alert('旧转盘不支持战力码导出。请重启流程并切换到新转盘后再导出。');
    return;
  }
  const now = new Date();
  const payload = buildCombatPowerExportPayload(now);
  if (!payload) {
    window.alert('当前转盘结果还不足以生成战力编码，请先完成基础属性抽取。');
    return;
  }
  const code = encodeCombatPowerEnvelope(payload);
  const text = buildCombatPowerExportText(payload, code);
  fillExportBox(text);
  showExportBox(true);
  downloadTextFile(text, getCombatPowerFileName(now));
  const { ok: isCopied } = await clipboardApi.writeText(code);
  window.alert(
    isCopied
      ? '已导出 VESKCP1 战力编码，并复制编码到剪贴板。'
      : '已导出 VESKCP1 战力编码。浏览器未允许自动复制，请从导出框或文件中复制。',
  );
}

/** Writes the chain anew at every press; every other press hides it. */
export function toggleExport(): void {
  const payload = buildDebugExportPayload(new Date(), state.usageStats ?? readUsageStats());
  fillExportBox(JSON.stringify(payload, null, 2));
  showExportBox(els.exportBox?.hidden === true);
}

export function hideExportBox(): void {
  showExportBox(false);
}

function showExportBox(isShown: boolean): void {
  if (els.exportBox) els.exportBox.hidden = !isShown;
}

function fillExportBox(text: string): void {
  setValue(els.exportBox, text);
}
