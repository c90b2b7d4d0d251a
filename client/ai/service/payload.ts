// The prompt of a request under the current settings, and the line that tells the player how large it was.
import { estimatePromptTokenBudget } from '../../../game/ai/prompts/budget.ts';
import {
  type AiPromptOptions,
  buildAiPromptPayload as buildPayload,
} from '../../../game/ai/prompts/payload.ts';
import type { AiPromptPayload, AiProviderSettings } from '../../../game/ai/types.ts';
import { APP_BUILD_VERSION } from '../../../game/base/build.ts';
import { toNumber } from '../../../game/base/numbers.ts';
import { state } from '../../../game/state/state.ts';
import { els } from '../../page/elements.ts';
import { writeStatus } from '../../page/status-line.ts';
import { getAiProviderSettings } from './provider-settings.ts';

/**
 * Builds the prompt and, as side effects, remembers its figures in the state and renews the line
 * on the page. A caller with settings for a certain template passes them as providerSettings.
 */
export function buildAiPromptPayload(
  templateId: string,
  context: object,
  wishes: AiPromptOptions & { providerSettings?: AiProviderSettings } = {},
): AiPromptPayload {
  const { providerSettings = getAiProviderSettings(), ...options } = wishes;
  const { model, maxOutputTokens } = providerSettings;
  // The options come last, so a model or output limit among them overrides the one from the
  // settings.
  const payload = buildPayload(templateId, context, {
    model,
    maxOutputTokens,
    siteVersion: APP_BUILD_VERSION,
    ...options,
  });
  // Must precede the update below, which reads from the state whether the context was trimmed. The
  // metadata is copied, so later changes to its top-level fields do not reach the state.
  state.lastAiPromptEstimate = { ...payload.metadata };
  updateAiCostEstimate(payload);
  return payload;
}

export function updateAiCostEstimate(payload?: AiPromptPayload): void {
  const last = state.lastAiPromptEstimate;
  // Without a payload the remembered figure is shown. Zero reads as not yet generated and hides
  // the note about trimming.
  const estimate = payload ? estimatePromptTokenBudget(payload) : toNumber(last?.estimatedPromptTokens);
  const figures = [
    `估算 prompt token：${estimate || '待生成'}`,
    `最大输出 token：${getAiProviderSettings().maxOutputTokens}`,
    ...(estimate && last?.trimmed ? ['已裁剪上下文'] : []),
  ];
  writeStatus(els.aiPromptEstimate, figures.join('；'));
}
