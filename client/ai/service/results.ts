// What a feature gets back: a provider's reply, read down to the fields that features use, or a text made here.
import { describeCut } from '../../../game/ai/replies/answer.ts';
import { readAiServerBudget } from '../../../game/ai/replies/error.ts';
import { redactAiFailureText } from '../../../game/ai/replies/redaction.ts';
import { firstWords, withoutThoughts } from '../../../game/ai/replies/reply-text.ts';
import type { AiPromptPayload, AiProviderSettings, AiResult } from '../../../game/ai/types.ts';
import { isRecord, type JsonRecord, listOf } from '../../../game/base/json.ts';
import { toNumber } from '../../../game/base/numbers.ts';
import type { AiProviderResponse } from './provider.ts';
import { MOST_OUTPUT_TOKENS } from './provider-settings.ts';

/**
 * Builds the one result shape that features read, from either of two sources. A text made on the
 * device is marked as a fallback and carries its reason. A provider's reply is passed on with text
 * and markdown filling in for each other, a note on how it ended, and those of the server's marks
 * that have the expected type.
 */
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

export function providerResult(
  answer: AiProviderResponse,
  payload: AiPromptPayload,
  settings: AiProviderSettings,
): AiResult {
  const { provider, id, usage, finishReason, response: reply } = answer;
  // Taken from the raw reply, so thoughts are removed here before this can stand in for a missing
  // text.
  const markdown = withoutThoughts(firstWords(reply.markdown));
  const text = answer.text || markdown;
  return {
    provider,
    model: payload.model,
    text,
    markdown: markdown || text,
    localFallback: false,
    promptMetadata: payload.metadata,
    id,
    usage,
    finishReason,
    requestId: firstWords(reply.requestId),
    choices: listOf(reply.choices),
    incompleteReason: describeEnd(answer, payload, settings),
    ...marksOf(reply),
  };
}

/** To raise his own limit helps a player only where it was the one that counted, and that was reached. */
function describeEnd(
  answer: AiProviderResponse,
  { max_output_tokens: tasksLimit }: AiPromptPayload,
  { aiMode, maxOutputTokens: ownLimit }: AiProviderSettings,
): string {
  // Without a usable count, the player's limit is assumed to have been reached, so missing usage
  // does not hold back the advice.
  const written = toNumber(answer.usage?.completion_tokens, ownLimit);
  // With an own limit of 2000 and a task's 1500, the own one counted and raising it helps. With a
  // task's 3000 it did not count, and at MOST_OUTPUT_TOKENS there is nothing left to raise.
  const canRaise = aiMode === 'custom' && ownLimit >= tasksLimit && ownLimit < MOST_OUTPUT_TOKENS;
  const advice = answer.finishReason === 'length' && canRaise && written >= ownLimit ? RAISE_LIMIT : '';
  // The plus binds before the ||, so the server's own reason is used only when description and
  // advice are both empty.
  return describeCut(answer) + advice || redactAiFailureText(firstWords(answer.response.incompleteReason));
}

/**
 * Opens with a comma because it is appended to the description of the cut.
 */
const RAISE_LIMIT = '，也可以在 AI 设置中调高“最大输出 token”';

/** What a server may add to the model's words. */
function marksOf(reply: Readonly<JsonRecord>): Partial<AiResult> {
  // A mark of the wrong type leaves no key at all, rather than one set to undefined. Remaining
  // violations may come as a list or as a number, and a list of three becomes 3.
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
