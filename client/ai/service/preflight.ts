// A ping before the real work, so that a wrong address, model or key fails in a moment and not after minutes.
import { INTERRUPTED } from '../../../game/ai/replies/answer.ts';
import { createAiProviderError, decorateAiProviderError } from '../../../game/ai/replies/error.ts';
import type { AiProviderSettings } from '../../../game/ai/types.ts';
import { AI_PROVIDER_PREFLIGHT_TIMEOUT_MS } from '../limits.ts';
import { getAiProviderDefaultModel } from './provider-settings.ts';
import { checkAiProviderSettings, type SentPrompt } from './request.ts';
import { callAiProviderWithTimeout } from './transport.ts';

const PING_TEMPLATE_ID = 'provider_preflight';
const PING_TOKENS = 8;

/** Whatever fails here has the stage "preflight". What the model answers does not matter, only that it does. */
export async function testAiProviderReachability(
  settings: AiProviderSettings,
  {
    timeoutMs = AI_PROVIDER_PREFLIGHT_TIMEOUT_MS,
    signal,
  }: { timeoutMs?: number; signal?: AbortSignal | undefined } = {},
): Promise<{ ok: true; remote: boolean; providerId: string; model: string }> {
  const asked = {
    providerId: settings.providerId || settings.aiMode,
    model: settings.model || getAiProviderDefaultModel(),
  };
  const { ok, remote, message } = checkAiProviderSettings(settings);
  if (!ok) {
    const reasonCode = message === 'missing api key' ? 'missing-api-key' : 'missing-provider-config';
    throw createAiProviderError(message, { ...asked, reasonCode, stage: 'preflight' });
  }
  if (remote)
    await ping(settings, asked.model, { timeoutMs, signal }).catch((error: unknown) => {
      throw decorateAiProviderError(error, { ...asked, stage: 'preflight', timeoutMs });
    });
  return { ok, remote, ...asked };
}

async function ping(
  settings: AiProviderSettings,
  model: string,
  options: { timeoutMs: number; signal: AbortSignal | undefined },
): Promise<void> {
  const { text, reasoningLength, finishReason } = await callAiProviderWithTimeout(
    { ...settings, maxOutputTokens: PING_TOKENS, temperature: 0 },
    buildAiProviderPreflightPayload(model),
    { promptTemplateId: PING_TEMPLATE_ID, ...options },
  );
  // A model that is still thinking has at least been stopped by its length.
  const isReply = text || reasoningLength > 0 || (finishReason && finishReason !== INTERRUPTED);
  if (!isReply)
    throw createAiProviderError('这个地址有回应，但不是模型的回复。', { reasonCode: 'not-found' });
}

function buildAiProviderPreflightPayload(model: string): SentPrompt {
  return {
    model,
    input: [
      { role: 'system', content: 'Reply exactly OK.' },
      { role: 'user', content: 'ping' },
    ],
    max_output_tokens: PING_TOKENS,
    temperature: 0,
    prompt_cache_key: `vesk-wheel-v1:${PING_TEMPLATE_ID}`,
    metadata: {
      templateId: PING_TEMPLATE_ID,
      estimatedPromptTokens: 8,
      trimmed: false,
      maxOutputTokens: PING_TOKENS,
    },
  };
}
