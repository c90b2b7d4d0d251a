// How the page stands to the logged-in card: the marks of a competition, its buttons, and the debug mode, which
// only an administrator may use during one.
import { state } from '../../../game/state/state.ts';
import { els } from '../../page/elements.ts';
import { isCompetitionModeActive, loginCard } from '../port.ts';
import { followCard, getStoredCharacterCount, isCompetitionRosterOpen } from './draft-guard.ts';
import { applyCompetitionDrawQuotaGuard } from './draw-quota.ts';

/** What the switches need from the wheel page above them: the views that change with the debug mode. */
const ports = {
  syncDebugMode: (): void => {},
  renderFlowTree: (): void => {},
  renderFlowGraph: (): void => {},
  renderWheelLibrary: (): void => {},
  renderAll: (): void => {},
};

export function connectModeSwitches(connected: Partial<typeof ports>): void {
  Object.assign(ports, connected);
}

export const isAdminLoginCardActive = (): boolean => loginCard().isAdmin?.() === true;

export const canUseDebugModeInCompetition = (): boolean =>
  !isCompetitionModeActive() || isAdminLoginCardActive();

/** Whether the card's first character is still to be drawn. */
export const isCompetitionDraftMode = (): boolean =>
  isCompetitionRosterOpen() && getStoredCharacterCount() === 0;

export function clearDebugModeForCompetition(): void {
  if (canUseDebugModeInCompetition()) return;
  state.debugMode = false;
  state.debugSummoned = false;
  state.debugSummonBuffer = '';
}

/** Redraws everything that looks different in debug mode. */
export function refreshAfterDebugModeChange(): void {
  ports.syncDebugMode();
  ports.renderFlowTree();
  ports.renderFlowGraph();
  ports.renderWheelLibrary();
  ports.renderAll();
}

let latestChange = 0;

/** Switches the debug mode as the toggle says; on only with an administrator's session on the server. */
export async function handleDebugModeToggleChange(sourceInput: HTMLInputElement): Promise<void> {
  latestChange += 1;
  const change = latestChange;
  if (!sourceInput.checked) {
    state.debugMode = false;
  } else if (!canUseDebugModeInCompetition()) {
    clearDebugModeForCompetition();
    refreshAfterDebugModeChange();
    window.alert('比赛模式下禁止调用调试模式。');
    return;
  } else {
    const session = await hasAdminSession();
    if (change !== latestChange) return; // the player has switched again meanwhile
    // While the server was asked, another card may have been logged in.
    state.debugMode = session && canUseDebugModeInCompetition();
    if (!state.debugMode) window.alert('请先在监控器登录管理员账号；调试模式仍保持关闭。');
    else if (isCompetitionModeActive()) setTimeout(maintainAdminCard, 0);
  }
  refreshAfterDebugModeChange();
}

/** Asks the game server whether this browser holds an administrator's session. */
export async function hasAdminSession(): Promise<boolean> {
  try {
    return (await loginCard().hasAuthenticatedAdminSession?.())?.ok === true;
  } catch {
    return false;
  }
}

function maintainAdminCard(): void {
  loginCard().runAdminLoginCardMaintenance?.();
  refreshAfterDebugModeChange();
  syncCompetitionModeUi();
}

/** Brings the whole page in line with the logged-in card. */
export function syncCompetitionModeUi(): void {
  const card = loginCard();
  const isCompetition = card.isCompetitionCard?.() === true;
  const isOpen = isCompetitionRosterOpen();
  const isComplete = isCompetition && !isOpen;
  const isFirstDraft = isCompetitionDraftMode();
  const marks = {
    'competition-mode': isCompetition,
    'points-competition-mode': card.isPointsCompetitionCard?.() === true,
    'competition-draft': isOpen,
    'competition-first-draft': isFirstDraft,
    'competition-complete': isComplete,
  };
  for (const [name, isOn] of Object.entries(marks)) document.body.classList.toggle(name, isOn);

  clearDebugModeForCompetition();
  ports.syncDebugMode();
  followCard();
  showButton(els.competitionAutoGradeBtn, !isComplete);
  showButton(els.competitionStoreGradeBtn, !isComplete);
  applyCompetitionDrawQuotaGuard();

  if (!isFirstDraft) return;
  const runTab = els.tabs.find((tab) => tab.dataset.tab === 'run');
  if (runTab && !runTab.classList.contains('active')) runTab.click();
}

function showButton(button: HTMLButtonElement | undefined, isEnabled: boolean): void {
  if (!button) return;
  button.hidden = false;
  button.disabled = !isEnabled;
}
