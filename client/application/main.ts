// The full application: every coarse module, brought together and started.
import { character } from '../../game/character/index.ts';
import { LifeWheelModule } from '../../game/life-wheel/index.ts';
import '../duel/view/layout/namespace.ts';
import '../../game/authoring/index.ts';
import '../duel/index.ts';
import '../gauntlet/index.ts';
import '../login-card/manager/index.ts';
import '../workbench/index.ts';
import './ai-connections.ts';
import { AiCreditsModule } from '../ai/credits/module.ts';
import { DebateForumModule } from '../community/forum/index.ts';
import { OcPlatformModule } from '../community/lobby/index.ts';
import { StoryPlatformModule } from '../community/stories/index.ts';
import { CharacterArenaModule } from '../duel/arena/character-arena.ts';
import { BattlePageModule } from '../duel/battle-page/battle-page.ts';
import { VelinIncidentModule } from '../expedition/index.ts';
import { LoginCardModule } from '../login-card/index.ts';
import { OnlineModule } from '../online/index.ts';
import { installLegacyTabBridge } from '../page/tab-bridge.ts';
import { AppPlatform } from '../platform/app-platform.ts';
import { AppShell } from '../platform/app-shell.ts';
import { DeviceIdentityModule } from '../platform/device-identity.ts';
import { DiagnosticsModule } from '../platform/diagnostics.ts';
import { apiRegistry } from '../registries/api.ts';
import { debugRegistry } from '../registries/debug.ts';
import { fightRegistry } from '../registries/fight.ts';
import { toolRegistry } from '../registries/tools.ts';
import { uiRegistry } from '../registries/ui.ts';
import { createSiteRuntime } from '../start-up/code/site-runtime.ts';
import { TutorialSystem } from '../tutorial/index.ts';
import { easterEgg } from './easter-egg.ts';
import { publishGlobalFunctions } from './global-functions.ts';
import { createSite, type Site } from './site.ts';

/**
 * Builds the application from its modules and starts it, resolving to the site object once the
 * modules have been asked to initialize. The global functions go out first, then createSite
 * receives the module objects, the runtime and the start-up hooks. The site is published and the
 * tab bridge installed before the awaited initialization, so both are in place while the modules
 * start one after another. If the shell fails or a module object is absent, the returned promise
 * rejects.
 */
export async function startApplication(): Promise<Site> {
  publishGlobalFunctions();
  // The keys are the ids of site-modules.ts. Their order here does not matter, since the site
  // starts the modules in the order of that list.
  const site = createSite({
    modules: {
      tools: toolRegistry,
      api: apiRegistry,
      character,
      characterArena: CharacterArenaModule,
      ocPlatform: OcPlatformModule,
      debateForum: DebateForumModule,
      storyPlatform: StoryPlatformModule,
      lifeWheel: LifeWheelModule,
      fight: fightRegistry,
      battlePage: BattlePageModule,
      deviceIdentity: DeviceIdentityModule,
      diagnostics: DiagnosticsModule,
      online: OnlineModule,
      loginCard: LoginCardModule,
      velinIncident: VelinIncidentModule,
      tutorialSystem: TutorialSystem,
      appPlatform: AppPlatform,
      appShell: AppShell,
      ui: uiRegistry,
      debug: debugRegistry,
    },
    aiCredits: AiCreditsModule,
    runtime: createSiteRuntime(installLegacyTabBridge),
    initializeShell: AppShell.initialize,
    maybeShowEasterEgg: () => easterEgg.maybeShow(),
  });
  // initializeSite publishes the same objects again; doing it here lets installLegacyTabBridge run
  // with the site already published.
  site.setupLegacyBridge();
  installLegacyTabBridge();
  // The caller gets the site only after the shell has finished and the modules have been called,
  // though work that a module leaves running may go on.
  await site.initializeSite();
  return site;
}
