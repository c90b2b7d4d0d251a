// The AI's three documents, by their names in site/public/data/.
import { AI_CREDIT_MODELS } from '../../game/ai/modes.ts';
import {
  defaultProviderRules as builtIn,
  OWN_PROVIDER,
  SERVER_PROVIDER,
} from '../../game/ai/prompts/built-in/rules.ts';
import { defaultPromptTemplates } from '../../game/ai/prompts/built-in/templates.ts';
import type { AiProviderRules } from '../../game/ai/prompts/types.ts';
import { CARD_PROMPT } from './card-prompt.ts';
import { SHIPPED_TEMPLATES } from './templates.ts';

/**
 * Built once because it goes into the rules twice, nested and spread at the top level; both places
 * then say 2400.
 */
const tokenBudget = { ...builtIn.tokenBudget, maxOutputTokens: 2400 };

/**
 * Only the context limit of these tasks differs from the built-in routes. article_summary, for
 * one, keeps its built-in route and gets 12000 as its maxContextTokens.
 */
const CONTEXT_BUDGETS = {
  duel_atomic_effect_resolution: 10_000,
  article_summary: 12_000,
  life_narrative: 12_000,
  ai_free_analysis: 10_000,
  ai_assist: 10_000,
};

/**
 * The order of the spreads decides: what stands later replaces what the built-in rules say. The
 * route of combat_explanation is written out whole, so nothing of a built-in one survives in it.
 */
const providerRules: AiProviderRules = {
  ...builtIn,
  providers: [SERVER_PROVIDER, { ...OWN_PROVIDER, allowCustomPath: false }],
  modes: {
    off: builtIn.modes.off,
    default: { ...builtIn.modes.default, securityWarningRequired: false },
    custom: { ...builtIn.modes.custom, securityWarningRequired: true },
  },
  taskRoutes: {
    ...builtIn.taskRoutes,
    ...Object.fromEntries(
      Object.entries(CONTEXT_BUDGETS).map(([id, maxContextTokens]) => [
        id,
        { ...builtIn.taskRoutes[id], maxContextTokens },
      ]),
    ),
    combat_explanation: {
      pipeline: 'other',
      model: AI_CREDIT_MODELS.flash,
      thinking: 'enabled',
      reasoningEffort: 'high',
      maxOutputTokens: 900,
    },
  },
  tokenBudget,
  ...tokenBudget,
  storage: { ...builtIn.storage, defaultKeyStorage: 'none' },
  privacy: {
    neverExportApiKey: true,
    neverLogApiKey: true,
    neverPutApiKeyInUrl: true,
    siteOwnerDoesNotPayPlayerTokens: false,
  },
};

/**
 * The keys are file names, and main.ts writes each value under its key, so renaming a key writes
 * another file and leaves the old one as it was.
 */
export const AI_DOCUMENTS = {
  'ai-provider-rules-v0.1-candidate.json': providerRules,
  'ai-prompt-templates-v0.1-candidate.json': { ...defaultPromptTemplates, templates: SHIPPED_TEMPLATES },
  'card_prompt.json': CARD_PROMPT,
};
