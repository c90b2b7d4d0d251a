// The two documents behind every request: who may be asked within which limits, and what they are told.
import type { AiMode } from '../modes.ts';

export interface AiProviderConfig {
  providerId: string;
  label: string;
  modes: string[];
  endpointType: string;
  baseUrl: string;
  defaultPath: string;
  defaultModel: string;
  defaultApiKey: string;
  modelPresets: string[];
  allowCustomBaseUrl: boolean;
  allowCustomPath: boolean;
  allowCustomModel: boolean;
  securityWarningRequired: boolean;
  status: string;
}

export interface AiModeRule {
  enabled: boolean;
  label: string;
  providerId: string;
  defaultStorage?: string;
  allowLocalStorage?: boolean;
  securityWarningRequired?: boolean;
}

export interface AiTaskRoute {
  pipeline?: string;
  model?: string;
  /** These two are statements of the document; they are not sent. */
  thinking?: string;
  reasoningEffort?: string;
  responseFormat?: string;
  maxContextTokens?: number;
  maxOutputTokens?: number;
}

export interface AiTokenBudget {
  maxPromptTokens: number;
  maxOutputTokens: number;
  recentLogLimit: number;
  maxCardSummary: number;
  maxActionSummary: number;
  maxDomainSummary: number;
  maxFeedbackLogEntries: number;
}

export interface AiProviderRules extends AiTokenBudget {
  version: string;
  status: string;
  defaultMode: AiMode;
  defaultProviderId: string;
  providers: AiProviderConfig[];
  modes: Record<AiMode, AiModeRule>;
  defaultModel: string;
  /** By template id. */
  taskRoutes: Record<string, AiTaskRoute>;
  tokenBudget: AiTokenBudget;
  temperature: number;
  promptCache: { enabled: boolean; staticPrefixFirst: boolean; promptCacheKeyPrefix: string };
  storage: { defaultKeyStorage: string; allowLocalStorage: boolean; neverExportSecrets: boolean };
  privacy?: Record<string, boolean>;
}

export interface AiPromptTemplate {
  label: string;
  /** The system prompt, line by line. */
  staticPrefix: string[];
  /** The fields of a request's context that reach the model; all of them when none is listed. */
  dynamicSections: string[];
  maxOutputChars: number;
}

export interface AiPromptTemplateSet {
  version: string;
  status: string;
  templates: Record<string, AiPromptTemplate>;
}

export type AiPromptAssets = {
  providerRules: AiProviderRules;
  promptTemplates: AiPromptTemplateSet;
  loadedAt: string;
  buildVersion: string;
};
