// A call to a provider as the game makes it: counted, watched, and sent in the name of the card and the device.
import { AI_PROXY_PATH } from '../../../game/ai/credits.ts';
import { asAiProviderError } from '../../../game/ai/replies/error.ts';
import { firstWords } from '../../../game/ai/replies/reply-text.ts';
import { recordOf } from '../../../game/base/json.ts';
import { DeviceIdentityModule } from '../../platform/device-identity.ts';
import { announce } from '../../platform/page-events.ts';
import { AI_REQUEST_TIMEOUT_MS, AI_STREAM_IDLE_TIMEOUT_MS, AI_STREAM_TOTAL_TIMEOUT_MS } from '../limits.ts';
import { buildAiGovernanceHeaders } from './identity.ts';
import { createAiIdleTimeoutFetch } from './monitor.ts';
import { type AiProviderResponse, type SendRequest, sendOpenAiCompatibleChatRequest } from './provider.ts';
import { isServerProxyAiSettings } from './provider-settings.ts';
import { recordAiDailyCall } from './quota.ts';
import type { CallSettings, ChatRequest, SentPrompt } from './request.ts';
import { requestIdOf } from './stream.ts';

export async function callAiProviderWithTimeout(
  settings: CallSettings,
  prompt: SentPrompt,
  options: { promptTemplateId: string; timeoutMs?: number; signal?: AbortSignal | undefined },
): Promise<AiProviderResponse> {
  const { promptTemplateId, timeoutMs = AI_REQUEST_TIMEOUT_MS, signal } = options;
  signal?.throwIfAborted();
  recordAiDailyCall();
  const asked = {
    templateId: promptTemplateId,
    context: prompt.input[1]?.content ?? {},
    model: prompt.model,
  };
  const isForOurProxy = isServerProxyAiSettings(settings);
  const governance = buildAiGovernanceHeaders(asked, isForOurProxy);
  let requestId = '';
  const sendGoverned: SendRequest = async (url, request) => {
    const headers = { ...governance, ...(await deviceHeaders(url, request)) };
    const response = await (isForOurProxy ? sendWith : sendAbroad)(headers, url, request);
    requestId = requestIdOf(response.headers);
    return response;
  };
  const limits = {
    // A player's own endpoint may write everything before it says anything.
    ...(!isForOurProxy && { firstTimeoutMs: timeoutMs }),
    idleTimeoutMs: Math.min(timeoutMs, AI_STREAM_IDLE_TIMEOUT_MS),
    totalTimeoutMs: Math.max(timeoutMs, AI_STREAM_TOTAL_TIMEOUT_MS),
  };
  const monitor = createAiIdleTimeoutFetch(sendGoverned, limits, signal);
  try {
    return await sendOpenAiCompatibleChatRequest(settings, prompt, { fetchImpl: monitor.fetchImpl });
  } catch (caught) {
    const error = asAiProviderError(caught);
    const timeoutKind = monitor.getTimeoutKind();
    error.timeoutMs = monitor.getIdleLimitMs();
    error.timeoutKind = timeoutKind;
    error.streamActivity = monitor.getStreamActivity();
    // The message of a stream that stalled asks the player for it.
    error.requestId ||= requestId;
    // Told by the monitor, not by the error: a browser reports some aborted bodies as failed fetches. An error with a
    // status is an earlier refusal, and counts.
    if (!error.status && (timeoutKind === 'idle' || timeoutKind === 'total')) {
      error.reasonCode = `client-stream-${timeoutKind}-timeout`;
      error.stage = 'response-stream';
    }
    throw error;
  } finally {
    monitor.dispose();
  }
}

type Send = (headers: Record<string, string>, ...request: Parameters<SendRequest>) => Promise<Response>;

const sendWith: Send = (headers, url, request) =>
  fetch(url, { ...request, headers: { ...request.headers, ...headers } });

/** By host, whether it lets our headers through. The ping finds out, before anything is paid for. */
const takesOurHeaders = new Map<string, boolean>();

/** Many endpoints let a page send only the usual headers. The browser does not say so: the request just fails. */
const sendAbroad: Send = async (headers, url, request) => {
  const { host } = new URL(url);
  if (takesOurHeaders.get(host) === false) return fetch(url, request);
  try {
    const response = await sendWith(headers, url, request);
    takesOurHeaders.set(host, true);
    return response;
  } catch (error) {
    if (takesOurHeaders.has(host) || request.signal?.aborted) throw error;
    const response = await fetch(url, request);
    takesOurHeaders.set(host, false);
    return response;
  }
};

/** A device that cannot prove itself asks without a proof. */
async function deviceHeaders(url: string, { method, body }: ChatRequest): Promise<Record<string, string>> {
  const path = new URL(url, window.location.href).pathname;
  if (path !== AI_PROXY_PATH) return {};
  try {
    const { requestId, assertion } = await DeviceIdentityModule.authorizeAiRequest({ method, path, body });
    return { 'X-VESK-Device-Request-ID': requestId, 'X-VESK-Device-Assertion': assertion };
  } catch (error) {
    const reasonCode = firstWords(recordOf(error).reasonCode, 'device-ai-proof-failed');
    announce('vesk-device-ai-proof-failed', { reasonCode });
    return {};
  }
}

declare module '../../platform/page-events.ts' {
  interface PageEvents {
    'vesk-device-ai-proof-failed': { reasonCode: string };
  }
}
