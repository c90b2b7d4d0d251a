// The page's subjects as the start-up sequence asks for them.
import { restoreLifeWheelRunDraft } from '../../../game/life-wheel/run/drafts.ts';
import { restart } from '../../../game/life-wheel/run/run.ts';
import { lookUp } from '../../../game/registry/namespaces.ts';
import { aiService } from '../../ai/port.ts';
import { syncDuelCpuDifficultyControls } from '../../duel/look/cpu-controls.ts';
import { applyDuelVisualSettings, syncDuelVisualSettingsControls } from '../../duel/look/duel-look.ts';
import {
  readDuelCpuComputeMode,
  readDuelCpuDifficulty,
  readDuelVisualSettings,
} from '../../duel/look/duel-settings.ts';
import { duel } from '../../duel/port.ts';
import { startCompetitionDraftRunForCurrentSlot } from '../../login-card/competition/draft-guard.ts';
import { incrementUsageStat, readUsageStats } from '../../usage/usage-stats.ts';
import { renderAll } from '../../wheel/page/render.ts';
import { syncDebugMode } from '../../wheel/page/settings/modes.ts';
import { syncWheelSettingsControls } from '../../wheel/page/settings/wheel-settings-panel.ts';
import { readWheelSettings } from '../../wheel/page/wheel-settings.ts';
import { workbench } from '../../workbench/port.ts';
import {
  bindUpdateNoticeEvents,
  dispatchUpdateNoticeReady,
  markUpdateNoticeReady,
} from '../update-notice/runtime-half.ts';
import { bindEvents } from './bind-events.ts';
import { init, type RuntimeServices } from './initialization.ts';
import { startRuntime } from './runtime-bootstrap.ts';
import { VESK_LEGACY_APP_ALREADY_BOOTED } from './runtime-core.ts';
import { registerSiteModuleBoundaries } from './site-wiring.ts';

/**
 * The sequence takes some of these members off the object and calls them bare, as `open()`, so
 * none may rely on `this`.
 */
const services: RuntimeServices = {
  // Runs before the critical documents load, so the notice does not wait for them. bindEvents
  // binds the same events again later, and a repeated start-up comes through here once more, so
  // the binding must bear repetition. The mark is set before the event goes out, so that a
  // listener finds it set.
  openUpdateNotice() {
    bindUpdateNoticeEvents();
    markUpdateNoticeReady();
    dispatchUpdateNoticeReady();
  },
  readUsageStats,
  readWheelSettings,
  readDuelVisualSettings,
  readDuelCpuDifficulty,
  readDuelCpuComputeMode,
  applyDuelVisualSettings,
  syncDuelVisualSettingsControls,
  syncDuelCpuDifficultyControls,
  incrementUsageStat,
  bindEvents,
  syncWheelSettingsControls,
  syncDebugMode,
  renderAll,
  restoreLifeWheelRunDraft,
  // Reached only when no draft was restored. If the competition starts a run for its slot, `ok` is
  // true and nothing more happens; otherwise the imported `restart`, not this method, begins an
  // ordinary life.
  restart() {
    if (!startCompetitionDraftRunForCurrentSlot().ok) restart();
  },
  // Without the entry there is no full application to wait for.
  loadFullApplication: async () => lookUp('__VESK_LOAD_OPTIONAL_MODULES__')?.(),
  registerSiteModuleBoundaries,
  // From here on the arrows look up the port's member at the moment of the call, so a function
  // lent after this object was built is still found.
  bindDuel: () => duel.bindDuel(),
  registerDuelModuleBoundaries: () => duel.registerDuelModuleBoundaries(),
  keepDuelDocuments: (documents) => duel.keepDuelDocuments(documents),
  // The order is rules, templates, card prompt; the result must be returned, as it becomes
  // `state.aiPromptAssets`.
  registerAiPromptAssets: (...documents) => aiService.registerAiPromptAssets(...documents),
  holdDuels: (isHeld) => duel.holdDuels(isHeld),
  initializeDuelCustomPanel: () => workbench.initializeDuelCustomPanel(),
  initializeBattlePage: () => duel.initializeBattlePage(),
  syncDuelModeIsolation: () => duel.syncDuelModeIsolation(),
  renderDuelMode: () => duel.renderDuelMode(),
  initializeAiNarrativePanel: () => aiService.initializeAiNarrativePanel(),
};

/** Runs with the last runtime chunk. */
export function startRuntimeOfThisPage(): void {
  // runRuntimeCore must have run before this: the imported flag is a live binding that stays false
  // until then. When it is true, init is never called.
  startRuntime({
    wasBooted: VESK_LEGACY_APP_ALREADY_BOOTED,
    registerSiteModuleBoundaries,
    // A retry after a failure passes the same services, and init skips the wheel page if that had
    // already opened.
    init: () => init(services),
  });
}
