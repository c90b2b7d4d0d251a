// The one road from a feature to a model: a card, the day's quota, the prompt, the call, and a note of how it went.
import { buildLocalAiFallbackText } from '../../../game/ai/prompts/fallback-texts.ts';
import type { AiPromptOptions } from '../../../game/ai/prompts/payload.ts';
import {
  type AiProviderError,
  asAiProviderError,
  createAiProviderError,
  decorateAiProviderError,
} from '../../../game/ai/replies/error.ts';
import { redactAiFailureText } from '../../../game/ai/replies/redaction.ts';
import type { AiPromptPayload, AiProviderSettings, AiResult, AiTemplateId } from '../../../game/ai/types.ts';
import { AI_PROVIDER_PREFLIGHT_TIMEOUT_MS, AI_REQUEST_TIMEOUT_MS } from '../limits.ts';
import { recordLocalAiDiagnostic } from './diagnostics.ts';
import { assertLoginCardForAi } from './identity.ts';
import { buildAiPromptPayload } from './payload.ts';
import { testAiProviderReachability } from './preflight.ts';
import { getAiProviderSettingsForTemplate, isServerProxyAiSettings } from './provider-settings.ts';
import { assertAiDailyQuotaAvailable } from './quota.ts';
import { localResult, providerResult } from './results.ts';
import { callAiProviderWithTimeout } from './transport.ts';

export interface AiRequestOptions extends AiPromptOptions {
  timeoutMs?: number;
  preflightTimeoutMs?: number;
  /** False spares the player's own endpoint the ping. */
  preflight?: boolean;
  /** Without it, a model that does not answer gives a local result. */
  throwOnRemoteFailure?: boolean;
  /** In place of the template's own. */
  localFallbackText?: string;
  /** Aborted once nobody needs the answer any more. It is then neither paid for nor noted. */
  signal?: AbortSignal | undefined;
}

/**
 * Everything about one request, gathered once, so that the running and both kinds of note work
 * from the same settings and payload.
 */
interface Errand {
  templateId: AiTemplateId;
  context: object;
  options: AiRequestOptions;
  settings: AiProviderSettings;
  payload: AiPromptPayload;
}

/** Who asks what is already being asked shares its outcome, and pays nothing. */
const aiPendingRequestMap = new Map<string, Promise<AiResult>>();

/**
 * Login card and quota are checked first, for those too who will only join a pending request. A
 * refusal there rejects the promise before a prompt is built, and it leaves no diagnostic, since
 * notes are taken only in runAndRecord.
 */
export async function requestAiGoverned(
  templateId: AiTemplateId,
  context: object,
  options: AiRequestOptions = {},
): Promise<AiResult> {
  assertLoginCardForAi();
  assertAiDailyQuotaAvailable();
  const settings = getAiProviderSettingsForTemplate(templateId);
  const payload = buildAiPromptPayload(templateId, context, { ...options, providerSettings: settings });
  // The key is plain JSON, so the order of the context's fields counts: {a, b} and {b, a} are two
  // requests. The options are not part of it; whoever joins gets the outcome under the first
  // asker's timeout and fallback text.
  const key = JSON.stringify({ templateId, context, model: payload.model });
  // Nothing is awaited between this look-up and the entry made by share, so two callers in a row
  // cannot both start the same request.
  return (
    aiPendingRequestMap.get(key) ??
    share(key, runAndRecord({ templateId, context, options, settings, payload }), options.signal)
  );
}

/** Until it has ended, or its asker has dropped it: whoever asks again after that still wants an answer. */
function share(key: string, answer: Promise<AiResult>, signal?: AbortSignal): Promise<AiResult> {
  const forget = (): void => {
    // After an abort, a new request may already stand under this key. The comparison keeps the end
    // of the old one from removing it.
    if (aiPendingRequestMap.get(key) === outcome) aiPendingRequestMap.delete(key);
  };
  // The map holds the promise that finally returns, not the answer itself, since forget compares
  // with exactly that one. forget runs only later, when outcome has long been assigned.
  const outcome = answer.finally(forget);
  aiPendingRequestMap.set(key, outcome);
  signal?.addEventListener('abort', forget);
  return outcome;
}

/**
 * Notes how the errand ended and passes the result or the original error on. A local text counts
 * as a result here; only what run throws is noted as a failure.
 */
async function runAndRecord(errand: Errand): Promise<AiResult> {
  try {
    const result = await run(errand);
    recordSuccess(errand, result);
    return result;
  } catch (error) {
    if (!errand.options.signal?.aborted) recordFailure(errand, asAiProviderError(error));
    throw error;
  }
}

