// One request to a provider and its reply, streamed or whole, in one form.
import { buildLocalMechanicExplanationFallback } from '../../../game/ai/prompts/local-texts.ts';
import { normalizeAiMode } from '../../../game/ai/prompts/providers.ts';
import type { AiProviderRules } from '../../../game/ai/prompts/types.ts';
import {
  asAiProviderError,
  createAiProviderError,
  readAiServerFailure,
} from '../../../game/ai/replies/error.ts';
import {
  firstWords,
  getAiResponseFinishReason,
  getAiResponseMessage,
  parseProviderText,
} from '../../../game/ai/replies/reply-text.ts';
import { isGiven, isRecord, type JsonRecord, parseJson, recordOf } from '../../../game/base/json.ts';
import { toNumber } from '../../../game/base/numbers.ts';
import { loadedCard } from '../../login-card/session/session.ts';
import { announce } from '../../platform/page-events.ts';
import { buildAiProviderRequest, type CallSettings, type ChatRequest, type SentPrompt } from './request.ts';
import { parseOpenAiEventStream } from './stream.ts';

export type SendRequest = (url: string, request: ChatRequest & { signal?: AbortSignal }) => Promise<Response>;

export interface CallOptions {
  /** In place of the registered ones. */
  providerRules?: Readonly<AiProviderRules>;
  fetchImpl?: SendRequest;
  localFallbackText?: string;
  includeRaw?: boolean;
}

export interface AiProviderResponse {
  provider: string;
  model: string;
  pipeline: string;
  id: string;
  finishReason: string;
  text: string;
  usage: JsonRecord | null;
  veskResponseMeta: JsonRecord | null;
  reasoningLength: number;
  raw?: unknown;
  /** The reply as it came. */
  response: Readonly<JsonRecord>;
}

/** With the AI off, the answer is made here. */
export async function callAiProvider(settings: CallSettings, prompt: SentPrompt, options: CallOptions = {}) {
  if (normalizeAiMode(settings.aiMode, options.providerRules) !== 'off')
    return sendOpenAiCompatibleChatRequest(settings, prompt, options);
  const text = options.localFallbackText || buildLocalMechanicExplanationFallback(prompt);
  return { provider: 'off', localFallback: true, text, usage: null };
}

export async function sendOpenAiCompatibleChatRequest(
  settings: CallSettings,
  prompt: SentPrompt,
  options: CallOptions = {},
): Promise<AiProviderResponse> {
  try {
    return await askOnce(settings, prompt, options);
  } catch (caught) {
    const { status, message } = asAiProviderError(caught);
    // Perhaps it does not stream. Whatever else it refuses, it will refuse again.
    if (!settings.stream || (status !== 400 && status !== 422)) throw caught;
    return askOnce({ ...settings, stream: false }, prompt, options).catch((second: unknown) => {
      // The first reason counts, unless it was the stream or none was given.
      throw /\bstream|流式|^HTTP \d+$/i.test(message) ? second : caught;
    });
  }
}

async function askOnce(
  settings: CallSettings,
  prompt: SentPrompt,
  options: CallOptions,
): Promise<AiProviderResponse> {
  const { fetchImpl = fetch, includeRaw = false } = options;
  const { url, request, providerId, mode } = buildAiProviderRequest(settings, prompt, options);
  if (!request) throw new Error(`Unsupported AI mode: ${mode}`);
  const payer = loadedCard();
  const reply = await readReply(await fetchImpl(url, request), () => loadedCard() === payer);
  return normalizeAiProviderResponse(reply, { provider: providerId || mode, includeRaw });
}

export function normalizeAiProviderResponse(
  data: unknown,
  { provider = '', includeRaw = false } = {},
): AiProviderResponse {
  const reply = recordOf(data);
  return {
    provider,
    model: firstWords(reply.model),
    pipeline: firstWords(reply.pipeline),
    id: firstWords(reply.id),
    finishReason: getAiResponseFinishReason(reply),
    text: parseProviderText(data),
    usage: isRecord(reply.usage) ? reply.usage : null,
    veskResponseMeta: isRecord(reply.veskResponseMeta) ? reply.veskResponseMeta : null,
    reasoningLength: firstWords(getAiResponseMessage(reply).reasoning_content).length,
    ...(includeRaw && { raw: reply.raw ?? reply }),
    response: reply,
  };
}

/** What the reply says of credits is not for a card that has been read since. */
async function readReply(response: Response, isPayerHere: () => boolean): Promise<Readonly<JsonRecord>> {
  if (!response.ok) refuse(response.status, recordOf(parseJson(await response.text())), isPayerHere());
  const { reply, isStream } = await readBody(response);
  const { remaining } = recordOf(reply.credits);
  if (isGiven(remaining) && isPayerHere())
    announce('vesk-ai-credits-charged', { remaining: toNumber(remaining) });
  else if (isGiven(remaining) || isStream) announce('vesk-ai-credits-charged', { refreshRequired: true });
  return reply;
}

/** Some endpoints call their stream a text, or JSON. A body that is neither is an empty reply. */
async function readBody(response: Response): Promise<{ reply: Readonly<JsonRecord>; isStream: boolean }> {
  if (/text\/event-stream/i.test(response.headers.get('content-type') ?? ''))
    return { reply: await parseOpenAiEventStream(response), isStream: true };
  const text = await response.text();
  const whole = recordOf(parseJson(text));
  // Some refuse under status 200. The reader of streams tells what they say.
  const { error, message } = whole;
  const isRefusal = error && firstWords(error, recordOf(error).message, message) && !parseProviderText(whole);
  const isStream = /^\s*(?:data|event|id)?:/.test(text);
  const reply = isStream || isRefusal ? await parseOpenAiEventStream(new Response(text, response)) : whole;
  return { reply, isStream };
}

function refuse(status: number, data: Readonly<JsonRecord>, isPayerHere: boolean): never {
  const told = readAiServerFailure(data);
  if (status === 402 && told.reasonCode === 'insufficient-credits' && isPayerHere)
    announce('vesk-ai-credits-insufficient', told);
  const message = firstWords(data.error, recordOf(data.error).message, data.message, data.detail, data.msg);
  throw createAiProviderError(message || `HTTP ${status}`, { ...told, status, data });
}

declare module '../../platform/page-events.ts' {
  interface PageEvents {
    'vesk-ai-credits-charged': { remaining?: number; refreshRequired?: true };
    /** From the proxy's refusal, or from the workbench, which reckons before it asks. */
    'vesk-ai-credits-insufficient': {
      reasonCode?: string;
      required?: number;
      available?: number;
      trigger?: Element;
    };
  }
}
