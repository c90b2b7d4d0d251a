// Every failure of the AI travels as one error, which says why and at what stage.
import type { OcInterpretationValidation } from '../../authoring/interpretation/validation.ts';
import { describeError } from '../../base/errors.ts';
import { isRecord, type JsonRecord, recordOf } from '../../base/json.ts';
import { memberOf } from '../../base/lists.ts';
import { toNumber } from '../../base/numbers.ts';
import { AI_BUDGET_FIGURES, type AiServerBudget } from '../types.ts';
import { AI_REASON_CODES, AI_STAGES, type AiReasonCode, type AiStage } from './reasons.ts';
import type { AiResponseDiagnostics } from './structured.ts';

/** What a server's reply can say about a failure. */
export interface AiServerFailure {
  reasonCode?: AiReasonCode;
  stage?: AiStage;
  requestId?: string;
  provider?: string;
  model?: string;
  retryAfterMs?: number;
  promptTokens?: number;
  promptTokenLimit?: number;
  budget?: AiServerBudget;
  action?: string;
}

export interface AiFailureDetails extends AiServerFailure {
  status?: number;
  providerId?: string;
  timeoutMs?: number;
  timeoutKind?: '' | 'idle' | 'total' | 'consumer-cancelled';
  streamActivity?: 'request-start' | 'response-headers' | 'stream-chunk' | 'stream-complete';
  serverProxy?: boolean;
  /** The server's whole reply. It is foreign: `readAiServerFailure` says what of it can be trusted. */
  data?: JsonRecord;
  /** A safe excerpt of what the model wrote. */
  sample?: string;
  diagnostics?: AiResponseDiagnostics;
  detail?: string;
  validationErrors?: readonly unknown[];
  semanticValidation?: OcInterpretationValidation;
  dailyLimit?: number;
  dailyUsage?: number;
  timezone?: string;
}

export type AiProviderError = Error & AiFailureDetails;

export const AI_LOGIN_REQUIRED_MESSAGE = '登陆后才能使用AI功能哦';
export const AI_DAILY_LIMIT_MESSAGE = '今日额度达到上限，请等待明日游玩，用东八区为换日基准。';

export function createAiProviderError(message: string, details: AiFailureDetails = {}): AiProviderError {
  return Object.assign(new Error(message || 'AI Provider request failed.'), details);
}

/** Whatever was caught, as a failure whose fields can be asked for. An error stays the same error. */
export function asAiProviderError(caught: unknown): AiProviderError {
  return caught instanceof Error ? caught : createAiProviderError(describeError(caught));
}

/** The fixed words of the gates before a request. A card that the server refuses has passed them, and hears the server. */
export function gateMessageOf({ reasonCode, status }: AiFailureDetails): string {
  if (reasonCode === 'daily-quota-exceeded') return AI_DAILY_LIMIT_MESSAGE;
  return reasonCode === 'login-card-required' && !status ? AI_LOGIN_REQUIRED_MESSAGE : '';
}

export function isAbortedRequest(error: Error): boolean {
  return error.name === 'AbortError';
}

/** Fills a failure in: from the caller, then from the server's reply, and last from its status. */
export function decorateAiProviderError(caught: unknown, details: AiFailureDetails = {}): AiProviderError {
  const error = Object.assign(asAiProviderError(caught), details);
  const own: JsonRecord = { ...error };
  const told = Object.entries(readAiServerFailure(error.data)).filter(([field]) => !own[field]);
  Object.assign(error, Object.fromEntries(told));
  const reasonCode = error.reasonCode ?? INFERRED_REASONS.find(([, applies]) => applies(error))?.[0];
  return reasonCode ? Object.assign(error, { reasonCode }) : error;
}

/** The fields that the reply fills. A reason or a stage that we do not know is left out: the status speaks then. */
export function readAiServerFailure(reply: unknown): AiServerFailure {
  const sent = recordOf(reply);
  const failure: AiServerFailure = {};
  const reasonCode = memberOf(AI_REASON_CODES, sent.reasonCode);
  const stage = memberOf(AI_STAGES, sent.stage);
  if (reasonCode) failure.reasonCode = reasonCode;
  if (stage) failure.stage = stage;
  for (const field of ['requestId', 'provider', 'model', 'action'] as const) {
    const value = sent[field];
    if (typeof value === 'string' && value) failure[field] = value;
  }
  for (const field of ['retryAfterMs', 'promptTokens', 'promptTokenLimit'] as const)
    if (toNumber(sent[field])) failure[field] = toNumber(sent[field]);
  if (isRecord(sent.budget)) failure.budget = readAiServerBudget(sent.budget);
  return failure;
}

export function readAiServerBudget(value: unknown): AiServerBudget {
  const budget: AiServerBudget = {};
  for (const figure of AI_BUDGET_FIGURES) {
    const amount = toNumber(recordOf(value)[figure], Number.NaN);
    if (!Number.isNaN(amount)) budget[figure] = amount;
  }
  return budget;
}

const INFERRED_REASONS: readonly (readonly [AiReasonCode, (error: AiProviderError) => boolean])[] = [
  ['timeout', isAbortedRequest],
  ['auth', ({ status }) => status === 401 || status === 403],
  ['not-found', ({ status }) => status === 404],
  ['ai-request-body-too-large', ({ status }) => status === 413],
  ['timeout', ({ status }) => status === 408 || status === 504],
  ['duplicate-request', ({ status, message }) => status === 409 || /duplicate-ai-request/i.test(message)],
  ['rate-limit', ({ status }) => status === 429],
  ['provider-server', ({ status = 0 }) => status >= 500],
  ['network', ({ message }) => /failed to fetch|network|cors/i.test(message)],
];
