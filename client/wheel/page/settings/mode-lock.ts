// A draw keeps the modes with which it began: from its start until its result is accepted the controls of the modes
// are locked. The table of strength stays locked from the first visible result to the end of the life.
import {
  canChangeStrengthDistributionMode,
  getStrengthDistributionMode,
  getStrengthDistributionModeLabel,
  isCombatPowerExportAllowedForCurrentMode,
} from '../../../../game/life-wheel/run/run-profile.ts';
import { state } from '../../../../game/state/state.ts';
import { loginCard } from '../../../login-card/port.ts';
import { els } from '../../../page/elements.ts';

export function isDrawModeInteractionLocked(): boolean {
  return state.isSpinning || state.spinModeSnapshot !== null;
}

export function beginSpinModeSnapshot(token: number): void {
  const { playMode, aiFreeEnabled } = state;
  state.spinModeSnapshot = { token, playMode, aiFreeEnabled };
  syncDrawModeControlLock();
}

export function clearSpinModeSnapshot(): void {
  state.spinModeSnapshot = null;
  syncDrawModeControlLock();
}

/** Whether a card could be logged in and none is; free actions need one. */
export const isWithoutLogin = (): boolean => loginCard().hasLogin?.() === false;

export function syncDrawModeControlLock(): void {
  const isLocked = isDrawModeInteractionLocked();
  for (const input of els.playModeInputs) setDisabled(input, isLocked);
  setDisabled(els.aiFreeToggle, isLocked || isWithoutLogin());
  syncStrengthDistributionMode();
}

export function syncStrengthDistributionMode(): void {
  const mode = getStrengthDistributionMode();
  const isLocked = !canChangeStrengthDistributionMode();
  for (const input of els.strengthDistributionModeInputs) {
    input.checked = input.value === mode;
    setDisabled(input, isLocked);
  }
  if (els.strengthDistributionModeStatus)
    els.strengthDistributionModeStatus.textContent = isLocked
      ? `${getStrengthDistributionModeLabel(mode)}已锁定；重启流程后可切换。`
      : modeNotes[mode];

  const { combatExportBtn } = els;
  if (!combatExportBtn) return;
  const isAllowed = isCombatPowerExportAllowedForCurrentMode();
  combatExportBtn.hidden = !isAllowed;
  setDisabled(combatExportBtn, !isAllowed);
}

const modeNotes = {
  legacy: '转盘(旧)保留原高强度分布，不支持战力码导出。',
  modern: '新转盘使用写实分布，并允许导出战力编码。',
} as const;

export function setDisabled(
  control: HTMLInputElement | HTMLButtonElement | undefined,
  isDisabled: boolean,
): void {
  if (!control) return;
  control.disabled = isDisabled;
  control.setAttribute('aria-disabled', String(isDisabled));
}
