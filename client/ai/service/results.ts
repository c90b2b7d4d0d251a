// What a feature gets back: a provider's reply, read down to the fields that features use, or a text made here.
import { describeCut } from '../../../game/ai/replies/answer.ts';
import { readAiServerBudget } from '../../../game/ai/replies/error.ts';
import { redactAiFailureText } from '../../../game/ai/replies/redaction.ts';
import { firstWords } from '../../../game/ai/replies/reply-text.ts';
import type { AiPromptPayload, AiProviderSettings, AiResult } from '../../../game/ai/types.ts';
import { isRecord, type JsonRecord, listOf } from '../../../game/base/json.ts';
import { toNumber } from '../../../game/base/numbers.ts';
import type { AiProviderResponse } from './provider.ts';

export function localResult(
  { aiMode, model }: AiProviderSettings,
  payload: AiPromptPayload,
  text: string,
  fallbackReason: string,
): AiResult {
  const promptMetadata = payload.metadata;
  return {
    provider: aiMode,
    model,
    text,
    markdown: text,
    localFallback: true,
    fallbackUsed: true,
    fallbackReason,
    promptMetadata,
  };
}

export function providerResult(answer: AiProviderResponse, payload: AiPromptPayload): AiResult {
  const { provider, id, usage, finishReason, response: reply } = answer;
  const text = firstWords(answer.text, reply.markdown);
  return {
    provider,
    model: payload.model,
    text,
    markdown: firstWords(reply.markdown, text),
    localFallback: false,
    promptMetadata: payload.metadata,
    id,
    usage,
    finishReason,
    requestId: firstWords(reply.requestId),
    choices: listOf(reply.choices),
    incompleteReason: describeCut(answer) || redactAiFailureText(firstWords(reply.incompleteReason)),
    ...marksOf(reply),
  };
}

/** What a server may add to the model's words. */
function marksOf(reply: Readonly<JsonRecord>): Partial<AiResult> {
  const { budget, fallbackUsed, fallbackReason, narrativeQuality, styleGuard } = reply;
  return {
    ...(isRecord(budget) && { budget: readAiServerBudget(budget) }),
    ...(fallbackUsed === true && { fallbackUsed }),
    ...(typeof fallbackReason === 'string' && { fallbackReason }),
    ...(isRecord(narrativeQuality) && {
      narrativeQuality: { rewritten: narrativeQuality.rewritten === true },
    }),
    ...(isRecord(styleGuard) && {
      styleGuard: {
        rewritten: styleGuard.rewritten === true,
        remainingViolations: Array.isArray(styleGuard.remainingViolations)
          ? styleGuard.remainingViolations.length
          : toNumber(styleGuard.remainingViolations),
      },
    }),
  };
}
