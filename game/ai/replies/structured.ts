// The one JSON object that a feature asked for, out of whatever the model sent; or why there is none.
import { isRecord, type JsonRecord, ownEntry, recordOf } from '../../base/json.ts';
import { collectStructuredCandidates } from './candidates.ts';
import { type JsonRepair, type ParsedJson, parseJsonCandidate } from './json-text.ts';
import type { AiParseReasonCode } from './reasons.ts';
import { redactAiDiagnosticText, redactAiSecrets } from './redaction.ts';
import {
  firstWords,
  getAiResponseFinishReason,
  getAiResponseMessage,
  parseProviderText,
} from './reply-text.ts';

export interface StructuredReplyOptions {
  /**
   * Empty accepts an object of whatever schema.
   */
  expectedSchema?: string;
  allowRepair?: boolean;
  /**
   * When false, an object that could be read is accepted even from a reply that was cut.
   */
  rejectTruncated?: boolean;
  excerptLength?: number;
}

export interface AiResponseDiagnostics {
  schema: 'vesk.ai-response-diagnostics.v1';
  status: 'parsed' | 'repaired' | 'rejected';
  reasonCode: AiParseReasonCode | '';
  expectedSchema: string;
  actualSchema: string;
  finishReason: string;
  truncated: boolean;
  emptyContent: boolean;
  provider: string;
  model: string;
  responseId: string;
  contentLength: number;
  reasoningLength: number;
  selectedKind: string;
  repairs: JsonRepair[];
  attemptCount: number;
  attempts: { kind: string; ok: boolean; repair: string; error: string }[];
  safeExcerpt: string;
}

/**
 * Check `ok` before using `value`: a rejected reply may still carry the best object found, for
 * instance one of another schema or one from a truncated reply.
 */
export type StructuredReply =
  | { ok: true; value: JsonRecord; diagnostics: AiResponseDiagnostics }
  | {
      ok: false;
      value: JsonRecord | null;
      diagnostics: AiResponseDiagnostics & { reasonCode: AiParseReasonCode };
    };

interface Attempt {
  kind: string;
  /**
   * What the place where the text was found is worth; scoreStructuredValue adds what the object
   * itself is worth.
   */
  baseScore: number;
  parsed: ParsedJson;
}

/** A provider that stopped for one of these reasons has not answered, whatever it had written by then. */
const TERMINAL_FINISH_REASONS: Readonly<Record<string, AiParseReasonCode>> = {
  content_filter: 'provider-content-filter',
  insufficient_system_resource: 'provider-insufficient-resource',
};
/**
 * Limits the listed attempts alone; `attemptCount` still has the full number.
 */
const KEPT_ATTEMPTS = 12;

export function parseStructuredAiResponseDetailed(
  data: unknown,
  options: StructuredReplyOptions = {},
): StructuredReply {
  const { expectedSchema = '', allowRepair = true, rejectTruncated = true, excerptLength } = options;
  const reply = recordOf(data);
  const { candidates, firstText, sawUnclosedObject } = collectStructuredCandidates(data);
  const attempts = candidates.map((one) => ({ ...one, parsed: parseJsonCandidate(one.text, allowRepair) }));
  // The direct object stands first and so wins a tie. It is no parsed text, so it appears in
  // neither `attempts` nor `attemptCount`.
  const best = selectMatch([...directObject(data), ...attempts], expectedSchema);

  const rawText = firstText || parseProviderText(data);
  const finishReason = getAiResponseFinishReason(data);
  // Two signs of a cut: the provider says it ran out of length, or the candidates held an object
  // that never closed.
  const truncated = finishReason === 'length' || sawUnclosedObject;
  const terminalReason = ownEntry(TERMINAL_FINISH_REASONS, finishReason);
  // An object without any schema counts as another schema too, once one is expected.
  const isOtherSchema = best !== undefined && expectedSchema !== '' && best.value.schema !== expectedSchema;
  // Built before the verdict, so that both outcomes report the same figures. The status and the
  // empty reason here hold for success; a rejection overwrites both below.
  const diagnostics: AiResponseDiagnostics = {
    schema: 'vesk.ai-response-diagnostics.v1',
    status: best?.repairs.length ? 'repaired' : 'parsed',
    reasonCode: '',
    expectedSchema,
    actualSchema: redactAiSecrets(firstWords(best?.value.schema)),
    finishReason,
    truncated,
    emptyContent: rawText.trim() === '',
    provider: firstWords(reply.provider),
    model: firstWords(reply.model),
    responseId: redactAiDiagnosticText(firstWords(reply.id, reply.requestId), 100),
    contentLength: rawText.length,
    reasoningLength: firstWords(getAiResponseMessage(data).reasoning_content, reply.reasoning_content).length,
    selectedKind: best?.kind ?? '',
    repairs: best?.repairs ?? [],
    attemptCount: attempts.length,
    attempts: attempts.slice(0, KEPT_ATTEMPTS).map(describeAttempt),
    safeExcerpt: redactAiDiagnosticText(rawText, excerptLength),
  };
  // Finding an object is not enough. A filtered reply is refused even if its JSON is complete, and
  // so is a truncated one unless the caller allows it, because an object that parses may still
  // lack its end.
  if (best && !terminalReason && !isOtherSchema && !(truncated && rejectTruncated))
    return { ok: true, value: best.value, diagnostics };
  // The provider's own reason for stopping outranks what was found in the text.
  const reasonCode = terminalReason ?? whyRejected(diagnostics, isOtherSchema);
  return {
    ok: false,
    value: best?.value ?? null,
    diagnostics: { ...diagnostics, status: 'rejected', reasonCode },
  };
}

