// The controls of the life wheel: drawing, restarting, the modes of a run, its records and exports.

import { memberOf } from '../../game/base/lists.ts';
import {
  backtrackToRecord,
  runAllDebug,
  runCompetitionFlowToGrade,
} from '../../game/life-wheel/run/automatic.ts';
import { saveLifeWheelRunDraft } from '../../game/life-wheel/run/drafts.ts';
import { drawCurrent, isDrawAllowed } from '../../game/life-wheel/run/drawing.ts';
import { setStrengthDistributionMode } from '../../game/life-wheel/run/run.ts';
import { PLAY_MODES } from '../../game/state/life-wheel-run.ts';
import { state } from '../../game/state/state.ts';
import { abandonCurrentCompetitionDraw } from '../login-card/competition/draft-ending.ts';
import {
  ensureCompetitionDrawQuotaAvailable,
  isPointsCompetitionDrawCycleActive,
} from '../login-card/competition/draw-quota.ts';
import {
  handleDebugModeToggleChange,
  isCompetitionDraftMode,
  syncCompetitionModeUi,
} from '../login-card/competition/mode-switches.ts';
import { els } from '../page/elements.ts';
import { onChange, onClick } from '../page/handlers.ts';
import { ask } from '../page/question.ts';
import { listen } from '../platform/page-events.ts';
import { renderAll } from './page/render.ts';
import { isDrawModeInteractionLocked } from './page/settings/mode-lock.ts';
import { syncPlayMode } from './page/settings/modes.ts';
import { bindWheelSettingsControls } from './page/settings/wheel-settings-panel.ts';
import { downloadMarkdown, exportCombatPowerCode, toggleExport } from './records/exports.ts';
import {
  handleDebugSummonKeydown,
  handleFeedbackContactClick,
  handleRestartButtonClick,
  trackMobileDebugGesture,
} from './review/debug-entry.ts';

/**
 * Ties the page's buttons, switches and log to the functions that run the life wheel. The exported
 * functions only attach handlers, and each skips nothing that a handler needs later, because the
 * current state is read at the moment of the click. Mode changes share one path that first looks
 * whether a draw has locked them, then alters the state, redraws and saves the draft. Giving up a
 * life also has one path, reached from several buttons, which asks the player before anything is
 * discarded.
 */
export function bindRunModes(): void {
  onClick(els.restartBtn, restartUnlessDrafting);
  bindWheelSettingsControls();
  for (const input of els.playModeInputs) onChange(input, choosePlayMode);
  for (const input of els.strengthDistributionModeInputs)
    onChange(input, () => {
      // An input that is not chosen must not set its value as the distribution.
      if (!input.checked) return;
      setStrengthDistributionMode(input.value);
      syncPlayMode(); // Its hint names the distribution.
    });
  onChange(els.aiFreeToggle, chooseAiFreeAction);
  // Bound to the document, so the keys work wherever the focus is.
  document.addEventListener('keydown', handleDebugSummonKeydown);
  for (const tab of els.tabs)
    if (tab.dataset.tab === 'aiNarrative') onClick(tab, () => trackMobileDebugGesture('lifeFile'));
  onClick(els.feedbackContactBtn, handleFeedbackContactClick);
  // Two switches in different places share one handler for the same mode.
  onChange(els.debugToggle, handleDebugModeToggleChange);
  onChange(els.aiSettingsDebugToggle, handleDebugModeToggleChange);
}

export function bindDraws(): void {
  onClick(els.drawBtn, (event) => {
    // The quota is checked at each click, before the draw starts. The draw itself is not awaited.
    if (ensureCompetitionDrawQuotaAvailable()) void drawCurrent();
    else event.preventDefault();
  });
  onClick(els.runAllBtn, runAllDebug);
  onClick(els.competitionAutoGradeBtn, drawToGrade);
  onClick(els.competitionStoreGradeBtn, abandonLife);
  onClick(els.competitionAbandonBtn, abandonLife);
  listen('vesk-login-card-auth-changed', () => {
    // Signing in or out can change what the competition controls offer, so they are brought up to
    // date first.
    syncCompetitionModeUi();
    // Where its ticket leads depends on the card.
    if (state.currentTask?.type === 'end') renderAll();
  });
  listen('vesk-runtime-ready', syncCompetitionModeUi);
  // Results go on by themselves.
  if (els.nextBtn) els.nextBtn.hidden = true;
}

