// The stage of a player. All of it is always there; the styles decide which panes a screen shows. Whatever can be
// scrolled, opened or typed into has a stable class or an id, by which a render knows it again.
import type { DuelBattle } from '../../../../game/duel/types.ts';
import { html, type Markup } from '../../../page/markup.ts';
import { belongsToSeated } from '../../runtime/mode.ts';
import { renderCaption } from '../caption.ts';
import { renderDuelActionChoices } from '../hand/area.ts';
import { renderDuelCompactTurnExecuteButton } from '../hand/execute.ts';
import { getBattleExit } from '../layout/focus.ts';
import { type BattleView, DUEL_NATIVE_BATTLE_VIEWS } from '../layout/panes.ts';
import { getDuelHandPoolInfluenceText, renderDuelDomainProfilePanel } from '../panels/domains.ts';
import { renderDuelBetaFeedbackPanel } from '../panels/feedback.ts';
import { renderDuelInitiativeControl, renderInitiativeHelp } from '../panels/initiative.ts';
import { renderDuelBattleLog, renderDuelReplayMeta, renderDuelResidualLog } from '../panels/logs.ts';
import { renderBattleTerms, renderDuelAutoPanel, renderDuelBattleStatus } from '../panels/progress.ts';
import { renderDuelResourcePanel, renderDuelRoundMemoPanel } from '../panels/resources.ts';
import { renderDuelBattleResult, renderNarrative } from '../panels/result.ts';
import { renderTacticCall, renderTacticPanel } from '../panels/tactics.ts';
import { renderDuelBattlefieldUnitsPanel } from '../panels/units.ts';
import { asPiece } from '../pieces.ts';
import { type BattleExit, fillPlace } from '../places.ts';
import { renderBattleHead } from './head.ts';
import { renderRoundNews } from './round-news.ts';
import { renderSides } from './sides.ts';
import { renderSubPhaseLine } from './sub-phase.ts';

/**
 * Builds the whole stage out of one battle: the arena with head, sides and hand, then the status
 * pane, the tactic and round panels, the reports, the edge and the view bar. `getBattleExit` is
 * asked once, and its answer words the head's button, the last edge and the view bar alike. The
 * `resolved` flag moves things about. An undecided battle has the sides and the hand in the arena
 * and the execute button on the edge. A decided one drops the hand, shows the sides inside the
 * round panel and leaves only a way out on the edge.
 */
export function renderDuelBattleStage(battle: DuelBattle): Markup {
  const exit = getBattleExit(battle);
  const { resolved } = battle;
  // False when the exit allows no reset. The button has an id, so it may stand in one place at a
  // time: among the head's actions while the battle runs, in the round panel once it is decided.
  const reset =
    exit.allowsReset && html`<button type="button" class="link" id="duelResetBtn">清空战局</button>`;
  // Leaving is offered in the head in both states; only the reset moves away when the battle is
  // decided.
  const actions = html`<button type="button" class="link" id="duelExitFocusBtn">${exit.label}</button>${!resolved && reset}`;
  // The tactic call needs both round 0 and an undecided battle, so it is gone from round 1 on.
  // `reset` may be false and `renderRoundPanel` takes markup, hence the extra `html` around it.
  return html`<div class="duel-battle-stage ${resolved && 'decided'}">
    <div class="duel-arena" id="duelArena">
      <div class="duel-overview" id="duelOverview">
        ${renderRoundNews(battle)}${fillPlace('stageNotice', battle)}
        ${renderBattleHead(battle, actions)}
        ${!resolved && renderSides(battle)}
        ${fillPlace('statusChips', battle)}
        ${battle.round === 0 && !resolved && renderTacticCall(battle)}
        ${renderSubPhaseLine(battle)}
      </div>
      ${!resolved && renderHand(battle)}
    </div>
    ${asPiece(renderStatusPane(battle))}
    <div class="duel-interaction">
      ${asPiece(renderTacticPanel(battle))}
      ${renderRoundPanel(battle, html`${reset}`)}
    </div>
    <div class="duel-native-report-pane enamel" id="duelReportPane">
      ${asPiece(renderDuelBattleLog(battle))}
      ${asPiece(renderDuelResidualLog(battle))}
      ${renderDuelBetaFeedbackPanel()}
      ${renderDuelReplayMeta(battle)}
    </div>
    <div class="duel-stage-edge" id="duelStageEdge">${resolved ? renderLastEdge(battle, exit) : renderDuelCompactTurnExecuteButton(battle)}</div>
    ${renderViewBar(exit)}
  </div>`;
}

