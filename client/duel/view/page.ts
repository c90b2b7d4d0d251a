// The duel page, drawn from the state as it is: who meets whom, the battle or the invitation to it, the start button.

import { state } from '../../../game/state/state.ts';
import { els } from '../../page/elements.ts';
import { html } from '../../page/markup.ts';
import { setText } from '../../page/writes.ts';
import { connectDuelLook } from '../look/duel-look.ts';
import { isDuelLiteModeActive } from '../look/duel-settings.ts';
import { getDuelPerspectiveSideLabel, syncActiveDuelBattlePage } from '../runtime/mode.ts';
import { getDuelCharacterCards } from '../runtime/pool.ts';
import { connectDuelView, type Fighters } from '../runtime/view-port.ts';
import { leaveBattle, renderDuelBattlePanel, showBattleFromTop } from './battle-panel.ts';
import { commitDuelHtml } from './commit.ts';
import { markDuelHandActionAnimation } from './hand/motion.ts';
import { rememberDuelAutoRunScroll } from './layout/round-scroll.ts';
import { drawGuestPages } from './places.ts';
import { connectDuelDrawing, renderDuelMode, requestDuelModeRender } from './schedule.ts';
import { renderDuelCharacterCard, renderDuelCharacterRankReferenceTable } from './set-up/character-panel.ts';
import { getCurrentDuelProfiles, syncDuelSelectOptions } from './set-up/fighters.ts';
import { describeOdds, renderDuelDebugStatus, syncDuelModeIsolation } from './set-up/status-lines.ts';
import { renderDuelSummary } from './set-up/summary.ts';

/**
 * Hands this page's functions to the scheduler, the look and the runtime, which call them later.
 * Those modules get them as callbacks and need no import of this page for it.
 */
export function connectDuelPageView(): void {
  connectDuelDrawing({ settle: keepBattleOnItsPage, draw: drawDuelPage });
  connectDuelLook({
    // The lite setting is asked at each call, so switching it takes effect without connecting
    // again.
    refreshDuelModeAfterVisualChange: () =>
      isDuelLiteModeActive() ? renderDuelMode() : requestDuelModeRender(),
  });
  connectDuelView({
    render: renderDuelMode,
    getPickedFighters: getCurrentDuelProfiles,
    showBattleFromTop,
    leaveBattle,
    rememberScroll: rememberDuelAutoRunScroll,
    markPlayed: markDuelHandActionAnimation,
  });
}

/**
 * The scheduler's settle step, kept apart from the drawing. Without a battle there is no battle
 * page to bring into line.
 */
function keepBattleOnItsPage(): void {
  if (state.duelBattle) syncActiveDuelBattlePage(state.duelBattle);
}

function drawDuelPage(): void {
  // Without both selects and the loaded cards it stops before anything is touched, so whatever the
  // page showed until then stays.
  if (!els.duelLeftSelect || !els.duelRightSelect || !state.characterCards) return;
  const pool = getDuelCharacterCards();
  // The options are brought into line with the pool before the fighters are asked for, so the
  // choice is read after the lists match these cards.
  syncDuelSelectOptions(pool);
  drawGuestPages(pool);
  const fighters = getCurrentDuelProfiles();
  // Two different lacks end in the same branch. An empty pool says that there are no cards; a pool
  // with cards but no pair of fighters says that their duel data is missing.
  if (fighters) drawFighters(fighters);
  else drawNobody(pool.length === 0 ? '暂无可用角色卡。' : '暂无可用对战角色数据。');
  // Runs on both paths, with fighters or without.
  syncDuelModeIsolation();
}

/** Those whom the start button sends in. Whoever fights already stands on the battle's own stage. */
function drawFighters({ left, right }: Fighters): void {
  commitDuelHtml(els.duelSummary, renderDuelSummary(left, right));
  renderDuelDebugStatus(left, right);
  // Behind a battle that fills the screen nobody reads them, and they take long to weigh.
  if (!state.duelBattle || state.duelBattle.focusModeDismissed)
    setText(els.duelOdds, describeOdds(left, right));
  // Drawn whether or not the odds above were skipped, since this panel holds both the battle and
  // the invitation to one.
  renderDuelBattlePanel(left, right);
  const panels = [
    renderDuelCharacterCard(left, getDuelPerspectiveSideLabel('left'), 'left'),
    renderDuelCharacterCard(right, getDuelPerspectiveSideLabel('right'), 'right'),
  ];
  // Both cards and the rank table go in as one piece of markup, so they share a single commit and
  // a change in one of them concerns the whole block.
  commitDuelHtml(els.duelCards, html`${panels}${renderDuelCharacterRankReferenceTable()}`);
}

function drawNobody(reason: string): void {
  commitDuelHtml(els.duelSummary, html`<p class="help">${reason}</p>`);
  // Empty markup takes away the cards of the fighters drawn before; otherwise they would stand
  // below a message that says there are none.
  commitDuelHtml(els.duelCards, html``);
  leaveBattle();
}
