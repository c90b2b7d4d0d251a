// The coarse modules of the application, in the order in which they are listed and initialized.
import { isRecord } from '../../game/base/json.ts';
import { toSafeText } from '../../game/base/text.ts';

/**
 * Lists the coarse modules and turns the objects passed in into uniform records. The ids of the
 * list form SiteModuleId, which types the objects the application has to supply.
 * describeSiteModules walks the list in order and picks the object for each id; an absent object
 * still yields a record, with present set to false, so the caller decides what to do about it.
 * Nothing is started here, and the legacy names are listed without being looked up.
 */
const SITE_MODULES = [
  {
    id: 'tools',
    publicName: 'ToolsModule',
    legacyNamespaces: [
      'VeskTool',
      'VeskVersionUtils',
      'VeskSchemaHelpers',
      'VeskExportUtils',
      'VeskTestHooks',
    ],
  },
  {
    id: 'api',
    publicName: 'ApiModule',
    legacyNamespaces: [
      'VeskApi',
      'VeskStorageApi',
      'VeskClipboardApi',
      'VeskFeedbackExportApi',
      'VeskAiWorkerClient',
      'VeskAiPromptBuilder',
      'VeskAiPromptApi',
    ],
  },
  {
    id: 'character',
    publicName: 'CharacterModule',
    legacyNamespaces: [
      'VeskCharacter',
      'VeskCharacterProfile',
      'VeskCharacterStrength',
      'VeskCharacterExportImport',
    ],
  },
  {
    id: 'lifeWheel',
    publicName: 'LifeWheelModule',
    legacyNamespaces: [
      'VeskLifeWheel',
      'VeskLifeWheelData',
      'VeskLifeWheelState',
      'VeskLifeWheelFlow',
      'VeskLifeWheelRandom',
      'VeskLifeWheelResult',
    ],
  },
  {
    id: 'fight',
    publicName: 'FightModule',
    legacyNamespaces: [
      'VeskFight',
      'VeskDuelResource',
      'VeskDuelActions',
      'VeskDuelDomainResponse',
      'VeskDuelDomainProfile',
      'VeskDuelRuleSubphase',
      'VeskDuelHand',
      'VeskDuelCardTemplate',
      'VeskDuelFeedback',
      'VeskDuelEndCondition',
    ],
  },
  { id: 'battlePage', publicName: 'BattlePageModule', legacyNamespaces: ['VeskBattlePage'] },
  { id: 'characterArena', publicName: 'CharacterArenaModule', legacyNamespaces: ['VeskCharacterArena'] },
  { id: 'ocPlatform', publicName: 'OcPlatformModule', legacyNamespaces: ['VeskOcPlatform'] },
  { id: 'debateForum', publicName: 'DebateForumModule', legacyNamespaces: ['VeskDebateForum'] },
  { id: 'deviceIdentity', publicName: 'DeviceIdentityModule', legacyNamespaces: ['VeskDeviceIdentity'] },
  { id: 'diagnostics', publicName: 'DiagnosticsModule', legacyNamespaces: ['VeskDiagnostics'] },
  { id: 'online', publicName: 'OnlineModule', legacyNamespaces: ['VeskOnline'] },
  { id: 'loginCard', publicName: 'LoginCardModule', legacyNamespaces: ['VeskLoginCard'] },
  { id: 'storyPlatform', publicName: 'StoryPlatformModule', legacyNamespaces: ['VeskStoryPlatform'] },
  { id: 'velinIncident', publicName: 'VelinIncidentModule', legacyNamespaces: ['VeskVelinIncident'] },
  { id: 'tutorialSystem', publicName: 'TutorialSystem', legacyNamespaces: ['VeskTutorialSystem'] },
  { id: 'appPlatform', publicName: 'AppPlatform', legacyNamespaces: ['VeskAppPlatform'] },
  { id: 'appShell', publicName: 'AppShell', legacyNamespaces: ['VeskAppShell'] },
  {
    id: 'ui',
    publicName: 'UiModule',
    legacyNamespaces: ['VESKUI', 'VESKUIRenderHelpers', 'VESKUIComponents', 'VESKUIMobile', 'VESKUIPanels'],
  },
  {
    id: 'debug',
    publicName: 'DebugModule',
    legacyNamespaces: ['VeskDebug', 'VeskDebugFlags', 'VeskDebugLog', 'VeskDebugPanel'],
  },
] as const;

/**
 * Derived from the list, so a new entry makes the type check ask for its object wherever
 * SiteModuleObjects is built.
 */
export type SiteModuleId = (typeof SITE_MODULES)[number]['id'];

/** What a coarse module hands to the application; all of it is optional. */
export interface SiteModule {
  namespace?: string;
  version?: string;
  metadata?: unknown;
  /**
   * site.ts calls this without awaiting it, so a returned promise runs on by itself.
   */
  initialize?(): unknown;
}

/** The module objects by id; one that published nothing is absent. */
export type SiteModuleObjects = Readonly<Record<SiteModuleId, SiteModule | undefined>>;

export interface ModuleRecord {
  id: SiteModuleId;
  publicName: string;
  api: SiteModule | undefined;
  legacyNamespaces: string[];
  /**
   * Tells whether an object was supplied for the id, not whether the legacy namespaces are
   * published.
   */
  present: boolean;
  namespace: string;
  version: string;
}

/**
 * The records come in list order, and site.ts initializes in that order, so moving an entry in the
 * list moves its start.
 */
export function describeSiteModules(objects: SiteModuleObjects): ModuleRecord[] {
  return SITE_MODULES.map(({ id, publicName, legacyNamespaces }) => {
    const api = objects[id];
    // The type of metadata is unknown, so it has to be checked before its version can serve as the
    // fallback for the module's own.
    const metadata = isRecord(api?.metadata) ? api.metadata : {};
    // An absent or empty namespace falls back to the public name: without an object, the id online
    // gives OnlineModule and present is false.
    return {
      id,
      publicName,
      api,
      legacyNamespaces: [...legacyNamespaces],
      present: Boolean(api),
      namespace: api?.namespace || publicName,
      version: toSafeText(api?.version || metadata.version),
    };
  });
}
