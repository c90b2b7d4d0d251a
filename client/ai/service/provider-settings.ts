// Whom the next request asks, and how. A field counts before what is stored, so an edit holds before it is saved.
import { AI_PROXY_PATH, CREDIT_MODELS } from '../../../game/ai/credits.ts';
import type { AiMode } from '../../../game/ai/modes.ts';
import {
  getAiProviderConfig,
  getAiTaskRoute,
  inferProviderIdForMode,
  normalizeAiMode,
} from '../../../game/ai/prompts/providers.ts';
import { getAiProviderRules } from '../../../game/ai/prompts/registry.ts';
import type { AiProviderSettings } from '../../../game/ai/types.ts';
import { clamp, toNumber } from '../../../game/base/numbers.ts';
import { els } from '../../page/elements.ts';
import { deployment } from '../../platform/deployment.ts';
import { getGameServerOrigin } from '../../platform/game-server.ts';
import { persistentStore } from '../../platform/storage.ts';
import {
  AI_MODEL_STORAGE_KEY,
  AI_OUTPUT_TOKENS_STORAGE_KEY,
  AI_PROVIDER_ID_STORAGE_KEY,
  AI_PROVIDER_MODE_STORAGE_KEY,
} from '../../platform/storage-keys.ts';
import { normalizeEndpoint } from './endpoint-address.ts';
import { getAiCreditModelChoice } from './model-choice.ts';
import { getCurrentAiByokKey, readAiBaseUrl } from './own-key.ts';

/** The id that default mode stores and shows. It names no provider, and so resolves to the mode's own. */
const DEFAULT_MODE_PROVIDER_ID = 'ark_ai';
const SERVER_PROVIDER_ID = 'deepseek_server';

export const getAiProviderMode = (): AiMode =>
  normalizeAiMode(chosen(els.aiProviderMode, AI_PROVIDER_MODE_STORAGE_KEY));

function getAiProviderId(): string {
  const mode = getAiProviderMode();
  if (mode !== 'custom') return mode === 'default' ? DEFAULT_MODE_PROVIDER_ID : '';
  return chosen(els.aiProviderIdInput, AI_PROVIDER_ID_STORAGE_KEY) || inferProviderIdForMode(mode);
}

export const getCurrentAiProvider = () => getAiProviderConfig(getAiProviderId() || getAiProviderMode());

export const getAiProviderDefaultModel = (): string =>
  (getCurrentAiProvider()?.defaultModel || getAiProviderRules().defaultModel).trim();

export const getAiProviderPath = (): string =>
  getCurrentAiProvider()?.defaultPath.trim() || '/chat/completions';

/** The most that a player can allow. Some tasks ask for more by themselves. */
export const MOST_OUTPUT_TOKENS = 4000;

export const limitOutputTokens = (written: string): number =>
  clamp(
    toNumber(written || getAiProviderRules().maxOutputTokens, getAiProviderRules().maxOutputTokens),
    64,
    MOST_OUTPUT_TOKENS,
  );

export function getAiProviderSettings(): AiProviderSettings {
  const aiMode = getAiProviderMode();
  const general = {
    aiMode,
    providerId: getAiProviderId(),
    endpointType: getCurrentAiProvider()?.endpointType || 'chat_completions',
    maxOutputTokens: limitOutputTokens(chosen(els.aiOutputTokenInput, AI_OUTPUT_TOKENS_STORAGE_KEY)),
    maxPromptTokens: getAiProviderRules().maxPromptTokens,
    byokPersistLocal: els.aiByokPersistLocal?.checked ?? false,
  };
  if (aiMode === 'default')
    return {
      ...general,
      baseUrl: getGameServerOrigin(),
      path: AI_PROXY_PATH,
      model: getAiProviderDefaultModel(),
      apiKey: deployment.aiPlaceholderToken,
    };
  return {
    ...general,
    baseUrl: normalizeEndpoint(written(els.aiBaseUrlInput) || readAiBaseUrl()),
    path: getAiProviderPath(),
    model: chosen(els.aiModelInput, AI_MODEL_STORAGE_KEY),
    apiKey: aiMode === 'custom' ? getCurrentAiByokKey() : '',
    stream: true,
  };
}

/** Through the server, the model is the one that the player pays for, and the template says how long it may talk. */
export function getAiProviderSettingsForTemplate(templateId: string): AiProviderSettings {
  const settings = getAiProviderSettings();
  if (settings.aiMode !== 'default') return settings;
  return {
    ...settings,
    providerId: SERVER_PROVIDER_ID,
    model: CREDIT_MODELS[getAiCreditModelChoice()].model,
    maxOutputTokens: getAiTaskRoute(templateId)?.maxOutputTokens || settings.maxOutputTokens,
    serverProxy: true,
    serverRouteForTemplate: templateId,
  };
}

export const isServerProxyAiSettings = ({
  serverProxy,
  apiKey,
  path,
}: Pick<AiProviderSettings, 'serverProxy' | 'apiKey' | 'path'>): boolean =>
  serverProxy === true || (apiKey === deployment.aiPlaceholderToken && path === AI_PROXY_PATH);

const chosen = (field: { value: string } | undefined, key: string): string =>
  written(field) || persistentStore.read(key)?.trim() || '';

/** Until the fields have been filled from storage, the choice of mode is disabled and they say nothing. */
const written = (field: { value: string } | undefined): string =>
  (!els.aiProviderMode?.disabled && field?.value.trim()) || '';
