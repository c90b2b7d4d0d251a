// Why a request to the AI can fail, and how far it had come.

/** A reply came, but held no usable object. */
const AI_PARSE_REASON_CODES = [
  'provider-content-filter',
  'provider-insufficient-resource',
  'structured-output-truncated',
  'structured-schema-mismatch',
  'invalid-structured-json',
  'empty-provider-content',
] as const;
export type AiParseReasonCode = (typeof AI_PARSE_REASON_CODES)[number];

export const AI_REASON_CODES = [
  // Before anything is sent
  'login-card-required',
  'daily-quota-exceeded',
  'missing-api-key',
  'missing-provider-config',
  'builder-unavailable',
  // Read from the HTTP status, when nobody said more
  'timeout',
  'auth',
  'not-found',
  'ai-request-body-too-large',
  'duplicate-request',
  'rate-limit',
  'provider-server',
  'network',
  // In a stream
  'client-stream-idle-timeout',
  'client-stream-total-timeout',
  'provider-stream-idle-timeout',
  'provider-stream-total-timeout',
  'provider-stream-error',
  'invalid-provider-stream-event',
  // The game server's own refusals
  'unknown-ip',
  'invalid-nickname',
  'blacklist',
  'missing-server-ai-key',
  'missing-server-ai-model',
  'player-input-too-large',
  'dynamic-context-too-large',
  'total-prompt-too-large',
  'oversized-ai-prompt',
  'insufficient-credits',
  // What the game server heard from its provider
  'provider-auth-invalid',
  'model-forbidden',
  'provider-forbidden',
  'model-not-available',
  'provider-bad-request',
  'provider-prompt-too-large',
  'provider-rate-limit',
  'provider-timeout',
  ...AI_PARSE_REASON_CODES,
  // A feature refused the object
  'custom-character-validator-unavailable',
  'invalid-character-draft',
  'missing-oc-source-interpretation',
  'invalid-oc-source-interpretation',
  'invalid-atomic-card-effects',
  'atomic-normalizer-unavailable',
  'oc-effect-interpreter-unavailable',
  'invalid-atomic-resolution-patch',
  'invalid-oc-effect-interpretation',
  'invalid-merged-oc-effect-interpretation',
] as const;
export type AiReasonCode = (typeof AI_REASON_CODES)[number];

export const AI_STAGES = [
  'login-card',
  'quota',
  'preflight',
  'request',
  'response-stream',
  'provider-stream',
  'response-parse',
  'response-validate',
  'semantic-validation',
  'semantic-merge',
  'atomic-standardize',
] as const;
export type AiStage = (typeof AI_STAGES)[number];
