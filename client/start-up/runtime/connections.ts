// Joins the subjects that may not import each other: each declares as ports what it needs from above. Each
// runtime chunk connects the subject for which it stands.

import { connectLifeWheel } from '../../../game/life-wheel/ports.ts';
import { saveDueLife } from '../../../game/life-wheel/run/drafts.ts';
import { shouldWaitForAiFreeStrategy } from '../../../game/life-wheel/run/player-choices.ts';
import { connectDuelLook } from '../../duel/look/duel-look.ts';
import {
  finalizeCompetitionStorePostFlow,
  storeCurrentWheelResultToCompetitionCard,
} from '../../login-card/competition/draft-ending.ts';
import {
  isCompetitionDraftRunFresh,
  isCompetitionRosterOpen,
  startCompetitionDraftRunForCurrentSlot,
  validateCompetitionDraftForStore,
} from '../../login-card/competition/draft-guard.ts';
import { ensurePointsCompetitionDrawCycleStarted } from '../../login-card/competition/draw-cycle.ts';
import { ensureCompetitionDrawQuotaAvailable } from '../../login-card/competition/draw-quota.ts';
import { connectModeSwitches } from '../../login-card/competition/mode-switches.ts';
import { tellOfStorage } from '../../page/storage-notice.ts';
import { warn } from '../../platform/console.ts';
import { DiagnosticsModule } from '../../platform/diagnostics.ts';
import { listen } from '../../platform/page-events.ts';
import { beforePageGoes, onceShown, pause } from '../../platform/pause.ts';
import { persistentStore } from '../../platform/storage.ts';
import { LIFE_WHEEL_RUN_DRAFT_STORAGE_KEY } from '../../platform/storage-keys.ts';
import { connectUsageStats, incrementUsageStat } from '../../usage/usage-stats.ts';
import { spinWheel } from '../../wheel/page/disc/spin.ts';
import { playSpinSound, prepareWheelAudio, primeWheelAudio } from '../../wheel/page/disc/tick-sound.ts';
import { renderAll, renderWheel } from '../../wheel/page/render.ts';
import { showResultCard } from '../../wheel/page/results/result-card.ts';
import { openResultSpeech, stopResultSpeech } from '../../wheel/page/results/speech.ts';
import {
  beginSpinModeSnapshot,
  clearSpinModeSnapshot,
  syncStrengthDistributionMode,
} from '../../wheel/page/settings/mode-lock.ts';
import { syncDebugMode, syncPlayMode } from '../../wheel/page/settings/modes.ts';
import { applyDuelLitePerformanceDefaults } from '../../wheel/page/settings/wheel-settings-panel.ts';
import { askWhichLifeStays } from '../../wheel/page/state/two-lives.ts';
import { renderUsageStats } from '../../wheel/page/state/usage-panel.ts';
import { holdDrawButton } from '../../wheel/page/tasks/draw-button.ts';
import { showAiFreePostDrawPanel } from '../../wheel/page/tasks/free-action-panel.ts';
import { connectTaskView, holdChoices } from '../../wheel/page/tasks/task-view.ts';
import {
  getChoiceDelayMs,
  getPreDelayMs,
  getResultHoldMs,
  getSpinDurationMs,
} from '../../wheel/page/wheel-settings.ts';
import { hideExportBox } from '../../wheel/records/exports.ts';
import {
  clearForcedOption,
  readForcedOption,
  renderDebugForceControl,
  renderFlowGraph,
  renderFlowTree,
  renderWheelLibrary,
} from '../../wheel/review/debug-views.ts';

/**
 * Four functions here call connectLifeWheel, each with a different group of ports, so no port is
 * given twice. This one closes a loop between two subjects: the life wheel counts through the
 * usage stats, and these draw themselves through the wheel page's panel.
 */
export function connectUsageCounters(): void {
  connectLifeWheel({ countUsage: incrementUsageStat });
  connectUsageStats({ renderUsageStats });
}

