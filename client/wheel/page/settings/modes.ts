// The page in step with its modes: how a life is drawn, whether free actions assist, and the debug mode with its
// hidden entry.
import {
  getRunProfile,
  getStrengthDistributionMode,
  getStrengthDistributionModeLabel,
} from '../../../../game/life-wheel/run/run-profile.ts';
import { state } from '../../../../game/state/state.ts';
import {
  canUseDebugModeInCompetition,
  clearDebugModeForCompetition,
} from '../../../login-card/competition/mode-switches.ts';
import { isCompetitionModeActive } from '../../../login-card/port.ts';
import { els } from '../../../page/elements.ts';
import { setText } from '../../../page/writes.ts';
import { isWithoutLogin, setDisabled, syncDrawModeControlLock } from './mode-lock.ts';

/**
 * Brings the mode controls into step with the state. The login check comes first because it may
 * switch free actions off in the state itself: the body class, the checkbox and the text below all
 * read that value and would otherwise show a mode the player cannot use.
 */
export function syncPlayMode(): void {
  if (isWithoutLogin()) state.aiFreeEnabled = false;
  document.body.classList.toggle('ai-free-enabled', state.aiFreeEnabled);
  for (const input of els.playModeInputs) input.checked = input.value === state.playMode;
  if (els.aiFreeToggle) els.aiFreeToggle.checked = state.aiFreeEnabled;
  const aiFreeState = document.getElementById('aiFreeState');
  if (aiFreeState) aiFreeState.textContent = describeFreeAction();
  syncDrawModeControlLock();
  setText(els.modeHint, describeModes());
}

/**
 * A missing login is told before the switch is read. syncPlayMode has set the switch to false by
 * then, so the other order would say 关 and hide the reason.
 */
function describeFreeAction(): string {
  if (isWithoutLogin()) return '需登录卡';
  return state.aiFreeEnabled ? '开' : '关';
}

function describeModes(): string {
  const { publicLabel, modeHint } = getRunProfile();
  const modes = `${publicLabel} · ${getStrengthDistributionModeLabel(getStrengthDistributionMode())}`;
  return state.debugMode
    ? `调试模式：${modes}；显示权重、条件、跳转说明与隐藏强度`
    : `${modes} · ${modeHint}`;
}

export function syncDebugMode(): void {
  // Runs before state.debugMode is read, so that the classes, toggles and texts below show what
  // this call leaves in force.
  clearDebugModeForCompetition();
  const isForbidden = !canUseDebugModeInCompetition();
  document.body.classList.toggle('debug-mode', state.debugMode);
  // Debug mode counts as summoned: with debugMode true and debugSummoned false the body still gets
  // this class.
  document.body.classList.toggle('debug-summoned', state.debugSummoned || state.debugMode);
  for (const toggle of [els.debugToggle, els.aiSettingsDebugToggle]) {
    if (toggle) toggle.checked = state.debugMode;
    setDisabled(toggle, isForbidden);
  }
  setText(els.aiSettingsDebugStatus, describeDebugMode(isForbidden));
  // The hint that syncPlayMode writes has a wording of its own for debug mode, so it is written
  // again whenever that mode is synced.
  syncPlayMode();
  leaveDebugTab();
}

/**
 * The first condition that holds wins. With competition mode active and debugging allowed, the
 * administrator line shows even when debug mode is on; the two lines below it are for play outside
 * a competition.
 */
function describeDebugMode(isForbidden: boolean): string {
  if (isForbidden) return '比赛模式下禁止调用调试模式。';
  if (isCompetitionModeActive()) return '管理员模式：比赛模式可用调试，仅修改当前登录卡。';
  if (state.debugMode) return '调试模式已启用。';
  if (state.debugSummoned) return '调试入口已唤出；管理员会话已验证。';
  return '需先在监控器登录管理员账号；比赛模式下仍受登录卡权限限制。';
}

/**
 * With debug mode off, an active debug tab is left by clicking the tab whose data-tab is run.
 * Nothing happens while debug mode is on or another tab is active.
 */
function leaveDebugTab(): void {
  const isStranded = !state.debugMode && els.tabs.some((tab) => tab.matches('.debug-tab.active'));
  if (isStranded) els.tabs.find((tab) => tab.dataset.tab === 'run')?.click();
}