/**
 * The group takes its accessible name from the same label as its tab in the view bar, so the two
 * cannot drift apart. The `tabindex` lets the keyboard reach the pane.
 */
export function renderStatusPane(battle: DuelBattle): Markup {
  return html`<div class="duel-battle-support-grid" role="group" aria-label="${VIEW_LABELS.status}" tabindex="0">
    ${renderDuelDomainProfilePanel(battle)}
    ${renderDuelResourcePanel(battle)}
    ${renderDuelBattlefieldUnitsPanel(battle)}
    ${renderDuelRoundMemoPanel(battle)}
  </div>`;
}

/** A decided battle shows its result here, with the final numbers below it and then the given last actions. */
export function renderRoundPanel(battle: DuelBattle, lastActions?: Markup): Markup {
  // The sides stand here only after the decision, since the arena leaves them out from then on.
  // While the battle runs `lastActions` is ignored, though the stage passes it every time, and
  // that keeps a second reset button off the page.
  const body = battle.resolved
    ? html`${renderDuelBattleResult(battle)}${renderSides(battle)}${renderDuelBattleStatus(battle)}
      <div class="duel-afterwards">${renderNarrative(battle)}${lastActions}</div>`
    : renderDuelAutoPanel(battle);
  // After the decision the heading gets the class `unseen` but stays in the markup. The battle
  // terms close the panel in both states.
  return html`<section class="duel-round-panel">
    <h2 class="${battle.resolved && 'unseen'}">阶段战斗推演</h2>
    ${body}
    ${renderBattleTerms(battle)}
  </section>`;
}

/**
 * Keyed by `BattleView`, so a new view without a label fails the type check.
 */
const VIEW_LABELS: Readonly<Record<BattleView, string>> = {
  hand: '手牌与先手',
  status: '状态栏',
  tactics: '战斗倾向',
  report: '战报',
};

/**
 * The stage calls this only for an undecided battle.
 */
function renderHand(battle: DuelBattle): Markup {
  return renderDuelActionChoices(battle, {
    initiative: renderDuelInitiativeControl(battle),
    help: html`<p class="help">${getDuelHandPoolInfluenceText(battle)}</p>${renderInitiativeHelp(battle)}`,
    panels: fillPlace('handPanels', battle),
  });
}

/** It only leaves, so a second tap that was meant for the round loses nothing. */
function renderLastEdge(battle: DuelBattle, { label, allowsReset }: BattleExit): Markup {
  // Says until when the report is kept. A battle that belongs to the seated players reads
  // "换人或重开之前", any other "开始下一场之前".
  const limit = belongsToSeated(battle) ? '换人或重开之前' : '开始下一场之前';
  // The exit is marked by a data attribute and not by an id, because the view bar below has a
  // button with the same mark and both are on the page of a decided battle. The note about the
  // report needs an exit that allows a reset and a battle that is not online.
  return html`<div class="edge low duel-last-edge" id="duelLastEdge">
    <button type="button" data-duel-compact-exit>${label}</button>
    ${allowsReset && battle.mode !== 'online' && html`<p>${limit}<br>战报仍然保留</p>`}
  </div>`;
}

function renderViewBar({ label, shortLabel }: BattleExit): Markup {
  // The tabs follow the order of `DUEL_NATIVE_BATTLE_VIEWS`, and each carries its view's key for
  // the control that switches panes.
  const tabs = DUEL_NATIVE_BATTLE_VIEWS.map(
    (view) =>
      html`<button type="button" role="tab" data-duel-native-view="${view}">${VIEW_LABELS[view]}</button>`,
  );
  // The pane toggle is written as hidden on each render, so rendering alone never reveals it.
  return html`<nav class="duel-view-bar" id="duelViewBar" aria-label="手机战斗视图">
    <div role="tablist">${tabs}</div>
    <button type="button" class="duel-mobile-mode-toggle" data-duel-pane-mode-toggle hidden>放大右栏</button>
    <button type="button" class="duel-native-exit-button" data-duel-compact-exit>${renderCaption(html`${shortLabel}`, label)}</button>
  </nav>`;
}
