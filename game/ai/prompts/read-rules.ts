// The door for the provider rules. Nothing is refused: what is missing or malformed takes its built-in value.
import { isRecord, keysOf, ownEntry, recordFor, recordOf } from '../../base/json.ts';
import { clamp, toNumber } from '../../base/numbers.ts';
import { dictionary, number, type Shape, text, truth } from '../../base/shape.ts';
import { toSafeTexts } from '../../base/text.ts';
import { AI_MODES, type AiMode, readAiMode } from '../modes.ts';
import { firstWords } from '../replies/reply-text.ts';
import { defaultProviderRules as builtIn, OWN_PROVIDER, SERVER_PROVIDER } from './built-in/rules.ts';
import type { AiModeRule, AiProviderConfig, AiProviderRules, AiTaskRoute, AiTokenBudget } from './types.ts';

/**
 * The part of the rules that a provider is chosen from. It is settled first, because the modes are
 * read with it while the full rules do not exist yet.
 */
type ProviderChoice = Pick<AiProviderRules, 'defaultProviderId' | 'providers'>;

/**
 * `unreadable` stands in for a value that is stated but is no number. A field that is not stated
 * takes the built-in budget instead, and both are then held between min and max.
 */
const BUDGET_RANGES: Readonly<Record<keyof AiTokenBudget, { min: number; max: number; unreadable: number }>> =
  {
    maxPromptTokens: { min: 500, max: 30_000, unreadable: 10_000 },
    maxOutputTokens: { min: 64, max: 8000, unreadable: 8000 },
    recentLogLimit: { min: 1, max: 60, unreadable: 12 },
    maxCardSummary: { min: 1, max: 60, unreadable: 10 },
    maxActionSummary: { min: 1, max: 60, unreadable: 10 },
    maxDomainSummary: { min: 1, max: 30, unreadable: 6 },
    maxFeedbackLogEntries: { min: 1, max: 120, unreadable: 30 },
  };

/**
 * Used when the rules' favourite does not serve the mode. Being keyed by AiMode, it has to gain an
 * entry whenever a mode is added.
 */
const USUAL_PROVIDERS: Readonly<Record<AiMode, string>> = {
  off: '',
  default: SERVER_PROVIDER.providerId,
  custom: OWN_PROVIDER.providerId,
};

export function normalizeProviderRules(document: unknown): AiProviderRules {
  const written = recordOf(document);
  // A written list replaces the built-in providers whole, even when it is empty; only something
  // that is no array brings them back. Entries without an id are dropped, as nothing could look
  // them up.
  const choice: ProviderChoice = {
    defaultProviderId: firstWords(written.defaultProviderId).trim() || builtIn.defaultProviderId,
    providers: Array.isArray(written.providers)
      ? written.providers.map(normalizeProviderConfig).filter(({ providerId }) => providerId)
      : builtIn.providers,
  };
  const tokenBudget = recordFor(keysOf(BUDGET_RANGES), (field) => {
    const stated = recordOf(written.tokenBudget)[field] ?? builtIn.tokenBudget[field];
    const { min, max, unreadable } = BUDGET_RANGES[field];
    // For maxPromptTokens a written 50,000 becomes 30,000, 100 becomes 500, and a word that is no
    // number becomes 10,000.
    return clamp(toNumber(stated || written[field], unreadable), min, max);
  });
  // The order of the spreads matters. `fitting` lets fields through that it has no shape for,
  // among them raw `modes`, `providers` and `tokenBudget`, and the checked values further down
  // must overwrite those. The budget is laid out twice, under tokenBudget and at the top level,
  // where the trimming and the payload read it.
  return {
    ...builtIn,
    ...fitting(written, { version: text, status: text, defaultModel: text, privacy: dictionary(truth) }),
    defaultMode: readAiMode(written.defaultMode) ?? builtIn.defaultMode,
    ...choice,
    modes: recordFor(AI_MODES, (mode) => readMode(recordOf(written.modes)[mode], mode, choice)),
    taskRoutes: isRecord(written.taskRoutes)
      ? Object.fromEntries(Object.entries(written.taskRoutes).map(([id, route]) => [id, readRoute(route)]))
      : builtIn.taskRoutes,
    tokenBudget,
    ...tokenBudget,
    temperature: clamp(toNumber(written.temperature, builtIn.temperature), 0, 2),
    promptCache: {
      ...builtIn.promptCache,
      ...fitting(written.promptCache, {
        enabled: truth,
        staticPrefixFirst: truth,
        promptCacheKeyPrefix: text,
      }),
    },
    storage: {
      ...builtIn.storage,
      ...fitting(written.storage, {
        defaultKeyStorage: text,
        allowLocalStorage: truth,
        neverExportSecrets: truth,
      }),
    },
  };
}

