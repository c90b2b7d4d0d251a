// How large each request to the AI gets, for the largest input that a player can give it.
import { buildAiPromptPayload } from '../../game/ai/prompts/payload.ts';
import { registerAiPromptAssets } from '../../game/ai/prompts/registry.ts';
import { AI_TEMPLATE_IDS, type AiTemplateId } from '../../game/ai/types.ts';
import { getNumericBudgetContract } from '../../game/authoring/character/budget.ts';
import {
  getAiEffectCapabilityContract,
  getAiHandPipelineContract,
} from '../../game/authoring/drafts/contracts.ts';
import { buildAiPromptSeed } from '../../game/authoring/drafts/prepare.ts';
import { normalizeChineseEffectText } from '../../game/authoring/effects/normalizer.ts';
import { createAtomicResolutionPrompt } from '../../game/authoring/effects/resolution-request.ts';
import { EFFECT_TEXT_BATCHES } from '../../game/authoring/hand-card/effect-text.ts';
import { buildOcEffectInterpretationBatches } from '../../game/authoring/interpretation/batches.ts';
import { buildOcEffectDslContract } from '../../game/authoring/interpretation/contract.ts';
import {
  buildOcSourceDocument,
  type OcSourceDocumentRecord,
} from '../../game/authoring/interpretation/source-document.ts';
import { utf8ByteLength } from '../../game/base/utf8.ts';
import { buildDuelBattleAssistPayload } from '../../game/duel/reports/battle-assist.ts';
import { playOut } from '../duels/duel.ts';
import { ANY_MATCH, prepareMatches } from '../duels/match.ts';
import { AI_DOCUMENTS } from '../prompts/documents.ts';
import { loadShippedDuel } from '../shipped-duel.ts';

/**
 * Each of these characters takes three bytes in UTF-8, so a text counted in characters weighs
 * three times as much in the request.
 */
const SENTENCE = '她把咒力灌进过期的车票，命中后让对方迟到一回合。';
const DUELS = 40;

/**
 * The sentence is repeated and cut at exactly the wished length. None of its characters is a
 * surrogate pair, so the cut cannot split one.
 */
const words = (length: number) => ''.padEnd(length, SENTENCE);
/**
 * All entries are the same object, which is enough here because JSON writes each of them out in
 * full.
 */
const times = <Entry>(length: number, entry: Entry) => Array.from({ length }, () => entry);

export function measurePrompts(): string[] {
  // The three documents are taken by their place, so the order of the keys in AI_DOCUMENTS
  // matters.
  const [rules, templates, cardPrompt] = Object.values(AI_DOCUMENTS);
  // The assets are registered before the first payload is built from them.
  registerAiPromptAssets(rules, templates, cardPrompt);
  const contexts = listContexts();
  return AI_TEMPLATE_IDS.map((id) => {
    // A template that listContexts does not know is measured once with an empty context, and its
    // line says so.
    const sizes = (contexts[id] ?? [{}]).map((context) => sizeOf(id, context));
    // Only the largest body is reported, and the remark about the budget refers to that one. Among
    // equals the first stays.
    const largest = sizes.reduce((one, other) => (other.bytes > one.bytes ? other : one));
    const remark = contexts[id] ? (largest.trimmed ? ', over its budget' : '') : ', without a context';
    return `${id}: ${largest.tokens} prompt tokens, ${largest.bytes} body bytes${remark}`;
  });
}

function sizeOf(id: AiTemplateId, context: unknown) {
  const { model, input, metadata } = buildAiPromptPayload(id, context);
  // The second message carries its content as a JSON text inside the JSON body. Its quotes are
  // therefore escaped once more, and those bytes count as well.
  const messages = [input[0], { role: 'user', content: JSON.stringify(input[1].content) }];
  const bytes = utf8ByteLength(JSON.stringify({ model, messages, metadata }));
  // The tokens are the payload's own figure, while the bytes are counted here from the whole body.
  return { tokens: metadata.budget.totalPromptTokens, bytes, trimmed: metadata.trimmed };
}

function listContexts(): Partial<Record<AiTemplateId, unknown[]>> {
  loadShippedDuel();
  const matchOf = prepareMatches(ANY_MATCH);
  // The description of 10,000 characters serves two templates: the character assistant gets it in
  // one piece, and the interpretation gets it in batches.
  const description = buildOcSourceDocument(words(10_000));
  const capabilities = getAiEffectCapabilityContract();
  const life = [{ kind: 'finalBiography', storyFacts: fullestStoryFacts() }];
  // A free action is held to its budget by the trimming, so a context that just fills it is the largest.
  const freeAction = [{ recentRecords: times(12, words(1660)) }];
  // What a battle's narration weighs depends on how the duel went, so forty duels are played with
  // the seeds 0 to 39 and the largest wins. The lists with a single context have their size built
  // in.
  return {
    battle_narration: times(DUELS, 0).map((_, seed) =>
      buildDuelBattleAssistPayload(playOut(matchOf(seed)).battle, []),
    ),
    article_summary: life,
    life_narrative: life,
    ai_assist: freeAction,
    ai_free_analysis: freeAction,
    duel_character_assist: [
      {
        sourceDocument: asSent(description),
        draft: buildAiPromptSeed({}),
        allowedEffectTools: capabilities.tools.map(({ id }) => id),
        effectCapabilityContract: capabilities,
        handPipelineContract: getAiHandPipelineContract(),
        numericBudget: getNumericBudgetContract('grade2'),
      },
    ],
    duel_atomic_effect_resolution: [createAtomicResolutionPrompt(normalizeChineseEffectText(words(400)))],
    duel_oc_effect_interpretation: buildOcEffectInterpretationBatches(description, EFFECT_TEXT_BATCHES).map(
      (batch) => ({
        sourceDocument: asSent(batch),
        dslContract: buildOcEffectDslContract(),
      }),
    ),
  };
}

/**
 * Only these fields go into the context. Whatever else the record or its segments hold is left
 * out, so that it does not add to the size.
 */
function asSent({ sourceHash, segments }: OcSourceDocumentRecord) {
  return { sourceHash, segments: segments.map(({ id, text, hint }) => ({ id, text, hint })) };
}

/** Every list and every text as long as a story's context lets it be. */
function fullestStoryFacts() {
  // An event holds 90 + 360 = 450 characters. A point adds 260 + 220 to that and comes to 930, so
  // the twelve turning points alone make 11,160.
  const event = { title: words(90), fact: words(360) };
  const point = { ...event, playerIntent: words(260), consequence: words(220) };
  return {
    opening: point,
    turningPoints: times(12, point),
    ending: point,
    costsAndLosses: times(6, event),
    playerIntentTimeline: times(8, { ...event, intent: words(260), boundary: words(240) }),
  };
}
