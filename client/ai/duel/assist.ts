// The duel's two requests: a character designed from a description, and a finished battle retold.
import type { CharacterAssistRequest } from '../../../game/ai/duel/assist-context.ts';
import { buildLocalDuelBattleNarrativeAssist } from '../../../game/ai/duel/local-battle.ts';
import { buildLocalDuelCharacterAssist } from '../../../game/ai/duel/local-character.ts';
import { extractAnswer } from '../../../game/ai/replies/answer.ts';
import { asAiProviderError } from '../../../game/ai/replies/error.ts';
import { redactAiSecrets } from '../../../game/ai/replies/redaction.ts';
import { firstWords } from '../../../game/ai/replies/reply-text.ts';
import { AI_DRAFT_SCHEMA } from '../../../game/authoring/character/types.ts';
import { describeError } from '../../../game/base/errors.ts';
import { type JsonRecord, parseJson } from '../../../game/base/json.ts';
import type { BattleAssistRequest } from '../../../game/duel/reports/battle-assist.ts';
import { inform } from '../../platform/console.ts';
import {
  AI_PROVIDER_PREFLIGHT_TIMEOUT_MS,
  AI_REQUEST_TIMEOUT_MS,
  DUEL_AI_CHARACTER_TIMEOUT_MS,
} from '../limits.ts';
import { assertLoginCardForAi } from '../service/identity.ts';
import { requestAiGoverned } from '../service/pipeline.ts';
import { getAiProviderMode } from '../service/provider-settings.ts';
import { assertAiDailyQuotaAvailable } from '../service/quota.ts';

/**
 * Answers two kinds of duel request through one entry, with the request's mode deciding between
 * character and story. Login and quota are checked first, then the answer comes from this device
 * or from the governed pipeline. A remote failure is either thrown on or replaced by the same
 * local builders, depending on its reason and on what the caller demands. Character replies must
 * yield data that fits the draft schema, while stories are passed on as text.
 */
type DuelAssistRequest = CharacterAssistRequest | BattleAssistRequest;

/** With the AI off, and after a failure that the caller can bear, the answer is made on this device. */
export async function requestDuelAiAssistWithFallback(
  request: DuelAssistRequest,
  { requireRemote }: { requireRemote: boolean },
): Promise<JsonRecord> {
  // Both checks stand outside the try block, so their errors reach the caller unchanged and lead
  // to no local answer, even with the AI off.
  assertLoginCardForAi();
  assertAiDailyQuotaAvailable();
  const isOff = getAiProviderMode() === 'off';
  // With the AI on this is false. With it off, a builder that returns nothing lets the request go
  // on to the pipeline.
  const local = isOff && buildLocalDuelAssistFallback(request, ['mode:off']);
  if (local) return local;
  try {
    return await (request.mode === 'characterBuild'
      ? askForCharacter(request)
      : askForStory(request, requireRemote));
  } catch (error) {
    // An exhausted quota is thrown whatever the caller asked for. Otherwise requireRemote counts
    // only while the AI is on: with the mode off, a failure still goes to the local builder below.
    if (asAiProviderError(error).reasonCode === 'daily-quota-exceeded' || (requireRemote && !isOff))
      throw error;
    const failure = describeError(error, 'AI Provider failed');
    const fallback = buildLocalDuelAssistFallback(request, [failure]);
    if (fallback) return fallback;
    throw new Error(failure);
  }
}

/** For whoever mends a prompt. An endpoint may echo the player's key, so the reply is redacted first. */
export function logDuelAiRawResponse(label: string, reply: JsonRecord): void {
  // The trip through JSON lets the replacer reach nested strings and yields a copy, so the reply
  // that the caller goes on to use is not altered.
  inform('[VESK][AI raw response]', {
    label,
    provider: firstWords(reply.provider),
    model: firstWords(reply.model),
    localFallback: reply.localFallback === true,
    text: redactAiSecrets(firstWords(reply.text, reply.markdown).trim()),
    data: parseJson(
      JSON.stringify(reply, (_, value) => (typeof value === 'string' ? redactAiSecrets(value) : value)),
    ),
  });
}

function buildLocalDuelAssistFallback(request: DuelAssistRequest, failures: readonly string[]) {
  return request.mode === 'characterBuild'
    ? buildLocalDuelCharacterAssist(request, failures)
    : buildLocalDuelBattleNarrativeAssist(request, failures);
}

async function askForCharacter(request: CharacterAssistRequest): Promise<JsonRecord> {
  const reply = await requestAiGoverned('duel_character_assist', request, {
    timeoutMs: DUEL_AI_CHARACTER_TIMEOUT_MS,
    preflightTimeoutMs: AI_PROVIDER_PREFLIGHT_TIMEOUT_MS,
    maxOutputTokens: 8000,
    throwOnRemoteFailure: true,
  });
  // Logged before the extraction, which may throw, so that a reply without usable JSON can still
  // be read in the console.
  logDuelAiRawResponse('duel-character-assist-provider', { ...reply });
  const answer = extractAnswer(reply, AI_DRAFT_SCHEMA, '模型返回的角色数据无法提取为完整 JSON。');
  // Last the reply: a model does not get to say who it is.
  return { ...answer, ...reply };
}

async function askForStory(request: BattleAssistRequest, requireRemote: boolean): Promise<JsonRecord> {
  // The local story is built before the request goes out and handed along as fallback text.
  // Whether a remote failure throws is left to the caller's requireRemote.
  const reply = await requestAiGoverned('battle_narration', request, {
    timeoutMs: AI_REQUEST_TIMEOUT_MS,
    preflightTimeoutMs: AI_PROVIDER_PREFLIGHT_TIMEOUT_MS,
    throwOnRemoteFailure: requireRemote,
    localFallbackText: buildLocalDuelBattleNarrativeAssist(request).battleText,
  });
  // An empty text counts as missing here, so the markdown takes its place.
  return { ...reply, battleText: reply.text || reply.markdown };
}