export function connectLifeWheelEngine(): void {
  connectLifeWheel({
    draftStorage: {
      // All three closures must use the same key: a write under another one would leave `read`
      // with an old draft and `remove` with nothing to delete. The life wheel itself passes only
      // the text.
      read: () => persistentStore.read(LIFE_WHEEL_RUN_DRAFT_STORAGE_KEY),
      write: (text) => persistentStore.write(LIFE_WHEEL_RUN_DRAFT_STORAGE_KEY, text),
      remove: () => persistentStore.remove(LIFE_WHEEL_RUN_DRAFT_STORAGE_KEY),
    },
    tellOfDraft: tellOfStorage,
    askWhichLifeStays,
    recordDiagnostic: DiagnosticsModule.record,
    warn,
  });
  // The ports are handed over first, so the life wheel has been given its storage before this hook
  // can ask it to save.
  beforePageGoes(saveDueLife);
}

/**
 * The `page` group carries what a run does to the screen and the sound, the `timing` group how
 * long it waits. The durations are passed as functions, not as numbers, so each is worked out when
 * the run asks for it and not when the ports are connected.
 */
export function connectWheelPage(): void {
  connectLifeWheel({
    page: {
      renderAll,
      onceShown,
      renderWheel,
      spinWheel,
      showResultCard,
      stopResultSpeech() {
        // This calls the imported function, not the port itself: a method written this way adds no
        // name to its own scope, so there is no recursion. It has to come before the opening, or
        // it would stop what was just opened.
        stopResultSpeech();
        openResultSpeech(); // every draw begins here, within its tap
      },
      primeWheelAudio,
      playSpinSound,
      holdDrawButton,
      holdChoices,
      beginSpinModeSnapshot,
      clearSpinModeSnapshot,
      syncPlayMode,
      syncStrengthDistributionMode,
      // Placed here directly, `window.alert` would be called with the ports object as its `this`,
      // which browsers refuse as an illegal invocation.
      alert: (message) => window.alert(message),
      hideExportBox,
      shouldWaitForAiFreeStrategy,
      openAiFreeStrategy: showAiFreePostDrawPanel,
      readForcedOption,
      clearForcedOption,
    },
    timing: {
      wait: pause,
      preDelayMs: getPreDelayMs,
      spinDurationMs: getSpinDurationMs,
      resultHoldMs: getResultHoldMs,
      choiceDelayMs: getChoiceDelayMs,
    },
  });
  connectTaskView({ renderDebugForceControl });
  // openWheelPage announces this event after a life has been restored or restarted, so the sound
  // is prepared only once the wheel is usable. The listener must be in place before the start-up
  // sequence gets that far.
  listen('vesk-runtime-entry-ready', () => onceShown(prepareWheelAudio));
  // The mode switches sit with the login card, yet a change of mode has to redraw the wheel page
  // and its debug views, so those renderers are lent to them here.
  connectModeSwitches({ syncDebugMode, renderAll, renderFlowTree, renderFlowGraph, renderWheelLibrary });
}

export function connectDuelLookToWheel(): void {
  connectDuelLook({ applyDuelLitePerformanceDefaults });
}

/**
 * Lets a run ask the competition about its roster, quota and draft without importing it. The
 * function behind `restartDraftForCurrentSlot` also serves the start-up sequence, which tries it
 * before an ordinary restart.
 */
export function connectCompetitionDraws(): void {
  connectLifeWheel({
    competition: {
      isRosterOpen: isCompetitionRosterOpen,
      ensureDrawQuota: ensureCompetitionDrawQuotaAvailable,
      ensureDrawCycle: ensurePointsCompetitionDrawCycleStarted,
      storeCurrentResult: storeCurrentWheelResultToCompetitionCard,
      // The async wrapper gives the caller a promise in every case, and turns an error thrown at
      // once into a rejection.
      finishStoredResult: async () => finalizeCompetitionStorePostFlow(),
      isDraftFresh: isCompetitionDraftRunFresh,
      restartDraftForCurrentSlot: startCompetitionDraftRunForCurrentSlot,
      validateDraftForStore: validateCompetitionDraftForStore,
    },
  });
}