/** The rules' favourite when it serves the mode, else the usual one, whether the rules list it or not. */
export function chooseProviderId(mode: AiMode, { defaultProviderId, providers }: ProviderChoice): string {
  // Undefined when the default id names no listed provider, which then counts the same as a
  // favourite that does not serve the mode.
  const favourite = providers.find(({ providerId }) => providerId === defaultProviderId);
  return favourite?.modes.includes(mode) ? defaultProviderId : USUAL_PROVIDERS[mode];
}

/**
 * The payload and the trimming hold the limits of a single request to the same ranges as those of
 * a document.
 */
export function clampBudget(field: keyof AiTokenBudget, value: number): number {
  return clamp(value, BUDGET_RANGES[field].min, BUDGET_RANGES[field].max);
}

/**
 * Missing fields become empty texts here and are not filled from a built-in provider. The flags
 * lean different ways: a custom address or path needs a literal true, so the text "true" does not
 * count, whereas a custom model is allowed unless the field is literally false.
 */
function normalizeProviderConfig(entry: unknown): AiProviderConfig {
  const written = recordOf(entry);
  const providerId = firstWords(written.providerId).trim();
  return {
    providerId,
    label: firstWords(written.label, providerId),
    modes: wordsOf(written.modes),
    endpointType: firstWords(written.endpointType),
    baseUrl: firstWords(written.baseUrl).replace(/\/+$/, ''),
    defaultPath: firstWords(written.defaultPath),
    defaultModel: firstWords(written.defaultModel),
    defaultApiKey: firstWords(written.defaultApiKey),
    modelPresets: wordsOf(written.modelPresets),
    allowCustomBaseUrl: written.allowCustomBaseUrl === true,
    allowCustomPath: written.allowCustomPath === true,
    allowCustomModel: written.allowCustomModel !== false,
    securityWarningRequired: written.securityWarningRequired === true,
    status: firstWords(written.status, 'CANDIDATE'),
  };
}

/**
 * The built-in mode is used only when the document has no entry for it. An entry that is present
 * but partial is not completed from there: it gets enabled as true, the mode's own name as label,
 * and a provider chosen by the rules.
 */
function readMode(entry: unknown, mode: AiMode, choice: ProviderChoice): AiModeRule {
  const written = entry === undefined ? builtIn.modes[mode] : entry;
  return {
    enabled: true,
    label: mode,
    ...fitting(written, {
      enabled: truth,
      label: text,
      defaultStorage: text,
      allowLocalStorage: truth,
      securityWarningRequired: truth,
    }),
    providerId: firstWords(recordOf(written).providerId) || chooseProviderId(mode, choice),
  };
}

/**
 * May come out empty. A field that is missing or malformed stays absent, and buildAiPromptPayload
 * then falls back to the rules. The token limits are not brought into range here but when a
 * request is built.
 */
function readRoute(entry: unknown): AiTaskRoute {
  return fitting(entry, {
    pipeline: text,
    model: text,
    thinking: text,
    reasoningEffort: text,
    responseFormat: text,
    maxContextTokens: number,
    maxOutputTokens: number,
  });
}

/** Without the named fields that have another shape. Further fields stay as they are written. */
function fitting<Fields>(
  value: unknown,
  shapes: { [Name in keyof Fields]: Shape<Fields[Name]> },
): Partial<Fields> {
  // A field without a shape yields undefined and so counts as sound. With a shape for `model`
  // only, { model: 5, note: 5 } loses `model` and keeps `note`.
  const isSound = ([name, field]: [string, unknown]): boolean =>
    ownEntry<Shape<unknown>>(shapes, name)?.(field) ?? true;
  // Unsound fields are left out, not set to undefined, because the result is spread over defaults
  // and an undefined would overwrite them.
  return Object.fromEntries(Object.entries(recordOf(value)).filter(isSound)) as Partial<Fields>;
}

function wordsOf(list: unknown): string[] {
  return toSafeTexts(list).filter(Boolean);
}
