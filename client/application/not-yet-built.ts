// Everything that the start-up asks for and the game cannot do yet, and nothing else. Whoever builds one of
// these lets its callers import the real thing and deletes its line here.
import { APP_BUILD_VERSION } from '../../game/base/build.ts';
import { describeError } from '../../game/base/errors.ts';
import type { JsonRecord } from '../../game/base/json.ts';
import type { DuelNeighbours } from '../duel/runtime/neighbours.ts';

/** What the duel asks of the AI and the online room. */
export const duelNeighbours: DuelNeighbours = {
  ...quiet('saveAiProviderSettings', 'reportOnlineTurn', 'syncOnlineRoomState'),
  getAiProviderMode: () => 'off',
  requestDuelAiAssistWithFallback: () => Promise.reject(new Error('AI 服务尚未开放。')),
  buildDuelAiFailureMessage: (error, { taskLabel }) => `${taskLabel}失败：${describeError(error)}`,
  admitRoomFighters: () => undefined,
};

/** The AI service and its settings. */
export const aiService = {
  registerAiPromptAssets: (providerRules: unknown, promptTemplates: unknown): JsonRecord => ({
    providerRules,
    promptTemplates,
    loadedAt: '',
    buildVersion: APP_BUILD_VERSION,
  }),
  ...quiet('initializeAiNarrativePanel'),
};

/**
 * Modules that the application registers by name. They are not published: who looks for them finds nothing
 * and copes, as always when a module is absent.
 */
export const modules = {
  ocPlatform: { namespace: 'VeskOcPlatform' },
  debateForum: { namespace: 'VeskDebateForum' },
  online: { namespace: 'VeskOnline' },
  storyPlatform: { namespace: 'VeskStoryPlatform' },
  velinIncident: { namespace: 'VeskVelinIncident' },
  tutorialSystem: { namespace: 'VeskTutorialSystem' },
  aiCredits: { namespace: 'VeskAiCredits' },
};

function quiet<const Name extends string>(...names: Name[]): Record<Name, (...values: unknown[]) => void> {
  return Object.fromEntries(names.map((name) => [name, () => {}])) as Record<Name, () => void>;
}
