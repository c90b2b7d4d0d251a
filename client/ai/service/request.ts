// A prompt as the chat request that an OpenAI-compatible endpoint understands.
import type { AiMode } from '../../../game/ai/modes.ts';
import { getActiveAiProvider, getProviderEndpoint } from '../../../game/ai/prompts/providers.ts';
import { getAiProviderRules } from '../../../game/ai/prompts/registry.ts';
import type { AiProviderRules } from '../../../game/ai/prompts/types.ts';
import type { AiPromptMetadata, AiPromptPayload, AiProviderSettings } from '../../../game/ai/types.ts';
import { copyJson } from '../../../game/base/json.ts';
import { clamp } from '../../../game/base/numbers.ts';
import { utf8ByteLength } from '../../../game/base/utf8.ts';
import { deployment } from '../../platform/deployment.ts';

/**
 * Turns settings and a prompt into a POST with a JSON body, without sending it. The builder
 * resolves mode and provider, throws when the key, the address or a custom model is missing, and
 * then assembles messages, limits and, in default mode, metadata before it serializes the body.
 * The settings check resolves mode and provider the same way, but reports a missing key or address
 * as a verdict instead of throwing. With the mode off, both finish early and ask for neither.
 */
export type CallSettings = Omit<AiProviderSettings, 'maxPromptTokens' | 'byokPersistLocal'> & {
  temperature?: number;
};

/** A template's payload, or the much smaller one of a ping. */
export interface SentPrompt extends Omit<AiPromptPayload, 'input' | 'metadata' | 'prompt_cache_key'> {
  input: readonly { role: string; content: string | object }[];
  prompt_cache_key?: string;
  metadata?: Partial<AiPromptMetadata>;
}

interface ChatCompletionsBody {
  model: string;
  messages: { role: 'system' | 'user'; content: string }[];
  max_tokens: number;
  temperature: number;
  response_format?: { type: 'json_object' };
  stream?: true;
  metadata?: Partial<AiPromptMetadata>;
}

export interface ChatRequest {
  method: 'POST';
  headers: Record<string, string>;
  body: string;
}

/**
 * Testing endpointType or request narrows the union. A local result has neither request nor
 * payload, so a caller must rule out null before it sends.
 */
export type AiProviderRequest = { mode: AiMode; providerId: string; url: string } & (
  | { endpointType: 'local'; request: null; payload: null }
  | { endpointType: 'chat_completions'; request: ChatRequest; payload: ChatCompletionsBody }
);

export function buildAiProviderRequest(
  settings: CallSettings,
  prompt: SentPrompt,
  { providerRules = getAiProviderRules() }: { providerRules?: Readonly<AiProviderRules> } = {},
): AiProviderRequest {
  const { mode, providerId, provider } = getActiveAiProvider(settings, providerRules);
  if (mode === 'off')
    return { mode, providerId, endpointType: 'local', url: '', request: null, payload: null };
  const [apiKey, url] = [settings.apiKey.trim(), getProviderEndpoint(settings, provider)];
  if (!apiKey) throw new Error('API key is required for BYOK direct mode.');
  if (!url) throw new Error('OpenAI-compatible base URL is required.');
  if (mode === 'custom' && !settings.model.trim()) throw new Error('Custom AI model is required.');

  // The first name that is not empty wins. In custom mode the check above has already made sure of
  // the settings' own, so the later choices serve the other modes.
  const model = settings.model || prompt.model || provider?.defaultModel || providerRules.defaultModel;
  const payload = buildChatCompletionsPayload({ ...settings, apiKey, model: model.trim() }, prompt);
  // This must come before the body is serialized, because addMetadata changes the payload in
  // place.
  if (mode === 'default' && prompt.metadata) addMetadata(payload, prompt.metadata);
  const headers = { 'Content-Type': 'application/json', Authorization: `Bearer ${apiKey}` };
  const request: ChatRequest = { method: 'POST', headers, body: JSON.stringify(payload) };
  return { mode, providerId, endpointType: 'chat_completions', url, request, payload };
}

/** Whether the settings are complete. Nothing is sent. */
export function checkAiProviderSettings(settings: CallSettings, providerRules = getAiProviderRules()) {
  const { mode, providerId, provider } = getActiveAiProvider(settings, providerRules);
  const verdict = (ok: boolean, message: string) => ({
    ok,
    remote: mode !== 'off',
    mode,
    providerId,
    message,
  });
  if (mode === 'off') return verdict(true, 'local mode');
  if (!settings.apiKey.trim()) return verdict(false, 'missing api key');
  if (!getProviderEndpoint(settings, provider)) return verdict(false, 'missing compatible endpoint');
  return verdict(true, 'settings configured');
}

/**
 * The larger of the two token limits is sent: 1000 from the settings and 2500 from the prompt give
 * 2500, while 9000 would be cut to 8000. A temperature of 0 in the settings is kept, and only an
 * absent one falls back to the prompt's. Where no stream is wanted, the field is left out rather
 * than sent as false.
 */
function buildChatCompletionsPayload(settings: CallSettings, prompt: SentPrompt): ChatCompletionsBody {
  const { max_output_tokens: promptsLimit, response_format } = prompt;
  return {
    model: settings.model,
    messages: promptPayloadToMessages(prompt),
    // A task that needs more than the player's limit would only be cut in the middle, and paid for.
    max_tokens: clamp(Math.max(settings.maxOutputTokens, promptsLimit), 64, 8000),
    temperature: clamp(settings.temperature ?? prompt.temperature, 0, 2),
    ...(response_format && { response_format }),
    ...((settings.stream || settings.apiKey === deployment.aiPlaceholderToken) && { stream: true }),
  };
}

function promptPayloadToMessages({ input }: SentPrompt): ChatCompletionsBody['messages'] {
  // Only empty strings are dropped; an empty object stays and is sent as its JSON text. Any role
  // other than system becomes user.
  return input
    .filter(({ content }) => content !== '')
    .map(({ role, content }) => ({
      role: role === 'system' ? 'system' : 'user',
      content: typeof content === 'string' ? content : JSON.stringify(content),
    }));
}

function addMetadata(body: ChatCompletionsBody, metadata: Partial<AiPromptMetadata>): void {
  // A copy, because the byte count is written into it below and the prompt's own metadata should
  // not change with it.
  body.metadata = copyJson(metadata);
  const { budget } = body.metadata;
  if (!budget) return;
  // The first pass puts a figure in place and the second measures the body that holds it. If a
  // body of 1000 bytes held a 0 here, writing 1000 makes it 1003 bytes long, and the second pass
  // writes 1003.
  budget.bodyBytes = utf8ByteLength(JSON.stringify(body));
  // The figure is part of what it measures.
  budget.bodyBytes = utf8ByteLength(JSON.stringify(body));
}