export function bindExports(): void {
  onClick(els.downloadMdBtn, downloadMarkdown);
  onClick(els.exportBtn, toggleExport);
  onClick(els.combatExportBtn, exportCombatPowerCode);
}

export function bindLog(): void {
  // One listener on the log serves all its entries, also those drawn later. `closest` finds the
  // entry's control when the click lands on something inside it.
  els.resultLog?.addEventListener('click', ({ target }) => {
    const control = target instanceof Element ? target.closest<HTMLElement>('[data-backtrack-id]') : null;
    // Data attributes are strings, while the record is looked up by a number.
    if (control) backtrackToRecord(Number(control.dataset.backtrackId));
  });
}

function restartUnlessDrafting(event: MouseEvent): void {
  // The order decides: a competition draft refuses the restart outright, a running points draw
  // leads to the question about giving up, and only a run that is neither restarts in the usual
  // way.
  if (isCompetitionDraftMode()) {
    event.preventDefault();
    window.alert('比赛卡抽取期间不可重置流程。');
  } else if (isPointsCompetitionDrawCycleActive()) void abandonLife();
  else handleRestartButtonClick();
}

function choosePlayMode(input: HTMLInputElement): void {
  changeMode(() => {
    // False tells `changeMode` that nothing happened, so it neither redraws nor saves.
    if (!input.checked) return false;
    // A value that is not among the known modes falls back to 'random'.
    state.playMode = memberOf(PLAY_MODES, input.value) ?? 'random';
    return true;
  });
}

function chooseAiFreeAction(toggle: HTMLInputElement): void {
  changeMode(() => {
    state.aiFreeEnabled = toggle.checked;
    // Both positions of a switch mean something, so unlike a play mode this change is never
    // skipped.
    return true;
  });
}

/** A running draw keeps the modes with which it began: then the control springs back. */
function changeMode(change: () => boolean): void {
  const isLocked = isDrawModeInteractionLocked();
  // While locked, `change` is not even called, so the state stays as it was.
  if (!isLocked && !change()) return;
  // Runs in both cases: after a change it shows the new mode, and under a lock it puts the control
  // back to what the state says.
  syncPlayMode();
  if (isLocked) return;
  // Reached only after a real change, so a locked click leaves the saved draft alone.
  renderAll();
  saveLifeWheelRunDraft();
}

async function drawToGrade(): Promise<void> {
  // No particular wheel is meant here, hence the empty node. The answer may take time and must be
  // there before the run starts.
  const isAllowed = await isDrawAllowed({ nodeId: '', title: '' }, 'auto-grade');
  // The alert belongs to a run that started and did not reach a grade; a refusal shows none here.
  if (isAllowed && !runCompetitionFlowToGrade().ok)
    window.alert('未能自动抽取到评级，请手动继续到确认评级。');
  syncCompetitionModeUi();
}

async function abandonLife(): Promise<void> {
  // Kept to recognise this life after the wait. If the player's answer comes when `state.flags` is
  // another object, nothing is given up.
  const life = state.flags;
  // The warning about the spent draw is added only while a points draw is running.
  const draw = isPointsCompetitionDrawCycleActive() ? '，用掉的一抽也不退还' : '';
  const answer = await ask({
    title: '放弃这一生？',
    text: `这次已经抽出的结果全部作废，不能找回${draw}。`,
    answers: { abandon: '放弃这一生', stay: '接着抽' },
  });
  // The life may have been stored meanwhile.
  if (answer !== 'abandon' || state.flags !== life) return;
  // The controls are brought up to date even if giving up throws; the error itself still goes on.
  try {
    abandonCurrentCompetitionDraw();
  } finally {
    syncCompetitionModeUi();
  }
}
