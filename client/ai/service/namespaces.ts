// The AI service's two published namespaces: the prompt builder and the endpoint client.
import { estimatePromptTokenBudget, measureAiPromptBudget } from '../../../game/ai/prompts/budget.ts';
import { type LoadPromptOptions, loadPromptAssets } from '../../../game/ai/prompts/load.ts';
import * as localTexts from '../../../game/ai/prompts/local-texts.ts';
import * as payloads from '../../../game/ai/prompts/payload.ts';
import * as providers from '../../../game/ai/prompts/providers.ts';
import * as registry from '../../../game/ai/prompts/registry.ts';
import * as summaries from '../../../game/ai/prompts/summaries.ts';
import { compactBattleHistoryForAi, trimAiContextToBudget } from '../../../game/ai/prompts/trimming.ts';
import { redactAiDiagnosticText } from '../../../game/ai/replies/redaction.ts';
import {
  parseStructuredAiResponse,
  parseStructuredAiResponseDetailed,
} from '../../../game/ai/replies/structured.ts';
import { recordOf } from '../../../game/base/json.ts';
import { toSafeText } from '../../../game/base/text.ts';
import { createSubmodule } from '../../../game/registry/buckets.ts';
import { publish } from '../../../game/registry/namespaces.ts';
import { apiRegistry } from '../../registries/api.ts';
import { copied, forAnyCaller, forAnySettings, readRules } from './door.ts';
import { callAiProvider, normalizeAiProviderResponse, sendOpenAiCompatibleChatRequest } from './provider.ts';
import { buildAiProviderRequest, checkAiProviderSettings } from './request.ts';
import { parseOpenAiEventStream } from './stream.ts';
import { aiWorkerClient } from './worker-client.ts';

const version = '0.3.0-candidate';

/**
 * Bound once here, because testAiProviderConnection below has to take the rules out of an options
 * object first.
 */
const checkSettings = forAnySettings(checkAiProviderSettings);

/**
 * Look-ups of rules, providers and templates are wrapped in copied, so that a caller's change
 * stays with the caller. What works on settings goes through forAnyCaller or forAnySettings, which
 * supply the defaults. The others are handed out as imported and get their arguments unread. A new
 * entry needs the same decision.
 */
const listed = createSubmodule(
  'VeskAiPromptBuilder',
  {
    version,
    layer: 'api-ai-prompt-builder',
    behavior: 'provider-prompt-budget-wrapper',
    ownsBehavior: true,
    mutatesCombat: false,
    decidesWinner: false,
    storesSecrets: false,
    defaultMode: 'default',
  },
  {
    // The default comes after the spread, so a fetchImpl given as undefined is replaced too. The
    // arrow looks up the global fetch at each call and passes it the url alone; handing over fetch
    // itself would fix whichever function stood there when this module loaded.
    loadPromptAssets: (options: LoadPromptOptions = {}) =>
      loadPromptAssets({ ...options, fetchImpl: options.fetchImpl ?? ((url) => fetch(url)) }),
    registerPromptAssets: registry.registerPromptAssets,
    getPromptAssets: registry.getPromptAssets,
    getAiProviderRules: copied(registry.getAiProviderRules),
    getAiPromptTemplates: copied(registry.getAiPromptTemplates),
    listProviderRules: copied(providers.listProviderRules),
    getProviderRule: copied(providers.getProviderRule),
    listAiProviders: copied(providers.listAiProviders),
    getAiProviderConfig: copied((name?: unknown) => providers.getAiProviderConfig(toSafeText(name))),
    getActiveAiProvider: copied(forAnySettings(providers.getActiveAiProvider)),
    listPromptTemplates: copied(registry.listPromptTemplates),
    getPromptTemplate: copied(registry.getPromptTemplate),
    // Without a record of rules, the mode is judged by the registered ones, just as in a full
    // call.
    normalizeAiMode: (mode?: unknown, rules?: unknown) => providers.normalizeAiMode(mode, readRules(rules)),
    buildAiProviderRequest: forAnyCaller(buildAiProviderRequest),
    buildAiPromptPayload: payloads.buildAiPromptPayload,
    buildBattleNarrationPrompt: payloads.buildBattleNarrationPrompt,
    buildCombatExplanationPrompt: payloads.buildCombatExplanationPrompt,
    buildBetaFeedbackPrompt: payloads.buildBetaFeedbackPrompt,
    estimatePromptTokenBudget,
    measureAiPromptBudget,
    trimAiContextToBudget,
    summarizeBattleForAi: summaries.summarizeBattleForAi,
    summarizeLogsForAi: summaries.summarizeLogsForAi,
    buildPromptCacheKey: payloads.buildPromptCacheKey,
    sanitizeAiSettingsForExport: summaries.sanitizeAiSettingsForExport,
    buildLocalBattleNarrationFallback: localTexts.buildLocalBattleNarrationFallback,
    buildLocalMechanicExplanationFallback: localTexts.buildLocalMechanicExplanationFallback,
    buildLocalLifeNarrativeFallback: localTexts.buildLocalLifeNarrativeFallback,
    callAiProvider: forAnyCaller(callAiProvider),
    parseOpenAiEventStream,
    sendAiProviderRequest: forAnyCaller(callAiProvider),
    sendOpenAiCompatibleChatRequest: forAnyCaller(sendOpenAiCompatibleChatRequest),
    normalizeAiProviderResponse,
    parseStructuredAiResponseDetailed,
    parseStructuredAiResponse,
    redactAiDiagnosticText,
    // Callers pass options as they do for a call, but only providerRules is taken from them; a
    // fetchImpl among them goes no further.
    testAiProviderConnection: (settings?: unknown, options?: unknown) =>
      checkSettings(settings, recordOf(options).providerRules),
  },
);
/**
 * A new object, so the submodule returned above stays unchanged. compactBattleHistoryForAi exists
 * only on this published object, not in the list given to createSubmodule, and the version is set
 * over whatever the submodule carries under that name.
 */
const promptBuilder = { ...listed, version, compactBattleHistoryForAi };

// Publishing happens as this module is loaded. It exports nothing, so it has to be imported for
// this effect.
publish('VeskAiPromptBuilder', promptBuilder);
// The same object under a second name: an addition to promptBuilder reaches both.
publish('VeskAiPromptApi', promptBuilder);
publish('VeskAiWorkerClient', aiWorkerClient);
apiRegistry.registerSubmodule('aiWorker').registerSubmodule('aiPromptBuilder');

/**
 * For the type checker only: these entries merge into the Namespaces interface and add nothing at
 * run time. Because they use typeof, a changed function above changes the type with it, but a
 * newly published name needs its own entry here.
 */
declare module '../../../game/registry/namespaces.ts' {
  interface Namespaces {
    VeskAiPromptBuilder: typeof promptBuilder;
    VeskAiPromptApi: typeof promptBuilder;
    VeskAiWorkerClient: typeof aiWorkerClient;
  }
}
