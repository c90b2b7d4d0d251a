// Joins the subjects that may not import each other: each declares as ports what it needs from above. Each
// runtime chunk connects the subject for which it stands.
import { shouldWaitForAiFreeStrategy } from '../../game/life-wheel/player-choices.ts';
import { connectLifeWheel } from '../../game/life-wheel/ports.ts';
import { duelPage, wheelPage } from '../application/not-yet-built.ts';
import {
  isCompetitionDraftRunFresh,
  isCompetitionRosterOpen,
  startCompetitionDraftRunForCurrentSlot,
  validateCompetitionDraftForStore,
} from '../competition/draft-guard.ts';
import { ensureCompetitionDrawQuotaAvailable } from '../competition/draw-quota.ts';
import { connectModeSwitches } from '../competition/mode-switches.ts';
import { connectDuelLook } from '../duel-look/duel-look.ts';
import { warn } from '../platform/console.ts';
import { DiagnosticsModule } from '../platform/diagnostics.ts';
import { persistentStore } from '../platform/storage.ts';
import { LIFE_WHEEL_RUN_DRAFT_STORAGE_KEY } from '../platform/storage-keys.ts';
import { hideExportBox } from '../records/exports.ts';
import { connectUsageStats, incrementUsageStat } from '../usage/usage-stats.ts';
import { showAiFreePostDrawPanel } from '../wheel-page/free-action-panel.ts';

/**
 * Hands over the ports that don't involve the wheel page; connectWheelPage passes the `page` group
 * in a call of its own, so the two calls share no key. Functions go over uncalled and without
 * their object, so DiagnosticsModule.record has to work without DiagnosticsModule as its `this`.
 */
export function connectLifeWheelEngine(): void {
  connectLifeWheel({
    competition: {
      isRosterOpen: isCompetitionRosterOpen,
      ensureDrawQuota: ensureCompetitionDrawQuotaAvailable,
      isDraftFresh: isCompetitionDraftRunFresh,
      restartDraftForCurrentSlot: startCompetitionDraftRunForCurrentSlot,
      validateDraftForStore: validateCompetitionDraftForStore,
    },
    draftStorage: {
      // The storage key is bound here, so the engine reads, writes and removes one text without
      // naming where it lies.
      read: () => persistentStore.read(LIFE_WHEEL_RUN_DRAFT_STORAGE_KEY),
      write: (text) => persistentStore.write(LIFE_WHEEL_RUN_DRAFT_STORAGE_KEY, text),
      remove: () => persistentStore.remove(LIFE_WHEEL_RUN_DRAFT_STORAGE_KEY),
    },
    recordDiagnostic: DiagnosticsModule.record,
    countUsage: incrementUsageStat,
    warn,
  });
}

/**
 * Supplies the one group that connectLifeWheelEngine leaves out, then gives the same wheelPage
 * object to the mode switches and the usage statistics.
 */
export function connectWheelPage(): void {
  connectLifeWheel({
    page: { hideExportBox, shouldWaitForAiFreeStrategy, openAiFreeStrategy: showAiFreePostDrawPanel },
  });
  connectModeSwitches(wheelPage);
  connectUsageStats(wheelPage);
}

export function connectDuelPage(): void {
  // renderDuelMode is read from duelPage at this moment, so replacing that property later doesn't
  // change what the duel look calls.
  connectDuelLook({ refreshDuelModeAfterVisualChange: duelPage.renderDuelMode });
}
