// A template and a feature's context become what is sent. The fixed lines stand first, so that a provider can
// cache them.
import { pickFields, recordOf } from '../../base/json.ts';
import { clamp, toNumber } from '../../base/numbers.ts';
import { AI_CREDIT_MODELS } from '../modes.ts';
import type { AiPromptPayload, AiTemplateId, AiUserMessage } from '../types.ts';
import { measureAiPromptBudget } from './budget.ts';
import { getAiTaskRoute } from './providers.ts';
import { clampBudget } from './read-rules.ts';
import { getAiPromptTemplates, getAiProviderRules, getPromptTemplate } from './registry.ts';
import { trimAiContextToBudget } from './trimming.ts';

/** Each goes before the template's route, and that before the rules. */
export interface AiPromptOptions {
  /**
   * A 0 counts as not given and falls through to the route and then the rules. What is chosen is
   * still held to 500 to 30,000 by the trimming.
   */
  maxPromptTokens?: number;
  maxOutputTokens?: number;
  model?: string;
  temperature?: number;
  siteVersion?: string;
}

/**
 * The template gives the fixed system text and the names of the context fields, the route gives
 * limits and model, and the rules fill what both leave open. The context is trimmed before the
 * messages are built, because the trim report travels inside the user message and again in the
 * metadata.
 */
export function buildAiPromptPayload(
  templateId: string,
  context: unknown,
  options: AiPromptOptions = {},
): AiPromptPayload {
  const rules = getAiProviderRules();
  const route = getAiTaskRoute(templateId);
  // For an id without a template these are the battle narration's, while the route, the cache key
  // and the templateId that is sent still go by the id that was asked for.
  const { label, staticPrefix, dynamicSections } = getPromptTemplate(templateId);
  // Fields are picked before trimming, so that what is not sent takes no room in the budget. A
  // template that names no sections passes the whole context on.
  const { context: dynamicContext, metadata: trimming } = trimAiContextToBudget(
    dynamicSections.length > 0 ? pickFields(recordOf(context), dynamicSections) : context,
    { maxPromptTokens: options.maxPromptTokens || route.maxContextTokens || rules.maxPromptTokens },
  );
  const system = staticPrefix.join('\n');
  const user: AiUserMessage = {
    templateId,
    templateLabel: label || templateId,
    dynamicContext,
    metadata: { siteVersion: options.siteVersion ?? '', status: getAiPromptTemplates().status, ...trimming },
  };
  const { trimmed, trimSteps, estimatedPromptTokens, maxPromptTokens } = trimming;
  // A wish for 20,000 tokens comes out as 8000 and one for 10 as 64, whether it came from the
  // caller, the route or the rules.
  const maxOutputTokens = clampBudget(
    'maxOutputTokens',
    toNumber(options.maxOutputTokens) || route.maxOutputTokens || rules.maxOutputTokens,
  );
  const wantsJson = route.responseFormat === 'json_object';
  return {
    model: options.model || route.model || rules.defaultModel || AI_CREDIT_MODELS.flash,
    input: [
      { role: 'system', content: system },
      { role: 'user', content: user },
    ],
    max_output_tokens: maxOutputTokens,
    temperature: clamp(toNumber(options.temperature, rules.temperature), 0, 2),
    prompt_cache_key: buildPromptCacheKey(templateId),
    metadata: {
      templateId,
      cacheFriendly: true,
      staticPrefixFirst: true,
      trimmed,
      estimatedPromptTokens,
      maxPromptTokens,
      maxOutputTokens,
      pipeline: route.pipeline ?? '',
      responseFormat: wantsJson ? 'json_object' : 'text',
      budget: { ...measureAiPromptBudget(system, user, dynamicContext), trimmed, trimSteps: [...trimSteps] },
    },
    ...(wantsJson && { response_format: { type: 'json_object' } }),
  };
}

/**
 * Built from the template id alone, with nothing of the context, so that requests for one template
 * share a key.
 */
export function buildPromptCacheKey(templateId: string): string {
  return `${getAiProviderRules().promptCache.promptCacheKeyPrefix}:${templateId || 'unknown'}`;
}

/**
 * The registry is read when the builder is called, not when it is made, so documents registered
 * later still count.
 */
const builderOf = (templateId: AiTemplateId) => (context: unknown, options?: AiPromptOptions) =>
  buildAiPromptPayload(templateId, context, options);

export const buildBattleNarrationPrompt = builderOf('battle_narration');
/**
 * Neither this id nor the feedback one below has a built-in template, so until a registered
 * document brings one they are asked with the battle narration's lines and sections.
 */
export const buildCombatExplanationPrompt = builderOf('combat_explanation');
export const buildBetaFeedbackPrompt = builderOf('beta_feedback_summary');