/** The reply with the object's members laid over it, or with the reason why it has none. */
export function parseStructuredAiResponse(data: unknown, options?: StructuredReplyOptions): JsonRecord {
  const { ok, value, diagnostics } = parseStructuredAiResponseDetailed(data, options);
  const found = ok ? value : { structuredParseError: diagnostics.reasonCode };
  // The order of the spreads decides who wins: a `text` in the object replaces the reply's `text`,
  // and the diagnostics come last so that neither can replace them.
  return { ...recordOf(data), ...found, structuredDiagnostics: diagnostics };
}

/** A server may answer with the object itself. */
function directObject(data: unknown): Attempt[] {
  // One of these four members, if truthy, marks the object itself; an ordinary envelope with
  // `choices` alone gives no attempt here.
  if (!isRecord(data) || !(data.schema || data.suggestion || data.analysis || data.influence)) return [];
  return [{ kind: 'direct-object', baseScore: 120, parsed: { ok: true, value: data, repairs: [] } }];
}

/** Among equals, the one found first. */
function selectMatch(attempts: readonly Attempt[], expectedSchema: string) {
  // Texts that did not parse drop out here. The sort is stable, which keeps equals in the order
  // they were found, and without a match the result is undefined.
  const matches = attempts.flatMap(({ kind, baseScore, parsed }) =>
    parsed.ok
      ? [{ ...parsed, kind, score: baseScore + scoreStructuredValue(parsed.value, expectedSchema) }]
      : [],
  );
  return matches.sort((one, other) => other.score - one.score)[0];
}

/**
 * The expected schema weighs most: with it an object has at least 100 + 10 = 110, while one of
 * another schema reaches at most 30 + 20 + 10 = 60. A wrong one therefore needs a base score more
 * than 50 higher to win.
 */
function scoreStructuredValue(value: JsonRecord, expectedSchema: string): number {
  return (
    (expectedSchema && value.schema === expectedSchema ? 100 : 0) +
    (value.suggestion ? 30 : 0) +
    (value.analysis || value.influence ? 20 : 0) +
    (value.schema ? 10 : 0)
  );
}

/**
 * Goes from cause to symptom: a cut can itself leave the object broken or the content empty, so it
 * is named first. Invalid JSON is what remains when nothing else explains the failure.
 */
function whyRejected(found: AiResponseDiagnostics, isOtherSchema: boolean): AiParseReasonCode {
  if (found.truncated) return 'structured-output-truncated';
  if (isOtherSchema) return 'structured-schema-mismatch';
  return found.emptyContent ? 'empty-provider-content' : 'invalid-structured-json';
}

/**
 * An error is cut at the first comma that leads into a quotation, so `Unexpected token 'x',
 * ..."{"a": x}" is not valid JSON` leaves `Unexpected token 'x'`. What remains is redacted as
 * well.
 */
function describeAttempt({ kind, parsed }: Attempt): AiResponseDiagnostics['attempts'][number] {
  if (parsed.ok) return { kind, ok: true, repair: parsed.repairs.join(',') || 'none', error: '' };
  // The parser quotes a few letters around the fault, which may be half a key that no pattern knows.
  const error = redactAiDiagnosticText(parsed.error.replace(/,\s*(\.\.\.)?"[\s\S]*$/, ''), 120);
  return { kind, ok: false, repair: '', error };
}
