// The gauntlet joins the page: its rules get their port, the battle its guest, and the controls their handlers.
// It comes with the full application, so that the first wheel does not wait for it.
import '../../game/gauntlet/index.ts';
import { connectGauntletPage } from '../../game/gauntlet/page-port.ts';
import { lookUp, publish } from '../../game/registry/namespaces.ts';
import { applyDuelSideDebugOverride } from '../duel/runtime/debug-overrides.ts';
import { isKarveltBattlePageActive } from '../duel/runtime/mode.ts';
import { duelRuntime } from '../duel/runtime/namespace.ts';
import { evaluateDuelCharacterCard } from '../duel/runtime/pool.ts';
import { addBattleGuest, type BattlePrompt } from '../duel/view/places.ts';
import { renderDuelMode } from '../duel/view/schedule.ts';
import { els } from '../page/elements.ts';
import { onChange, onClick } from '../page/handlers.ts';
import { listen } from '../platform/page-events.ts';
import { refreshKarveltLeaderboard } from './leaderboard/board.ts';
import { setKarveltLeaderboardMessageValue } from './leaderboard/panel.ts';
import { submitKarveltFailureResult } from './leaderboard/submit.ts';
import { resumeUnsentWin, showKarveltLeaderboardSubmitDialog } from './leaderboard/win-dialog.ts';
import { showKarveltPopup } from './popups.ts';
import {
  autoFillKarveltRoster,
  drawPreview,
  renderKarveltSetupStatus,
  syncKarveltRosterOptions,
} from './set-up.ts';
import { startKarveltGauntletBattle, startOnlineKarveltGauntletBattle } from './start.ts';
import { renderKarveltGauntletStatus, renderKarveltSwapNotice } from './status.ts';

/** Its members of `VeskDuelRuntime`. */
export const gauntletRuntime = {
  startKarveltGauntletBattle,
  startOnlineKarveltGauntletBattle,
  autoFillKarveltRoster,
  renderKarveltSetupStatus,
  refreshKarveltLeaderboard,
};

const PROMPT: BattlePrompt = {
  heading: '卡维特大陆赛前情报已生成',
  note: '点击“开始挑战摩沃恩”后，5 名挑战者会依次上阵；摩沃恩不会因为挑战者更替而刷新状态。',
  start: { label: '开始挑战摩沃恩', run: startKarveltGauntletBattle },
};

// Later spreads win: members already published under this name are carried over, unless the duel's
// or the gauntlet's runtime has one of the same name.
publish('VeskDuelRuntime', { ...lookUp('VeskDuelRuntime'), ...duelRuntime, ...gauntletRuntime });
connectGauntletPage({
  evaluateCard: evaluateDuelCharacterCard,
  applyOverride: applyDuelSideDebugOverride,
  tell: showKarveltPopup,
  // A spectator reports nothing, as the battle is not his. A win for the left side opens the
  // dialog for the message; every other outcome is sent in the background, where a failed send is
  // caught by the submission itself.
  ended(battle) {
    if (battle.onlineSpectator) return;
    if (battle.winnerSide === 'left') showKarveltLeaderboardSubmitDialog(battle);
    else void submitKarveltFailureResult(battle);
  },
});
addBattleGuest({
  stageNotice: renderKarveltSwapNotice,
  statusChips: renderKarveltGauntletStatus,
  // Asked at each call, so the prompt is there only while the gauntlet's page is the active one.
  prompt: () => (isKarveltBattlePageActive() ? PROMPT : undefined),
  // Offers a start only while the page is active and its panel is not hidden; otherwise the answer
  // is undefined.
  start: () =>
    isKarveltBattlePageActive() && !els.karveltPanel?.hidden ? startKarveltGauntletBattle : undefined,
  // The roster's options follow the pool even while another page is active, so they are already
  // filled when the player comes here. The preview and the board wait until the page is active.
  // This refresh is not forced, so frequent drawing does not mean frequent requests.
  drawPage(pool) {
    syncKarveltRosterOptions(pool);
    if (!isKarveltBattlePageActive()) return;
    drawPreview();
    void refreshKarveltLeaderboard();
  },
});
// Runs once, when the module loads. An unsent win is taken up last, after the port, the guest and
// the handlers are in place.
bindGauntletPage();
resumeUnsentWin();

function bindGauntletPage(): void {
  onClick(els.karveltAutoFillBtn, autoFillKarveltRoster);
  onClick(els.karveltStartBtn, startKarveltGauntletBattle);
  for (const select of [els.karveltBattleModeSelect, ...els.karveltRosterSelects])
    onChange(select, () => {
      // The mode and every roster place share this handler, since a change to any of them can
      // alter both the setup's status and the duel's mode.
      renderKarveltSetupStatus();
      renderDuelMode();
    });
  // The message is emptied only when a card was there before. A first login keeps what the player
  // has already written.
  listen('vesk-login-card-changed', ({ hadCard }) => hadCard && setKarveltLeaderboardMessageValue(''));
  // Forcing skips the check of the board's age, not the one for a request under way.
  const reload = () => refreshKarveltLeaderboard({ force: true });
  onClick(els.karveltLeaderboardRefreshBtn, reload);
  onChange(els.karveltLeaderboardSeasonSelect, reload);
  // A tab passes its own category, while the refresh button and the season select keep the one
  // that is shown.
  for (const tab of els.karveltLeaderboardTabs)
    onClick(tab, () =>
      refreshKarveltLeaderboard({ force: true, category: tab.dataset.karveltLeaderboardTab || 'score' }),
    );
}
