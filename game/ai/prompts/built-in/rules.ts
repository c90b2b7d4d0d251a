// The provider rules that hold until the shipped ones have arrived, and under whatever those leave out.
import { AI_CREDIT_MODELS } from '../../modes.ts';
import type { AiProviderConfig, AiProviderRules, AiTaskRoute, AiTokenBudget } from '../types.ts';

/**
 * Taken from the shared table, so the presets and task routes below name the same models as the
 * rest of the game.
 */
const { flash, pro } = AI_CREDIT_MODELS;

/**
 * What both providers have in common. It is spread into each of them, so a change here reaches
 * both, and a field written after the spread would override it.
 */
const CHAT_PROVIDER = {
  endpointType: 'chat_completions',
  defaultPath: '/chat/completions',
  defaultApiKey: '',
  status: 'CANDIDATE',
};

/**
 * The player can choose between the two presets but cannot enter an address, path or model of his
 * own.
 */
export const SERVER_PROVIDER: AiProviderConfig = {
  providerId: 'deepseek_server',
  label: 'DeepSeek（服务器安全代理）',
  modes: ['default'],
  ...CHAT_PROVIDER,
  // Only shown: in default mode every request goes to the game server.
  baseUrl: 'https://api.deepseek.com',
  defaultModel: flash,
  modelPresets: [pro, flash],
  allowCustomBaseUrl: false,
  allowCustomPath: false,
  allowCustomModel: false,
  securityWarningRequired: false,
};

/**
 * Address and model are blank because the player supplies them, and the three allowCustom flags
 * open those fields to him. This is the provider that asks for the security warning.
 */
export const OWN_PROVIDER: AiProviderConfig = {
  providerId: 'openai_compatible',
  label: '自定义 AI（OpenAI-compatible）',
  modes: ['custom'],
  ...CHAT_PROVIDER,
  baseUrl: '',
  defaultModel: '',
  modelPresets: [],
  allowCustomBaseUrl: true,
  allowCustomPath: true,
  allowCustomModel: true,
  securityWarningRequired: true,
};

/**
 * Used twice in the rules below, as the nested tokenBudget and spread into the top level. Changing
 * a number here keeps the two copies equal.
 */
const tokenBudget: AiTokenBudget = {
  maxPromptTokens: 10_000,
  maxOutputTokens: 1800,
  recentLogLimit: 12,
  maxCardSummary: 10,
  maxActionSummary: 10,
  maxDomainSummary: 6,
  maxFeedbackLogEntries: 30,
};

/**
 * Modes refer to their providers by the constants' own ids, so the two cannot drift apart; off has
 * an empty id because it uses none. Each task route sets its own output limit, from 900 tokens for
 * reading a free action to 8000 for a character. The two routes that also carry maxContextTokens
 * add it by spreading the helper's result.
 */
export const defaultProviderRules: AiProviderRules = {
  version: '0.2.0',
  status: 'CANDIDATE',
  defaultMode: 'default',
  defaultProviderId: SERVER_PROVIDER.providerId,
  providers: [SERVER_PROVIDER, OWN_PROVIDER],
  modes: {
    off: { enabled: true, label: '关闭 AI', providerId: '' },
    default: {
      enabled: true,
      label: 'DeepSeek',
      providerId: SERVER_PROVIDER.providerId,
      defaultStorage: 'none',
      allowLocalStorage: false,
    },
    custom: {
      enabled: true,
      label: '自定义',
      providerId: OWN_PROVIDER.providerId,
      defaultStorage: 'sessionStorage',
      allowLocalStorage: true,
    },
  },
  defaultModel: flash,
  taskRoutes: {
    duel_character_assist: { ...json('character_generation', pro, 8000), maxContextTokens: 24_000 },
    duel_atomic_effect_resolution: json('character_generation', pro, 5000),
    duel_oc_effect_interpretation: {
      ...json('oc_effect_normalization', flash, 8000),
      maxContextTokens: 26_000,
    },
    article_summary: prose('life_narrative', flash, 4800),
    life_narrative: prose('life_narrative', flash, 4800),
    battle_narration: prose('battle_summary', flash, 1800),
    ai_free_analysis: json('ai_free_analysis', flash, 900),
    ai_assist: json('ai_free_analysis', flash, 900),
  },
  tokenBudget,
  ...tokenBudget,
  temperature: 0.4,
  promptCache: { enabled: true, staticPrefixFirst: true, promptCacheKeyPrefix: 'vesk-wheel-v2' },
  storage: { defaultKeyStorage: 'sessionStorage', allowLocalStorage: true, neverExportSecrets: true },
};

/**
 * The base of each route, which asks for plain text. Thinking is switched off here, and json
 * builds on this, so changing it affects the structured tasks as well.
 */
function prose(pipeline: string, model: string, maxOutputTokens: number): AiTaskRoute {
  return { pipeline, model, thinking: 'disabled', maxOutputTokens };
}

/**
 * Differs from prose in the response format alone: json('ai_free_analysis', flash, 900) is the
 * prose route with those values plus responseFormat 'json_object'.
 */
function json(pipeline: string, model: string, maxOutputTokens: number): AiTaskRoute {
  return { ...prose(pipeline, model, maxOutputTokens), responseFormat: 'json_object' };
}
