// What foreign callers hand to the published functions, read into the records that the service trusts. What they leave
// out gets its default here, or is refused in words further in.
import { normalizeAiMode } from '../../../game/ai/prompts/providers.ts';
import { normalizeProviderRules } from '../../../game/ai/prompts/read-rules.ts';
import { getAiProviderRules } from '../../../game/ai/prompts/registry.ts';
import type { AiProviderRules } from '../../../game/ai/prompts/types.ts';
import { firstWords } from '../../../game/ai/replies/reply-text.ts';
import { copyJson, isRecord, recordFor, recordOf, recordsOf } from '../../../game/base/json.ts';
import { toNumber } from '../../../game/base/numbers.ts';
import { toSafeText } from '../../../game/base/text.ts';
import type { CallOptions, SendRequest } from './provider.ts';
import type { CallSettings, SentPrompt } from './request.ts';

/**
 * Turns a function with typed arguments into one that takes anything. recordOf makes a record of
 * each argument, readCall fills the three records, and ask receives them in its own order. What
 * ask returns or throws goes straight back to the caller, a promise included.
 */
export function forAnyCaller<Answer>(
  ask: (settings: CallSettings, prompt: SentPrompt, options: CallOptions) => Answer,
) {
  return (settings?: unknown, payload?: unknown, options?: unknown): Answer =>
    ask(...readCall(recordOf(settings), recordOf(payload), recordOf(options)));
}

/** For what is asked of the settings alone. */
export function forAnySettings<Answer>(
  ask: (settings: CallSettings, rules: CallOptions['providerRules']) => Answer,
) {
  // An empty payload goes along, so the settings pass the same reading as in a real call: without
  // a figure of their own they get 8000 output tokens and a temperature of 0.4.
  const answer = forAnyCaller((settings, _prompt, { providerRules }) => ask(settings, providerRules));
  // The rules arrive as a bare second argument here, but readCall looks for them inside the
  // options, hence the wrapping.
  return (settings?: unknown, rules?: unknown): Answer => answer(settings, {}, { providerRules: rules });
}

/** Callers may change what they receive; the registered documents stay as they are. */
export function copied<Given extends unknown[], Answer>(ask: (...given: Given) => Answer) {
  // The answer is copied without being awaited, so only functions that answer at once belong in
  // here.
  return (...given: Given): Answer => copyJson(ask(...given));
}

/**
 * Only a record is normalized; anything else, nothing at all included, means the registered rules.
 */
export const readRules = (rules: unknown): Readonly<AiProviderRules> =>
  isRecord(rules) ? normalizeProviderRules(rules) : getAiProviderRules();

type Written = ReturnType<typeof recordOf>;

function readCall(
  settings: Written,
  payload: Written,
  options: Written,
): [CallSettings, SentPrompt, CallOptions] {
  // These three are taken out because they are read anew below. Left in the rest, a malformed
  // response_format or metadata would slip through, as both are added back only when they pass
  // their test.
  const { input, metadata, response_format, ...rest } = payload;
  const { fetchImpl } = options;
  // Read before the settings, since the mode is normalized against these same rules.
  const providerRules = readRules(options.providerRules);
  // The settings come first, then the payload, then 8000. With 2000 in the settings and 500 in the
  // payload, each record keeps its own figure; with only one of them given, both records carry
  // that one.
  const maxOutputTokens = toNumber(settings.maxOutputTokens, toNumber(payload.max_output_tokens, 8000));
  const temperature = toNumber(payload.temperature, 0.4);
  return [
    {
      ...recordFor(['providerId', 'endpointType', 'baseUrl', 'model', 'apiKey'], (name) =>
        firstWords(settings[name]),
      ),
      aiMode: normalizeAiMode(settings.aiMode, providerRules),
      path: firstWords(settings.path, settings.defaultPath),
      maxOutputTokens,
      temperature: toNumber(settings.temperature, temperature),
      stream: settings.stream === true,
    },
    {
      ...rest,
      model: firstWords(payload.model),
      input: recordsOf(input).map(({ role, content }) => ({
        role: toSafeText(role),
        content: typeof content === 'object' && content ? content : toSafeText(content),
      })),
      max_output_tokens: toNumber(payload.max_output_tokens, maxOutputTokens),
      temperature,
      ...(recordOf(response_format).type === 'json_object' && { response_format: { type: 'json_object' } }),
      ...(isRecord(metadata) && { metadata }),
    },
    {
      providerRules,
      localFallbackText: firstWords(options.localFallbackText),
      includeRaw: options.includeRaw === true,
      ...(typeof fetchImpl === 'function' && { fetchImpl: fetchImpl as SendRequest }),
    },
  ];
}
