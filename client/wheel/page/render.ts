// The page after every step of a life: one call shows everything anew, except a draw that is still under way.
import type { DrawContext } from '../../../game/life-wheel/ports.ts';
import { whileRunStandsStill } from '../../../game/life-wheel/run-memo.ts';
import type { WheelTask } from '../../../game/life-wheel/types.ts';
import { getTaskWheel } from '../../../game/life-wheel/wheel-data.ts';
import { getStateSummaryRows } from '../../../game/records/state-summary.ts';
import { state } from '../../../game/state/state.ts';
import { els } from '../../page/elements.ts';
import { html, show } from '../../page/markup.ts';
import { buildWheelMarkup } from './disc/wheel-svg.ts';
import { closeResult, EMPTY_RESULT_CARD } from './results/result-card.ts';
import { renderResults } from './results/result-log.ts';
import { isDrawModeInteractionLocked, syncDrawModeControlLock } from './settings/mode-lock.ts';
import { renderFacts } from './state/facts.ts';
import { renderStrength } from './state/strength-panel.ts';
import { renderUsageStats } from './state/usage-panel.ts';
import { renderCurrentTask } from './tasks/task-view.ts';

export function renderAll(): void {
  whileRunStandsStill(() => {
    // A turning wheel, an open result and a panel that waits for the player stay as they are.
    if (isDrawModeInteractionLocked()) syncDrawModeControlLock();
    else renderCurrentTask();
    renderState();
    renderStrength();
    renderUsageStats();
    renderResults();
  });
}

function renderState(): void {
  show(els.stateList, renderFacts(getStateSummaryRows()));
}

/** Between the picks of a multiple draw: the wheel as its options weigh now. */
export function renderWheel(task: WheelTask, context: DrawContext): void {
  closeResult();
  show(els.wheelArea, html`${buildWheelMarkup(getTaskWheel(task), task, context)}${EMPTY_RESULT_CARD}`);
}

/** The bar stays where it is, also while the player scrolls. */
export function initializeMobileTopbarBehavior(): void {
  state.mobileTopbarHidden = false;
  document.body.classList.remove('mobile-topbar-hidden');
}
