// What travels between a feature, the prompt builder and a provider.
import type { JsonRecord } from '../base/json.ts';
import type { AiMode } from './modes.ts';

export const AI_TEMPLATE_IDS = [
  'battle_narration',
  'article_summary',
  'duel_character_assist',
  'duel_atomic_effect_resolution',
  'duel_oc_effect_interpretation',
  'ai_assist',
  'life_narrative',
  'combat_explanation',
  'beta_feedback_summary',
  'ai_free_analysis',
  'duel_analysis',
] as const;
export type AiTemplateId = (typeof AI_TEMPLATE_IDS)[number];

export interface AiProviderSettings {
  aiMode: AiMode;
  providerId: string;
  endpointType: string;
  baseUrl: string;
  path: string;
  model: string;
  maxOutputTokens: number;
  maxPromptTokens: number;
  byokPersistLocal: boolean;
  apiKey: string;
  /** Without it a player's own endpoint is silent until its whole answer is written. */
  stream?: boolean;
  /** Both only on the settings of one template in default mode. */
  serverProxy?: true;
  serverRouteForTemplate?: string;
}

export interface AiPromptBudget {
  schema: 'vesk.ai-prompt-budget.v2';
  systemTokens: number;
  /** What the player wrote. */
  userTokens: number;
  contractTokens: number;
  contextTokens: number;
  totalPromptTokens: number;
  /** Written by the transport, which alone knows the body. */
  bodyBytes: number;
  trimmed: boolean;
  trimSteps: string[];
}

export const AI_BUDGET_FIGURES = [
  'systemTokens',
  'userTokens',
  'contractTokens',
  'contextTokens',
  'totalPromptTokens',
  'totalPromptLimit',
  'bodyBytes',
  'bodyBytesLimit',
  'playerInputTokenLimit',
  'contextTokenLimit',
] as const;
/** The server's own view of a prompt's size, with its limits. */
export type AiServerBudget = Partial<Record<(typeof AI_BUDGET_FIGURES)[number], number>>;

export interface AiTrimReport {
  maxPromptTokens: number;
  estimatedPromptTokens: number;
  trimmed: boolean;
  trimSteps: string[];
}

export interface AiUserMessage {
  templateId: string;
  templateLabel: string;
  dynamicContext: JsonRecord;
  metadata: AiTrimReport & { siteVersion: string; status: string };
}

export interface AiPromptMetadata {
  templateId: string;
  cacheFriendly: true;
  staticPrefixFirst: true;
  trimmed: boolean;
  /** Of the trimmed context alone; `budget` has the whole. */
  estimatedPromptTokens: number;
  maxPromptTokens: number;
  maxOutputTokens: number;
  pipeline: string;
  responseFormat: 'text' | 'json_object';
  budget: AiPromptBudget;
}

export interface AiPromptPayload {
  model: string;
  input: [{ role: 'system'; content: string }, { role: 'user'; content: AiUserMessage }];
  max_output_tokens: number;
  temperature: number;
  prompt_cache_key: string;
  metadata: AiPromptMetadata;
  response_format?: { type: 'json_object' };
}

export interface AiResult {
  provider: string;
  model: string;
  text: string;
  markdown: string;
  localFallback: boolean;
  promptMetadata: AiPromptMetadata | null;
  fallbackUsed?: boolean;
  fallbackReason?: string;
  usage?: JsonRecord | null;
  id?: string;
  requestId?: string;
  budget?: AiServerBudget;
  finishReason?: string;
  /** As the provider sent them, tool calls and all; read by `parseStructuredAiResponseDetailed` alone. */
  choices?: readonly unknown[];
  /** Why only a part has come, for the player. Empty for a whole reply. */
  incompleteReason?: string;
  /** Marks that a server may add to a story. */
  narrativeQuality?: { rewritten: boolean };
  styleGuard?: { rewritten: boolean; remainingViolations: number };
}