async function run(errand: Errand): Promise<AiResult> {
  const { templateId, context, options, settings, payload } = errand;
  // Either throws the failure or answers with a local text. An exceeded daily quota is thrown even
  // if the caller did not ask for errors, and without a failure, as with the mode "off", there is
  // nothing to throw.
  const fallBack = (reason: string, failure?: AiProviderError): AiResult => {
    if (failure && (options.throwOnRemoteFailure || failure.reasonCode === 'daily-quota-exceeded'))
      throw failure;
    // An empty fallback text counts as none, and the template's own is built.
    const text = options.localFallbackText || buildLocalAiFallbackText(templateId, context);
    return localResult(settings, payload, text, reason);
  };
  const { aiMode, apiKey, baseUrl, providerId, model } = settings;
  // Only makes the error; whether it is thrown is left to fallBack.
  const incomplete = (message: string, reasonCode: 'missing-api-key' | 'missing-provider-config') =>
    createAiProviderError(message, { reasonCode, stage: 'preflight', providerId, model });

  // Comes before the checks of key and address, because a service that is switched off needs
  // neither.
  if (aiMode === 'off') return fallBack('mode:off');
  if (!apiKey) return fallBack('missing-byok-key', incomplete('missing api key', 'missing-api-key'));
  if (!baseUrl || !model)
    return fallBack(
      'missing-compatible-provider-config',
      incomplete('missing compatible provider config', 'missing-provider-config'),
    );
  // The await matters: a promise returned without it would reject outside this try, and no
  // fallback would follow.
  try {
    return await askProvider(errand);
  } catch (caught) {
    // What the error already knows goes first. A failed ping keeps its stage "preflight" and its
    // own shorter or longer limit; the defaults fill in only what is missing.
    const { stage = 'request', timeoutMs = options.timeoutMs ?? AI_REQUEST_TIMEOUT_MS } =
      asAiProviderError(caught);
    const serverProxy = isServerProxyAiSettings(settings);
    const failure = decorateAiProviderError(caught, { stage, providerId, model, serverProxy, timeoutMs });
    // A status of 429 gives "HTTP 429". Without a status the message is used, redacted first
    // because the reason ends up in the result and in the diagnostics.
    const reason = failure.status ? `HTTP ${failure.status}` : redactAiFailureText(failure.message);
    return fallBack(reason || 'provider-failed', failure);
  }
}

async function askProvider({ templateId, options, settings, payload }: Errand): Promise<AiResult> {
  const {
    preflight,
    preflightTimeoutMs = AI_PROVIDER_PREFLIGHT_TIMEOUT_MS,
    timeoutMs = AI_REQUEST_TIMEOUT_MS,
    signal,
  } = options;
  // Only the custom mode is pinged, and leaving the option out means yes. A failed ping throws, so
  // the real prompt is not sent.
  if (settings.aiMode === 'custom' && preflight !== false)
    await testAiProviderReachability(settings, { timeoutMs: preflightTimeoutMs, signal });
  const answer = await callAiProviderWithTimeout(settings, payload, {
    promptTemplateId: templateId,
    timeoutMs,
    signal,
  });
  return providerResult(answer, payload, settings);
}

/**
 * A local text is noted as ok too; its stage "local-fallback" and status 0 tell it from a model's
 * answer, which is noted with 200.
 */
function recordSuccess({ templateId, payload }: Errand, result: AiResult): void {
  recordLocalAiDiagnostic({
    task: templateId,
    ok: true,
    requestId: result.requestId,
    stage: result.localFallback ? 'local-fallback' : 'provider-complete',
    reasonCode: result.fallbackReason,
    status: result.localFallback ? 0 : 200,
    provider: result.provider,
    model: result.model || payload.model,
    budget: result.budget ?? payload.metadata.budget,
  });
}

/**
 * The error's own details go before those of the settings and the payload. For provider and model
 * an empty string counts as missing too, so the note falls back to the configured provider, then
 * to the mode.
 */
function recordFailure({ templateId, settings, payload }: Errand, error: AiProviderError): void {
  recordLocalAiDiagnostic({
    task: templateId,
    ok: false,
    requestId: error.requestId,
    stage: error.stage ?? 'request',
    reasonCode: error.reasonCode ?? error.data?.reasonCode,
    status: error.status,
    provider: error.provider || settings.providerId || settings.aiMode,
    model: error.model || payload.model,
    budget: error.budget ?? payload.metadata.budget,
  });
}
