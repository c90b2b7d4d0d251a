// What stands in the battle's own place on the page: an invitation, the stage of a player, or that of a spectator.
import { getDuelSafetyRoundCap } from '../../../game/duel/battle/end-rules.ts';
import { getDuelRoundRuleText } from '../../../game/duel/fighters/round-estimate.ts';
import { watchesRaid } from '../../../game/duel/sides.ts';
import type { DuelBattle, DuelCharacterProfile } from '../../../game/duel/types.ts';
import { state } from '../../../game/state/state.ts';
import { els } from '../../page/elements.ts';
import { html } from '../../page/markup.ts';
import { isOnlineDuelModeActive } from '../battle-page/battle-page.ts';
import { startDuelBattle } from '../runtime/start.ts';
import { bindDuelControlOnce, commitDuelHtml } from './commit.ts';
import { bindDuelBattleControls } from './controls/battle-controls.ts';
import { refreshStaleHand } from './hand/area.ts';
import { applyPendingDuelHandAnimations } from './hand/motion.ts';
import { syncDuelBattleFocusMode } from './layout/focus.ts';
import {
  bindBattlePaneScroll,
  captureBattlePaneScroll,
  resetBattlePaneScroll,
} from './layout/pane-scroll.ts';
import { restoreDuelAutoRunScroll } from './layout/round-scroll.ts';
import { setDuelNativeBattleView } from './layout/views.ts';
import { askGuests, type BattlePrompt } from './places.ts';
import { duelScroller } from './scroll.ts';
import { letBlowsBeFelt } from './stage/blows.ts';
import { dropExpiredFloatingText } from './stage/floating-text.ts';
import { renderDuelSpectatorStage } from './stage/spectator.ts';
import { renderDuelBattleStage } from './stage/stage.ts';

/**
 * Fills the battle's container from `state.duelBattle`: a prompt when there is no battle,
 * otherwise a spectator's stage or a player's. Each way first tells the focus mode whether a
 * battle is on show, then hands its markup to `commitDuelHtml`, whose answer decides whether a
 * stage's controls need binding. A player's stage takes more steps: hand and floating text are
 * brought up to date and pane offsets captured before the markup is built and written, and
 * movement follows once it is on the page. Without the container nothing happens, not even the
 * change of focus mode.
 */
export function renderDuelBattlePanel(left: DuelCharacterProfile, right: DuelCharacterProfile): void {
  const container = els.duelBattle;
  const battle = state.duelBattle;
  if (!container) return;
  if (!battle) {
    syncDuelBattleFocusMode(null);
    showPrompt(container, choosePrompt(left, right));
    return;
  }
  syncDuelBattleFocusMode(battle);
  if (!battle.onlineSpectator && !watchesRaid(battle)) showStage(container, battle);
  else if (commitDuelHtml(container, renderDuelSpectatorStage(battle))) bindDuelBattleControls(container);
}

export function showBattleFromTop(): void {
  resetBattlePaneScroll();
  duelScroller().scrollTop = 0;
  setDuelNativeBattleView('hand');
}

/** No battle is on show: the page has the screen again. */
export function leaveBattle(): void {
  resetBattlePaneScroll();
  // The same null that `renderDuelBattlePanel` passes when it finds no battle, so focus mode need
  // not wait for the next render.
  syncDuelBattleFocusMode(null);
}

/** Whatever must change on the battle does so first: the builders only read. */
function showStage(container: HTMLElement, battle: DuelBattle): void {
  refreshStaleHand(battle);
  dropExpiredFloatingText(battle);
  // Must come before the commit: a pane that is replaced there takes its scroll offset with it.
  captureBattlePaneScroll(container);
  // Identical markup returns false and leaves the old buttons with their listeners. The steps
  // after this line run in either case.
  if (commitDuelHtml(container, renderDuelBattleStage(battle))) bindDuelBattleControls(container);
  bindBattlePaneScroll(container);
  applyPendingDuelHandAnimations(container, battle);
  letBlowsBeFelt(container, battle);
  restoreDuelAutoRunScroll(battle);
}

/**
 * Online mode comes first, then the first prompt a guest offers, then the plain invitation. The
 * online prompt has no `start`, so `showPrompt` draws it without a button.
 */
function choosePrompt(left: DuelCharacterProfile, right: DuelCharacterProfile): BattlePrompt {
  if (isOnlineDuelModeActive())
    return {
      heading: '联机战斗初始化中',
      note: '双方锁定角色后会自动进入联机手札界面；不需要点击单人开战按钮。',
    };
  const rule = getDuelRoundRuleText(left, right, getDuelSafetyRoundCap());
  return (
    askGuests((guest) => guest.prompt?.()) ?? {
      heading: '赛前情报已生成',
      note: `点击“开战”后先选赛前策略，再逐阶段推进战斗。${rule}；战力只改变事件权重，不直接跳过战斗。`,
      start: { label: '开战', run: () => startDuelBattle() },
    }
  );
}

function showPrompt(container: HTMLElement, { heading, note, start }: BattlePrompt): void {
  commitDuelHtml(
    container,
    html`<section class="duel-briefing">
      <h2>${heading}</h2>
      <p class="help">${note}</p>
      ${start && html`<button type="button" class="plate" id="duelInlineStartBtn">${start.label}</button>`}
    </section>`,
  );
  // Runs even if the commit wrote nothing; the key `start` keeps a surviving button from getting a
  // second listener. Without a button the lookup gives null, and nothing is bound.
  bindDuelControlOnce(document.getElementById('duelInlineStartBtn'), 'click', 'start', () => start?.run());
}
